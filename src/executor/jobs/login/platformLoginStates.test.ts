import { expect, test } from 'vitest';
import {
  TokenRefreshMeans,
  type UserLoginOperations,
} from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
  LoginEvidenceProcessing,
  LoginStatus,
} from '../shared/loginStatePolicy.ts';
import { loginDeclarationsOf } from './loginDeclarations.ts';
import { PlatformLoginStates } from './platformLoginStates.ts';

const { NONE, PLATFORM_PAGE_REOPENING, REFRESH_REQUEST } = TokenRefreshMeans;
const { LOGGED_IN, LOGGED_OUT, UNDETERMINED } = LoginStatus;
const SHOPS = 'MERCARI_SHOPS';

const triageOf = (meaning: PlatformResponseMeaning): PlatformTriage => ({
  meaning,
  errorNumber: 'E-SAMPLE-001',
  platformErrorCode: null,
  platformMessage: null,
});
const failedBy = (meaning: PlatformResponseMeaning): LoginCheckOutcome => ({
  kind: LoginCheckOutcomeKind.FAILED,
  triage: triageOf(meaning),
});
const refused = failedBy(PlatformResponseMeaning.AUTHENTICATION);
const unreachable = failedBy(PlatformResponseMeaning.NETWORK);
const noAccount: LoginCheckOutcome = { kind: LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION };
const confirmed: LoginCheckOutcome = {
  kind: LoginCheckOutcomeKind.CONFIRMED,
  sessionAccount: { externalAccountId: '7', displayName: '' },
};

/** A marketplace that gives the outcomes in turn, the last one again and again. */
function openShop(tokenRefreshMeans: TokenRefreshMeans) {
  let now = 0;
  let calls: string[] = [];
  let outcomes: readonly LoginCheckOutcome[] = [confirmed];
  let whileChecking: (operations: UserLoginOperations) => void = () => {};
  // The server may name a marketplace twice.
  const declarations = loginDeclarationsOf([SHOPS, SHOPS], new Map([[SHOPS, tokenRefreshMeans]]));
  const states = new PlatformLoginStates(declarations, {
    clock: { now: () => new Date(now), nowAfter: () => new Date(now) },
    loginCheck: {
      refreshToken: async () => {
        calls.push('refresh');
        return { isSucceeded: true };
      },
      checkLogin: async (_platformCode, operations) => {
        calls.push('check');
        whileChecking(operations);
        const [outcome = confirmed, ...later] = outcomes;
        if (later.length > 0) outcomes = later;
        return outcome;
      },
    },
    loginCheckBringingForward: { bringLoginCheckForward: () => calls.push('bring forward') },
    loginCheckWaiting: {
      waitMilliseconds: async (milliseconds) => {
        calls.push(`${milliseconds} ms`);
      },
    },
    cookieWriting: {
      writeCookiesToDisk: async () => {
        calls.push('cookies');
      },
    },
  });
  const takeCalls = () => {
    const taken = calls.join(', ');
    calls = [];
    return taken;
  };
  return {
    states,
    takeCalls,
    isHeld: () => states.isLoginAboutToChange(SHOPS),
    whileChecking: (run: typeof whileChecking) => {
      whileChecking = run;
    },
    /** One run, some minutes after the start. */
    checkAt: async (minutes: number, ...given: readonly LoginCheckOutcome[]) => {
      now = minutes * 60_000;
      outcomes = given;
      const { isLoginDecided } = await states.runLoginCheck(SHOPS);
      return [takeCalls(), states.loginStateOf(SHOPS).loginStatus, isLoginDecided];
    },
  };
}

test('without means to renew the token, one refused check is one check', async () => {
  const { checkAt } = openShop(NONE);
  expect(await checkAt(0, refused)).toEqual(['check', UNDETERMINED, false]);
  expect(await checkAt(1, refused)).toEqual(['check', LOGGED_OUT, true]);
});

test('a refresh request renews an expired token, and later waits its time', async () => {
  const { checkAt, states } = openShop(REFRESH_REQUEST);
  const renewed = 'check, refresh, cookies, check';
  expect(await checkAt(0, refused, confirmed)).toEqual([renewed, LOGGED_IN, true]);
  expect(await checkAt(1, noAccount, unreachable, confirmed)).toEqual([
    `${renewed}, 5000 ms, check`,
    LOGGED_IN,
    true,
  ]);
  // The marketplace may need a while, but six refused checks are enough.
  expect(await checkAt(2, refused)).toEqual([
    renewed + ', 5000 ms, check'.repeat(5),
    LOGGED_IN,
    false,
  ]);
  expect(await checkAt(3, refused)).toEqual([
    `refresh, cookies, check${', 5000 ms, check'.repeat(5)}`,
    LOGGED_OUT,
    true,
  ]);
  expect(await checkAt(12, refused)).toEqual(['check', LOGGED_OUT, true]);
  expect(await checkAt(13, refused, confirmed)).toEqual([renewed, LOGGED_IN, true]);
  // The seller's own logout is not undone, until the seller logs in again.
  states.registerLogoutFromPlatform(SHOPS);
  expect((await checkAt(60, refused))[0]).toBe('check');
  expect((await checkAt(61, confirmed))[1]).toBe(LOGGED_IN);
});

