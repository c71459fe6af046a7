import { existsSync } from 'node:fs';
import { autoUpdater as systemUpdater } from 'electron';
import type { UpdateInfo } from 'electron-updater';
import { hostLog } from '../hostLog.ts';
import type { Release, UpdateEvent } from './updatePolicy.ts';

export type ReleaseUpdater = {
  /** What comes of it is told by events. */
  readonly check: () => void;
  /** Gives whether Selvio quits and the new version starts. A failure is told by an event as well. */
  readonly install: (options: InstallOptions) => Promise<boolean>;
};

export type InstallOptions = { readonly isSilent: boolean };

/** For an installed application only: the library reads what the installation says of itself. */
export async function createReleaseUpdater(ports: {
  readonly onEvent: (event: UpdateEvent) => void;
  /** The installer runs, and the windows are about to be closed. */
  readonly onInstallQuits: (options: InstallOptions) => void;
  /** The library quits Selvio next, although the installer did not start. */
  readonly onFailedInstallQuits: () => void;
}): Promise<ReleaseUpdater> {
  const { default: library } = await import('electron-updater');
  const updater = library.autoUpdater;
  updater.logger = {
    info: (message) => hostLog.info('[update]', message),
    warn: (message) => hostLog.warn('[update]', message),
    error: (message) => hostLog.error('[update]', message),
  };
  updater.autoDownload = true;
  // Selvio has no web installer, and what one loads is not checked.
  updater.disableWebInstaller = true;
  // macOS fetches an update a second time for its own installer, and does so early only with this. On
  // Windows an installer that starts while the PC shuts down would be cut off.
  updater.autoInstallOnAppQuit = process.platform === 'darwin';

  updater.on('checking-for-update', () => ports.onEvent({ kind: 'CHECK_STARTED' }));
  updater.on('update-available', (found) =>
    ports.onEvent({ kind: 'RELEASE_FOUND', ...releaseOf(found) }),
  );
  updater.on('update-not-available', () => ports.onEvent({ kind: 'NO_NEWER_RELEASE' }));
  updater.on('download-progress', ({ percent }) =>
    ports.onEvent({ kind: 'DOWNLOAD_PROGRESSED', percent }),
  );
  let installer = '';
  updater.on('update-downloaded', (downloaded) => {
    installer = downloaded.downloadedFile;
    const tell = () => ports.onEvent({ kind: 'DOWNLOADED', ...releaseOf(downloaded) });
    // macOS fetches the update once more: an install before that would keep the seller waiting.
    if (process.platform === 'darwin') systemUpdater.once('update-downloaded', tell);
    else tell();
  });
  let install = { isSilent: false, hasFailed: false, end: (_willQuit: boolean) => {} };
  updater.on('error', (failure) => {
    install.hasFailed = true;
    ports.onEvent({ kind: 'FAILED', failure });
    install.end(false);
  });
  systemUpdater.on('before-quit-for-update', () => {
    // macOS sends this event for a good install only, and closes the windows before it quits.
    if (install.hasFailed && process.platform !== 'darwin') {
      ports.onFailedInstallQuits();
      // Otherwise the library ignores the next install, as a second call of this one.
      Object.assign(updater, { quitAndInstallCalled: false });
    } else {
      ports.onInstallQuits(install);
      install.end(true);
    }
  });

  return {
    check: () => {
      // Each failure has been told by an event already.
      updater
        .checkForUpdates()
        .then((result) => result?.downloadPromise)
        .catch(() => {});
    },
    install: ({ isSilent }) => {
      const { promise, resolve } = Promise.withResolvers<boolean>();
      install = { isSilent, hasFailed: false, end: resolve };
      // A virus scanner may have taken the installer. The library would quit all the same, and
      // nothing would start Selvio again. macOS has a copy of its own.
      if (process.platform === 'darwin' || existsSync(installer)) {
        updater.quitAndInstall(isSilent, true);
      } else updater.emit('error', new Error('The downloaded installer is gone'));
      return promise;
    },
  };
}

function releaseOf({ version, releaseNotes }: UpdateInfo): Release {
  return {
    version,
    releaseNotes: Array.isArray(releaseNotes)
      ? releaseNotes.map(({ note }) => ({ note }))
      : (releaseNotes ?? null),
  };
}
