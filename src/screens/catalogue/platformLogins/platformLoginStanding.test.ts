import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { PlatformAccountQuestion } from '#screens/catalogue/attentions/attentionKinds.ts';
import { PlatformAccountState } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  isLogoutNeededFirst,
  loginWaitingPlatformStandingsOf,
  platformLoginStandingsOf,
} from './platformLoginStanding.ts';
import {
  type ReportedPlatformLogin,
  reportedPlatformLoginsIdentityOf,
  reportedPlatformLoginsOf,
} from './reportedPlatformLogins.ts';

const NOTHING_REPORTED = { accountQuestion: null, reloginRequest: null, loginStatus: null };
const QUESTION = {
  externalAccountId: 'shop-2',
  displayName: '二号店',
  question: PlatformAccountQuestion.ADDITION,
  isAdditionDeclined: true,
};
const RELOGIN = { inUseDisplayName: '本店' };
const ACCOUNT = {
  platformAccountId: 1,
  platformCode: 'RAKUMA',
  accountState: PlatformAccountState.IN_USE,
  externalAccountId: 'shop-1',
};
const { LOGGED_IN, LOGGED_OUT, UNDETERMINED } = LoginStatus;
const EVERYTHING = {
  accountQuestion: QUESTION,
  reloginRequest: RELOGIN,
  loginStatus: LOGGED_OUT,
  writingRefusalErrorNumber: 'E-PLATFORM-003',
};
const AWAITING = { ...ACCOUNT, accountState: PlatformAccountState.AWAITING_LOGIN };

// The last column: the standing of a marketplace that is known to wait for a login.
test.each<[string, Partial<ReportedPlatformLogin> | null, (typeof ACCOUNT)[], string, string]>([
  ['a reported logout wins over everything', EVERYTHING, [ACCOUNT], 'LOGIN_NEEDED', 'LOGIN_NEEDED'],
  [
    'a relogin request wins over a question',
    { ...EVERYTHING, loginStatus: LOGGED_IN },
    [],
    'LOGGED_IN_WITH_OTHER_ACCOUNT',
    'LOGGED_IN_WITH_OTHER_ACCOUNT',
  ],
  [
    'an account of nobody',
    { accountQuestion: QUESTION, loginStatus: LOGGED_IN },
    [ACCOUNT],
    'LOGGED_IN_ACCOUNT_UNADDED',
    'LOGGED_IN_ACCOUNT_UNADDED',
  ],
  [
    'an account that the seller has by now',
    { accountQuestion: QUESTION },
    [{ ...AWAITING, externalAccountId: 'shop-2' }],
    'LOGIN_NEEDED',
    'LOGGED_IN_ACCOUNT_UNADDED',
  ],
  ['logged in without any account', { loginStatus: LOGGED_IN }, [], 'LOGIN_NEEDED', 'LOGGED_IN'],
  [
    'an account awaits its login',
    { loginStatus: LOGGED_IN },
    [ACCOUNT, AWAITING],
    'LOGIN_NEEDED',
    'LOGGED_IN',
  ],
  ['logged in', { loginStatus: LOGGED_IN }, [ACCOUNT], 'LOGGED_IN', 'LOGGED_IN'],
  [
    'not decided',
    { loginStatus: UNDETERMINED },
    [ACCOUNT],
    'LOGIN_BEING_CHECKED',
    'LOGIN_BEING_CHECKED',
  ],
  ['only the server marks it', null, [ACCOUNT], 'LOGIN_NEEDED', 'LOGIN_NEEDED'],
  ['nothing wrong', null, [{ ...ACCOUNT, platformAccountId: 2 }], 'LOGGED_IN', 'LOGIN_NEEDED'],
])('%s', (_, login, platformAccounts, standing, waitingStanding) => {
  const reportedLogins = new Map(login ? [['RAKUMA', { ...NOTHING_REPORTED, ...login }]] : []);
  const standings = platformLoginStandingsOf({
    selectedPlatformCodes: ['RAKUMA'],
    platformAccounts: [...platformAccounts, { ...AWAITING, platformCode: 'MERCARI' }],
    reportedLoginByPlatformCode: reportedLogins,
    loginWaitingAccountIds: new Set([1]),
  });
  expect(standings.get('RAKUMA')?.standing).toBe(standing);
  expect(loginWaitingPlatformStandingsOf(['RAKUMA'], reportedLogins).get('RAKUMA')?.standing).toBe(
    waitingStanding,
  );
});

test('a standing carries only what belongs to it', () => {
  const standingOf = (loginStatus: LoginStatus) =>
    loginWaitingPlatformStandingsOf(
      ['RAKUMA'],
      new Map([['RAKUMA', { ...EVERYTHING, loginStatus }]]),
    );
  expect(standingOf(LOGGED_OUT).get('RAKUMA')).toEqual({
    standing: 'LOGIN_NEEDED',
    unaddedAccount: null,
    reloginRequest: null,
    isLoggedOutReported: true,
    writingRefusalErrorNumber: 'E-PLATFORM-003',
  });
  expect(standingOf(LOGGED_IN).get('RAKUMA')).toEqual({
    standing: 'LOGGED_IN_WITH_OTHER_ACCOUNT',
    unaddedAccount: null,
    reloginRequest: RELOGIN,
    isLoggedOutReported: false,
  });
});

test.each([
  ['a login is enough after a logout', { loginStatus: LOGGED_OUT }, false],
  ['a logout comes first where nothing is taken from the account', EVERYTHING, true],
  [
    'a logout comes first where another account is logged in',
    { reloginRequest: RELOGIN, loginStatus: LOGGED_IN },
    true,
  ],
])('%s', (_, login, isNeeded) => {
  const reportedLogins = new Map([['RAKUMA', { ...NOTHING_REPORTED, ...login }]]);
  const standings = loginWaitingPlatformStandingsOf(['RAKUMA'], reportedLogins);
  expect(isLogoutNeededFirst(standings.get('RAKUMA'))).toBe(isNeeded);
});

test('reads from the store what was reported, whatever the order', () => {
  const asked = {
    askedAccount: { externalAccountId: 'shop-2', displayName: '二号店' },
    question: PlatformAccountQuestion.ADDITION,
  };
  const store = {
    readReportedAccountQuestion: (code: string) => (code === 'RAKUMA' ? asked : null),
    readAccountQuestion: () => null,
    readReloginRequest: (code: string) => (code === 'MERCARI' ? RELOGIN : null),
    readWritingRefusalErrorNumber: () => 'E-PLATFORM-003',
  };
  const logins = reportedPlatformLoginsOf(store, ['RAKUMA', 'EBAY', 'MERCARI']);
  expect([...logins.keys()]).toEqual(['RAKUMA', 'MERCARI']);
  expect(logins.get('RAKUMA')).toEqual({
    accountQuestion: QUESTION,
    reloginRequest: null,
    loginStatus: null,
    writingRefusalErrorNumber: 'E-PLATFORM-003',
  });
  expect(reportedPlatformLoginsIdentityOf(logins)).toBe(
    reportedPlatformLoginsIdentityOf(reportedPlatformLoginsOf(store, ['MERCARI', 'RAKUMA'])),
  );
  expect(reportedPlatformLoginsOf(null, ['RAKUMA']).size).toBe(0);
});
