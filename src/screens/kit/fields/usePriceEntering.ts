import { useRef } from 'react';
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
import {
  FieldLeaving,
  type FieldSaveAnswer,
  useSavedField,
} from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { useInputNotice } from './useInputNotice.ts';

/** What a price field works with. An owner with one button for several prices makes its own. */
export type PriceEntering = {
  readonly enteredText: string;
  readonly setEnteredText: (text: string) => void;
  readonly inputNotice: CustomerNotice | null;
  readonly commitEnteredPrice: () => void;
};

/** A price that is committed when the seller leaves its field. */
export function usePriceEntering({
  readPrice,
  readRevision,
  onCommit,
  savingPlace,
}: {
  readonly readPrice: number;
  /** Changes with every read, also with one that gave the same price. */
  readonly readRevision: number;
  readonly onCommit: (price: number, occasion: PriceCommitOccasion) => FieldSaveAnswer;
  readonly savingPlace?: SavingPlace;
}): PriceEntering {
  const { inputNotice, setRefusal } = useInputNotice();
  const { text, enterText, leave } = useSavedField<number>({
    read: { value: readPrice, readingNumber: readRevision },
    textOf: String,
    readText: (enteredText, applyingPrice) => {
      const priceField = { readValue: applyingPrice, enteredText, isEditing: true };
      const decision = decidePriceCommit({ priceField, isLeavingWindow: false });
      const isRefused = decision.kind === PriceCommitKind.REFUSED_INPUT;
      setRefusal(isRefused ? decision.errorDescription : null);
      if (isRefused) return null;
      return { value: decision.kind === PriceCommitKind.COMMIT ? decision.price : applyingPrice };
    },
    save: (price, leaving) => onCommit(price, OCCASION_BY_LEAVING[leaving]),
    place: savingPlace,
  });
  return {
    enteredText: text,
    setEnteredText: enterText,
    inputNotice,
    commitEnteredPrice: leave,
  };
}

/**
 * Follows the reads, but never while the seller is in the field. An owner that makes the field anew for
 * every read takes away what is being typed; it passes a new `readRevision` instead.
 */
export function useClearablePriceEntering(
  readPrice: number | null,
  onCommit: (price: number | null) => FieldSaveAnswer,
  readRevision = 0,
  savingPlace?: SavingPlace,
): PriceEntering {
  const { inputNotice, setRefusal } = useInputNotice();
  /** The price stays written as the seller wrote it. */
  const lastEntered = useRef<{ readonly price: number | null; readonly text: string } | null>(null);
  const { text, enterText, leave } = useSavedField<number | null>({
    read: { value: readPrice, readingNumber: readRevision },
    textOf: (price) =>
      lastEntered.current?.price === price ? lastEntered.current.text : String(price ?? ''),
    readText: (enteredText, applyingPrice) => {
      const decision = decideClearablePriceCommit({
        readPrice: applyingPrice,
        enteredText,
        isLeavingWindow: false,
      });
      const isRefused = decision.kind === PriceCommitKind.REFUSED_INPUT;
      setRefusal(isRefused ? decision.errorDescription : null);
      if (isRefused) return null;
      if (decision.kind === ClearedPriceCommitKind.CLEAR) return { value: null };
      if (decision.kind !== PriceCommitKind.COMMIT) return { value: applyingPrice };
      lastEntered.current = { price: decision.price, text: enteredText };
      return { value: decision.price };
    },
    save: (price) => onCommit(price),
    place: savingPlace,
  });
  return {
    enteredText: text,
    setEnteredText: enterText,
    inputNotice,
    commitEnteredPrice: leave,
  };
}

const OCCASION_BY_LEAVING: Readonly<Record<FieldLeaving, PriceCommitOccasion>> = {
  [FieldLeaving.BY_SELLER]: PriceCommitOccasion.FIELD_LEFT,
  [FieldLeaving.BY_CLOSING]: PriceCommitOccasion.FIELD_REMOVED,
};
