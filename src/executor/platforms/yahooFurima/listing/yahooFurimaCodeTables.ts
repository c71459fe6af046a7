import type { ConditionToSend, ShippingToSend } from '#executor/jobs/shared/listingTaskRecords.ts';

type ShippingDuration = ShippingToSend['duration'];

export const ITEM_STATUS_BY_CONDITION: ReadonlyMap<string, string> = new Map<
  ConditionToSend,
  string
>([
  ['NEW', 'NEW'],
  ['LIKE_NEW', 'USED10'],
  ['NO_VISIBLE_DAMAGE', 'USED20'],
  ['SLIGHT_DAMAGE', 'USED40'],
  ['DAMAGE', 'USED60'],
  ['POOR', 'USED60'],
]);

export const CONDITION_BY_ITEM_STATUS: ReadonlyMap<string, ConditionToSend> = new Map([
  ['NEW', 'NEW'],
  ['USED10', 'LIKE_NEW'],
  ['USED20', 'NO_VISIBLE_DAMAGE'],
  ['USED40', 'SLIGHT_DAMAGE'],
  ['USED60', 'DAMAGE'],
]);

export const TIME_TO_SHIP_BY_DURATION: ReadonlyMap<string, string> = new Map<
  ShippingDuration,
  string
>([
  ['WITHIN_1_2_DAYS', 'ONE_TO_TWO_DAYS'],
  ['WITHIN_2_3_DAYS', 'TWO_TO_THREE_DAYS'],
  ['WITHIN_4_7_DAYS', 'THREE_TO_SEVEN_DAYS'],
]);

export const DURATION_BY_TIME_TO_SHIP: ReadonlyMap<string, string> = new Map(
  [...TIME_TO_SHIP_BY_DURATION].map(([duration, timeToShip]) => [timeToShip, duration]),
);

export const SHIP_VENDORS_SENDABLE_FROM_WEB: ReadonlySet<string> = new Set([
  'JAPAN_POST',
  'YAMATO',
]);

/** All other vendors are chosen and edited in the marketplace's phone app alone. */
export function isShipVendorNotSendableFromWeb(shipVendor: unknown): boolean {
  return typeof shipVendor === 'string' && !SHIP_VENDORS_SENDABLE_FROM_WEB.has(shipVendor);
}

/** The marketplace has no code for an origin that is not decided. */
export function shippingPrefOf(originPrefecture: string): string {
  return originPrefecture === 'UNDECIDED' ? 'TOKYO' : originPrefecture;
}
