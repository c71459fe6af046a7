// Runs the executor and the server's rules against many seeds, or tells one seed in full.
import { parseArgs } from 'node:util';
import {
  type BrokenRun,
  findBrokenRuns,
  type Seeds,
  tellRun,
} from './executorSimulation/simulation.ts';
import { startJobExecutor } from './executorSimulation/startJobExecutor.ts';
import { findBrokenShops, tellShop } from './selvioServer/simulation/simulation.ts';

const SEEDS_OF_A_LINE = 100;

type Simulation = {
  readonly findBroken: (seeds: Seeds) => AsyncGenerator<BrokenRun>;
  readonly tell: (seed: number, tellLine: (line: string) => void) => Promise<string | null>;
};

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: {
    seed: { type: 'string' },
    seeds: { type: 'string', default: '300' },
    from: { type: 'string', default: '1' },
    /** A line for every broken seed, in place of the first one in full. */
    all: { type: 'boolean', default: false },
    /** For the executor: troubles last for hours and come together. */
    harsh: { type: 'boolean', default: false },
  },
});
const isHarsh = values.harsh;
const from = Number(values.from);
const end = from + Number(values.seeds);

const SIMULATIONS: Readonly<Record<string, Simulation>> = {
  executor: {
    findBroken: (seeds) => findBrokenRuns(startJobExecutor, { ...seeds, isHarsh }),
    tell: (seed, tellLine) => tellRun(startJobExecutor, { seed, isHarsh }, tellLine),
  },
  server: { findBroken: findBrokenShops, tell: tellShop },
};

for (const [name, simulation] of Object.entries(SIMULATIONS)) {
  if (positionals.length > 0 && !positionals.includes(name)) continue;
  if (values.seed === undefined) await runSeeds(name, simulation);
  else await tell(name, simulation, Number(values.seed));
}

async function runSeeds(name: string, simulation: Simulation): Promise<void> {
  let brokenCount = 0;
  for (let first = from; first < end; first += SEEDS_OF_A_LINE) {
    const next = Math.min(first + SEEDS_OF_A_LINE, end);
    for await (const { broken, seed } of simulation.findBroken({
      from: first,
      count: next - first,
    })) {
      if (!values.all) return tell(name, simulation, seed);
      brokenCount += 1;
      console.log(`${name}, seed ${seed}: ${broken}`);
    }
    const found = brokenCount === 0 ? 'all invariants hold' : `${brokenCount} break something`;
    console.log(`${name}, seeds ${from} to ${next - 1} of ${end - 1}: ${found}.`);
  }
  if (brokenCount > 0) process.exitCode = 1;
}

async function tell(name: string, simulation: Simulation, seed: number): Promise<void> {
  const broken = await simulation.tell(seed, console.log);
  console.log(`${name}, seed ${seed}: ${broken ?? 'all invariants hold.'}`);
  if (broken !== null) process.exitCode = 1;
}
