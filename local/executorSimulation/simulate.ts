// Runs the executor against many seeds, or tells one seed in full.
import { parseArgs } from 'node:util';
import { findBrokenRun, tellRun } from './simulation.ts';
import { startJobExecutor } from './startJobExecutor.ts';

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    seeds: { type: 'string', default: '10000' },
    from: { type: 'string', default: '1' },
  },
});
const broken =
  values.seed === undefined
    ? await findBrokenRun(startJobExecutor, {
        from: Number(values.from),
        count: Number(values.seeds),
      })
    : { seed: Number(values.seed), broken: null };

if (broken === null) {
  console.log(`${values.seeds} seeds from ${values.from}: all invariants hold.`);
} else {
  const told = await tellRun(startJobExecutor, broken.seed, console.log);
  console.log(`seed ${broken.seed}: ${told ?? 'all invariants hold.'}`);
  process.exitCode = told === null ? 0 : 1;
}
