import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import { createPlatformLogoutPort, createStaleLoginClearingPort } from './platformLogout.ts';
import { sessionClearingOf } from './sessionClearing.ts';

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

const PROFILE_FAILURE = { ok: false, error: 'busy', userMessage: '再起動してください。' } as const;

test.each<[string, string, Partial<WindowBridge>, string, string[]]>([
  [
    'what shares the login is logged out with it',
    'YAHOO_FURIMA',
    {},
    'LOGGED_OUT',
    [
      'REPORT_LOGOUT_STARTED YAHOO_FURIMA',
      'close YAHOO',
      'clear .yahoo.co.jp .paypayfleamarket.yahoo.co.jp',
      'REPORT_LOGOUT_FROM_PLATFORM YAHOO_FURIMA',
      'REPORT_LOGOUT_FROM_PLATFORM YAHOO_AUCTION',
    ],
  ],
  [
    'cookies that stay',
    'RAKUMA',
    { platformSessionClear: async () => Promise.reject(new Error('gone')) },
    'CLEARING_FAILED',
    ['REPORT_LOGOUT_STARTED RAKUMA', 'close RAKUMA'],
  ],
  [
    'the profile of the Chrome decides, not the cookies beside it',
    'MERCARI',
    { platformSessionClear: async () => ({ ok: false, failed: 1, error: 'left' }) },
    'LOGGED_OUT',
    ['REPORT_LOGOUT_STARTED MERCARI', 'delete', 'REPORT_LOGOUT_FROM_PLATFORM MERCARI'],
  ],
  [
    'a profile that stays',
    'MERCARI',
    { mercariChromeDeleteProfile: async () => PROFILE_FAILURE },
    'CLEARING_FAILED 再起動してください。',
    ['REPORT_LOGOUT_STARTED MERCARI'],
  ],
])('%s', async (_, platformCode, replacing, outcomeText, expectedDeeds) => {
  const { bridge, deeds, executor } = pcOfTest();
  const port = createPlatformLogoutPort(() => ({ ...bridge, ...replacing }), executor);
  const outcome = await port.logOutOfPlatform(platformCode);
  const guide = 'failureGuide' in outcome ? outcome.failureGuide : null;
  expect([outcome.kind, guide].filter(Boolean).join(' ')).toBe(outcomeText);
  expect(deeds).toEqual(expectedDeeds);
});

test('a seller who leaves takes along the logins of the sites through which marketplaces are entered', async () => {
  const { bridge, deeds, executor } = pcOfTest();
  await createPlatformLogoutPort(() => bridge, executor).logOutOfPlatform('RAKUMA', true);
  expect(deeds).toContain('clear');
});

test('a stale login leaves the cookies alone, and is Mercari’s alone', async () => {
  const { bridge, deeds, executor } = pcOfTest();
  const { clearStaleLogin } = createStaleLoginClearingPort(() => bridge, executor);
  expect(await clearStaleLogin('RAKUMA')).toMatchObject({ kind: 'CLEARING_FAILED' });
  expect(deeds).toEqual([]);
  expect(await clearStaleLogin('MERCARI')).toEqual({ kind: 'LOGGED_OUT' });
  expect(deeds).toEqual([
    'REPORT_LOGOUT_STARTED MERCARI',
    'delete',
    'REPORT_LOGOUT_FROM_PLATFORM MERCARI',
  ]);
});

test('without a domain nothing may be cleared', () => {
  const loginStrategy = 'webview-in-browser-window';
  expect(sessionClearingOf({ loginStrategy }).kind).toBe('UNDECLARED');
  expect(sessionClearingOf({ loginStrategy, logoutCookieDomains: [] }).kind).toBe('UNDECLARED');
});

function pcOfTest() {
  const deeds: string[] = [];
  const bridge: WindowBridge = {
    platformSessionClear: async ({ cookieDomains }) => {
      deeds.push(['clear', ...cookieDomains].join(' '));
      return { ok: true };
    },
    platformSessionCloseLogin: async ({ platformKey }) => {
      deeds.push(`close ${platformKey}`);
      return { ok: true };
    },
    mercariChromeDeleteProfile: async () => {
      deeds.push('delete');
      return { ok: true };
    },
  };
  const sendExecutorRequest = async (request: unknown) => {
    const { platformCode, requestKind } = Object(request);
    deeds.push(`${requestKind} ${platformCode}`);
    return { isRelayed: true as const, executorAnswer: { isAnswered: true, requestKind } };
  };
  return { bridge, deeds, executor: { sendExecutorRequest } };
}
