// Selvio with all that it needs, on this machine alone.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { CHROMIUM_SWITCHES_OF_USER, findChromiumProgram } from '../scripts/chromiumProgram.ts';
import { takeDebuggingPort } from './electron/debuggingPort.ts';
import { areWindowsShown } from './electron/display.ts';
import { findElectronProgram } from './electron/electronProgram.ts';
import { PROJECT_FOLDER } from './electron/localPaths.ts';
import { sellNewestProduct } from './firstSale.ts';
import { deedsAddressOf } from './marketplaces/deedsPage.ts';
import { chromiumSwitchesOfThisMachine } from './onlyThisMachine.ts';
import { logInToMarketplaces, logInToSelvio } from './sellerLogins.ts';
import { platformCode } from './selvioServer/listings/listing.ts';
import { DEMO_SELLER } from './selvioServer/sellerState.ts';
import { NEW_SELLER } from './selvioServer/startContent/tryOutState.ts';
import { SelvioWindows } from './selvioWindows.ts';
import { startTryOut, type TryOut } from './tryOut.ts';

/** After the login. Selvio first looks for sales five seconds later, and then every two minutes. */
const FIRST_BUYER_MILLISECONDS = 10_000;
/** Well above what the first start of all takes, for whoever starts Selvio a second time meanwhile. */
const ADDRESSES_LIMIT_MILLISECONDS = 60_000;

const folder = join(PROJECT_FOLDER, '.local');
/** Where the running Selvio has its server and marketplaces. */
const addressesFile = join(folder, 'addresses.json');

const { port, isRunningAlready } = await takeDebuggingPort();
if (!isRunningAlready) rmSync(addressesFile, { force: true });
// A second server would write into the files of the first.
const [tryOut, electronProgram] = await Promise.all([
  isRunningAlready ? null : startTryOut(folder),
  findElectronProgram(),
]);
if (tryOut) {
  const { marketplaces, server } = tryOut;
  writeFileSync(addressesFile, JSON.stringify([server.address, marketplaces.origins]));
}
const latest = performance.now() + ADDRESSES_LIMIT_MILLISECONDS;
while (!existsSync(addressesFile)) {
  if (performance.now() > latest) {
    console.error(
      'Selvio runs already, but does not tell where its server is. End it with Ctrl+C where it was\nstarted, then start again.',
    );
    process.exit(1);
  }
  await wait(100);
}
const [serverAddress, origins]: [string, MarketplaceOrigins] = JSON.parse(
  readFileSync(addressesFile, 'utf8'),
);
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
    // "npm run pictures" looks at it by the port; Selvio itself drives it by the pipe.
    SELVIO_CHROME_SWITCHES: JSON.stringify([
      ...JSON.parse(process.env.SELVIO_CHROME_SWITCHES || '[]'),
      '--remote-debugging-pipe',
      '--remote-debugging-port=0',
    ]),
    SELVIO_API_BASE_URL: serverAddress,
    SELVIO_MARKETPLACE_ORIGINS: JSON.stringify(origins),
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

const exit = once(selvio, 'exit');

const whereToLook = areWindowsShown()
  ? 'Its window opens in a moment; once closed, another "npm start" brings it back.'
  : 'Without a display, "npm run pictures" shows its windows; README.md tells how to press something.';
const firstSale = `
The shop logs in by itself. Watch the books in its list: they are on sale on five marketplaces. About
15 seconds later somebody buys them on Rakuma, and Selvio withdraws them from the other four.
`;
console.log(`
Selvio ${isRunningAlready ? 'runs already' : 'is starting'}. ${whereToLook}
${tryOut?.isNew ? firstSale : ''}
  Be a buyer        ${deedsAddressOf(origins)}   Selvio sees it within two minutes.
  Be a new seller   Press "ログアウト", then log in: ${NEW_SELLER.username}   ${NEW_SELLER.password}
  The shop's login  ${DEMO_SELLER.username}   ${DEMO_SELLER.password}
                    Each has the same login on the marketplaces, whose pages have a button for it.
  In any browser    ${serverAddress}/web/
${isRunningAlready ? '' : 'Ctrl+C ends it.\n'}`);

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
  const windows = await SelvioWindows.connect(port);
  await logInToMarketplaces(windows, origins, platformCode.options);
  await logInToSelvio(windows);
  await windows.disconnect();
  await wait(FIRST_BUYER_MILLISECONDS);
  sellNewestProduct(opened, (event) => {
    console.log(`${new Date().toLocaleTimeString('en-GB')}  ${event}`);
  });
}
