import { Menu } from 'electron';
import type { MainWindow } from './mainWindow.ts';

const CONTACT_SCREEN_PATH = '/screens/contact';

export function setApplicationMenu(mainWindow: Pick<MainWindow, 'openWith'>): void {
  Menu.setApplicationMenu(
    Menu.buildFromTemplate([
      ...(process.platform === 'darwin' ? [{ role: 'appMenu' } as const] : []),
      { role: 'editMenu' },
      {
        label: 'ヘルプ',
        submenu: [
          {
            label: 'お問い合わせ',
            click: () => mainWindow.openWith('app:navigate', CONTACT_SCREEN_PATH),
          },
        ],
      },
    ]),
  );
}
