// Brings what the project needs to a fresh machine. Runs on its own Node.js, without any package.
import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

const root = resolve(import.meta.dirname, '..');
const turnFile = join(root, '.local/set-up');
const starterId = process.ppid;

/** The packages, then the browser. */
export async function setUp() {
  await takeTurn();
  if (modifiedAt('node_modules/.package-lock.json') < modifiedAt('package-lock.json')) {
    console.log('Installing the packages…');
    // On an older Node.js npm warns of packages that the Node.js among them will run.
    await run('npm', 'ci', '--loglevel=error');
  }
  await run('node', 'scripts/installChromium.ts');
  rmSync(turnFile, { force: true });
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
  // Of "kill" it hears from here. Where npm is told, its shell may just go, without a word.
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

/** Two installations at once break each other, so the second command waits for the first. */
async function takeTurn() {
  mkdirSync(join(root, '.local'), { recursive: true });
  for (let tries = 1; ; tries += 1) {
    try {
      return writeFileSync(turnFile, String(process.pid), { flag: 'wx' });
    } catch (failure) {
      if (failure.code !== 'EEXIST') throw failure;
    }
    if (!isTurnHeld()) rmSync(turnFile, { force: true });
    else if (tries === 1) console.log('Waiting for the set-up that another command has begun…');
    await wait(200);
  }
}

/** A command that was ended leaves its file behind, and another program may have its id by now. */
function isTurnHeld() {
  const isOld = Date.now() - modifiedAt('.local/set-up') > 900_000;
  try {
    const holderId = Number(readFileSync(turnFile, 'utf8'));
    // In a container each start may have the id of the last one.
    return !isOld && holderId !== process.pid && process.kill(holderId, 0);
  } catch {
    return false;
  }
}

function modifiedAt(file) {
  return statSync(join(root, file), { throwIfNoEntry: false })?.mtimeMs ?? 0;
}
