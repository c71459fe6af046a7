import { expect, test } from 'vitest';
import { PLATFORM_LOGIN_STATE_AT_START } from '../shared/loginStatePolicy.ts';
import { ConfirmedAccounts } from './confirmedAccounts.ts';

test('work for an account that was added a moment ago waits until the confirmations tell of it', () => {
  const accounts = new ConfirmedAccounts({
    loginStateOf: () => PLATFORM_LOGIN_STATE_AT_START,
    isLoginCheckOverdue: () => false,
    isLoginAboutToChange: () => false,
  });
  accounts.awaitAccount('3');
  accounts.awaitAccount('4');
  // This confirmation was sent before the server knew the accounts.
  accounts.replace([]);
  expect([...accounts.accountIdsToWorkForSoon()]).toEqual(['3', '4']);
  accounts.replace([{ platformAccountId: '3', platformCode: 'RAKUMA', externalAccountId: 'a' }]);
  expect([...accounts.accountIdsToWorkForSoon()]).toEqual(['3']);
});
