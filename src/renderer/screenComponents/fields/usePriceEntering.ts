import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  ClearedPriceCommitKind,
  decideClearablePriceCommit,
} from '#listingScreen/prices/platformPriceFields.ts';
import type { CustomerNotice } from '#listingScreen/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#renderer/screenComponents/conditions/useLatestValue.ts';
import {
  acceptLatestRead,
  type NumberField,
  numberFieldOf,
} from '#screenParts/fields/numberFieldPolicy.ts';
import {
  decidePriceCommit,
  PriceCommitKind,
  PriceCommitOccasion,
} from '#screenParts/fields/priceFieldPolicy.ts';
import { useInputNotice } from './useInputNotice.ts';

export type PriceEntering = {
  readonly field: NumberField;
  readonly setField: (field: NumberField) => void;
  readonly inputNotice: CustomerNotice | null;
  readonly leaveField: () => void;
};

/** A price that is committed when the seller leaves its field. */
export function usePriceEntering({
  readPrice,
  readRevision,
  onCommit,
}: {
  readonly readPrice: number;
  /** Changes with every read, also with one that gave the same price. */
  readonly readRevision: number;
  readonly onCommit: (price: number, occasion: PriceCommitOccasion) => void;
}): PriceEntering {
  const [field, showField] = useState(() => numberFieldOf(readPrice));
  const { inputNotice, setRefusal } = useInputNotice();
  // Ahead of the shown field until the next drawing, so that no price is committed twice.
  const latestField = useRef(field);
  const priceReadWhileEditing = useRef<number | null>(null);
  const latestOnCommit = useLatestValue(onCommit);

  const setField = useCallback((newField: NumberField) => {
    latestField.current = newField;
    showField(newField);
  }, []);

  const endEditing = (price: number) => {
    priceReadWhileEditing.current = null;
    setRefusal(null);
    setField(numberFieldOf(price));
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: every read counts, see readRevision
  useLayoutEffect(() => {
    priceReadWhileEditing.current = latestField.current.isEditing ? readPrice : null;
    setField(acceptLatestRead(latestField.current, readPrice));
  }, [readPrice, readRevision, setField]);

  useEffect(
    () => () => {
      const priceField = latestField.current;
      if (!priceField.isEditing) return;
      const decision = decidePriceCommit({ priceField, isLeavingWindow: false });
      if (decision.kind !== PriceCommitKind.COMMIT) return;
      latestField.current = numberFieldOf(decision.price);
      latestOnCommit.current(decision.price, PriceCommitOccasion.FIELD_REMOVED);
    },
    [latestOnCommit],
  );

  return {
    field,
    setField,
    inputNotice,
    leaveField: () => {
      const priceField = latestField.current;
      const decision = decidePriceCommit({ priceField, isLeavingWindow: !document.hasFocus() });
      switch (decision.kind) {
        case PriceCommitKind.AWAIT_RETURN_TO_WINDOW:
          return;
        case PriceCommitKind.REFUSED_INPUT:
          setRefusal(decision.errorDescription);
          return;
        case PriceCommitKind.UNCHANGED:
          endEditing(priceReadWhileEditing.current ?? priceField.readValue);
          return;
        case PriceCommitKind.COMMIT:
          endEditing(decision.price);
          onCommit(decision.price, PriceCommitOccasion.FIELD_LEFT);
      }
    },
  };
}

/**
 * The state of a price that may be emptied. An owner that decides several prices with one button makes
 * it itself, with a `commitEnteredPrice` that does nothing.
 */
export type ClearablePriceEntering = {
  readonly enteredText: string;
  readonly setEnteredText: (text: string) => void;
  readonly inputNotice: CustomerNotice | null;
  readonly commitEnteredPrice: (isLeavingWindow: boolean) => void;
};

/** Takes the read price once; an owner shows a newer one by making the field anew. */
export function useClearablePriceEntering(
  readPrice: number | null,
  onCommit: (price: number | null) => void,
): ClearablePriceEntering {
  const [enteredText, setEnteredText] = useState(() => String(readPrice ?? ''));
  const { inputNotice, setRefusal } = useInputNotice();
  return {
    enteredText,
    setEnteredText,
    inputNotice,
    commitEnteredPrice: (isLeavingWindow) => {
      const decision = decideClearablePriceCommit({ readPrice, enteredText, isLeavingWindow });
      if (decision.kind === PriceCommitKind.REFUSED_INPUT) {
        setRefusal(decision.errorDescription);
        return;
      }
      setRefusal(null);
      if (decision.kind === ClearedPriceCommitKind.CLEAR) onCommit(null);
      if (decision.kind === PriceCommitKind.COMMIT) onCommit(decision.price);
    },
  };
}
