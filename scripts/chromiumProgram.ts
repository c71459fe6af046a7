import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'chrome.exe',
];

const INSTALL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  ...['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA'].flatMap((variable) => {
    const folder = process.env[variable];
    return folder ? [join(folder, 'Google/Chrome/Application/chrome.exe')] : [];
  }),
];

/** The Chromium that development and tests run on; `SELVIO_CHROMIUM` names another one. */
export function findChromiumProgram(): string | null {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return (
    [process.env.SELVIO_CHROMIUM ?? '', ...onPath, ...INSTALL_PLACES].find(
      (path) => path !== '' && existsSync(path),
    ) ?? null
  );
}

export function chromiumProgramPath(): string {
  const path = findChromiumProgram();
  if (!path) throw new Error('No Chromium found. Install one, or name it in SELVIO_CHROMIUM.');
  return path;
}

/** Chromium won't start its own protection for the system's administrator, as whom CI runs. */
export const CHROMIUM_SWITCHES_OF_USER: readonly string[] =
  process.getuid?.() === 0 ? ['--no-sandbox'] : [];
