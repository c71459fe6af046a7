// Runs the executor against many seeds, or tells one seed in full.
import { parseArgs } from 'node:util';
import { startReferenceExecutor } from './referenceExecutor.ts';
import { findBrokenRun, tellRun } from './simulation.ts';

const { values } = parseArgs({
  options: {
    seed: { type: 'string' },
    seeds: { type: 'string', default: '10000' },
    from: { type: 'string', default: '1' },
  },
});
const startExecutor = startReferenceExecutor();
const broken =
  values.seed === undefined
    ? await findBrokenRun(startExecutor, { from: Number(values.from), count: Number(values.seeds) })
    : { seed: Number(values.seed), broken: null };

if (broken === null) {
  console.log(`${values.seeds} seeds from ${values.from}: all invariants hold.`);
} else {
  const told = await tellRun(startExecutor, broken.seed, console.log);
  console.log(`seed ${broken.seed}: ${told ?? 'all invariants hold.'}`);
  process.exitCode = told === null ? 0 : 1;
}
