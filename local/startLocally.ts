// Selvio with all that it needs, on this machine alone.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { CHROMIUM_SWITCHES_OF_USER, findChromiumProgram } from '../scripts/chromiumProgram.ts';
import { takeDebuggingPort } from './electron/debuggingPort.ts';
import { areWindowsShown } from './electron/display.ts';
import { findElectronProgram } from './electron/electronProgram.ts';
import { PROJECT_FOLDER } from './electron/localPaths.ts';
import { deedsAddressOf } from './marketplaces/deedsPage.ts';
import { chromiumSwitchesOfThisMachine } from './onlyThisMachine.ts';
import { DEMO_SELLER } from './selvioServer/sellerState.ts';
import { NEW_SELLER } from './selvioServer/startContent/tryOutState.ts';
import { startTryOut } from './tryOut.ts';

const [{ marketplaces, server }, electronProgram, { port, isRunningAlready }] = await Promise.all([
  startTryOut(join(PROJECT_FOLDER, '.local')),
  findElectronProgram(),
  takeDebuggingPort(),
]);
const chromiumProgram = findChromiumProgram();

const [program, ...programArguments] = electronProgram
  ? [
      electronProgram,
      PROJECT_FOLDER,
      // The page may ask this machine's servers as it asks those of the internet.
      '--disable-features=LocalNetworkAccessChecks',
      ...chromiumSwitchesOfThisMachine(),
      ...CHROMIUM_SWITCHES_OF_USER,
    ]
  : [process.execPath, '--enable-source-maps', join(import.meta.dirname, 'main.js')];

const selvio = spawn(program ?? '', programArguments, {
  stdio: 'inherit',
  // Hears of Ctrl+C from here, once.
  detached: process.platform !== 'win32',
  env: {
    // The Chrome that Mercari needs; the seller's own installed one wins.
    ...(chromiumProgram ? { CHROME_EXECUTABLE: chromiumProgram } : {}),
    ...process.env,
    SELVIO_API_BASE_URL: server.address,
    SELVIO_MARKETPLACE_ORIGINS: JSON.stringify(marketplaces.origins),
    SELVIO_EXECUTOR_WINDOW: '1',
    E2E_CDP_PORT: String(port),
  },
});
let lastSignalAt = Number.NEGATIVE_INFINITY;
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => {
    // One "kill" may come here over several processes, and a second one would not wait for the end.
    const isNew = performance.now() - lastSignalAt > 2000;
    if (isNew || signal === 'SIGINT') selvio.kill(signal);
    lastSignalAt = performance.now();
  });
}

const whereToLook = areWindowsShown()
  ? 'Its window opens in a moment; once closed, another "npm start" brings it back.'
  : 'This machine has no display: "npm run pictures" saves what the windows show.';
console.log(`
Selvio ${isRunningAlready ? 'runs already' : 'is starting'}. ${whereToLook}
  Selvio login      ${DEMO_SELLER.username}   ${DEMO_SELLER.password}
  of a new seller   ${NEW_SELLER.username}      ${NEW_SELLER.password}
                    Each has the same login on the marketplaces.
  In any browser    ${server.address}/web/
  Be a buyer at     ${deedsAddressOf(marketplaces.origins)}
${isRunningAlready ? '' : 'Ctrl+C ends it.\n'}`);

const [exitCode] = await once(selvio, 'exit');
await Promise.all([server.close(), marketplaces.close()]);
process.exit(exitCode ?? 1);
