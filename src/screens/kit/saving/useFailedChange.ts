import { useEffect, useRef } from 'react';
import { isBeingListed } from '#screens/catalogue/product/listingQueries.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useLostAnswer } from './useLostAnswer.ts';

export type FailedChange<RecordValue> = {
  readonly notice: CustomerNotice;
  /** Only where the answer may have got lost: whether the record shows the change all the same. */
  readonly isDoneOn?: ((record: RecordValue) => boolean) | undefined;
  readonly onFoundDone?: (() => void) | undefined;
};

/**
 * For whoever changes something of a record without a field. Why it failed is told in the view, or beside
 * whatever the seller looks at once the view has gone; and no longer when a reading shows it done, or that
 * what stood in its way has passed.
 */
export function useFailedChange<RecordValue extends Parameters<typeof isBeingListed>[0]>({
  record,
  readingNumber,
  account,
  showNotice,
  isListed = false,
}: {
  /** Null while it isn't read. */
  readonly record: RecordValue | null;
  /** For whoever has no record: another one after each reading. */
  readonly readingNumber?: number;
  readonly account: Pick<SavingAccount, 'tellDeclined' | 'tellUnsavedChange'>;
  readonly showNotice: (notice: CustomerNotice | null) => void;
  /** Listings carry what is changed: one that waits for the change is not made when the change fails. */
  readonly isListed?: boolean;
}): {
  /** Another change begins, or there is something else to tell. */
  readonly clear: () => void;
  readonly tell: (failure: FailedChange<RecordValue>) => void;
} {
  const isShown = useIsShown();
  const lookForResult = useLostAnswer(record);
  const latestAccount = useLatestValue(account);
  const unreadFailure = useRef<FailedChange<RecordValue> | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each reading that leaves the view there
  useEffect(() => {
    if (!unreadFailure.current?.isDoneOn) unreadFailure.current = null;
  }, [record, readingNumber]);
  // A seller who leaves right after the press has not read the notice, and takes the change for
  // done. So does one whose view goes with the next reading, because somebody else was first.
  useEffect(
    () => () => {
      const failure = unreadFailure.current;
      if (failure) void latestAccount.current.tellUnsavedChange(failure.notice, failure.isDoneOn);
    },
    [latestAccount],
  );
  return {
    clear: () => {
      unreadFailure.current = null;
      showNotice(null);
      lookForResult(null);
    },
    tell: ({ notice, isDoneOn, onFoundDone }) => {
      if (isListed) account.tellDeclined();
      if (!isShown.current) {
        void account.tellUnsavedChange(notice, isDoneOn);
        return;
      }
      unreadFailure.current = { notice, isDoneOn };
      showNotice(notice);
      const isUntrueOn = isDoneOn ?? (notice.isAboutListingInProgress && listingEndAfter(record));
      lookForResult(
        isUntrueOn
          ? {
              isDoneOn: (latest) => latest !== null && isUntrueOn(latest),
              onFoundDone: () => {
                unreadFailure.current = null;
                showNotice(null);
                onFoundDone?.();
              },
            }
          : null,
      );
    },
  };
}

/**
 * Gives a function that tells of each later reading whether the listing is over. The listing may not have begun
 * yet: where it takes the place of a page, that page ends first.
 */
function listingEndAfter<RecordValue extends Parameters<typeof isBeingListed>[0]>(
  known: RecordValue | null,
): (latest: RecordValue) => boolean {
  let hasBegun = known !== null && isBeingListed(known);
  return (latest) => {
    const isListed = isBeingListed(latest);
    hasBegun ||= isListed;
    return hasBegun && !isListed;
  };
}
