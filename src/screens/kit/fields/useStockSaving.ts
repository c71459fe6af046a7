import { type FocusEvent, useEffect, useLayoutEffect, useSyncExternalStore } from 'react';
import type { NumberField } from '#screens/catalogue/fields/numberFieldPolicy.ts';
import { isFieldLeftBySeller } from '#screens/kit/basics/pressRules.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { type SavingPlace, useSavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import {
  type HandedOverStockChange,
  type StockSavingOperations,
  stockSavingIn,
} from './stockSaving.ts';

export type StockSavingInputs = Omit<StockSavingOperations, 'isShown' | 'onTextDropped'> & {
  readonly readStock: number;
  readonly readRevision: number;
  readonly initialField: NumberField;
  readonly savingPlace?: SavingPlace;
};

/** Saves the stock while the seller edits it, one change after the other. */
export function useStockSaving({
  readStock,
  readRevision,
  initialField,
  savingPlace,
  onStockChange,
  ...operations
}: StockSavingInputs) {
  const { account, fieldId, lane } = useSavingPlace(savingPlace, readRevision);
  const saving = stockSavingIn(account, fieldId, initialField);
  const field = useSyncExternalStore(saving.listenForChange, saving.field);
  const latestOperations = useLatestValue({
    ...operations,
    onStockChange: (change: HandedOverStockChange) =>
      account.enqueue(lane, async () => {
        try {
          return await onStockChange(change);
        } finally {
          saving.ignoreReadsBefore(account.nextReadingNumber());
        }
      }),
    isShown: () => account.isFieldShown(fieldId),
    onTextDropped: () => account.fieldOf(fieldId).tellUnreadable(),
  });

  useLayoutEffect(
    () => saving.takeOperations(() => latestOperations.current),
    [saving, latestOperations],
  );
  // A read of the same stock counts too.
  useLayoutEffect(
    () => saving.takeRead(readStock, readRevision),
    [saving, readStock, readRevision],
  );
  useEffect(() => {
    const closeField = account.addOpenField(
      fieldId,
      saving.saveAtClosing,
      false,
      saving.isSavedAtClosing,
    );
    return () => {
      closeField();
      saving.dropUnsendableText();
    };
  }, [account, fieldId, saving]);

  return {
    field,
    editField: saving.editField,
    followComposition: saving.followComposition,
    leaveField: (event: FocusEvent) => {
      const isInsideField = event.currentTarget.contains(event.relatedTarget);
      if (!isInsideField) saving.leaveField(!isFieldLeftBySeller(event));
    },
  };
}
