// Brings what the project needs to a fresh machine. Runs on its own Node.js, without any package.
import { spawn } from 'node:child_process';
import { statSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';

export const root = resolve(import.meta.dirname, '..');

/** The packages, then the browser. */
export async function setUp() {
  if (modifiedAt('node_modules/.package-lock.json') < modifiedAt('package-lock.json')) {
    console.log('Installing the packages…');
    await run('npm', ['ci', '--no-audit', '--no-fund'], { shell: process.platform === 'win32' });
  }
  await runProjectNode('scripts/installChromium.ts');
}

/** With the version of Node.js that the project's packages bring. */
export function runProjectNode(script, ...values) {
  return run(join(root, 'node_modules/node/bin/node'), [join(root, script), ...values]);
}

/** Ends this process with the program's own exit code when that has failed. */
export async function run(program, values, options = {}) {
  const path = `${join(root, 'node_modules/.bin')}${delimiter}${process.env.PATH}`;
  const child = spawn(program, values, {
    cwd: root,
    stdio: 'inherit',
    env: { ...process.env, PATH: path },
    ...options,
  });
  // The program hears of Ctrl+C as well and ends in its own time.
  const stay = () => {};
  process.on('SIGINT', stay);
  const exitCode = await new Promise((settle, fail) => {
    child.on('error', fail);
    child.on('exit', (code) => settle(code ?? 1));
  });
  process.off('SIGINT', stay);
  if (exitCode !== 0) process.exit(exitCode);
}

function modifiedAt(file) {
  return statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
