import { app, powerSaveBlocker } from 'electron';
import { hostLog } from '../hostLog.ts';
import { runAfter } from '../hostTimer.ts';
import { readUserDataRecord, writeUserDataRecord } from '../userDataFiles.ts';

const FILE_NAME = 'device-settings.json';

const REREADING_MILLISECONDS = 60_000;

/** What the seller chose for this PC. */
export class DeviceSettings {
  /** Null until the file could be read. */
  #keepsPcAwake: boolean | null = null;
  #powerSaveBlockId: number | null = null;
  #isQuitAllowed = false;

  readKeepsPcAwake(): boolean {
    if (this.#keepsPcAwake === null) {
      const { kind, record } = readUserDataRecord(FILE_NAME);
      // Until the file can be read: a PC that stays awake does less harm than a missed sale.
      if (kind === 'UNREADABLE') return true;
      this.#keepsPcAwake = record.keepsPcAwake === true;
    }
    return this.#keepsPcAwake;
  }

  /** Gives the choice that is in force afterwards. */
  changeKeepsPcAwake(keepsPcAwake: unknown): boolean {
    if (typeof keepsPcAwake !== 'boolean') {
      hostLog.warn('[device] スリープさせない設定の値が真偽でない', typeof keepsPcAwake);
    } else if (writeUserDataRecord(FILE_NAME, { keepsPcAwake })) this.#keepsPcAwake = keepsPcAwake;
    this.apply();
    return this.readKeepsPcAwake();
  }

  /** The PC must not sleep while Selvio withdraws what has sold; the display may. */
  apply(): void {
    const shouldBlock = !this.#isQuitAllowed && this.readKeepsPcAwake();
    if (shouldBlock && this.#powerSaveBlockId === null) {
      this.#powerSaveBlockId = powerSaveBlocker.start('prevent-app-suspension');
    } else if (!shouldBlock && this.#powerSaveBlockId !== null) {
      powerSaveBlocker.stop(this.#powerSaveBlockId);
      this.#powerSaveBlockId = null;
    }
    if (shouldBlock && this.#keepsPcAwake === null) {
      runAfter(REREADING_MILLISECONDS, () => this.apply());
    }
  }

  receiveQuitAllowed(): void {
    this.#isQuitAllowed = true;
    this.apply();
  }
}

export function startAtLogin(): void {
  if (!app.isPackaged) return;
  const { openAtLogin, status } = app.getLoginItemSettings();
  // Setting the item again would undo the seller's choice in the system's settings. There Windows
  // keeps the item itself, and macOS says that it needs the seller's approval.
  if (openAtLogin || status === 'requires-approval') return;
  app.setLoginItemSettings({ openAtLogin: true });
}
