import { app } from 'electron';
import { hostLog, openHostLog } from './hostLog.ts';
import { SelvioHost } from './selvioHost.ts';

openHostLog(app.getPath('logs'));
// Selvio goes on: as long as it runs, what has sold is withdrawn from the other marketplaces.
process.on('uncaughtException', (failure) => hostLog.error('[device] 思いがけない失敗', failure));
process.on('unhandledRejection', (failure) => hostLog.error('[device] 思いがけない失敗', failure));

// In development the process that started this one holds the Selvio server, and may have been killed.
process.once('disconnect', () => process.exit(1));

const debuggingPort = process.env.E2E_CDP_PORT ?? '';
// Whoever reaches Chromium's remote debugging acts as the seller.
if (app.isPackaged) {
  app.commandLine.removeSwitch('remote-debugging-port');
  app.commandLine.removeSwitch('remote-debugging-pipe');
} else if (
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
  // Selvio runs already. That instance opens its main window.
  app.quit();
}
