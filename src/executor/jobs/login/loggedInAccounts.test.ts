import { expect, test } from 'vitest';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import { findLoggedInAccountIds, findLoginBeingCheckedAccountIds } from './loggedInAccounts.ts';

test('a login counts for the account of its session alone', () => {
  const accountOf = (platformCode: string, externalAccountId: string | null) => ({
    platformAccountId: `${platformCode} ${externalAccountId}`,
    platformCode,
    externalAccountId,
  });
  const accounts = [
    accountOf('MERCARI', '7'),
    accountOf('MERCARI', '8'),
    accountOf('RAKUMA', '7'),
    accountOf('RAKUMA', null),
    accountOf('YAHOO_FURIMA', '7'),
  ];
  const sessionAccount = { externalAccountId: '7', displayName: '皿屋' };
  const loginStates = new Map([
    ['MERCARI', { loginStatus: LoginStatus.LOGGED_IN, sessionAccount }],
    ['RAKUMA', { loginStatus: LoginStatus.UNDETERMINED, sessionAccount }],
  ]);
  expect([...findLoggedInAccountIds(accounts, loginStates)]).toEqual(['MERCARI 7']);
  expect([...findLoginBeingCheckedAccountIds(accounts, loginStates)]).toEqual(['RAKUMA 7']);
});
