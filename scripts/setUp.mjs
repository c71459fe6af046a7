// Brings what the project needs to a fresh machine. Runs on its own Node.js, without any package.
import { spawn } from 'node:child_process';
import { statSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');

/** The packages, then the browser. */
export async function setUp() {
  if (modifiedAt('node_modules/.package-lock.json') < modifiedAt('package-lock.json')) {
    console.log('Installing the packages…');
    // On an older Node.js npm warns of packages that the Node.js among them will run.
    await run('npm', 'ci', '--loglevel=error');
  }
  await run('node', 'scripts/installChromium.ts');
}

/**
 * The packages' own programs come first, and Node.js is one of them. When the program fails, this
 * process ends with it.
 */
export async function run(program, ...values) {
  const path = `${join(root, 'node_modules/.bin')}${delimiter}${process.env.PATH}`;
  const child = spawn(program, values, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, PATH: path },
  });
  // The program hears of Ctrl+C as well, and ends in its own time.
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
