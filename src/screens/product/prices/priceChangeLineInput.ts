import { ProductStockPriceErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import {
  plainAdjustmentTextOf,
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import { ScreenPartsInputErrorNumber } from '#screens/catalogue/fields/screenPartsInputErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { type ExactDecimal, parseExactDecimal } from '#shared/priceChange/exactDecimal.ts';
import {
  adjustPrice,
  type PriceAdjustment,
  PriceAdjustmentKind,
} from '#shared/priceChange/priceAdjustment.ts';
import type { PriceChangeLine } from './priceChangeConfirmation.ts';

/** Both fields of a line as the seller typed them. Changing one works out the other. */
export type LineInput = {
  readonly adjustmentForm: AdjustmentForm;
  readonly priceText: string;
};

export type AdjustmentForm = {
  readonly kind: PriceAdjustmentKind;
  readonly valueText: string;
};

export type LinePriceReading =
  | { readonly isReadable: true; readonly price: number }
  | { readonly isReadable: false; readonly notice: CustomerNotice };

export function priceAdjustmentFormOf({ kind, adjustmentValue }: PriceAdjustment): AdjustmentForm {
  return { kind, valueText: decimalTextOf(adjustmentValue) };
}

/** While the field isn't being edited. */
export function shownAdjustmentValueTextOf({ kind, valueText }: AdjustmentForm): string {
  return kind === PriceAdjustmentKind.YEN && /^-?\d+$/.test(valueText)
    ? BigInt(valueText).toLocaleString('ja-JP')
    : valueText;
}

export function firstLineInputOf({ firstAdjustment, firstPrice }: PriceChangeLine): LineInput {
  return {
    adjustmentForm: priceAdjustmentFormOf(firstAdjustment),
    priceText: String(firstPrice),
  };
}

/** Also when the seller chooses another unit. */
export function lineInputAfterAdjustmentEntered(
  { newOriginPrice }: PriceChangeLine,
  { priceText }: LineInput,
  adjustmentForm: AdjustmentForm,
  priceRoundingUnitYen: number,
): LineInput {
  const adjustment = readAdjustment(adjustmentForm);
  return {
    adjustmentForm,
    priceText: adjustment
      ? String(adjustPrice(newOriginPrice, adjustment, priceRoundingUnitYen))
      : priceText,
  };
}

export function lineInputAfterPriceEntered(
  { newOriginPrice }: PriceChangeLine,
  { adjustmentForm }: LineInput,
  priceText: string,
): LineInput {
  const reading = readWholeNumberText(priceText);
  return {
    adjustmentForm:
      reading.kind === WholeNumberReadingKind.WHOLE_NUMBER
        ? {
            kind: PriceAdjustmentKind.YEN,
            valueText: String(reading.wholeNumber - newOriginPrice),
          }
        : adjustmentForm,
    priceText,
  };
}

/** Who empties a field gets back what was proposed. */
export function lineInputAfterLeaving(line: PriceChangeLine, input: LineInput): LineInput {
  const isEmptied = [input.priceText, input.adjustmentForm.valueText].some(
    (text) => text.trim() === '',
  );
  return isEmptied ? firstLineInputOf(line) : input;
}

/** An adjustment that can't be read gives way to the one that the price stands for. */
export function lineInputAfterAdjustmentLeft(line: PriceChangeLine, input: LineInput): LineInput {
  const left = lineInputAfterLeaving(line, input);
  return readAdjustment(left.adjustmentForm)
    ? left
    : lineInputAfterPriceEntered(line, left, left.priceText);
}

export function readLinePrice({ priceText }: LineInput): LinePriceReading {
  if (/^-\s*\d/.test(plainAdjustmentTextOf(priceText, PriceAdjustmentKind.YEN))) {
    return PRICE_BELOW_ONE;
  }
  const reading = readWholeNumberText(priceText);
  switch (reading.kind) {
    case WholeNumberReadingKind.ABOVE_LIMIT:
      return unreadableWith(ScreenPartsInputErrorNumber.PRICE_ABOVE_LIMIT);
    case WholeNumberReadingKind.NOT_WHOLE_NUMBER:
      return unreadableWith(ScreenPartsInputErrorNumber.PRICE_TEXT_NOT_WHOLE_NUMBER);
    case WholeNumberReadingKind.WHOLE_NUMBER:
      return reading.wholeNumber < 1
        ? PRICE_BELOW_ONE
        : { isReadable: true, price: reading.wholeNumber };
  }
}

const PRICE_BELOW_ONE = unreadableWith(
  ProductStockPriceErrorNumber.PRICE_CHANGE_LINE_PRICE_BELOW_ONE,
);

function unreadableWith(entry: Parameters<typeof noticeOfError>[0]): LinePriceReading {
  return { isReadable: false, notice: noticeOfError(entry) };
}

function readAdjustment({ kind, valueText }: AdjustmentForm): PriceAdjustment | null {
  const text = plainAdjustmentTextOf(valueText, kind).replace(/^\+/, '');
  const pattern = kind === PriceAdjustmentKind.YEN ? /^-?\d{1,7}$/ : /^-?\d{1,7}(?:\.\d{1,2})?$/;
  const adjustmentValue = pattern.test(text) ? parseExactDecimal(text) : null;
  return adjustmentValue && { kind, adjustmentValue };
}

/** Without the zeros at the end of a fraction. */
function decimalTextOf({ coefficient, scale }: ExactDecimal): string {
  const digits = String(coefficient)
    .replace('-', '')
    .padStart(scale + 1, '0');
  const wholeLength = digits.length - scale;
  const fraction = digits.slice(wholeLength).replace(/0+$/, '');
  const sign = coefficient < 0n ? '-' : '';
  return `${sign}${digits.slice(0, wholeLength)}${fraction && `.${fraction}`}`;
}
