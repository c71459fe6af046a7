import type { DeclinedAccount } from '#screens/catalogue/platformLogins/loginReportedAccountQuestions.ts';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';

export const DECLINED_ACCOUNTS_STORAGE_NAME = 'selvio.declinedAccounts';

/** Keeps the marketplace accounts that the seller did not want to add. Throws where nothing can be stored. */
export function createDeclinedAccountMemory(
  storage: Pick<Storage, 'getItem' | 'setItem'> = sellerStorage,
) {
  return {
    readDeclinedAccounts: () =>
      declinedAccountsOfStoredText(storage.getItem(DECLINED_ACCOUNTS_STORAGE_NAME)),
    writeDeclinedAccounts: (accounts: readonly DeclinedAccount[]) =>
      storage.setItem(DECLINED_ACCOUNTS_STORAGE_NAME, JSON.stringify(accounts)),
  };
}

/** What can't be read is left out: the seller is then asked once more. */
export function declinedAccountsOfStoredText(
  storedText: string | null,
): readonly DeclinedAccount[] {
  const stored = parsedJsonOf(storedText);
  return Array.isArray(stored) ? stored.flatMap(declinedAccountsIn) : [];
}

function declinedAccountsIn(element: unknown): readonly DeclinedAccount[] {
  if (!isBodyObject(element)) return [];
  const { externalAccountId, platformCode } = element;
  return typeof platformCode === 'string' && typeof externalAccountId === 'string'
    ? [{ platformCode, externalAccountId }]
    : [];
}
