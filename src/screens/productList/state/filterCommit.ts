import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import type { PriceFilter } from '#screens/catalogue/productList/productListConditions.ts';
import { priceFilterOf } from '#screens/catalogue/productList/productListScreenState.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { noticeOfEntry, ProductListScreenErrorNumber } from './errors.ts';

type Commit<Committed> =
  | ({ readonly isCommitted: true } & Committed)
  | { readonly isCommitted: false; readonly notice: CustomerNotice };

export function commitPriceFilter(
  lowestPriceText: string,
  highestPriceText: string,
): Commit<{ readonly priceFilter: PriceFilter | null }> {
  const errors = {
    notWholeNumber: ProductListScreenErrorNumber.PRICE_FILTER_NOT_WHOLE_NUMBER,
    aboveLimit: ProductListScreenErrorNumber.PRICE_FILTER_ABOVE_LIMIT,
  };
  const lowest = readOptionalNumber(lowestPriceText, errors);
  if (!lowest.isCommitted) return lowest;
  const highest = readOptionalNumber(highestPriceText, errors);
  if (!highest.isCommitted) return highest;
  if (lowest.number !== null && highest.number !== null && lowest.number > highest.number) {
    return notCommitted(ProductListScreenErrorNumber.PRICE_FILTER_REVERSED);
  }
  return { isCommitted: true, priceFilter: priceFilterOf(lowest.number, highest.number) };
}

export function commitMinimumLikeCount(
  text: string,
): Commit<{ readonly minimumLikeCount: number | null }> {
  const reading = readOptionalNumber(text, {
    notWholeNumber: ProductListScreenErrorNumber.LIKE_COUNT_FILTER_NOT_WHOLE_NUMBER,
    aboveLimit: ProductListScreenErrorNumber.LIKE_COUNT_FILTER_ABOVE_LIMIT,
  });
  return reading.isCommitted ? { isCommitted: true, minimumLikeCount: reading.number } : reading;
}

/** A blank text means no condition. */
function readOptionalNumber(
  text: string,
  errors: { readonly notWholeNumber: ErrorNumberEntry; readonly aboveLimit: ErrorNumberEntry },
): Commit<{ readonly number: number | null }> {
  if (text.trim() === '') return { isCommitted: true, number: null };
  const reading = readWholeNumberText(text);
  switch (reading.kind) {
    case WholeNumberReadingKind.WHOLE_NUMBER:
      return { isCommitted: true, number: reading.wholeNumber };
    case WholeNumberReadingKind.NOT_WHOLE_NUMBER:
      return notCommitted(errors.notWholeNumber);
    case WholeNumberReadingKind.ABOVE_LIMIT:
      return notCommitted(errors.aboveLimit);
  }
}

function notCommitted(entry: ErrorNumberEntry) {
  return { isCommitted: false, notice: noticeOfEntry(entry) } as const;
}
