// Development and tests run on an installed Chromium. Debian's is a matter of one command.
import { spawnSync } from 'node:child_process';
import { findChromiumProgram } from './chromiumProgram.ts';

if (!findChromiumProgram()) {
  const mayInstall = process.getuid?.() === 0 && hasAptGet();
  if (mayInstall) {
    console.log('Installing Chromium…');
    runAptGet('update');
    runAptGet('install', '-y', '--no-install-recommends', 'chromium', 'fonts-noto-cjk');
  }
  if (!findChromiumProgram()) {
    console.error(
      'Selvio needs a Chromium or Google Chrome for development. Install one, or name its program in SELVIO_CHROMIUM.',
    );
    process.exitCode = 1;
  }
}

function hasAptGet(): boolean {
  return spawnSync('apt-get', ['--version']).status === 0;
}

function runAptGet(...values: string[]): void {
  const { status, stdout, stderr } = spawnSync('apt-get', values, {
    encoding: 'utf8',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  if (status !== 0) console.error(stdout + stderr);
}
