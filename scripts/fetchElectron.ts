// Fetches Electron's own program once, for starts on a display. Wherever it can't be had, the installed
// Chromium serves.
import { spawnSync } from 'node:child_process';
import { resolve } from 'node:path';
import { downloadArtifact, type FetchDownloaderOptions } from '@electron/get';
import checksums from 'electron/checksums.json' with { type: 'json' };
import electronPackage from 'electron/package.json' with { type: 'json' };
import { areWindowsShown } from '../local/electron/display.ts';
import { installedElectronProgram } from '../local/electron/electronProgram.ts';

/** Without a network nothing may ever answer. */
const FIRST_BYTES_LIMIT_MILLISECONDS = 4000;

if (areWindowsShown() && !installedElectronProgram()) await fetchElectron();

async function fetchElectron(): Promise<void> {
  process.stdout.write('Fetching Electron…');
  const silence = new AbortController();
  const limit = setTimeout(
    () => silence.abort(new Error('no answer')),
    FIRST_BYTES_LIMIT_MILLISECONDS,
  );
  let tenths = 0;
  const downloadOptions: FetchDownloaderOptions = {
    signal: silence.signal,
    quiet: true,
    // What has begun may take as long as the line needs.
    getProgressCallback: async ({ percent }) => {
      clearTimeout(limit);
      for (; tenths < Math.floor(percent * 10); tenths += 1) {
        process.stdout.write(` ${tenths + 1}0 %`);
      }
    },
  };
  try {
    const { version } = electronPackage;
    await downloadArtifact({ version, artifactName: 'electron', checksums, downloadOptions });
    // Finds the file among the downloads, where it also stays for the next checkout.
    const installer = resolve(import.meta.dirname, '../node_modules/electron/install.js');
    spawnSync(process.execPath, [installer], { stdio: ['ignore', 'ignore', 'inherit'] });
    console.log();
  } catch (failure) {
    const reason = failure instanceof Error ? failure.message : failure;
    console.log(` out of reach (${reason}). The installed Chromium serves instead.`);
  }
  clearTimeout(limit);
}
