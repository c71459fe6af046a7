/** Stands for `releaseUpdater.ts`, which wraps the update library. */
import type { InstallOptions, ReleaseUpdater } from '#main/updates/releaseUpdater.ts';
import type { UpdateEvent } from '#main/updates/updatePolicy.ts';
import { hostWorld } from './hostWorld.ts';
import { app } from './simulatedElectron.ts';

type Ports = {
  readonly onEvent: (event: UpdateEvent) => void;
  readonly onInstallQuits: (options: InstallOptions) => void;
  readonly onFailedInstallQuits: () => void;
};

export async function createReleaseUpdater(ports: Ports): Promise<ReleaseUpdater> {
  const { random, runInHost, receiveInstallerStart } = hostWorld();
  return {
    check: () => {
      runInHost(5000, () =>
        ports.onEvent(
          random.happens(0.5)
            ? { kind: 'DOWNLOADED', version: '2.0.0', releaseNotes: null }
            : { kind: 'NO_NEWER_RELEASE' },
        ),
      );
    },
    install: async (options) => {
      const isStarted = random.happens(0.5);
      if (!isStarted) ports.onEvent({ kind: 'FAILED', failure: new Error('EACCES') });
      runInHost(0, () => {
        if (isStarted) {
          receiveInstallerStart();
          ports.onInstallQuits(options);
        } else ports.onFailedInstallQuits();
        app.quit();
      });
      return isStarted;
    },
  };
}
