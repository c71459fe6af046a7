import type { ConditionToSend, ShippingToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import { PREFECTURES } from '#shared/prefectures.ts';

export const MERCARI_BIZ_SHIPPING_METHOD = 'METHOD_MERCARI_SHIPPING_YAMATO_FOR_BUSINESS';

export const NEW_MERCARI_BIN_SETTING = {
  coolType: 'MERCARIBIN_FOR_BUSINESS_COOL_TYPE_NORMAL',
  shippingFeeType: 'MERCARIBIN_FOR_BUSINESS_SHIPPING_FEE_TYPE_NATIONAL_WIDE_EQUAL',
} as const;

const SHOPS_CONDITIONS: ReadonlyMap<string, string> = new Map<ConditionToSend, string>([
  ['NEW', 'CONDITION_BRAND_NEW'],
  ['LIKE_NEW', 'CONDITION_ALMOST_NEW'],
  ['NO_VISIBLE_DAMAGE', 'CONDITION_CLEAN'],
  ['SLIGHT_DAMAGE', 'CONDITION_LITTLE_DIRTY'],
  ['DAMAGE', 'CONDITION_DIRTY'],
  ['POOR', 'CONDITION_BAD'],
]);

const SHOPS_PAYERS: ReadonlyMap<string, string> = new Map<ShippingToSend['payer'], string>([
  ['SELLER', 'PAYER_TYPE_SELLER'],
  ['BUYER', 'PAYER_TYPE_BUYER'],
]);

const SHOPS_DURATIONS: ReadonlyMap<string, string> = new Map<ShippingToSend['duration'], string>([
  ['WITHIN_1_2_DAYS', 'DURATION_TYPE_ONE_TO_TWO_DAYS'],
  ['WITHIN_2_3_DAYS', 'DURATION_TYPE_TWO_TO_THREE_DAYS'],
  ['WITHIN_4_7_DAYS', 'DURATION_TYPE_FOUR_TO_SEVEN_DAYS'],
]);

export const shopsConditionOf = (condition: string): string | undefined =>
  SHOPS_CONDITIONS.get(condition);
export const shopsPayerOf = (payer: string): string | undefined => SHOPS_PAYERS.get(payer);
export const shopsDurationOf = (duration: string): string | undefined =>
  SHOPS_DURATIONS.get(duration);

export const conditionOfShopsCondition = (shopsCondition: string | null): string | null =>
  keyOf(SHOPS_CONDITIONS, shopsCondition);
export const payerOfShopsPayer = (shopsPayer: string | null): string | null =>
  keyOf(SHOPS_PAYERS, shopsPayer);
export const durationOfShopsDuration = (shopsDuration: string | null): string | null =>
  keyOf(SHOPS_DURATIONS, shopsDuration);

/** Undefined for an origin that is no prefecture, such as an undecided one. */
export function shopsPrefectureIdOf(prefecture: string): string | undefined {
  const position = PREFECTURES.indexOf(prefecture) + 1;
  return position === 0 ? undefined : `jp${String(position).padStart(2, '0')}`;
}

export function prefectureOfShopsPrefectureId(prefectureId: string | null): string | null {
  return PREFECTURES.find((prefecture) => shopsPrefectureIdOf(prefecture) === prefectureId) ?? null;
}

/** A sale is known by the order's number, which is the order's id behind a fixed word. */
export function orderIdOfExternalSaleId(externalSaleId: string): string | null {
  return /^order_(.+)$/s.exec(externalSaleId)?.[1] ?? null;
}

function keyOf(table: ReadonlyMap<string, string>, sought: string | null): string | null {
  return [...table].find(([, shopsValue]) => shopsValue === sought)?.[0] ?? null;
}
