import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  acceptLatestRead,
  type NumberField,
  numberFieldOf,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import {
  ClearedPriceCommitKind,
  decideClearablePriceCommit,
} from '#screens/catalogue/fields/platformPriceFields.ts';
import {
  decidePriceCommit,
  PriceCommitKind,
  PriceCommitOccasion,
} from '#screens/catalogue/fields/priceFieldPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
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
  const isTyped = useRef(false);
  /** The price was committed, and no read has shown it yet: perhaps it could not be saved. */
  const isUnconfirmed = useRef(false);
  const latestOnCommit = useLatestValue(onCommit);

  const setField = useCallback((newField: NumberField) => {
    latestField.current = newField;
    showField(newField);
  }, []);

  const endEditing = (price: number) => {
    isUnconfirmed.current &&= priceReadWhileEditing.current === null;
    priceReadWhileEditing.current = null;
    isTyped.current = false;
    setRefusal(null);
    setField(numberFieldOf(price));
  };

  const commit = (price: number) => {
    endEditing(price);
    isUnconfirmed.current = true;
    onCommit(price, PriceCommitOccasion.FIELD_LEFT);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: every read counts, see readRevision
  useLayoutEffect(() => {
    const { isEditing, readValue } = latestField.current;
    priceReadWhileEditing.current = isEditing ? readPrice : null;
    if (!isEditing || readPrice === readValue) isUnconfirmed.current = false;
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
    setField: (newField) => {
      isTyped.current ||= newField.enteredText !== latestField.current.enteredText;
      setField(newField);
    },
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
          // Who types the same price once more tries the saving again.
          if (isTyped.current && isUnconfirmed.current) commit(priceField.readValue);
          else endEditing(priceReadWhileEditing.current ?? priceField.readValue);
          return;
        case PriceCommitKind.COMMIT:
          commit(decision.price);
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

/**
 * Follows the reads, but never while the seller is in the field. An owner that makes the field anew for
 * every read takes away what is being typed; it passes a new `readRevision` instead.
 */
export function useClearablePriceEntering(
  readPrice: number | null,
  onCommit: (price: number | null) => void,
  readRevision = 0,
): ClearablePriceEntering {
  const [enteredText, showEnteredText] = useState(() => priceTextOf(readPrice));
  const { inputNotice, setRefusal } = useInputNotice();
  const isEditing = useRef(false);
  /** What is typed is a change of this price, also when another one was read meanwhile. */
  const priceBefore = useRef(readPrice);

  const takeRead = () => {
    priceBefore.current = readPrice;
    showEnteredText(priceTextOf(readPrice));
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: every read counts, also of the same price
  useLayoutEffect(() => {
    if (!isEditing.current) takeRead();
  }, [readPrice, readRevision]);

  return {
    enteredText,
    setEnteredText: (text) => {
      isEditing.current = true;
      showEnteredText(text);
    },
    inputNotice,
    commitEnteredPrice: (isLeavingWindow) => {
      const decision = decideClearablePriceCommit({
        readPrice: priceBefore.current,
        enteredText,
        isLeavingWindow,
      });
      if (decision.kind === PriceCommitKind.REFUSED_INPUT) {
        setRefusal(decision.errorDescription);
        return;
      }
      setRefusal(null);
      if (decision.kind === PriceCommitKind.AWAIT_RETURN_TO_WINDOW) return;
      isEditing.current = false;
      if (decision.kind === ClearedPriceCommitKind.CLEAR) onCommit(null);
      else if (decision.kind === PriceCommitKind.COMMIT) onCommit(decision.price);
      else if (priceBefore.current !== readPrice) takeRead();
    },
  };
}

function priceTextOf(price: number | null): string {
  return String(price ?? '');
}
