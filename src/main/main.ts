import { app } from 'electron';
import { hostLog, openHostLog } from './hostLog.ts';
import { SelvioHost } from './selvioHost.ts';

openHostLog(app.getPath('logs'));
// Selvio goes on: as long as it runs, what has sold is withdrawn from the other marketplaces.
process.on('uncaughtException', (failure) => hostLog.error('[device] 思いがけない失敗', failure));
process.on('unhandledRejection', (failure) => hostLog.error('[device] 思いがけない失敗', failure));

const debuggingPort = process.env.E2E_CDP_PORT ?? '';
// Whoever reaches the port acts as the seller.
if (
  !app.isPackaged &&
  /^\d{1,5}$/.test(debuggingPort) &&
  Number(debuggingPort) >= 1 &&
  Number(debuggingPort) <= 65_535
) {
  app.commandLine.appendSwitch('remote-debugging-port', debuggingPort);
}

if (app.requestSingleInstanceLock()) {
  const host = new SelvioHost();
  host.register();
  app.whenReady().then(() => host.start());
} else {
  // The instance that runs opens its main window.
  app.quit();
}
