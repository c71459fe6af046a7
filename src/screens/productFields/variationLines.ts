import { ProductStockPriceErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import type { InputRefusal } from '#screens/catalogue/fields/screenPartsInputErrorNumber.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export enum VariationLineShape {
  WITH_PHOTO = 'WITH_PHOTO',
  WITHOUT_PHOTO = 'WITHOUT_PHOTO',
  /** A single variation: its price and stock are the product's, and stand in the overview. */
  NAME_ONLY = 'NAME_ONLY',
}

export enum ApparentStockChangeKind {
  UNCHANGED = 'UNCHANGED',
  /** The whole window lost the focus; nothing is decided until the seller is back. */
  AWAIT_RETURN_TO_WINDOW = 'AWAIT_RETURN_TO_WINDOW',
  REFUSED_INPUT = 'REFUSED_INPUT',
  CHANGE_APPARENT_STOCK = 'CHANGE_APPARENT_STOCK',
}

export type ApparentStockChangeDecision =
  | { readonly kind: ApparentStockChangeKind.UNCHANGED }
  | { readonly kind: ApparentStockChangeKind.AWAIT_RETURN_TO_WINDOW }
  | ({ readonly kind: ApparentStockChangeKind.REFUSED_INPUT } & InputRefusal)
  | {
      readonly kind: ApparentStockChangeKind.CHANGE_APPARENT_STOCK;
      /** Null when the marketplaces follow the stock. */
      readonly apparentStockQuantity: number | null;
    };

export function variationLineShapeOf(
  variationCount: number,
  isVariationPhotoOffered: boolean,
): VariationLineShape {
  if (variationCount < 2) return VariationLineShape.NAME_ONLY;
  return isVariationPhotoOffered ? VariationLineShape.WITH_PHOTO : VariationLineShape.WITHOUT_PHOTO;
}

export function variationPricePlaceholderOf(basePrice: number): string {
  return `${formatNumberJa(basePrice)}（基準）`;
}

export function decideApparentStockChange({
  readApparentStockQuantity,
  enteredText,
  isLeavingWindow,
}: {
  readonly readApparentStockQuantity: number | null;
  readonly enteredText: string;
  readonly isLeavingWindow: boolean;
}): ApparentStockChangeDecision {
  if (isLeavingWindow) return { kind: ApparentStockChangeKind.AWAIT_RETURN_TO_WINDOW };
  if (enteredText.trim() === '') return changeTo(null, readApparentStockQuantity);
  const refuse = (errorDescription: ErrorNumberEntry): ApparentStockChangeDecision => ({
    kind: ApparentStockChangeKind.REFUSED_INPUT,
    errorDescription,
    messageValues: { enteredText },
  });
  const reading = readWholeNumberText(enteredText);
  switch (reading.kind) {
    case WholeNumberReadingKind.NOT_WHOLE_NUMBER:
      return refuse(ProductStockPriceErrorNumber.APPARENT_STOCK_TEXT_NOT_WHOLE_NUMBER);
    case WholeNumberReadingKind.ABOVE_LIMIT:
      return refuse(ProductStockPriceErrorNumber.APPARENT_STOCK_ABOVE_LIMIT);
    case WholeNumberReadingKind.WHOLE_NUMBER:
      return reading.wholeNumber === 0
        ? refuse(ProductStockPriceErrorNumber.APPARENT_STOCK_ZERO)
        : changeTo(reading.wholeNumber, readApparentStockQuantity);
  }
}

function changeTo(
  apparentStockQuantity: number | null,
  readApparentStockQuantity: number | null,
): ApparentStockChangeDecision {
  return apparentStockQuantity === readApparentStockQuantity
    ? { kind: ApparentStockChangeKind.UNCHANGED }
    : { kind: ApparentStockChangeKind.CHANGE_APPARENT_STOCK, apparentStockQuantity };
}
