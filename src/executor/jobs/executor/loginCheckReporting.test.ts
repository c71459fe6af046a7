import { expect, test } from 'vitest';
import type { LoginCheckRunResult } from '#executor/jobs/login/platformLoginStates.ts';
import {
  LoginCheckOutcomeKind,
  LoginStatus,
  PLATFORM_LOGIN_STATE_AT_START,
} from '../shared/loginStatePolicy.ts';
import { PcClock } from '../shared/pcClock.ts';
import { LoginCheckReporting } from './loginCheckReporting.ts';

const undecided = {
  isLoginDecided: false,
  checkOutcome: { kind: LoginCheckOutcomeKind.CANCELLED_FOR_LOGIN_OPERATION },
} as const;

test.each([
  ['could not decide', async () => undecided],
  ['ended in an error', () => Promise.reject(new Error('odd'))],
])(
  'a login that the seller has renewed is owed a check after one that %s',
  async (_name, check) => {
    const { checkAt, checkCount, logins } = openShop(LoginStatus.LOGGED_OUT, check);
    logins.bringLoginCheckForwardRequestedByUser('RAKUMA');
    await checkAt('2026-04-01T00:00:00Z').catch(() => {});
    // Another PC is the main one for a moment.
    logins.stop();
    await checkAt('2026-04-01T00:02:00Z').catch(() => {});
    expect(checkCount()).toBe(2);
  },
);

test('a login that ends while its check still reports is checked once more at once', async () => {
  const shop = openShop(LoginStatus.LOGGED_IN, async () => undecided);
  shop.reportOnce(() => shop.logins.bringLoginCheckForwardRequestedByUser('RAKUMA'));
  await shop.checkAt('2026-04-01T00:00:00Z');
  expect(shop.checkCount()).toBe(2);
});

test('a login window hears nothing of a check that began before the login', async () => {
  const missing = { kind: LoginCheckOutcomeKind.CREDENTIALS_MISSING } as const;
  const sessionAccount = { externalAccountId: '7', displayName: '' };
  const confirmed = { kind: LoginCheckOutcomeKind.CONFIRMED, sessionAccount } as const;
  const verdicts: Promise<unknown>[] = [];
  const shop = openShop(LoginStatus.LOGGED_OUT, async () => {
    if (verdicts.length > 0) return { isLoginDecided: true, checkOutcome: confirmed };
    verdicts.push(shop.logins.requestCheckForLoginWindow('RAKUMA'));
    return { isLoginDecided: true, checkOutcome: missing };
  });
  await shop.checkAt('2026-04-01T00:00:00Z');
  expect(await Promise.all(verdicts)).toEqual(['CONFIRMED']);
});

test('a login that may be another account’s for five minutes is told as none', async () => {
  const unknownSince = new Date('2026-04-01T00:00:00Z');
  const shop = openShop(LoginStatus.LOGGED_IN, async () => undecided, unknownSince);
  await shop.checkAt('2026-04-01T00:04:59Z');
  expect(shop.toldStatuses()).toEqual(['LOGGED_IN']);
  await shop.checkAt('2026-04-01T00:05:00Z');
  expect(shop.toldStatuses()).toEqual(['LOGGED_IN', 'LOGGED_OUT']);
});

test('a clock that is set while a login is first checked logs nobody out', async () => {
  const shop = openShop(LoginStatus.UNDETERMINED, async () => undecided);
  for (const secondsAhead of [0, -2, 3600]) {
    shop.setClockAhead(secondsAhead);
    await shop.checkAt('2026-04-01T00:00:00Z');
  }
  expect(new Set(shop.toldStatuses())).toEqual(new Set(['UNDETERMINED']));
});

function openShop(
  loginStatus: LoginStatus,
  check: () => Promise<LoginCheckRunResult>,
  unknownSince: Date | null = null,
) {
  let now = 0;
  let secondsAhead = 0;
  let checkCount = 0;
  let report = () => {};
  const toldStatuses: unknown[] = [];
  const logins = new LoginCheckReporting({
    clock: new PcClock({ clock: () => now + secondsAhead * 1000, uptime: () => now }),
    delayTimer: { runAfter: () => () => {} },
    jobFailures: { reportUnexpectedJobFailure: () => {} },
    confirmationBringingForward: { requestConfirmationNow: () => {} },
    loginStates: {
      isLoginWindowOpen: () => false,
      loginStateOf: () => ({ ...PLATFORM_LOGIN_STATE_AT_START, loginStatus }),
      loginUnknownSince: () => unknownSince,
      runLoginCheck: () => {
        checkCount += 1;
        return check();
      },
    },
    loginReports: { reportLogins: async () => ({ isDelivered: false }) },
    loginReportsForScreen: {
      sendLoginReportForScreen: (report) =>
        toldStatuses.push('loginStatus' in report && report.loginStatus),
    },
    notConfirmedReasons: {
      countAfterLoginCheck: async () => {
        const reportNow = report;
        report = () => {};
        reportNow();
      },
    },
    loginChecks: { isLoginCheckQueuedOrRunning: () => false, bringLoginCheckForward: () => {} },
    settlementImports: { replanSourcesAwaitingLogin: () => {} },
    isRunning: () => true,
  });
  return {
    logins,
    checkCount: () => checkCount,
    reportOnce: (run: () => void) => {
      report = run;
    },
    toldStatuses: () => toldStatuses,
    setClockAhead: (seconds: number) => {
      secondsAhead = seconds;
    },
    checkAt: (time: string) => {
      now = Date.parse(time);
      return logins.runLoginCheckAndReport('RAKUMA');
    },
  };
}
