import { spawnSync } from 'node:child_process';
import { findChromiumProgram } from './findChromium.mjs';

/** Development and tests run on an installed Chromium, which Debian brings by one command. */
export function installChromium() {
  if (findChromiumProgram()) return;
  if (process.getuid?.() === 0 && runAptGet('update')) {
    console.log('Installing Chromium…');
    runAptGet('install', '-y', 'chromium', 'fonts-noto-cjk');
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
function runAptGet(...values) {
  const { status } = spawnSync('apt-get', values, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  return status === 0;
}
