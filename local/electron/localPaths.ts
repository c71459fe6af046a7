import { homedir, tmpdir } from 'node:os';
import { join, resolve } from 'node:path';

/** The same from this file as from the built one in `dist/local`. */
export const PROJECT_FOLDER = resolve(import.meta.dirname, '../..');

const userData = resolve(process.env.SELVIO_USER_DATA || join(PROJECT_FOLDER, '.local/userData'));

/** The folders by Electron's names; the host may lay them elsewhere. */
export const localPaths: Record<string, string> = {
  userData,
  sessionData: userData,
  logs: join(userData, 'logs'),
  crashDumps: join(userData, 'crashes'),
  // What a window saves stays away from the home folder.
  downloads: join(userData, 'downloads'),
  appData: resolve(userData, '..'),
  home: homedir(),
  temp: tmpdir(),
  exe: process.execPath,
};
