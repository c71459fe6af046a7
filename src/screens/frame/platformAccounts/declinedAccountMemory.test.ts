import { expect, test } from 'vitest';
import { declinedAccountsOfStoredText } from './declinedAccountMemory.ts';

const declined = { platformCode: 'RAKUMA', externalAccountId: 'r1' };

test.each([
  [null, []],
  ['{', []],
  ['{}', []],
  [JSON.stringify([{ ...declined, more: 1 }, { platformCode: 'MERCARI' }, null]), [declined]],
])('of %s, what can be read is kept', (storedText, accounts) => {
  expect(declinedAccountsOfStoredText(storedText)).toEqual(accounts);
});
