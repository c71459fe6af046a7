// Selvio with all that it needs, on this machine alone.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { CHROMIUM_SWITCHES_OF_USER } from '../scripts/chromiumProgram.ts';
import { findChromiumProgram } from '../scripts/findChromium.mjs';
import { freePort } from './electron/debuggingPort.ts';
import { areWindowsShown } from './electron/display.ts';
import { findElectronProgram } from './electron/electronProgram.ts';
import { PROJECT_FOLDER } from './electron/localPaths.ts';
import { sellNewestProduct } from './firstSale.ts';
import { deedsAddressOf } from './marketplaces/deedsPage.ts';
import { chromiumSwitchesOfThisMachine } from './onlyThisMachine.ts';
import { readSelvioAddresses, writeSelvioAddresses } from './runningSelvio.ts';
import { logInToMarketplaces, logInToSelvio } from './sellerLogins.ts';
import { platformCode } from './selvioServer/listings/listing.ts';
import { DEMO_SELLER } from './selvioServer/sellerState.ts';
import { NEW_SELLER } from './selvioServer/startContent/tryOutState.ts';
import { SelvioWindows } from './selvioWindows.ts';
import { startTryOut, type TryOut } from './tryOut.ts';

/** After the login. Selvio first looks for sales five seconds later, and then every two minutes. */
const FIRST_BUYER_MILLISECONDS = 10_000;
const STARTER_LOOK_MILLISECONDS = 500;

// After a kill nobody else would end it, and the next start would meet it at the same files.
const starterId = process.ppid;
setInterval(() => process.ppid !== starterId && process.exit(1), STARTER_LOOK_MILLISECONDS);

let addresses = readSelvioAddresses();
let tryOut: TryOut | null = null;
// A second server would write into the files of the first.
if (!addresses) {
  tryOut = await startTryOut(join(PROJECT_FOLDER, '.local'));
  addresses = {
    debuggingPort: await freePort(),
    server: tryOut.server.address,
    marketplaces: tryOut.marketplaces.origins,
  };
  writeSelvioAddresses(addresses);
}
const { debuggingPort, marketplaces: origins, server: serverAddress } = addresses;
const electronProgram = findElectronProgram();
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
  // It ends when the channel does: after a kill of this process it would have no server any more.
  stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
  // Hears of Ctrl+C from here, once.
  detached: process.platform !== 'win32',
  env: {
    // The Chrome that Mercari needs; the seller's own installed one wins.
    ...(chromiumProgram ? { CHROME_EXECUTABLE: chromiumProgram } : {}),
    ...process.env,
    // "npm run pictures" looks at it by the port; Selvio itself drives it by the pipe.
    SELVIO_CHROME_SWITCHES: JSON.stringify([
      ...JSON.parse(process.env.SELVIO_CHROME_SWITCHES || '[]'),
      '--remote-debugging-pipe',
      '--remote-debugging-port=0',
    ]),
    SELVIO_API_BASE_URL: serverAddress,
    SELVIO_MARKETPLACE_ORIGINS: JSON.stringify(origins),
    SELVIO_EXECUTOR_WINDOW: '1',
    E2E_CDP_PORT: String(debuggingPort),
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

const exit = once(selvio, 'exit');

const whereToLook = areWindowsShown()
  ? 'Its window opens in a moment; once closed, another "npm start" brings it back.'
  : 'Without a display, "npm run pictures" shows its windows; README.md tells how to press something.';
const firstSale = `
The shop logs in by itself. Watch the books in its list, "推理小説の文庫本 10 冊セット": they are on sale on
five marketplaces. About 15 seconds later somebody buys them on Rakuma, and Selvio withdraws them from
the other four.
`;
console.log(`
Selvio ${tryOut ? 'is starting' : 'runs already'}. ${whereToLook}
${tryOut?.isNew ? firstSale : ''}
  Be a buyer        ${deedsAddressOf(origins)}   Selvio sees it within two minutes.
  Be a new seller   Press "ログアウト", then log in: ${NEW_SELLER.username}   ${NEW_SELLER.password}
  The shop's login  ${DEMO_SELLER.username}   ${DEMO_SELLER.password}
                    Each has the same login on the marketplaces, whose pages have a button for it.
  In any browser    ${serverAddress}/web/
${tryOut ? 'Ctrl+C ends it.\n' : ''}`);

if (tryOut?.isNew) {
  openShop(tryOut).catch((failure: unknown) => {
    console.error(
      'The shop could not be logged in from here. Log in as the first seller.',
      failure,
    );
  });
}

const [exitCode] = await exit;
await Promise.all([tryOut?.server.close(), tryOut?.marketplaces.close()]);
process.exit(exitCode ?? 1);

async function openShop(opened: TryOut): Promise<void> {
  const windows = await SelvioWindows.connect(debuggingPort);
  await logInToMarketplaces(windows, origins, platformCode.options);
  await logInToSelvio(windows);
  await windows.disconnect();
  await wait(FIRST_BUYER_MILLISECONDS);
  sellNewestProduct(opened, (event) => {
    console.log(`${new Date().toLocaleTimeString('en-GB')}  ${event}`);
  });
}
