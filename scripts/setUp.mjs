// Brings what the project needs to a fresh machine. Runs on its own Node.js, without any package.
import { spawn } from 'node:child_process';
import { statSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import { installChromium } from './installChromium.mjs';
import { takeTurn } from './turns.mjs';

const root = resolve(import.meta.dirname, '..');
const starterId = process.ppid;

/** The browser and the packages. */
export async function setUp() {
  // Two installations at once break each other.
  const turn = await takeTurn('set-up', {
    waitingText: 'Waiting for the set-up that another command has begun…',
  });
  // Chromium comes first: where the developer has to install it, this ends before any package is fetched.
  await Promise.all([installChromium(), installPackages()]);
  turn.close();
}

async function installPackages() {
  if (modifiedAt('node_modules/.package-lock.json') >= modifiedAt('package-lock.json')) return;
  console.log('Installing the packages…');
  // On an older Node.js npm warns of packages that the Node.js among them will run.
  await run('npm', 'ci', '--loglevel=error');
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
  // A "kill" is passed on to the program. If it ends npm's shell instead, nobody tells this process, which
  // therefore watches whether its starter is still there.
  const end = () => {
    clearInterval(watch);
    child.kill();
  };
  process.on('SIGTERM', end);
  const watch = setInterval(() => process.ppid !== starterId && end(), 500);
  const exitCode = await new Promise((settle, fail) => {
    child.on('error', fail);
    child.on('exit', (code) => settle(code ?? 1));
  });
  clearInterval(watch);
  process.off('SIGINT', stay);
  process.off('SIGTERM', end);
  if (exitCode !== 0) process.exit(exitCode);
}

function modifiedAt(file) {
  return statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
