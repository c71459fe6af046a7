import { useState } from 'react';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';

/** Where a field keeps what is typed into it. */
export type SavingPlace = {
  readonly account: SavingAccount;
  /** Unique in the account, such as "base-price". */
  readonly fieldId: string;
  /** Saves of one lane go one after the other. */
  readonly lane: string;
};

/** Without a given place, the field has one of its own, which goes with it. */
export function useSavingPlace(given: SavingPlace | undefined, readingNumber: number): SavingPlace {
  const latestReadingNumber = useLatestValue(readingNumber);
  const [ownPlace] = useState(() => ({
    account: new SavingAccount({
      nextReadingNumber: () => latestReadingNumber.current + 1,
      tellUnsaved: () => {},
    }),
    fieldId: '',
    lane: '',
  }));
  return given ?? ownPlace;
}
