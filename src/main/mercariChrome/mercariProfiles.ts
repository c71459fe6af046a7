import { existsSync, readdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { app } from 'electron';
import { hostLog } from '../hostLog.ts';
import { readUserDataRecord, writeUserDataRecord, writeUserDataText } from '../userDataFiles.ts';

const SLOT_FILE_NAME = 'mercari-profile.json';
const FOLDER_PREFIX = 'mercari-chrome-profile-';
const SYSTEM_KEY_FILE_NAME = 'selvio-system-key.flag';

/** The Chrome profile that holds Mercari's login. One that can't be used any more is left behind. */
export class MercariProfiles {
  readonly #platform: string;

  constructor(platform: string = process.platform) {
    this.#platform = platform;
  }

  get folder(): string {
    return folderOf(this.#slot);
  }

  /** On a Mac the system's key can't read the login that an earlier version has stored. */
  get hasFormerKey(): boolean {
    return (
      this.#platform === 'darwin' &&
      existsSync(this.folder) &&
      !existsSync(join(this.folder, SYSTEM_KEY_FILE_NAME))
    );
  }

  noteSystemKey(): void {
    if (this.hasFormerKey) writeUserDataText(join(basename(this.folder), SYSTEM_KEY_FILE_NAME), '');
  }

  get #slot(): number {
    const { slot } = readUserDataRecord(SLOT_FILE_NAME).record;
    return typeof slot === 'number' && Number.isSafeInteger(slot) && slot > 0
      ? slot
      : latestSlotOnDisk();
  }

  /** Gives whether the next start of Chrome uses a new, empty profile. */
  moveToNewSlot(): boolean {
    return writeUserDataRecord(SLOT_FILE_NAME, { slot: this.#slot + 1 });
  }

  /** Gives whether it is gone. */
  deleteProfile(): Promise<boolean> {
    return deleteFolder(this.folder);
  }

  /** Profiles left behind still hold old logins. */
  async deleteProfilesLeftBehind(): Promise<void> {
    for (let slot = this.#slot - 1; slot > 0; slot--) await deleteFolder(folderOf(slot));
  }
}

/** The slot in use, as far as the folders tell it without the file. */
function latestSlotOnDisk(): number {
  const folder = app.getPath('userData');
  const slots = (existsSync(folder) ? readdirSync(folder) : []).flatMap((name) => {
    const slot = name.startsWith(FOLDER_PREFIX) ? Number(name.slice(FOLDER_PREFIX.length)) : 0;
    return Number.isSafeInteger(slot) ? slot : [];
  });
  return Math.max(1, ...slots);
}

function folderOf(slot: number): string {
  return join(app.getPath('userData'), `${FOLDER_PREFIX}${slot}`);
}

async function deleteFolder(folder: string): Promise<boolean> {
  try {
    await rm(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
    return true;
  } catch (failure) {
    hostLog.warn('[mercari-chrome] プロファイルのフォルダーを消せなかった', failure);
    return false;
  }
}
