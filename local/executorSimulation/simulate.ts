// Runs the executor against many seeds, or tells one seed in full.
import { parseArgs } from 'node:util';
import { findBrokenRun, findBrokenRuns, tellRun } from './simulation.ts';
import { startJobExecutor } from './startJobExecutor.ts';

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    seeds: { type: 'string', default: '10000' },
    from: { type: 'string', default: '1' },
    /** A line for every broken seed, in place of the first one in full. */
    all: { type: 'boolean', default: false },
  },
});
const seeds = { from: Number(values.from), count: Number(values.seeds) };

if (values.all) {
  let count = 0;
  for await (const { broken, seed } of findBrokenRuns(startJobExecutor, seeds)) {
    count += 1;
    console.log(`seed ${seed}: ${broken}`);
  }
  console.log(`${count} of ${seeds.count} seeds break something.`);
  process.exitCode = count > 0 ? 1 : 0;
} else {
  const broken =
    values.seed === undefined
      ? await findBrokenRun(startJobExecutor, seeds)
      : { seed: Number(values.seed) };
  if (broken === null) {
    console.log(`${seeds.count} seeds from ${seeds.from}: all invariants hold.`);
  } else {
    const told = await tellRun(startJobExecutor, broken.seed, console.log);
    console.log(`seed ${broken.seed}: ${told ?? 'all invariants hold.'}`);
    process.exitCode = told === null ? 0 : 1;
  }
}
