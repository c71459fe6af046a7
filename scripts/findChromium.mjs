// Runs before any package is there.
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
export function findChromiumProgram() {
  return firstThere([process.env.SELVIO_CHROMIUM ?? '', ...onPath(NAMES), ...INSTALL_PLACES]);
}

/** Chromium without anything around its pages starts in half the time. */
export function findWindowlessChromiumProgram() {
  return process.env.SELVIO_CHROMIUM ? null : firstThere(onPath(['chromium-headless-shell']));
}

function onPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.flatMap((folder) => names.map((name) => join(folder, name)));
}

function firstThere(paths) {
  return paths.find((path) => path !== '' && existsSync(path)) ?? null;
}
