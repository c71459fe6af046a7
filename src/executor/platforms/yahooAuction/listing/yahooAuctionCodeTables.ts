import type { ConditionToSend, ShippingToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import { PREFECTURES } from '#shared/prefectures.ts';

export const ISTATUS_BY_CONDITION: ReadonlyMap<string, string> = new Map<ConditionToSend, string>([
  ['NEW', 'new'],
  ['LIKE_NEW', 'used10'],
  ['NO_VISIBLE_DAMAGE', 'used20'],
  ['SLIGHT_DAMAGE', 'used40'],
  ['DAMAGE', 'used60'],
  ['POOR', 'used80'],
]);

/** The codes do not follow the number of days. */
export const SHIPSCHEDULE_BY_DURATION: ReadonlyMap<string, string> = new Map<
  ShippingToSend['duration'],
  string
>([
  ['WITHIN_1_2_DAYS', '1'],
  ['WITHIN_2_3_DAYS', '7'],
  ['WITHIN_4_7_DAYS', '2'],
]);

const CONDITION_BY_NAME_ON_PAGE: ReadonlyMap<unknown, ConditionToSend> = new Map([
  ['未使用', 'NEW'],
  ['未使用に近い', 'LIKE_NEW'],
  ['目立った傷や汚れなし', 'NO_VISIBLE_DAMAGE'],
  ['やや傷や汚れあり', 'SLIGHT_DAMAGE'],
  ['傷や汚れあり', 'DAMAGE'],
  ['全体的に状態が悪い', 'POOR'],
]);

const DURATION_BY_SHIPSCHEDULE: ReadonlyMap<string, ShippingToSend['duration']> = new Map([
  ['1', 'WITHIN_1_2_DAYS'],
  ['7', 'WITHIN_2_3_DAYS'],
  ['2', 'WITHIN_4_7_DAYS'],
]);

const PAYER_BY_CHARGE: ReadonlyMap<unknown, ShippingToSend['payer']> = new Map([
  ['seller', 'SELLER'],
  ['winner', 'BUYER'],
]);

/** The selling form counts Yamanashi and Nagano before the Hokuriku prefectures. */
const PREFECTURES_OF_SELL_FORM: readonly string[] = [
  ...PREFECTURES.slice(0, 14),
  ...['YAMANASHI', 'NAGANO', 'NIIGATA', 'TOYAMA', 'ISHIKAWA', 'FUKUI'],
  ...PREFECTURES.slice(20),
];

/** Empty for a prefecture that the form doesn't know. */
export function locCdOf(prefecture: string): string {
  const index = PREFECTURES_OF_SELL_FORM.indexOf(prefecture);
  return index < 0 ? '' : String(index + 1);
}

export const conditionOfConditionName = (value: unknown): ConditionToSend | null =>
  CONDITION_BY_NAME_ON_PAGE.get(value) ?? null;

export function durationOfShipSchedule(value: unknown): ShippingToSend['duration'] | null {
  if (typeof value !== 'number' && typeof value !== 'string') return null;
  return DURATION_BY_SHIPSCHEDULE.get(String(value)) ?? null;
}

export const shippingPayerOfChargeForShipping = (value: unknown): ShippingToSend['payer'] | null =>
  PAYER_BY_CHARGE.get(value) ?? null;

/** Pages have the official numbers, as text. */
export function originPrefectureOfPrefCode(value: unknown): string | null {
  if (typeof value !== 'string' || !/^\d+$/.test(value)) return null;
  return PREFECTURES[Number(value) - 1] ?? null;
}
