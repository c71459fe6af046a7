import { expect, test } from 'vitest';
import {
  LoginCheckOutcomeKind,
  LoginStatus,
  PLATFORM_LOGIN_STATE_AT_START,
} from '../shared/loginStatePolicy.ts';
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
    let now = new Date('2026-04-01T00:00:00Z');
    let checkCount = 0;
    const logins = new LoginCheckReporting({
      clock: { now: () => now },
      delayTimer: { runAfter: () => () => {} },
      jobFailures: { reportUnexpectedJobFailure: () => {} },
      confirmationBringingForward: { requestConfirmationNow: () => {} },
      loginStates: {
        isLoginWindowOpen: () => false,
        loginStateOf: () => ({
          ...PLATFORM_LOGIN_STATE_AT_START,
          loginStatus: LoginStatus.LOGGED_OUT,
        }),
        runLoginCheck: () => {
          checkCount += 1;
          return check();
        },
      },
      loginReports: { reportLogins: async () => ({ isDelivered: false }) },
      loginReportsForScreen: { sendLoginReportForScreen: () => {} },
      notConfirmedReasons: { countAfterLoginCheck: async () => {} },
      loginChecks: { isLoginCheckQueuedOrRunning: () => false, bringLoginCheckForward: () => {} },
      settlementImports: { replanSourcesAwaitingLogin: () => {} },
      isRunning: () => true,
    });
    logins.bringLoginCheckForwardRequestedByUser('RAKUMA');
    await logins.runLoginCheckAndReport('RAKUMA').catch(() => {});
    // Another PC is the main one for a moment.
    logins.stop();
    now = new Date('2026-04-01T00:02:00Z');
    await logins.runLoginCheckAndReport('RAKUMA').catch(() => {});
    expect(checkCount).toBe(2);
  },
);