test('a token is renewed on schedule, and after three checks in a row that say nothing', async () => {
  const { checkAt } = openShop(REFRESH_REQUEST);
  expect((await checkAt(0, confirmed))[0]).toBe('check');
  expect((await checkAt(19, confirmed))[0]).toBe('check');
  expect((await checkAt(20, confirmed))[0]).toBe('refresh, cookies, check');
  for (const minutes of [21, 22]) {
    expect(await checkAt(minutes, unreachable)).toEqual(['check', LOGGED_IN, false]);
  }
  expect((await checkAt(23, unreachable, confirmed))[0]).toBe('check, refresh, cookies, check');
});

test('reopening the page is tried once, also after a logout, every 30 minutes', async () => {
  const { checkAt, states } = openShop(PLATFORM_PAGE_REOPENING);
  await checkAt(0, confirmed);
  states.registerLogoutFromPlatform(SHOPS);
  const reopened = 'check, refresh, cookies, check';
  expect((await checkAt(1, refused))[0]).toBe(reopened);
  expect((await checkAt(30, refused))[0]).toBe('check');
  expect((await checkAt(31, refused))[0]).toBe(reopened);
  states.registerLoginOperationCompleted(SHOPS);
  expect((await checkAt(32, refused))[0]).toBe(reopened);
});

test('an answer from before a logout does not log the seller in again', async () => {
  const { checkAt, states, whileChecking } = openShop(REFRESH_REQUEST);
  await checkAt(0, confirmed);
  whileChecking(() => states.registerLogoutFromPlatform(SHOPS));
  expect(await checkAt(1, confirmed)).toEqual(['check', LOGGED_OUT, false]);
});

test('a check yields to a login window, unless the window asked for it', async () => {
  const { states, whileChecking } = openShop(NONE);
  const yielding: boolean[] = [];
  whileChecking((operations) => yielding.push(operations.isCheckYieldingToLoginWindow()));
  await states.runLoginCheck(SHOPS);
  states.registerLoginWindowOpened(SHOPS);
  await states.runLoginCheck(SHOPS);
  await states.runLoginCheck(SHOPS, true);
  expect(yielding).toEqual([false, true, false]);
});

test('what a login window has begun is held until a later check tells whose login it is', async () => {
  const { checkAt, isHeld, states, whileChecking } = openShop(NONE);
  states.registerLoginWindowOpened(SHOPS);
  expect((await checkAt(0, confirmed))[2]).toBe(true);
  expect(isHeld()).toBe(true);
  states.registerLoginOperationCompleted(SHOPS);
  await checkAt(1, unreachable);
  expect(isHeld()).toBe(true);

  // The seller logs in while the first check runs: only a second check tells whose login it is now.
  whileChecking(() => {
    whileChecking(() => {});
    states.registerLoginWindowOpened(SHOPS);
    states.registerLoginOperationCompleted(SHOPS);
  });
  expect(await checkAt(2, unreachable, confirmed)).toEqual(['check, check', LOGGED_IN, true]);
  expect(isHeld()).toBe(false);
});

test('no job starts into the hold that a login window leaves when nobody tells that it closed', async () => {
  const { checkAt, isHeld, states } = openShop(NONE);
  const standing = () => [isHeld(), states.loginUnknownSince(SHOPS)?.getTime()];
  await checkAt(0, confirmed);
  states.registerLoginWindowOpened(SHOPS);
  await checkAt(31, unreachable);
  await checkAt(32, unreachable);
  expect(standing()).toEqual([true, 31 * 60_000]);
  await checkAt(33, confirmed);
  expect(standing()).toEqual([false, undefined]);
});

test('a refused call of a job brings the check forward, a refused check does not', () => {
  const { states, takeCalls } = openShop(NONE);
  const triage = triageOf(PlatformResponseMeaning.AUTHENTICATION);
  const { LOGIN_CHECK, READING } = LoginEvidenceProcessing;
  states.reportLoginEvidence(SHOPS, { isSucceeded: false, processing: LOGIN_CHECK, triage });
  expect(takeCalls()).toBe('');
  states.reportLoginEvidence(SHOPS, { isSucceeded: false, processing: READING, triage });
  expect(takeCalls()).toBe('bring forward');
  expect(() => states.loginStateOf('OTHER')).toThrow('E-LOGIN-003');
});
