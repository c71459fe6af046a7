import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { findChromiumProgram } from './findChromium.mjs';

/** Development and tests run on an installed Chromium, which Debian brings by one command. */
export async function installChromium() {
  if (findChromiumProgram()) return;
  if (process.getuid?.() === 0 && (await runAptGet('update'))) {
    console.log('Installing Chromium…');
    // The second is the same without windows, and quicker. Not every system has it.
    const both = ['chromium', 'chromium-headless-shell', 'fonts-noto-cjk'];
    if (!(await runAptGet('install', '-y', ...both))) {
      await runAptGet('install', '-y', 'chromium', 'fonts-noto-cjk');
    }
  }
  if (findChromiumProgram()) return;
  console.error(`
Selvio needs Chromium or Google Chrome for development. On Debian, root installs it by

    apt-get install chromium fonts-noto-cjk

Elsewhere install either of them, or name its program in SELVIO_CHROMIUM.
`);
  process.exit(1);
}

/** False also where there is no such program. */
async function runAptGet(...values) {
  const program = spawn('apt-get', values, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  const [exitCode] = await once(program, 'exit').catch(() => [null]);
  return exitCode === 0;
}
