import { createContext, useContext, useState } from 'react';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';

const HandedDownAccounts = createContext<SavingAccounts | null>(null);

/** Stands around everything that one login shows. */
export const SavingAccountsProvider = HandedDownAccounts.Provider;

/** The saving accounts of the login. A screen that is drawn alone has some of its own. */
export function useSavingAccounts(): SavingAccounts {
  const handedDown = useContext(HandedDownAccounts);
  const [ownAccounts] = useState(() => handedDown ?? new SavingAccounts());
  return handedDown ?? ownAccounts;
}
