import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import {
  enterNumberText,
  MAXIMUM_WHOLE_NUMBER,
  type NumberField,
  readWholeNumberText,
  WholeNumberReadingKind,
} from './numberFieldPolicy.ts';
import { type InputRefusal, ScreenPartsInputErrorNumber } from './screenPartsInputErrorNumber.ts';

/** A typed stock is saved when the seller hasn't edited the field for this long. */
export const STOCK_SAVE_PAUSE_MILLISECONDS = 800;

export enum StockStep {
  DECREASE = 'DECREASE',
  INCREASE = 'INCREASE',
}

export enum StockFieldEditKind {
  STEP = 'STEP',
  TYPING = 'TYPING',
  /** Enter in the field. */
  COMMIT = 'COMMIT',
}

export enum StockSaveTiming {
  NOW = 'NOW',
  AFTER_PAUSE = 'AFTER_PAUSE',
}

export enum StockChangeKind {
  UNCHANGED = 'UNCHANGED',
  /** The whole window lost the focus; nothing is decided until the seller is back. */
  AWAIT_RETURN_TO_WINDOW = 'AWAIT_RETURN_TO_WINDOW',
  REFUSED_INPUT = 'REFUSED_INPUT',
  CHANGE_STOCK = 'CHANGE_STOCK',
  /** Told apart because the seller is first asked where to offer the item again. */
  RESTORE_FROM_ZERO = 'RESTORE_FROM_ZERO',
}

export type StockChangeDecision =
  | { readonly kind: StockChangeKind.UNCHANGED }
  | { readonly kind: StockChangeKind.AWAIT_RETURN_TO_WINDOW }
  | ({ readonly kind: StockChangeKind.REFUSED_INPUT } & InputRefusal)
  | {
      readonly kind: StockChangeKind.CHANGE_STOCK;
      readonly stockBefore: number;
      readonly stockAfter: number;
    }
  | { readonly kind: StockChangeKind.RESTORE_FROM_ZERO; readonly stockAfter: number };

export enum StockSaveOutcome {
  SAVED = 'SAVED',
  NOT_SAVED = 'NOT_SAVED',
  /** The change may have arrived all the same. */
  NOT_REACHED = 'NOT_REACHED',
}

export function stockStepAvailability(
  field: NumberField,
  step: StockStep,
): { readonly isAllowed: true } | { readonly isAllowed: false; readonly blockedReason: string } {
  const stock = currentStockOf(field);
  if (step === StockStep.DECREASE && stock <= 0) {
    return { isAllowed: false, blockedReason: '在庫は 0 より少なくできません。' };
  }
  if (step === StockStep.INCREASE && stock >= MAXIMUM_WHOLE_NUMBER) {
    return { isAllowed: false, blockedReason: '在庫はこれ以上増やせません。' };
  }
  return { isAllowed: true };
}

export function stepStock(field: NumberField, step: StockStep): NumberField {
  const stock = currentStockOf(field) + (step === StockStep.INCREASE ? 1 : -1);
  return enterNumberText(field, String(Math.min(Math.max(stock, 0), MAXIMUM_WHOLE_NUMBER)));
}

export function decideStockChange({
  stockField,
  isLeavingWindow,
}: {
  readonly stockField: NumberField;
  readonly isLeavingWindow: boolean;
}): StockChangeDecision {
  if (isLeavingWindow) return { kind: StockChangeKind.AWAIT_RETURN_TO_WINDOW };
  const { enteredText, readValue } = stockField;
  const reading = readWholeNumberText(enteredText);
  switch (reading.kind) {
    case WholeNumberReadingKind.NOT_WHOLE_NUMBER:
      return refusalOf(ScreenPartsInputErrorNumber.STOCK_TEXT_NOT_WHOLE_NUMBER, enteredText);
    case WholeNumberReadingKind.ABOVE_LIMIT:
      return refusalOf(ScreenPartsInputErrorNumber.STOCK_ABOVE_LIMIT, enteredText);
    case WholeNumberReadingKind.WHOLE_NUMBER: {
      const stockAfter = reading.wholeNumber;
      if (stockAfter === readValue) return { kind: StockChangeKind.UNCHANGED };
      return readValue === 0
        ? { kind: StockChangeKind.RESTORE_FROM_ZERO, stockAfter }
        : { kind: StockChangeKind.CHANGE_STOCK, stockBefore: readValue, stockAfter };
    }
  }
}

/** Takes the field as the edit left it. A step up from nothing in stock doesn't wait. */
export function stockSaveTimingOf(
  field: NumberField,
  editKind: StockFieldEditKind,
): StockSaveTiming {
  switch (editKind) {
    case StockFieldEditKind.COMMIT:
      return StockSaveTiming.NOW;
    case StockFieldEditKind.TYPING:
      return StockSaveTiming.AFTER_PAUSE;
    case StockFieldEditKind.STEP:
      return field.readValue === 0 && currentStockOf(field) > 0
        ? StockSaveTiming.NOW
        : StockSaveTiming.AFTER_PAUSE;
  }
}

function currentStockOf(field: NumberField): number {
  const reading = readWholeNumberText(field.enteredText);
  return reading.kind === WholeNumberReadingKind.WHOLE_NUMBER
    ? reading.wholeNumber
    : field.readValue;
}

function refusalOf(errorDescription: ErrorNumberEntry, enteredText: string): StockChangeDecision {
  return {
    kind: StockChangeKind.REFUSED_INPUT,
    errorDescription,
    messageValues: { enteredText },
  };
}
