import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { hostLog } from '../hostLog.ts';
import { deleteUserDataFile, readUserDataRecord, writeUserDataRecord } from '../userDataFiles.ts';
import { isProfileProcess } from './mercariChromePolicy.ts';
import { listProcesses } from './processListing.ts';

/** The ids of the programs that were started on this Chrome profile. */
export async function listProfileProcesses(profileFolder: string): Promise<readonly number[]> {
  const processes = await listProcesses();
  return processes
    .filter(({ commandLine }) => isProfileProcess(commandLine, profileFolder))
    .map(({ processId }) => processId);
}

/** Gives whether the profile is free afterwards. */
export async function endProfileProcesses(profileFolder: string): Promise<boolean> {
  // Asked to end, Chrome still writes what its pages keep.
  for (const signal of ['SIGTERM', 'SIGKILL'] as const) {
    for (const processId of await listProfileProcesses(profileFolder)) {
      endProcess(processId, signal);
    }
    if (await isProfileFreeSoon(profileFolder)) {
      await deleteLocksLeftBehind(profileFolder);
      return true;
    }
  }
  return false;
}

const LAUNCH_RECORD_FILE_NAME = 'mercari-chrome-launch-record.json';

export function recordLaunchedChrome(processId: number, profileFolder: string): void {
  writeUserDataRecord(LAUNCH_RECORD_FILE_NAME, { processId, profileFolder });
}

export function forgetLaunchedChrome(): void {
  deleteUserDataFile(LAUNCH_RECORD_FILE_NAME);
}

/**
 * Ends the Chrome that an earlier run of Selvio left behind. Its id may belong to another program by
 * now, so the command line has to name the profile as well.
 */
export async function endOrphanedChrome(): Promise<void> {
  const { processId, profileFolder } = readUserDataRecord(LAUNCH_RECORD_FILE_NAME).record;
  if (typeof processId !== 'number' || typeof profileFolder !== 'string') return;
  const processIds = await listProfileProcesses(profileFolder);
  // Chrome ends by itself once Selvio is gone. Asked to end meanwhile, it loses the latest cookies.
  if (processIds.includes(processId) && !(await isProfileFreeSoon(profileFolder))) {
    hostLog.warn('[mercari-chrome] 前の起動の Chrome が残っていたので終える');
    await endProfileProcesses(profileFolder);
  }
  forgetLaunchedChrome();
}

const ENDING_LIMIT_MILLISECONDS = 5_000;
const CHECK_INTERVAL_MILLISECONDS = 250;

/** Programs that are ending take a moment to let go of the profile. */
export async function isProfileFreeSoon(profileFolder: string): Promise<boolean> {
  // The checks are not counted: on Windows each one starts a shell.
  const latest = performance.now() + ENDING_LIMIT_MILLISECONDS;
  while ((await listProfileProcesses(profileFolder)).length > 0) {
    if (performance.now() > latest) return false;
    await wait(CHECK_INTERVAL_MILLISECONDS);
  }
  return true;
}

function endProcess(processId: number, signal: NodeJS.Signals): void {
  try {
    process.kill(processId, signal);
  } catch (failure) {
    // The process ended by itself, or is not ours to end; the next check tells.
    hostLog.warn(`[mercari-chrome] プロセス ${processId} を終えられなかった`, failure);
  }
}

/** A killed Chrome leaves its locks. After this PC is renamed, they look like another PC's. */
async function deleteLocksLeftBehind(profileFolder: string): Promise<void> {
  for (const name of ['SingletonLock', 'SingletonCookie', 'SingletonSocket']) {
    await rm(join(profileFolder, name), { force: true });
  }
}
