import { join } from 'node:path';
import { Menu, Notification, Tray } from 'electron';
import { readUserDataRecord, writeUserDataRecord } from '../userDataFiles.ts';

const NOTICE_FILE_NAME = 'tray-residency-notice.json';

const ICON_FILE_NAME_BY_PLATFORM: Partial<Record<NodeJS.Platform, string>> = {
  // The ending "Template" tells macOS to colour the icon as the menu bar needs it.
  darwin: 'trayTemplate.png',
  win32: 'tray.ico',
};

type TrayResidencyPorts = { readonly openMainWindow: () => void; readonly quit: () => void };

/** Selvio stays reachable in the tray while its window is closed. */
export class TrayResidency {
  readonly #ports: TrayResidencyPorts;
  // Held, or the icon goes away with the object.
  #tray: Tray | null = null;
  #notice: Notification | null = null;

  constructor(ports: TrayResidencyPorts) {
    this.#ports = ports;
  }

  showIcon(): void {
    const fileName = ICON_FILE_NAME_BY_PLATFORM[process.platform] ?? 'tray.png';
    this.#tray = new Tray(join(import.meta.dirname, '../../build/icons', fileName));
    this.#tray.setToolTip('Selvio');
    this.#tray.setContextMenu(
      Menu.buildFromTemplate([
        { label: 'Selvio を開く', click: this.#ports.openMainWindow },
        { label: '終了する', click: this.#ports.quit },
      ]),
    );
    // On macOS a click opens the menu as well.
    if (process.platform !== 'darwin') this.#tray.on('click', this.#ports.openMainWindow);
  }

  /** Shows its notice the first time only. */
  tellOfResidency(): void {
    if (readUserDataRecord(NOTICE_FILE_NAME).kind !== 'ABSENT') return;
    this.#notice = new Notification({
      title: 'Selvio は動き続けています',
      body: '画面を閉じても、売れた商品の確認などを続けます。終了するときは、Selvio のアイコンから「終了する」を選んでください。',
    });
    this.#notice.on('click', this.#ports.openMainWindow);
    this.#notice.show();
    writeUserDataRecord(NOTICE_FILE_NAME, { isTold: true });
  }
}
