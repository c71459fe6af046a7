import type {
  BasePriceChange,
  PlatformPriceChange,
} from '#screens/catalogue/bulkOperations/bulkOperationRecords.ts';
import { BulkOperationScreenErrorNumber } from '#screens/catalogue/errors/bulkOperationScreenErrorNumber.ts';
import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  readWholeNumberText,
  WholeNumberReadingKind,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import {
  BasePriceChangeKind,
  isAdjustingPlatformPrice,
  PlatformPriceChangeKind,
} from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { parseExactDecimal } from '#shared/priceChange/exactDecimal.ts';
import {
  adjustPrice,
  type PriceAdjustment,
  PriceAdjustmentKind,
} from '#shared/priceChange/priceAdjustment.ts';
import { type FormReading, readForm, refusedForm } from './bulkOperationOrder.ts';

export type PriceAdjustmentForm = {
  readonly kind: PriceAdjustmentKind;
  readonly valueText: string;
};

export type PriceForm = {
  readonly baseKind: BasePriceChangeKind;
  readonly amountText: string;
  readonly baseAdjustment: PriceAdjustmentForm;
  /** By platform code: what the seller has touched. */
  readonly platformChanges: Readonly<Record<string, PlatformPriceForm>>;
};

export type PlatformPriceForm = {
  readonly kind: PlatformPriceChangeKind;
  readonly adjustment: PriceAdjustmentForm;
};

type ReadPriceChange = {
  readonly basePriceChange: BasePriceChange;
  readonly platformPriceChanges: Readonly<Record<string, PlatformPriceChange>>;
};

export const EMPTY_PRICE_ADJUSTMENT_FORM: PriceAdjustmentForm = {
  kind: PriceAdjustmentKind.PERCENT,
  valueText: '',
};

export const INITIAL_PRICE_FORM: PriceForm = {
  baseKind: BasePriceChangeKind.UNCHANGED,
  amountText: '',
  baseAdjustment: EMPTY_PRICE_ADJUSTMENT_FORM,
  platformChanges: {},
};

export const UNTOUCHED_PLATFORM_PRICE_FORM: PlatformPriceForm = {
  kind: PlatformPriceChangeKind.KEEP_CURRENT_DIFFERENCE,
  adjustment: EMPTY_PRICE_ADJUSTMENT_FORM,
};

/** Computes no price: that happens where each product's present prices are known. */
export function readPriceForm(form: PriceForm): FormReading<ReadPriceChange> {
  const basePriceChange = readBasePriceChange(form);
  if (!basePriceChange.isReadable) return basePriceChange;
  const platformPriceChanges: Record<string, PlatformPriceChange> = {};
  for (const [platformCode, platformForm] of Object.entries(form.platformChanges)) {
    if (platformForm.kind === PlatformPriceChangeKind.KEEP_CURRENT_DIFFERENCE) continue;
    const change = readPlatformPriceChange(platformForm);
    if (!change.isReadable) return change;
    platformPriceChanges[platformCode] = change.value;
  }
  if (
    form.baseKind === BasePriceChangeKind.UNCHANGED &&
    Object.keys(platformPriceChanges).length === 0
  ) {
    return refusedForm(BulkOperationScreenErrorNumber.BULK_NOTHING_TO_CHANGE);
  }
  return readForm({ basePriceChange: basePriceChange.value, platformPriceChanges });
}

/**
 * The marketplaces' first prices for products that had none yet, as the seller's settings say.
 * Null where all of them take the price as it is.
 */
export function firstPricesTextOf(
  form: PriceForm,
  settings: Pick<SellerSettings, 'sellerCommonSettings' | 'selectedPlatforms'>,
): string | null {
  const change = readBasePriceChange(form);
  const price = change.isReadable ? change.value.amount : null;
  if (price === null) return null;
  const { priceRoundingUnitYen } = settings.sellerCommonSettings;
  const platformTexts = platformsInSellerOrder(settings.selectedPlatforms).flatMap(
    ({ platformCode, platformName, sellerPlatformPreference: { initialPriceAdjustment } }) => {
      const { kind } = form.platformChanges[platformCode] ?? UNTOUCHED_PLATFORM_PRICE_FORM;
      const adjustmentValue =
        initialPriceAdjustment && parseExactDecimal(initialPriceAdjustment.adjustmentValue);
      if (!adjustmentValue || kind !== PlatformPriceChangeKind.KEEP_CURRENT_DIFFERENCE) return [];
      const adjustment = { kind: initialPriceAdjustment.kind, adjustmentValue };
      return `${platformName} ${formatYen(adjustPrice(price, adjustment, priceRoundingUnitYen))}`;
    },
  );
  return platformTexts.length > 0
    ? `まだ価格のない商品: ${formatYen(price)} → ${platformTexts.join('、')}`
    : null;
}

