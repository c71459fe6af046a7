import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { FinalPriceOutsideRange } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { type NumberField, readPriceText, WholeNumberReadingKind } from './numberFieldPolicy.ts';
import { type InputRefusal, ScreenPartsInputErrorNumber } from './screenPartsInputErrorNumber.ts';
import { sortInSellerOrder } from './sellerOrder.ts';

export enum PriceCommitKind {
  UNCHANGED = 'UNCHANGED',
  COMMIT = 'COMMIT',
  /** The whole window lost the focus; nothing is decided until the seller is back. */
  AWAIT_RETURN_TO_WINDOW = 'AWAIT_RETURN_TO_WINDOW',
  REFUSED_INPUT = 'REFUSED_INPUT',
}

export type PriceCommitDecision =
  | { readonly kind: PriceCommitKind.UNCHANGED }
  | { readonly kind: PriceCommitKind.COMMIT; readonly price: number }
  | { readonly kind: PriceCommitKind.AWAIT_RETURN_TO_WINDOW }
  | ({ readonly kind: PriceCommitKind.REFUSED_INPUT } & InputRefusal);

export enum PriceCommitOccasion {
  FIELD_LEFT = 'FIELD_LEFT',
  /** The field went away while the seller was still editing it. */
  FIELD_REMOVED = 'FIELD_REMOVED',
}

export enum PriceRangeSide {
  BELOW_MINIMUM = 'BELOW_MINIMUM',
  ABOVE_MAXIMUM = 'ABOVE_MAXIMUM',
}

/** A final price that a marketplace doesn't take. Prices are in yen. */
export type PriceRangeProblem = {
  readonly listingSwitchId: number;
  readonly platformCode: string;
  readonly platformName: string;
  readonly finalPrice: number;
  readonly side: PriceRangeSide;
  readonly differenceYen: number;
};

/** The marketplaces' own limits are not tested here: the server refuses such prices. */
export function decidePriceCommit({
  priceField,
  isLeavingWindow,
}: {
  readonly priceField: NumberField;
  readonly isLeavingWindow: boolean;
}): PriceCommitDecision {
  if (isLeavingWindow) return { kind: PriceCommitKind.AWAIT_RETURN_TO_WINDOW };
  const { enteredText, readValue } = priceField;
  const reading = readPriceText(enteredText);
  switch (reading.kind) {
    case WholeNumberReadingKind.NOT_WHOLE_NUMBER:
      return refusalOf(ScreenPartsInputErrorNumber.PRICE_TEXT_NOT_WHOLE_NUMBER, enteredText);
    case WholeNumberReadingKind.ABOVE_LIMIT:
      return refusalOf(ScreenPartsInputErrorNumber.PRICE_ABOVE_LIMIT, enteredText);
    case WholeNumberReadingKind.WHOLE_NUMBER:
      return reading.wholeNumber === readValue
        ? { kind: PriceCommitKind.UNCHANGED }
        : { kind: PriceCommitKind.COMMIT, price: reading.wholeNumber };
  }
}

/** Prices of a marketplace that the seller no longer has come last. */
export function priceRangeProblemsInSellerOrder<
  Price extends Omit<FinalPriceOutsideRange, 'listingSwitchId'>,
>(finalPricesOutsideRange: readonly Price[], platforms: readonly NamedPlatform[]) {
  return sortInSellerOrder(finalPricesOutsideRange, platforms).map(
    ({ shortageYen, excessYen, ...price }) => ({
      ...price,
      platformName: platformNameOf(price.platformCode, platforms),
      side: shortageYen > 0 ? PriceRangeSide.BELOW_MINIMUM : PriceRangeSide.ABOVE_MAXIMUM,
      differenceYen: shortageYen > 0 ? shortageYen : excessYen,
    }),
  );
}

function refusalOf(errorDescription: ErrorNumberEntry, enteredText: string): PriceCommitDecision {
  return {
    kind: PriceCommitKind.REFUSED_INPUT,
    errorDescription,
    messageValues: { enteredText },
  };
}
