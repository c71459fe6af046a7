import { SettingsScreenErrorNumber } from '#screens/catalogue/errors/settingsScreenErrorNumber.ts';
import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { InitialPriceAdjustment } from '#screens/catalogue/settings/sellerSettings.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { parseExactDecimal, powerOfTen } from '#shared/priceChange/exactDecimal.ts';
import { adjustPrice, PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';

export enum InitialPriceWay {
  SAME_AS_BASE = 'SAME_AS_BASE',
  PERCENT = 'PERCENT',
  YEN = 'YEN',
}

export enum InitialPriceDirection {
  RAISE = 'RAISE',
  LOWER = 'LOWER',
}

/** As the seller enters it. */
export type InitialPriceAdjustmentForm = {
  readonly way: InitialPriceWay;
  readonly direction: InitialPriceDirection;
  /** Without a sign. */
  readonly amountText: string;
};

export type InitialPriceAdjustmentReading =
  | {
      readonly isReadable: true;
      /** Null for the base price itself. */
      readonly adjustment: InitialPriceAdjustment | null;
    }
  | { readonly isReadable: false; readonly notice: CustomerNotice };

export function initialPriceAdjustmentFormOf(
  adjustment: InitialPriceAdjustment | null,
): InitialPriceAdjustmentForm {
  if (!adjustment) {
    return {
      way: InitialPriceWay.SAME_AS_BASE,
      direction: InitialPriceDirection.RAISE,
      amountText: '',
    };
  }
  const { kind, adjustmentValue } = adjustment;
  const amountText = adjustmentValue.replace(/^[+-]/, '');
  return {
    way: InitialPriceWay[kind],
    direction: adjustmentValue.startsWith('-')
      ? InitialPriceDirection.LOWER
      : InitialPriceDirection.RAISE,
    amountText: amountText.includes('.') ? amountText.replace(/\.?0*$/, '') : amountText,
  };
}

export function readInitialPriceAdjustmentForm({
  way,
  direction,
  amountText,
}: InitialPriceAdjustmentForm): InitialPriceAdjustmentReading {
  if (way === InitialPriceWay.SAME_AS_BASE) return { isReadable: true, adjustment: null };
  const amount = amountText
    .trim()
    .replace(/[０-９．]/g, (character) => character.normalize('NFKC'));
  const isLowered = direction === InitialPriceDirection.LOWER;
  const isWithinLimits =
    AMOUNT_PATTERN[way].test(amount) &&
    Number(amount) > 0 &&
    !(way === InitialPriceWay.PERCENT && isLowered && Number(amount) >= 100);
  if (!isWithinLimits) {
    return {
      isReadable: false,
      notice: noticeOfError(SettingsScreenErrorNumber.INITIAL_PRICE_ADJUSTMENT_UNREADABLE),
    };
  }
  return {
    isReadable: true,
    adjustment: {
      kind: PriceAdjustmentKind[way],
      adjustmentValue: isLowered ? `-${amount}` : amount,
    },
  };
}

/** What becomes of a price. Null while the form can't be read. */
export function initialPriceExampleTextOf(
  reading: InitialPriceAdjustmentReading,
  priceRoundingUnitYen: number,
): string | null {
  if (!reading.isReadable) return null;
  const price = adjustedExamplePriceOf(reading.adjustment, priceRoundingUnitYen);
  return price === null
    ? null
    : `基準価格 ${formatNumberJa(EXAMPLE_BASE_PRICE)} 円 → ${formatNumberJa(price)} 円`;
}

/** 10 and 10.00 are the same adjustment. */
export function isInitialPriceAdjustmentChanged(
  previous: InitialPriceAdjustment | null,
  next: InitialPriceAdjustment | null,
): boolean {
  if (!previous || !next) return previous !== next;
  return (
    previous.kind !== next.kind || !isSameDecimal(previous.adjustmentValue, next.adjustmentValue)
  );
}

const EXAMPLE_BASE_PRICE = 3980;

const AMOUNT_PATTERN = {
  [InitialPriceWay.PERCENT]: /^\d{1,7}(?:\.\d{1,2})?$/,
  [InitialPriceWay.YEN]: /^\d{1,7}$/,
};

function adjustedExamplePriceOf(
  adjustment: InitialPriceAdjustment | null,
  priceRoundingUnitYen: number,
): number | null {
  if (!adjustment) return EXAMPLE_BASE_PRICE;
  const adjustmentValue = parseExactDecimal(adjustment.adjustmentValue);
  return (
    adjustmentValue &&
    adjustPrice(
      EXAMPLE_BASE_PRICE,
      { kind: adjustment.kind, adjustmentValue },
      priceRoundingUnitYen,
    )
  );
}

function isSameDecimal(oneText: string, otherText: string): boolean {
  const one = parseExactDecimal(oneText);
  const other = parseExactDecimal(otherText);
  if (!one || !other) return oneText === otherText;
  return one.coefficient * powerOfTen(other.scale) === other.coefficient * powerOfTen(one.scale);
}
