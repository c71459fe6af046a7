import { Menu, type MenuItemConstructorOptions } from 'electron';
import { CONTACT_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { MainWindow } from './mainWindow.ts';

export function setApplicationMenu(mainWindow: Pick<MainWindow, 'openWith'>): void {
  Menu.setApplicationMenu(
    Menu.buildFromTemplate([
      ...(process.platform === 'darwin' ? [MACOS_APPLICATION_MENU] : []),
      EDIT_MENU,
      {
        label: 'ヘルプ',
        submenu: [
          {
            label: 'お問い合わせ',
            click: () =>
              mainWindow.openWith(BRIDGE_MEMBERS.onAppNavigate, CONTACT_SCREEN_PATH_IN_FRAME),
          },
        ],
      },
    ]),
  );
}

// Electron's own names for these are English everywhere.
const MACOS_APPLICATION_MENU: MenuItemConstructorOptions = {
  label: 'Selvio',
  submenu: [
    { role: 'about', label: 'Selvio について' },
    { type: 'separator' },
    { role: 'services', label: 'サービス' },
    { type: 'separator' },
    { role: 'hide', label: 'Selvio を隠す' },
    { role: 'hideOthers', label: 'ほかを隠す' },
    { role: 'unhide', label: 'すべてを表示' },
    { type: 'separator' },
    { role: 'quit', label: 'Selvio を終了' },
  ],
};

const EDIT_MENU: MenuItemConstructorOptions = {
  label: '編集',
  submenu: [
    { role: 'undo', label: '元に戻す' },
    { role: 'redo', label: 'やり直す' },
    { type: 'separator' },
    { role: 'cut', label: '切り取り' },
    { role: 'copy', label: 'コピー' },
    { role: 'paste', label: '貼り付け' },
    { role: 'selectAll', label: 'すべて選択' },
  ],
};
