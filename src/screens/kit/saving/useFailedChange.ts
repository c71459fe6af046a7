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
  account,
  showNotice,
  isListed = false,
}: {
  /** Null while it isn't read. */
  readonly record: RecordValue | null;
  readonly account: Pick<SavingAccount, 'tellDeclined' | 'tellUnsavedChange'>;
  readonly showNotice: (notice: CustomerNotice | null) => void;
  /** A listing would carry the change: one that waits for it doesn't go out without. */
  readonly isListed?: boolean;
}): {
  /** Another change begins, or there is something else to tell. */
  readonly clear: () => void;
  readonly tell: (failure: FailedChange<RecordValue>) => void;
} {
  const isShown = useIsShown();
  const lookForResult = useLostAnswer(record);
  const latestAccount = useLatestValue(account);
  const shownLoss = useRef<FailedChange<RecordValue> | null>(null);
  // Who presses and goes on has not read it, and takes the change for done.
  useEffect(
    () => () => {
      const loss = shownLoss.current;
      if (loss) void latestAccount.current.tellUnsavedChange(loss.notice, loss.isDoneOn);
    },
    [latestAccount],
  );
  return {
    clear: () => {
      shownLoss.current = null;
      showNotice(null);
      lookForResult(null);
    },
    tell: ({ notice, isDoneOn, onFoundDone }) => {
      if (isListed) account.tellDeclined();
      if (!isShown.current) {
        void account.tellUnsavedChange(notice, isDoneOn);
        return;
      }
      shownLoss.current = isDoneOn ? { notice, isDoneOn } : null;
      showNotice(notice);
      const isUntrueOn = isDoneOn ?? (notice.isAboutListingInProgress && listingEndAfter(record));
      lookForResult(
        isUntrueOn
          ? {
              isDoneOn: (latest) => latest !== null && isUntrueOn(latest),
              onFoundDone: () => {
                shownLoss.current = null;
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
 * Tells of each later reading whether it shows that the listing is over. It may have yet to begin: the page whose
 * place it takes ends first.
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
