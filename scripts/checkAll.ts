// All that a change must pass.
import { spawn } from 'node:child_process';
import { text } from 'node:stream/consumers';

type Result = { readonly command: string; readonly hasPassed: boolean; readonly output: string };

const build = run('node scripts/build.ts', 'pipe');
const checks = [
  // More threads take more of the processors' time, which the tests need.
  'tsc -p . --singleThreaded',
  'biome check --error-on-warnings .',
  'node scripts/checkFloors.ts',
  'vitest run --project components --maxWorkers 7',
  'vitest run --project rules --maxWorkers 2',
].map((command) => run(command, 'pipe'));
const results = await Promise.all([build, ...checks]);
// These tests come last: side by side they would starve the components' tests, whose pages share one browser.
if (results[0]?.hasPassed) {
  const command = 'vitest run --project host --project application --maxWorkers 6';
  results.push(await run(command, 'inherit'));
}

const failed = results.filter(({ hasPassed }) => !hasPassed);
for (const { command, output } of failed) console.error(`\nFailed: ${command}\n${output}`);
if (failed.length === 0) console.log('All checks have passed.');
process.exitCode = failed.length > 0 ? 1 : 0;

async function run(command: string, output: 'pipe' | 'inherit'): Promise<Result> {
  const program = spawn(command, {
    shell: true,
    stdio: ['ignore', output, output],
    env: { ...process.env, BUNDLED_TESTS: '1' },
  });
  const ended = new Promise<number | null>((settle) => program.on('exit', settle));
  const printed = await Promise.all(
    [program.stdout, program.stderr].map((stream) => (stream ? text(stream) : '')),
  );
  return { command, hasPassed: (await ended) === 0, output: printed.join('') };
}
