import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { areWindowsShown } from './display.ts';
import { PROJECT_FOLDER } from './localPaths.ts';

const PACKAGE_FOLDER = join(PROJECT_FOLDER, 'node_modules/electron');
const LONGEST_DOWNLOAD_MILLISECONDS = 15_000;

/**
 * Electron itself, where it is there or quickly to be had. It always needs a display; null means that
 * the installed Chromium takes its place.
 */
export async function findElectronProgram(): Promise<string | null> {
  if (!areWindowsShown()) return null;
  return installedProgram() ?? ((await download()) ? installedProgram() : null);
}

function installedProgram(): string | null {
  try {
    return join(PACKAGE_FOLDER, 'dist', readFileSync(join(PACKAGE_FOLDER, 'path.txt'), 'utf8'));
  } catch {
    return null;
  }
}

async function download(): Promise<boolean> {
  console.log('Fetching Electron…');
  const installation = spawn(process.execPath, [join(PACKAGE_FOLDER, 'install.js')], {
    stdio: 'ignore',
    timeout: LONGEST_DOWNLOAD_MILLISECONDS,
  });
  const [exitCode] = await once(installation, 'exit');
  if (exitCode !== 0)
    console.log('Electron is out of reach; the installed Chromium serves instead.');
  return exitCode === 0;
}
