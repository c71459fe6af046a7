// All that a change must pass. What doesn't wait for another runs beside it.
import { spawn } from 'node:child_process';
import { text } from 'node:stream/consumers';

type Check = { readonly name: string; readonly command: string };

const results = await Promise.all([
  passes({ name: 'types', command: 'tsc -p .' }),
  passes({ name: 'lint', command: 'biome check --error-on-warnings .' }),
  passes({ name: 'floors', command: 'node scripts/checkFloors.ts' }),
  passes({ name: 'build', command: 'node scripts/build.ts' }),
]);
const hasBuilt = results.at(-1) === true;
if (hasBuilt) results.push(await passes({ name: 'tests', command: 'vitest run' }, 'inherit'));
process.exitCode = results.every(Boolean) ? 0 : 1;

/** Tells what a failing check printed; a passing one stays quiet. */
async function passes(
  { name, command }: Check,
  output: 'pipe' | 'inherit' = 'pipe',
): Promise<boolean> {
  const program = spawn(command, { shell: true, stdio: ['ignore', output, output] });
  const exited = new Promise<number | null>((settle) => program.on('exit', settle));
  const [printed, printedErrors, exitCode] = await Promise.all([
    program.stdout ? text(program.stdout) : '',
    program.stderr ? text(program.stderr) : '',
    exited,
  ]);
  console.log(`${exitCode === 0 ? 'passed' : 'FAILED'}  ${name}`);
  if (exitCode !== 0) console.log(printed + printedErrors);
  return exitCode === 0;
}
