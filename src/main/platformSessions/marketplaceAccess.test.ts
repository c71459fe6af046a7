import { rm } from 'node:fs/promises';
import { app } from 'electron';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { localChromium } from '#local/electron/chromium.ts';
import { LocalBrowserWindow } from '#local/electron/localWindows.ts';
import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { type MarketplaceAnswer, redirect } from '#local/marketplaces/marketplaceRoutes.ts';
import { type Marketplaces, startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type {
  PlatformCookieRequest,
  PlatformPageScript,
} from '#shared/windowBridge/bridgeRecords.ts';
import { sendHostNotice } from '../windowChannels.ts';
import { sendCookieRequest } from './cookieRequests.ts';
import { clearLogin } from './cookieStores.ts';
import { HiddenPlatformPages } from './hiddenPages.ts';
import { PlatformLoginWindows } from './loginWindows.ts';

const userDataFolder = await vi.hoisted(async () => {
  const { mkdtempSync } = await import('node:fs');
  const { tmpdir } = await import('node:os');
  process.env.SELVIO_USER_DATA = mkdtempSync(`${tmpdir()}/selvio-marketplace-access-`);
  return process.env.SELVIO_USER_DATA;
});
vi.mock('electron', () => import('#local/electron/index.ts'));
vi.mock('../hostLog.ts');
vi.mock('../windowChannels.ts', () => ({ sendHostNotice: vi.fn() }));

let marketplaces: Marketplaces;
let origins: MarketplaceOrigins;
let pages: HiddenPlatformPages;

beforeAll(async () => {
  marketplaces = await startMarketplaces();
  origins = marketplaces.origins;
  pages = new HiddenPlatformPages(origins);
  app.on('window-all-closed', () => {}); // or it quits
  await app.whenReady();
});

afterEach(() => {
  marketplaces.state.setTrouble('rakumaWeb', null);
});

afterAll(async () => {
  await localChromium.stop();
  await marketplaces.close();
  await rm(userDataFolder, { recursive: true, force: true, maxRetries: 5 });
});

function request(changes: Partial<PlatformCookieRequest>): Promise<unknown> {
  return sendCookieRequest({
    platformKey: 'RAKUMA',
    method: 'GET',
    url: `${origins.rakumaWeb}/mypage`,
    headers: {},
    body: null,
    hasFiles: false,
    withCookies: true,
    shouldFollowRedirects: false,
    timeoutMs: 60_000,
    ...changes,
  } satisfies PlatformCookieRequest);
}

function script(changes: Partial<PlatformPageScript>) {
  return pages.executePage({
    platformKey: 'RAKUMA',
    url: `${origins.rakumaWeb}/`,
    code: 'document.title',
    timeoutMs: 60_000,
    forceReload: false,
    ...changes,
  });
}

const { mailAddress, password } = DEMO_ACCOUNT;
const LOGIN_POST = {
  method: 'POST',
  headers: { 'content-type': 'application/x-www-form-urlencoded' },
  body: btoa(String(new URLSearchParams({ mailAddress, password }))),
};

test('a login lives in the cookies of its marketplace until they are cleared', async () => {
  expect(await request({})).toMatchObject({ ok: true, httpStatus: 302 });
  expect(await request({ shouldFollowRedirects: true })).toMatchObject({
    httpStatus: 200,
    finalUrl: `${origins.rakumaWeb}/users/sign_in`,
  });
  await request({ ...LOGIN_POST, url: `${origins.rakumaWeb}/users/sign_in` });
  expect(await request({})).toMatchObject({ httpStatus: 200 });
  expect(await request({ withCookies: false })).toMatchObject({ httpStatus: 302 });
  expect(await request({ platformKey: 'MERCARI_SHOPS' })).toMatchObject({ httpStatus: 302 });
  expect(await script({ url: `${origins.rakumaWeb}/mypage` })).toMatchObject({
    value: 'マイページ',
  });

  const { hostname } = new URL(origins.rakumaWeb);
  expect(await clearLogin('RAKUMA', ['example.com'], origins)).toEqual({ ok: true });
  expect(await request({})).toMatchObject({ httpStatus: 200 });
  expect(await clearLogin('RAKUMA', [`.${hostname}`], origins)).toEqual({ ok: true });
  expect(await request({})).toMatchObject({ httpStatus: 302 });
});

test("a logout takes what the marketplace's pages have stored, and leaves the others'", async () => {
  const inBoth = async (code: string) => [
    await script({ code }),
    await script({ platformKey: 'YAHOO_AUCTION', url: `${origins.yahooAuction}/`, code }),
  ];
  await inBoth(`localStorage.setItem('address', '東京都')`);
  await clearLogin('RAKUMA', [new URL(origins.rakumaWeb).hostname], origins);
  // An open page hears of it a moment later.
  await expect
    .poll(() => inBoth(`localStorage.getItem('address')`))
    .toMatchObject([{ value: null }, { value: '東京都' }]);
});

test.each([
  {
    platformKey: 'RAKUMA',
    clearedKey: 'RAKUMA',
    login: ['rakumaWeb', '/users/sign_in'],
    account: ['rakumaWeb', '/mypage'],
    httpStatus: 302,
  },
  {
    platformKey: 'YAHOO_AUCTION',
    clearedKey: 'YAHOO',
    login: ['yahooLogin', '/config/login'],
    account: ['yahooAuction', '/api/myauction/v1/myauction/items/selling'],
    httpStatus: 401,
  },
] as const)(
  'a login of $platformKey that is answered after a logout from $clearedKey does not hold',
  async ({
    platformKey,
    clearedKey,
    login: [host, loginPath],
    account: [accountHost, accountPath],
    httpStatus,
  }) => {
    const { state } = marketplaces;
    state.setTrouble(host, { kind: 'SLOW', milliseconds: 200 });
    const requestCount = state.receivedRequests.length;
    const url = origins[host] + loginPath;
    const lateAnswer = request({ ...LOGIN_POST, platformKey, url });
    await expect.poll(() => state.receivedRequests.length).toBeGreaterThan(requestCount);
    state.setTrouble(host, null);
    await clearLogin(clearedKey, [new URL(url).hostname], origins);
    await lateAnswer;
    const accountUrl = origins[accountHost] + accountPath;
    expect(await request({ platformKey, url: accountUrl })).toMatchObject({ httpStatus });
  },
);

test('a login that is sent while a logout runs does not hold', async () => {
  const url = `${origins.rakumaWeb}/users/sign_in`;
  const clearing = clearLogin('RAKUMA', [new URL(url).hostname], origins);
  await Promise.all([request({ ...LOGIN_POST, url }), clearing]);
  expect(await request({})).toMatchObject({ httpStatus: 302 });
});

test('the two yahoo marketplaces lose their common login together', async () => {
  const selling = {
    platformKey: 'YAHOO_AUCTION',
    url: `${origins.yahooAuction}/api/myauction/v1/myauction/items/selling`,
  };
  await request({ ...LOGIN_POST, url: `${origins.yahooLogin}/config/login`, platformKey: 'YAHOO' });
  expect(await request(selling)).toMatchObject({ httpStatus: 200 });
  await clearLogin('YAHOO', [new URL(origins.yahooFurimaWeb).hostname], origins);
  expect(await request(selling)).toMatchObject({ httpStatus: 401 });
});

test.each(['SILENT', 'ENDLESS'] as const)('a %s answer ends with the time limit', async (kind) => {
  marketplaces.state.setTrouble('rakumaWeb', { kind });
  expect(await request({ timeoutMs: 300 })).toEqual({
    ok: false,
    reason: 'TIMED_OUT',
  });
});

test('a request may name a page of another host as the one that it comes from', async () => {
  const referer = `${origins.yahooAuction}/jp/auction/x1`;
  expect(await request({ headers: { referer } })).toMatchObject({ ok: true });
});

test.each<[string, Partial<PlatformCookieRequest>]>([
  ['a header with a second line', { headers: { accept: 'a\r\nx-second: b' } }],
  ['a file', { url: 'file:///etc/passwd' }],
  ['another method', { method: 'CONNECT' }],
])('a request for %s is not sent', async (_case, changes) => {
  const requestCount = marketplaces.state.receivedRequests.length;
  expect(await request(changes)).toEqual({ ok: false, reason: 'CONNECTION_FAILED' });
  expect(marketplaces.state.receivedRequests).toHaveLength(requestCount);
});

test.each([
  ['GET', 2, null],
  ['POST', 1, 'bmFtZQ=='],
  ['DELETE', 1, null],
])('a %s whose answer is lost arrives %i times', async (method, times, body) => {
  const { state } = marketplaces;
  state.setTrouble('rakumaWeb', { kind: 'ANSWER_LOST' });
  const requestCount = state.receivedRequests.length;
  expect(await request({ method, body })).toEqual({ ok: false, reason: 'CONNECTION_FAILED' });
  expect(state.receivedRequests).toHaveLength(requestCount + times);
});

test('bytes reach the marketplace and come back unchanged', async () => {
  const bytes = Buffer.from([0, 255, 13, 10, 128]);
  const answer = { httpStatus: 200, body: bytes };
  marketplaces.state.setTrouble('rakumaWeb', { kind: 'REFUSED', answer });
  expect(await request({})).toMatchObject({ body: bytes.toString('base64') });
});

test('scripts of a marketplace run one after the other in one page', async () => {
  const answers = await Promise.all([
    script({ code: 'fetch(location).then(() => (window.n = 1))' }),
    script({ code: '(window.n += 1)' }),
    script({ code: 'Promise.reject(new Error("not there"))' }),
    script({ code: 'typeof window.n', forceReload: true }),
  ]);
  expect(answers).toEqual([
    { ok: true, value: 1, httpStatus: 200 },
    { ok: true, value: 2, httpStatus: 200 },
    { ok: false, error: 'not there', httpStatus: 200 },
    { ok: true, value: 'undefined', httpStatus: 200 },
  ]);
});

test('a page that shows a message goes on by itself', async () => {
  expect(await script({ code: 'alert("?"), confirm("?")' })).toMatchObject({ value: false });
});

test('a page goes back to its address after a script has moved it', async () => {
  await script({ code: 'history.pushState(null, "", "/elsewhere")' });
  expect(await script({ code: 'location.pathname' })).toMatchObject({ value: '/' });
});

test.each<[string, () => MarketplaceAnswer, object]>([
  ['refused', () => ({ httpStatus: 429, body: 'Too Many Requests' }), { httpStatus: 429 }],
  ['refused without a word', () => ({ httpStatus: 429 }), { httpStatus: 429 }],
  ['led to another site', () => redirect(`${origins.yahooFurimaWeb}/`), { value: 'Yahoo!フリマ' }],
])('a document that is %s is asked for anew the next time', async (_case, answer, told) => {
  marketplaces.state.setTrouble('rakumaWeb', { kind: 'REFUSED', answer: answer() });
  expect(await script({ forceReload: true })).toMatchObject(told);
  marketplaces.state.setTrouble('rakumaWeb', null);
  expect(await script({})).toEqual({ ok: true, value: 'ラクマ', httpStatus: 200 });
});

test('a script whose time runs out while it waits for its turn never runs', async () => {
  await script({});
  const requestCount = marketplaces.state.receivedRequests.length;
  const answers = await Promise.all([
    script({ code: 'new Promise(() => {})', timeoutMs: 300 }),
    script({ code: `fetch('/mypage', { method: 'POST' })`, timeoutMs: 200 }),
  ]);
  expect(answers).toMatchObject(Array(2).fill({ error: expect.stringContaining('timeout') }));
  expect(marketplaces.state.receivedRequests).toHaveLength(requestCount);
});

test.each([
  ['hangs', { code: 'while (true);', scriptTimeoutMs: 1_000 }, 'timeout', () => {}],
  ['crashes', { code: 'new Promise(() => {})' }, 'crashed', crashLastPage],
])('a page that %s is told and replaced', async (_case, asked, failure, endPage) => {
  pages.dropPage('RAKUMA');
  await script({});
  const answer = script({ ...asked, timeoutMs: 90_000 });
  endPage();
  expect(await answer).toMatchObject({ ok: false, error: expect.stringContaining(failure) });
  expect(await script({})).toMatchObject({ ok: true });
});

async function crashLastPage(): Promise<void> {
  const page = await LocalBrowserWindow.getAllWindows().at(-1)?.webContents.page;
  page?.send('Page.crash').catch(() => {});
}

test("Yahoo! Flea Market's page works with its second host, and no page with any other", async () => {
  const send = (from: keyof MarketplaceOrigins, to: keyof MarketplaceOrigins) =>
    script({
      platformKey: from,
      url: `${origins[from]}/`,
      code: `fetch('${origins[to]}/', {
        method: 'PUT',
        headers: { 'content-type': 'application/json', 'x-csrf-token': 'crumb' },
        credentials: 'include',
      }).then(({ headers, status }) => [status, headers.has('date')])`,
    });
  expect(await send('yahooFurimaWeb', 'yahooFurimaSecure')).toMatchObject({
    value: [404, true],
  });
  expect(await send('yahooFurimaWeb', 'yahooAuction')).toMatchObject({ ok: false });
  expect(await send('yahooAuction', 'yahooFurimaSecure')).toMatchObject({ ok: false });
});

test('a login window closes once the executor has confirmed the login', async () => {
  const verdicts = ['LOGGED_OUT', 'CONFIRMED'];
  const sendExecutorRequest = vi.fn(async ({ requestKind }) => ({
    isRelayed: true as const,
    executorAnswer: {
      isAnswered: true,
      requestKind,
      loginWindowCheckVerdict: verdicts.shift(),
    },
  }));
  const loginWindows = new PlatformLoginWindows({
    executorRequests: { sendExecutorRequest },
    marketplaceOrigins: origins,
  });
  const { yahooLogin, yahooFurimaWeb } = origins;
  expect(await loginWindows.openLogin('YAHOO', `${yahooLogin}/config/login`)).toEqual({ ok: true });
  expect(sendExecutorRequest).not.toHaveBeenCalled();
  await loginWindows.openLogin('YAHOO', `${yahooFurimaWeb}/`);
  await expect.poll(() => sendExecutorRequest).toHaveBeenCalledTimes(1);
  expect(sendHostNotice).not.toHaveBeenCalled();
  await loginWindows.openLogin('YAHOO', `${yahooFurimaWeb}/`);
  await expect
    .poll(() => sendHostNotice)
    .toHaveBeenCalledWith('main', BRIDGE_MEMBERS.onPlatformSessionLoginClosed, {
      platformKey: 'YAHOO',
    });
  expect(sendExecutorRequest).toHaveBeenCalledWith({
    requestKind: 'CHECK_LOGIN_FOR_LOGIN_WINDOW',
    platformCode: 'YAHOO_FURIMA',
  });
});

test('a login may open an empty window, and never holds the seller back', async () => {
  const loginWindows = new PlatformLoginWindows({
    executorRequests: { sendExecutorRequest: vi.fn() },
    marketplaceOrigins: origins,
  });
  const loginUrl = `${origins.yahooLogin}/config/login`;
  await loginWindows.openLogin('YAHOO_AUCTION', loginUrl);
  const page = LocalBrowserWindow.getAllWindows().at(-1)?.webContents;
  const opened = new Promise((resolve) => page?.once('did-create-window', resolve));
  await page?.executeJavaScript(`open('').location = '/'; null`, true);
  await opened;

  await page?.executeJavaScript('onbeforeunload = (event) => event.preventDefault(); null', true);
  expect(await loginWindows.openLogin('YAHOO_AUCTION', `${loginUrl}?again`)).toEqual({ ok: true });
  await expect.poll(() => page?.getURL()).toBe(`${loginUrl}?again`);
});

test('a login window without a connection is closed again and told', async () => {
  const loginWindows = new PlatformLoginWindows({
    executorRequests: { sendExecutorRequest: vi.fn() },
    marketplaceOrigins: origins,
  });
  expect(await loginWindows.openLogin('RAKUMA', 'http://127.0.0.99:9999/')).toEqual({
    ok: false,
    error: 'インターネットに接続できませんでした。',
  });
});

test('a crash of the network process ends no login, and brings none back after a logout', async () => {
  await request({ ...LOGIN_POST, url: `${origins.rakumaWeb}/users/sign_in` });
  expect(await request({})).toMatchObject({ httpStatus: 200 });
  await crashNetworkProcess();
  expect(await request({})).toMatchObject({ httpStatus: 200 });
  await clearLogin('RAKUMA', [new URL(origins.rakumaWeb).hostname], origins);
  await crashNetworkProcess();
  expect(await request({})).toMatchObject({ httpStatus: 302 });
});

async function crashNetworkProcess(): Promise<void> {
  const told = new Promise((resolve) => app.once('child-process-gone', resolve));
  process.kill(await localChromium.networkProcessId(), 'SIGKILL');
  await told;
}
