// Runs the executor against many seeds, or tells one seed in full.
import { parseArgs } from 'node:util';
import { findBrokenRun, findBrokenRuns, tellRun } from './simulation.ts';
import { startJobExecutor } from './startJobExecutor.ts';

const SEEDS_OF_A_LINE = 100;

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    seeds: { type: 'string', default: '300' },
    from: { type: 'string', default: '1' },
    /** A line for every broken seed, in place of the first one in full. */
    all: { type: 'boolean', default: false },
    /** Troubles last for hours and come together. */
    harsh: { type: 'boolean', default: false },
  },
});
const isHarsh = values.harsh;
const from = Number(values.from);
const end = from + Number(values.seeds);

if (values.seed === undefined) await runSeeds();
else await tell(Number(values.seed));

async function runSeeds(): Promise<void> {
  let brokenCount = 0;
  for (let first = from; first < end; first += SEEDS_OF_A_LINE) {
    const next = Math.min(first + SEEDS_OF_A_LINE, end);
    const seeds = { from: first, count: next - first, isHarsh };
    if (values.all) {
      for await (const { broken, seed } of findBrokenRuns(startJobExecutor, seeds)) {
        brokenCount += 1;
        console.log(`seed ${seed}: ${broken}`);
      }
    } else {
      const broken = await findBrokenRun(startJobExecutor, seeds);
      if (broken) return tell(broken.seed);
    }
    const found = brokenCount === 0 ? 'all invariants hold' : `${brokenCount} break something`;
    console.log(`seeds ${from} to ${next - 1} of ${end - 1}: ${found}.`);
  }
  process.exitCode = brokenCount > 0 ? 1 : 0;
}

async function tell(seed: number): Promise<void> {
  const broken = await tellRun(startJobExecutor, { seed, isHarsh }, console.log);
  console.log(`seed ${seed}: ${broken ?? 'all invariants hold.'}`);
  process.exitCode = broken === null ? 0 : 1;
}
