import { readFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { createServer } from 'node:https';
import { join } from 'node:path';
import { app } from 'electron';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import {
  PlatformRequestBodyKind,
  PlatformRequestMethod,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { encodedRequestBodyOf } from '#executor/platformSessions/requests/requestBodyEncoding.ts';
import {
  exchangeOfPageFetch,
  pageFetchScriptOf,
} from '#executor/platformSessions/sessions/pageFetchScript.ts';
import { sendInPage } from '#executor/platformSessions/sessions/pageWriteFollowing.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { localChromium } from '#local/electron/chromium.ts';
import { closeServer, listen } from '#local/listeningServer.ts';
import {
  CERTIFICATE_FILE,
  certificateSwitch,
  createHttp2Server,
} from '#local/marketplaces/http2Server.ts';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import { RunningChrome } from '#main/mercariChrome/runningChrome.ts';
import { MARKETPLACE_ORIGINS } from '#shared/marketplaceOrigins.ts';
import { windowlessChromiumProgramPath } from '../../../scripts/chromiumProgram.ts';
import { HiddenPlatformPages } from './hiddenPages.ts';
import { takePageRequestEnd } from './pageRequestEnds.ts';

const userDataFolder = await vi.hoisted(async () => {
  const { mkdtempSync } = await import('node:fs');
  const { tmpdir } = await import('node:os');
  const { certificateSwitch } = await import('#local/marketplaces/http2Server.ts');
  process.argv.push(certificateSwitch());
  process.env.SELVIO_USER_DATA = mkdtempSync(`${tmpdir()}/selvio-page-writes-`);
  return process.env.SELVIO_USER_DATA;
});
vi.mock('electron', () => import('#local/electron/index.ts'));
vi.mock('../hostLog.ts');

const http2 = createHttp2Server();
const http1 = createServer({
  cert: readFileSync(CERTIFICATE_FILE),
  key: readFileSync(join(CERTIFICATE_FILE, '../thisMachine.key.pem')),
});
let pageOrigin = '';
let olderOrigin = '';
let received: string[] = [];
let chrome: RunningChrome;

beforeAll(async () => {
  for (const server of [http2, http1]) server.on('request', answer);
  pageOrigin = `https://localhost:${await listen(http2)}`;
  olderOrigin = `https://localhost:${await listen(http1)}`;
  app.on('window-all-closed', () => {}); // or it quits
  await app.whenReady();
  chrome = await RunningChrome.launch({
    program: windowlessChromiumProgramPath(),
    profileFolder: join(userDataFolder, 'chrome'),
    isHeadless: true,
    moreSwitches: [...chromiumSwitchesOfThisMachine(), certificateSwitch()],
  });
  await chrome.goTo(pageOrigin);
});

beforeEach(() => {
  received = [];
});

afterAll(async () => {
  await Promise.all([chrome.close(60_000), localChromium.stop()]);
  await Promise.all([closeServer(http2), closeServer(http1)]);
  await rm(userDataFolder, { recursive: true, force: true, maxRetries: 5 });
});

async function runInHiddenPage(code: string): Promise<unknown> {
  const pages = new HiddenPlatformPages(MARKETPLACE_ORIGINS);
  const page = { platformKey: 'YAHOO_AUCTION', url: `${pageOrigin}/` };
  const told = await pages.executePage({ ...page, code, timeoutMs: 60_000, forceReload: false });
  pages.dropPage(page.platformKey);
  return told.ok ? told.value : told.error;
}

test.each([
  ['a hidden page', runInHiddenPage],
  ["Mercari's Chrome", (code: string) => chrome.evaluate(code)],
])('what %s writes arrives once, and its end is told', async (_, run) => {
  const post = async (url: string) => {
    const { POST } = PlatformRequestMethod;
    const body = { kind: PlatformRequestBodyKind.FORM_FIELDS, formFields: [] } as const;
    const written = { ...SAMPLE_REQUEST, method: POST, url, body, shouldFollowRedirects: true };
    const bridge = {
      platformSessionPageRequestEnd: async (address: string) => takePageRequestEnd(address),
    };
    const exchange = await sendInPage(written, bridge, async (sending) => {
      const encoded = encodedRequestBodyOf(sending.request, () => '');
      const endsAt = new Date(Date.now() + 60_000);
      const code = pageFetchScriptOf({ ...sending, encoded, credentials: 'same-origin', endsAt });
      return exchangeOfPageFetch(sending.request, await run(code));
    });
    return exchange.isReceived ? exchange.response.bodyText : exchange.notReceivedReason;
  };
  expect(await post(`${pageOrigin}/submit`)).toBe('answer to GET /done');
  expect(await post(`${pageOrigin}/submit`)).toBe('CONNECTION_FAILED');
  // The marketplace took the request, and refused only the page that it led to: no refusal of the request.
  expect(await post(`${pageOrigin}/submit-in-a-hurry`)).toBe('CONNECTION_FAILED');
  expect(await post(`${olderOrigin}/upload`)).toBe('answer to POST /upload');
  expect(await post(`${olderOrigin}/upload`)).toBe('answer to POST /upload');
  expect(await post(`${olderOrigin}/submit-in-a-hurry`)).toBe('CONNECTION_FAILED');
  expect(await post(`${pageOrigin}/leave`)).toBe('CONNECTION_FAILED');
  expect(received).toEqual([
    'POST /submit',
    'GET /done',
    'POST /submit',
    'POST /submit-in-a-hurry',
    'GET /too-many',
    'POST /upload',
    'POST /upload',
    'POST /submit-in-a-hurry',
    'GET /too-many',
    'GET /too-many',
    'POST /leave',
  ]);
});

/** The first submission leads on to another page, the answer to a second one is lost. */
function answer(request: IncomingMessage, response: ServerResponse): void {
  const { headers, method, url } = request;
  request.resume();
  const line = `${method} ${url}`;
  const isLost = line === 'POST /submit' && received.includes(line);
  if (method !== 'OPTIONS' && url !== '/' && url !== '/favicon.ico') received.push(line);
  if (isLost) return void request.socket.destroy();
  response.setHeader('access-control-allow-origin', headers.origin ?? '*');
  response.setHeader('access-control-allow-headers', 'content-type');
  if (line === 'POST /submit') response.writeHead(302, { location: '/done' }).end();
  else if (url === '/submit-in-a-hurry') response.writeHead(302, { location: '/too-many' }).end();
  else if (url === '/too-many') response.writeHead(429).end('too many requests');
  else if (url === '/leave') response.writeHead(302, { location: olderOrigin }).end();
  else response.end(`answer to ${line}`);
}
