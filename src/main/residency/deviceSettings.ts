import { app, powerSaveBlocker } from 'electron';
import { hostLog } from '../hostLog.ts';
import { readUserDataJson, writeUserDataJson } from '../userDataFiles.ts';

const FILE_NAME = 'device-settings.json';

/** What the seller chose for this PC. */
export class DeviceSettings {
  #powerSaveBlockId: number | null = null;
  #isQuitAllowed = false;

  readKeepsPcAwake(): boolean {
    const kept = readUserDataJson(FILE_NAME);
    return (
      typeof kept === 'object' &&
      kept !== null &&
      'keepsPcAwake' in kept &&
      kept.keepsPcAwake === true
    );
  }

  /** Gives the choice that is in force afterwards. */
  changeKeepsPcAwake(keepsPcAwake: unknown): boolean {
    if (typeof keepsPcAwake === 'boolean') writeUserDataJson(FILE_NAME, { keepsPcAwake });
    else hostLog.warn('[device] スリープさせない設定の値が真偽でない', typeof keepsPcAwake);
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
  }

  receiveQuitAllowed(): void {
    this.#isQuitAllowed = true;
    this.apply();
  }
}

export function startAtLogin(): void {
  if (!app.isPackaged) return;
  const { openAtLogin, status } = app.getLoginItemSettings();
  // Set again, it would undo the seller's choice in the system's settings. There Windows keeps the item
  // itself, and macOS says that it needs the seller's approval.
  if (openAtLogin || status === 'requires-approval') return;
  app.setLoginItemSettings({ openAtLogin: true });
}
