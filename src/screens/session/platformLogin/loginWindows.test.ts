import { afterEach, expect, test, vi } from 'vitest';
import type { HostAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { listenForLoginOperationCompletion } from './loginOperationCompletion.ts';
import { MercariLoginOperationProgress } from './mercariLoginOperationProgress.ts';
import { createPlatformLoginPort } from './platformLoginOpening.ts';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test.each<[string, HostAnswer, string]>([
  ['RAKUMA', { ok: true }, 'RAKUMA https://fril.jp/ OPENED'],
  [
    'YAHOO_FURIMA',
    { ok: true },
    'YAHOO https://login.yahoo.co.jp/config/login?.src=fma&.done=https%3A%2F%2Fpaypayfleamarket.yahoo.co.jp%2F OPENED',
  ],
  [
    'YAHOO_AUCTION',
    { ok: false, error: '' },
    'YAHOO_AUCTION https://auctions.yahoo.co.jp/ OPENING_FAILED',
  ],
  ['EBAY', { ok: true }, 'OPENING_FAILED'],
])('the login window of %s', async (platformCode, answer, deeds) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  const opened: string[] = [];
  const bridge: WindowBridge = {
    platformSessionOpenLogin: async ({ loginUrl, platformKey }) => {
      opened.push(platformKey, loginUrl);
      return answer;
    },
  };
  vi.stubGlobal('selvioBridge', bridge);
  const { kind } = await createPlatformLoginPort(() => bridge, null).openPlatformLogin(
    platformCode,
  );
  expect([...opened, kind].join(' ')).toBe(deeds);
});

test('the executor hears of each login that ends without a press', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let closeLoginWindow = (_: { readonly platformKey: string }) => {};
  let reportLogin = (_: unknown) => {};
  let isVisible = true;
  const progress = new MercariLoginOperationProgress();
  const bridge: WindowBridge = {
    onPlatformSessionLoginClosed: (listener) => {
      closeLoginWindow = listener;
      return () => {};
    },
    loginReportsForScreen: {
      onLoginReportForScreen: (listener) => {
        reportLogin = listener;
        return () => {};
      },
    },
    mercariChromeIsHeadless: async () => ({ ok: true, running: true, headless: !isVisible }),
    mercariChromeEnsureHeadless: async () => {
      isVisible = false;
      return { ok: true, restarted: true, wasForceClosed: false };
    },
  };
  const told: unknown[] = [];
  const sendExecutorRequest = async (request: unknown) => {
    told.push(request);
    return { isRelayed: true as const, executorAnswer: { isAnswered: true, ...Object(request) } };
  };
  listenForLoginOperationCompletion(bridge, { sendExecutorRequest }, progress);
  const completed = (platformCode: string) => ({
    requestKind: 'REPORT_LOGIN_OPERATION_COMPLETED',
    platformCode,
  });

  closeLoginWindow({ platformKey: 'YAHOO' });
  closeLoginWindow({ platformKey: 'EBAY' });
  const yahooCompleted = [completed('YAHOO_FURIMA'), completed('YAHOO_AUCTION')];
  expect(told).toEqual(yahooCompleted);

  const report = {
    platformCode: 'MERCARI',
    loggedInAccount: { externalAccountId: '1', displayName: '店' },
    outcomeKind: 'REGISTERED',
    inUseDisplayName: null,
  };
  progress.tryBegin();
  reportLogin(report);
  progress.end();
  expect(isVisible).toBe(true);
  reportLogin(report);
  reportLogin({ ...report, platformCode: 'RAKUMA' });
  await expect.poll(() => told).toEqual([...yahooCompleted, completed('MERCARI')]);
  expect(isVisible).toBe(false);
});
