import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { sendHiddenPageRequest } from '#executor/platformSessions/sessions/hiddenPageRequestSending.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { triageUnreadOpenedPage } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import type { PlatformPageAnswer, PlatformPageScript } from '#shared/windowBridge/bridgeRecords.ts';
import { readPageExecution } from './pageExecutionReading.ts';
import { MainProcessPlatformCookieWriting } from './platformCookieWriting.ts';
import {
  PacedPlatformPageExecution,
  UnpacedPlatformPageExecution,
} from './platformPageExecution.ts';
import { PlatformPageReopening, refreshTokenByPageReopening } from './platformPageReopening.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
});
afterEach(() => {
  vi.useRealTimers();
});

const URL_OF_PAGE = 'https://fril.jp/item/1/edit?t=1';
const SCRIPT: PlatformPageScript = {
  platformKey: 'RAKUMA',
  url: URL_OF_PAGE,
  code: '1',
  timeoutMs: 45_000,
  forceReload: true,
};

type HostAnswering = () => Promise<PlatformPageAnswer>;

test.each<[string, HostAnswering, object]>([
  [
    'a value',
    async () => ({ ok: true, value: 7, httpStatus: 200 }),
    { isEvaluated: true, evaluated: 7 },
  ],
  [
    'a value of an error page',
    async () => ({ ok: true, value: 7, httpStatus: 404 }),
    { triage: { errorNumber: 'E-PLATFORM-001' } },
  ],
  [
    'a page that was asked for too often',
    async () => ({ ok: false, error: 'no script', httpStatus: 429 }),
    { triage: { errorNumber: 'E-PLATFORM-040', meaning: 'RATE_LIMITED' } },
  ],
  [
    'a script that failed',
    async () => ({ ok: false, error: '検出段階', httpStatus: 200 }),
    { triage: { errorNumber: 'E-ADAPTER-001', platformMessage: '検出段階' } },
  ],
  [
    'a script that took too long',
    async () => ({ ok: false, error: 'evaluation timeout', httpStatus: null }),
    { triage: { errorNumber: 'E-PLATFORM-003' } },
  ],
  [
    'a channel that failed',
    () => Promise.reject(new Error('no handler')),
    { triage: { errorNumber: 'E-PLATFORM-002' } },
  ],
  [
    'a host process that never answers',
    () => new Promise(() => {}),
    { triage: { errorNumber: 'E-PLATFORM-003' } },
  ],
])('reads %s', async (_, answer, reading) => {
  const outcome = executionOf(answer).executePage(SCRIPT);
  await vi.runAllTimersAsync();
  const triageOfFailure = (text: string) => triageUnreadOpenedPage(URL_OF_PAGE, text);
  const read = readPageExecution(await outcome, triageOfFailure, URL_OF_PAGE);
  expect(read).toMatchObject(reading);
  if (!read.isEvaluated) {
    expect(read.triage.exchangeClue?.endpoint).toBe('見えない窓 fril.jp/item/1/edit');
  }
});

test('a page takes its turn among the requests, and a 429 of it holds them', async () => {
  const scripts: PlatformPageScript[] = [];
  const execution = executionOf(async () => ({ ok: true, value: null, httpStatus: 429 }), scripts);
  const clock = new PcClock({ clock: Date.now, uptime: () => performance.now() });
  const wait = { waitMilliseconds: () => new Promise<void>(() => {}) };
  const pacing = new PlatformRequestPacing(
    { clock, wait, holdLog: { logSendingHeld: () => {} } },
    {
      defaultUnitRestMilliseconds: 1000,
      unitRestMillisecondsByPlatformCode: {},
      sendingHoldMillisecondsAfterRateLimits: [60_000],
    },
  );
  const reopening = new PlatformPageReopening(
    new PacedPlatformPageExecution(execution, pacing, 'YAHOO_FURIMA'),
    'YAHOO_FURIMA',
  );
  expect(await reopening.reopenPlatformPage('https://example.com/')).toMatchObject({
    isReopened: false,
    triage: { errorNumber: 'E-PLATFORM-040' },
  });
  expect(pacing.isSendingHeld('YAHOO_FURIMA')).toBe(true);
  expect(await refreshTokenByPageReopening(reopening, 'https://example.com/')).toMatchObject({
    isSucceeded: false,
    triage: { errorNumber: 'E-PLATFORM-041' },
  });
  expect(scripts).toMatchObject([{ platformKey: 'YAHOO', forceReload: true }]);
});

test('a request goes out from the page that its marketplace needs', async () => {
  const scripts: PlatformPageScript[] = [];
  const value = { httpStatus: 200, headers: {}, body: btoa('ok'), finalUrl: 'https://fril.jp/x' };
  const ports = {
    pageExecution: executionOf(async () => ({ ok: true, value, httpStatus: 200 }), scripts),
    platformSessionBridge: {},
    newBoundary: () => '',
  };
  expect(await sendHiddenPageRequest(SAMPLE_REQUEST, new Date(), ports)).toMatchObject({
    response: { bodyText: 'ok' },
  });
  const toShops = { ...SAMPLE_REQUEST, platformCode: 'MERCARI_SHOPS' };
  expect(await sendHiddenPageRequest(toShops, new Date(), ports)).toMatchObject({
    notReceivedReason: 'CONNECTION_FAILED',
  });
  expect(scripts).toMatchObject([
    {
      platformKey: 'RAKUMA',
      url: 'https://fril.jp/item/new',
      timeoutMs: 60_000,
      forceReload: false,
    },
  ]);
});

test('cookies that were not written to disk are only logged', async () => {
  const logged: string[] = [];
  const log = { logCookiesNotWritten: (...texts: string[]) => logged.push(texts.join(': ')) };
  const bridges = [
    { platformSessionFlushCookies: async () => ({ ok: true }) as const },
    { platformSessionFlushCookies: async () => ({ ok: false, error: 'disk full' }) as const },
    { platformSessionFlushCookies: () => Promise.reject(new Error('no handler')) },
    {},
  ];
  for (const bridge of bridges) {
    await new MainProcessPlatformCookieWriting(bridge, log).writeCookiesToDisk('RAKUMA');
  }
  expect(logged).toEqual([
    'RAKUMA: disk full',
    'RAKUMA: Error: no handler',
    expect.stringContaining('platformSessionFlushCookies'),
  ]);
});

test.each([
  ['refused with a 429', 429, { isReceived: true, response: { httpStatus: 429, bodyText: '' } }],
  ['not found', 404, { isReceived: false, notReceivedReason: 'CONNECTION_FAILED' }],
])('when the page to send from is %s, the request tells it', async (_, httpStatus, exchange) => {
  const pageExecution = executionOf(async () => ({ ok: false, error: 'refused', httpStatus }));
  const ports = { pageExecution, platformSessionBridge: {}, newBoundary: () => '' };
  expect(await sendHiddenPageRequest(SAMPLE_REQUEST, new Date(), ports)).toMatchObject(exchange);
});

function executionOf(
  answer: HostAnswering,
  scripts: PlatformPageScript[] = [],
): UnpacedPlatformPageExecution {
  return new UnpacedPlatformPageExecution({
    platformSessionExecutePage: (script) => {
      scripts.push(script);
      return answer();
    },
  });
}
