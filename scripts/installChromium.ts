// Development and tests run on an installed Chromium, which Debian brings by one command.
import { spawnSync } from 'node:child_process';
import { findChromiumProgram } from './chromiumProgram.ts';

if (!findChromiumProgram() && process.getuid?.() === 0 && runAptGet('update')) {
  console.log('Installing Chromium…');
  runAptGet('install', '-y', 'chromium', 'fonts-noto-cjk');
}
if (!findChromiumProgram()) {
  console.error(
    'Selvio needs Chromium or Google Chrome for development. Install one, or name its program in SELVIO_CHROMIUM.',
  );
  process.exitCode = 1;
}

/** False also where there is no such program. */
function runAptGet(...values: string[]): boolean {
  const { status } = spawnSync('apt-get', values, {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  return status === 0;
}