/** The dearer ones are for an adjustment that takes off more than the first one costs. */
const EXAMPLE_PRICES = [1980, 19_800, 198_000, 1_980_000] as const;

/**
 * Whoever forgets the minus sees that prices go up. What is adjusted from the base price starts from the new one,
 * which `form` then gives. Null while there is nothing to work out.
 */
export function priceExampleTextOf(
  adjustmentForm: PriceAdjustmentForm,
  { priceRoundingUnitYen }: SellerSettings['sellerCommonSettings'],
  form: PriceForm = INITIAL_PRICE_FORM,
): string | null {
  const adjustment = exactAdjustmentOf(adjustmentForm);
  if (!adjustment || adjustment.adjustmentValue.coefficient === 0n) return null;
  const priceAfter = (price: number) => adjustPrice(price, adjustment, priceRoundingUnitYen);
  const price = EXAMPLE_PRICES.map((one) => newBasePriceOf(form, one, priceRoundingUnitYen)).find(
    (one) => priceAfter(one) > 0,
  );
  if (price === undefined) return null;
  const direction = adjustment.adjustmentValue.coefficient < 0n ? '値下げ' : '値上げ';
  return `${direction}（例 ${formatYen(price)} → ${formatYen(priceAfter(price))}）`;
}

function newBasePriceOf(form: PriceForm, basePrice: number, roundingUnitYen: number): number {
  const adjustment =
    form.baseKind === BasePriceChangeKind.ADJUST && exactAdjustmentOf(form.baseAdjustment);
  if (adjustment) return adjustPrice(basePrice, adjustment, roundingUnitYen);
  const change = readBasePriceChange(form);
  return (change.isReadable && change.value.amount) || basePrice;
}

function exactAdjustmentOf(form: PriceAdjustmentForm): PriceAdjustment | null {
  const reading = readAdjustment(form);
  const adjustmentValue = reading.isReadable && parseExactDecimal(reading.value.adjustmentValue);
  return adjustmentValue ? { kind: form.kind, adjustmentValue } : null;
}

function readBasePriceChange({
  amountText,
  baseAdjustment,
  baseKind,
}: PriceForm): FormReading<BasePriceChange> {
  switch (baseKind) {
    case BasePriceChangeKind.UNCHANGED:
      return readForm({ kind: baseKind, amount: null, adjustment: null });
    case BasePriceChangeKind.SET_TO: {
      const reading = readWholeNumberText(amountText);
      return reading.kind === WholeNumberReadingKind.WHOLE_NUMBER && reading.wholeNumber >= 1
        ? readForm({ kind: baseKind, amount: reading.wholeNumber, adjustment: null })
        : refusedForm(BulkOperationScreenErrorNumber.BULK_PRICE_AMOUNT_UNREADABLE, amountText);
    }
    case BasePriceChangeKind.ADJUST: {
      const adjustment = readAdjustment(baseAdjustment);
      return adjustment.isReadable
        ? readForm({ kind: baseKind, amount: null, adjustment: adjustment.value })
        : adjustment;
    }
  }
}

function readPlatformPriceChange({
  adjustment: adjustmentForm,
  kind,
}: PlatformPriceForm): FormReading<PlatformPriceChange> {
  if (!isAdjustingPlatformPrice(kind)) return readForm({ kind, adjustment: null });
  const adjustment = readAdjustment(adjustmentForm);
  return adjustment.isReadable ? readForm({ kind, adjustment: adjustment.value }) : adjustment;
}

function readAdjustment({
  kind,
  valueText,
}: PriceAdjustmentForm): FormReading<NonNullable<BasePriceChange['adjustment']>> {
  const adjustmentValue = valueText
    .trim()
    .replace(/[０-９．]/g, (character) => character.normalize('NFKC'))
    // The minus signs that Japanese keyboards give, and the long vowel mark on the same key.
    .replace(/[−－ー]/g, '-')
    .replace(/^\+/, '');
  return VALUE_PATTERN_BY_KIND[kind].test(adjustmentValue)
    ? readForm({ kind, adjustmentValue })
    : refusedForm(BulkOperationScreenErrorNumber.BULK_PRICE_ADJUSTMENT_UNREADABLE, valueText);
}

const VALUE_PATTERN_BY_KIND: Readonly<Record<PriceAdjustmentKind, RegExp>> = {
  [PriceAdjustmentKind.YEN]: /^-?[0-9]{1,7}$/,
  [PriceAdjustmentKind.PERCENT]: /^-?[0-9]{1,7}(?:\.[0-9]{1,2})?$/,
};
