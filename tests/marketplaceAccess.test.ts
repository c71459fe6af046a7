import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { isRunning } from '#local/isRunning.ts';
import { CERTIFICATE_FILE, certificateSwitch } from '#local/marketplaces/http2Server.ts';
import { type Marketplaces, startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import { logInToMercari } from '#local/sellerLogins.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { inExecutorWindow, inMainWindow } from '#local/selvioWindows.ts';
import { logIn, mercariChromeEnvironment } from './support/marketplaceLogins.ts';
import {
  newUserDataFolder,
  type RunningSelvio,
  startSelvio,
  type UserDataFolder,
} from './support/runningSelvio.ts';

const { PLATFORM_PAGE, SESSION_COOKIES, WITHOUT_CREDENTIALS } = SendingContext;

let server: SelvioServer;
let marketplaces: Marketplaces;
let userDataFolder: UserDataFolder;
let launchRecordPath: string;
let selvio: RunningSelvio;

beforeAll(async () => {
  [server, marketplaces, userDataFolder] = await Promise.all([
    startSelvioServer(),
    startMarketplaces({ speakHttp2: true }),
    newUserDataFolder(),
  ]);
  launchRecordPath = join(userDataFolder.path, 'mercari-chrome-launch-record.json');
  vi.stubGlobal('selvioBridge', { marketplaceOrigins: JSON.stringify(marketplaces.origins) });
  selvio = await start();
});

afterAll(async () => {
  await selvio.quit();
  await Promise.all([server.close(), marketplaces.close()]);
  await userDataFolder[Symbol.asyncDispose]();
});

test('logins made in their windows serve every kind of request, also after a restart', async () => {
  await logIn(selvio, marketplaces.origins, 'RAKUMA');
  await logIn(selvio, marketplaces.origins, 'YAHOO');
  await logInToMercari(selvio, marketplaces.origins);
  const readStatuses = () =>
    Promise.all([
      accountStatusOf('RAKUMA', WITHOUT_CREDENTIALS),
      accountStatusOf('RAKUMA', SESSION_COOKIES),
      accountStatusOf('RAKUMA', PLATFORM_PAGE),
      accountStatusOf('YAHOO_FURIMA', PLATFORM_PAGE),
      accountStatusOf('MERCARI', PLATFORM_PAGE),
    ]);
  await expect.poll(readStatuses).toEqual([302, 200, 200, 200, 200]);
  await selvio.quit();
  selvio = await start();
  await expect.poll(readStatuses).toEqual([302, 200, 200, 200, 200]);
});

test.each([
  ['RAKUMA', SESSION_COOKIES, 'rakumaWeb'],
  ['RAKUMA', PLATFORM_PAGE, 'rakumaWeb'],
  ['YAHOO_FURIMA', PLATFORM_PAGE, 'yahooFurimaWeb'],
  ['MERCARI', PLATFORM_PAGE, 'mercariInterface'],
] as const)('a message to %s (%s) whose connection drops arrives once', async (code, way, host) => {
  if (code === 'MERCARI') await logInToMercari(selvio, marketplaces.origins);
  const { state } = marketplaces;
  // The connection that dropped before may have crashed Chromium's network process, which starts again by itself.
  await expect.poll(() => accountStatusOf(code, way)).toEqual(expect.any(Number));
  state.setTrouble(host, { kind: 'ANSWER_LOST' });
  onTestFinished(() => state.setTrouble(host, null));
  const requestCount = state.receivedRequests.length;
  expect(await accountStatusOf(code, way, PlatformRequestMethod.POST)).toBe('CONNECTION_FAILED');
  const arrived = state.receivedRequests.slice(requestCount);
  expect(arrived).toEqual([expect.stringContaining(`${host} POST`)]);
});

test('nothing that Selvio opens is outside this machine', async () => {
  // This machine too, but by a name that none of its programs needs.
  const url = server.address.replace('127.0.0.1', '0.0.0.0');
  const notFound = { ok: false, error: expect.stringContaining('ERR_NAME_NOT_RESOLVED') };
  await inMainWindow(selvio, 'mercariChromePreparePage')();
  expect(await inMainWindow(selvio, 'mercariChromeGoto')(url)).toEqual(notFound);
  const platformKey = 'EBAY';
  const page = { platformKey, url, code: '1', forceReload: true };
  const execute = inExecutorWindow(selvio, 'platformSessionExecutePage');
  expect(await execute({ ...page, timeoutMs: 20_000 })).toMatchObject(notFound);
  const request = { platformKey, url, method: 'GET', headers: {}, body: null, hasFiles: false };
  const options = { withCookies: false, shouldFollowRedirects: false, timeoutMs: 20_000 };
  const send = inExecutorWindow(selvio, 'platformSessionSendRequest');
  expect(await send({ ...request, ...options })).toEqual({
    ok: false,
    reason: 'CONNECTION_FAILED',
  });
});

test('a logout ends the login of one marketplace and leaves the others', async () => {
  await logIn(selvio, marketplaces.origins, 'RAKUMA');
  await logIn(selvio, marketplaces.origins, 'YAHOO');
  const { hostname } = new URL(marketplaces.origins.rakumaWeb);
  const clearing = { platformKey: 'RAKUMA', cookieDomains: [`.${hostname}`] };
  expect(await inMainWindow(selvio, 'platformSessionClear')(clearing)).toEqual({ ok: true });
  expect(await accountStatusOf('RAKUMA', SESSION_COOKIES)).toBe(302);
  expect(await accountStatusOf('YAHOO_FURIMA', SESSION_COOKIES)).toBe(200);
});

test('a Chrome for Mercari that is killed is told to both windows and found again', async () => {
  await logInToMercari(selvio, marketplaces.origins);
  // Killed right after the login, Chrome would not have written it down.
  await inExecutorWindow(selvio, 'mercariChromeRestart')();
  const pages = await Promise.all([selvio.mainPage(), selvio.executorPage()]);
  for (const page of pages) {
    await page.evaluate(
      'selvioBridge.onMercariChromeEvent(({ type }) => { window.heard = type; })',
    );
  }
  process.kill(launchedChromeId(), 'SIGKILL');
  await Promise.all(pages.map((page) => page.waitForFunction('window.heard === "browser-closed"')));
  expect(await accountStatusOf('MERCARI', PLATFORM_PAGE)).toBe(200);
});

test('a start ends the Chrome of a killed Selvio, and no program that has its id by now', async () => {
  await inMainWindow(selvio, 'mercariChromePreparePage')();
  const chromeId = launchedChromeId();
  // A Chrome that hangs does not notice that Selvio is gone.
  process.kill(chromeId, 'SIGSTOP');
  await selvio.kill();
  selvio = await start();
  await expect.poll(() => isRunning(chromeId)).toBe(false);

  await selvio.quit();
  const otherProgram = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
  onTestFinished(() => void otherProgram.kill());
  const profileFolder = join(userDataFolder.path, 'mercari-chrome-profile-1');
  writeFileSync(launchRecordPath, JSON.stringify({ processId: otherProgram.pid, profileFolder }));
  selvio = await start();
  await expect.poll(() => existsSync(launchRecordPath)).toBe(false);
  expect(otherProgram.exitCode ?? otherProgram.signalCode).toBeNull();
});

function start(): Promise<RunningSelvio> {
  return startSelvio({
    userDataFolder: userDataFolder.path,
    apiBaseUrl: server.address,
    marketplaceOrigins: marketplaces.origins,
    switches: [certificateSwitch()],
    environment: { ...mercariChromeEnvironment(), NODE_EXTRA_CA_CERTS: CERTIFICATE_FILE },
  });
}

function launchedChromeId(): number {
  return JSON.parse(readFileSync(launchRecordPath, 'utf8')).processId;
}

const clock = { now: () => new Date(), nowAfter: () => new Date() };
const waiting = {
  waitMilliseconds: (milliseconds: number) => wait(milliseconds, undefined, { ref: false }),
};
const requestPacing = new PlatformRequestPacing(
  { clock, wait: waiting, holdLog: { logSendingHeld: () => {} } },
  {
    defaultUnitRestMilliseconds: 0,
    unitRestMillisecondsByPlatformCode: {},
    sendingHoldMillisecondsAfterRateLimits: [],
  },
);

/** Of the answer to the executor window when it asks for the seller's account. */
async function accountStatusOf(
  platformCode: 'MERCARI' | 'RAKUMA' | 'YAHOO_FURIMA',
  sendingContext: SendingContext,
  method = PlatformRequestMethod.GET,
): Promise<number | string> {
  // Reads the marketplaces' addresses when it is loaded.
  const { createPlatformSession } = await import(
    '#executor/platformSessions/sessions/platformSession.ts'
  );
  const { mercariInterface, rakumaWeb, yahooFurimaWeb } = marketplaces.origins;
  const session = createPlatformSession(platformCode, {
    platformSessionBridge: {
      platformSessionSendRequest: inExecutorWindow(selvio, 'platformSessionSendRequest'),
      platformSessionExecutePage: inExecutorWindow(selvio, 'platformSessionExecutePage'),
    },
    mercariBrowser: { mercariChromeEval: inExecutorWindow(selvio, 'mercariChromeEval') },
    mercariPageReadiness: { preparePage: inExecutorWindow(selvio, 'mercariChromePreparePage') },
    clock,
    wait: waiting,
    proofClock: clock,
    proofIds: { newProofId: randomUUID },
    newBoundary: randomUUID,
    requestPacing,
  });
  const exchange = await session.sendRequest({
    ...SAMPLE_REQUEST,
    method,
    platformCode,
    url: {
      MERCARI: `${mercariInterface}/users/get_profile`,
      RAKUMA: `${rakumaWeb}/mypage`,
      YAHOO_FURIMA: `${yahooFurimaWeb}/api/user/v1/users/self`,
    }[platformCode],
    headers: platformCode === 'MERCARI' ? { 'x-platform': 'web' } : {},
    sendingContext,
    timeoutMilliseconds: 20_000,
  });
  return exchange.isReceived ? exchange.response.httpStatus : exchange.notReceivedReason;
}
