import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { areWindowsShown } from './display.ts';
import { PROJECT_FOLDER } from './localPaths.ts';

const PACKAGE_FOLDER = join(PROJECT_FOLDER, 'node_modules/electron');

/** Electron always needs a display. Null means that the installed Chromium takes its place. */
export function findElectronProgram(): string | null {
  return areWindowsShown() ? installedElectronProgram() : null;
}

export function installedElectronProgram(): string | null {
  try {
    return join(PACKAGE_FOLDER, 'dist', readFileSync(join(PACKAGE_FOLDER, 'path.txt'), 'utf8'));
  } catch {
    return null;
  }
}
