import { expect, test } from 'vitest';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { loginStatusReportForScreenOf } from '../login/loginReportsForScreen.ts';
import {
  addLoginEvidence,
  decideLoginStateByCheck,
  isLoginDecidedByCheck,
  isSellingHeldByWritingRefusal,
  type LoginCheckOutcome,
  LoginCheckOutcomeKind,
  LoginEvidenceProcessing,
  LoginStatus,
  PLATFORM_LOGIN_STATE_AT_START,
  type PlatformLoginState,
  registerLoginOperationCompleted,
  SELLING_ATTEMPT_INTERVAL_MILLISECONDS,
} from './loginStatePolicy.ts';

const triageOf = (meaning: PlatformResponseMeaning) => ({
  meaning,
  errorNumber: 'E-SAMPLE-001',
  platformErrorCode: null,
  platformMessage: null,
});
const confirmed: LoginCheckOutcome = {
  kind: LoginCheckOutcomeKind.CONFIRMED,
  sessionAccount: { externalAccountId: '7', displayName: '' },
};
const noAccount: LoginCheckOutcome = { kind: LoginCheckOutcomeKind.NO_ACCOUNT_IN_SESSION };
const failed = (meaning: PlatformResponseMeaning): LoginCheckOutcome => ({
  kind: LoginCheckOutcomeKind.FAILED,
  triage: triageOf(meaning),
});
const network = failed(PlatformResponseMeaning.NETWORK);
const refused = failed(PlatformResponseMeaning.AUTHENTICATION);

const start = PLATFORM_LOGIN_STATE_AT_START;
const loggedIn = decideLoginStateByCheck(start, confirmed);
const now = new Date('2026-03-01T00:00:00Z');
const afterRefusedWrite = (state: PlatformLoginState) =>
  addLoginEvidence(
    state,
    {
      isSucceeded: false,
      processing: LoginEvidenceProcessing.WRITING,
      triage: triageOf(PlatformResponseMeaning.AUTHENTICATION),
    },
    {
      receivedAt: now,
      sellingAttemptIntervalMilliseconds: SELLING_ATTEMPT_INTERVAL_MILLISECONDS,
    },
  ).state;

test.each([
  ['one refused check keeps a login', loggedIn, [refused], LoginStatus.LOGGED_IN, false],
  ['two end it', loggedIn, [refused, refused], LoginStatus.LOGGED_OUT, true],
  [
    'a confirmed one between them counts anew',
    loggedIn,
    [refused, confirmed, refused],
    LoginStatus.LOGGED_IN,
    false,
  ],
  ['a missing account ends no login at once', loggedIn, [noAccount], LoginStatus.LOGGED_IN, false],
  ['but decides an open one', start, [noAccount], LoginStatus.LOGGED_OUT, true],
  ['the network decides nothing', start, [network], LoginStatus.UNDETERMINED, false],
])('%s', (_, state, outcomes, loginStatus, isDecided) => {
  const after = outcomes.reduce(decideLoginStateByCheck, state);
  expect(after.loginStatus).toBe(loginStatus);
  expect(isLoginDecidedByCheck(outcomes.at(-1) ?? confirmed, after)).toBe(isDecided);
});

test('refused writes hold selling until a check, and from the second time on for a while', () => {
  const afterTwoInARow = afterRefusedWrite(afterRefusedWrite(loggedIn));
  expect(isSellingHeldByWritingRefusal(afterTwoInARow, now)).toBe(true);
  const checkedOnce = decideLoginStateByCheck(afterTwoInARow, confirmed);
  expect(isSellingHeldByWritingRefusal(checkedOnce, now)).toBe(false);

  const refusedAgain = afterRefusedWrite(checkedOnce);
  expect(loginStatusReportForScreenOf('RAKUMA', refusedAgain)).toEqual({
    platformCode: 'RAKUMA',
    loginStatus: LoginStatus.LOGGED_OUT,
    writingRefusalErrorNumber: 'E-SAMPLE-001',
  });
  const checkedTwice = decideLoginStateByCheck(refusedAgain, confirmed);
  const later = new Date(now.getTime() + SELLING_ATTEMPT_INTERVAL_MILLISECONDS);
  expect(isSellingHeldByWritingRefusal(checkedTwice, now)).toBe(true);
  expect(isSellingHeldByWritingRefusal(checkedTwice, later)).toBe(false);
  expect(
    isSellingHeldByWritingRefusal(registerLoginOperationCompleted(checkedTwice, now), now),
  ).toBe(false);
});

test('a confirmed login without an account breaks the contract', () => {
  const sessionAccount = { externalAccountId: '', displayName: '皿屋' };
  expect(() =>
    decideLoginStateByCheck(start, { kind: LoginCheckOutcomeKind.CONFIRMED, sessionAccount }),
  ).toThrow('E-LOGIN-001');
});
