import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';
import { isWholeNumber, parseExactDecimal } from './exactDecimal.ts';
import { type PriceAdjustment, PriceAdjustmentKind } from './priceAdjustment.ts';

export enum BasePriceChangeKind {
  UNCHANGED = 'UNCHANGED',
  SET_TO = 'SET_TO',
  ADJUST = 'ADJUST',
}

/** What becomes of a marketplace's own prices. */
export enum PlatformPriceChangeKind {
  /** Keeps the difference to the price that it derives from. */
  KEEP_CURRENT_DIFFERENCE = 'KEEP_CURRENT_DIFFERENCE',
  ADJUST_FROM_BASE = 'ADJUST_FROM_BASE',
  ADJUST_FROM_CURRENT = 'ADJUST_FROM_CURRENT',
  KEEP_CURRENT_PRICE = 'KEEP_CURRENT_PRICE',
  CLEAR = 'CLEAR',
}

/** One change of the prices of many products. Amounts are in yen. */
export type BulkPriceChange = {
  readonly basePriceChange: BasePriceChange;
  /** By platform code. A marketplace without an entry keeps its current difference. */
  readonly platformPriceChanges: ReadonlyMap<string, PlatformPriceChange>;
  readonly priceRoundingUnitYen: number;
};

export type BasePriceChange =
  | { readonly kind: BasePriceChangeKind.UNCHANGED }
  | { readonly kind: BasePriceChangeKind.SET_TO; readonly amount: number }
  | { readonly kind: BasePriceChangeKind.ADJUST; readonly adjustment: PriceAdjustment };

export type PlatformPriceChange =
  | { readonly kind: AdjustingKind; readonly adjustment: PriceAdjustment }
  | { readonly kind: Exclude<PlatformPriceChangeKind, AdjustingKind> };

export type AdjustingKind =
  PlatformPriceChangeKind.ADJUST_FROM_BASE | PlatformPriceChangeKind.ADJUST_FROM_CURRENT;

type UnreadParameters = {
  readonly isRead: false;
  /** The innermost field that is wrong, as a path with dots. */
  readonly fieldName: string;
  readonly seenValueText: string;
};

type Reading<Value> = { readonly isRead: true; readonly value: Value } | UnreadParameters;

/** Reads a bulk operation's parameters as the server keeps them. The first mistake is told. */
export function readBulkPriceChangeParameters(
  parameters: Readonly<Record<string, unknown>>,
): { readonly isRead: true; readonly bulkPriceChange: BulkPriceChange } | UnreadParameters {
  const basePriceChange = basePriceChangeOf(parameters.base_price_change);
  if (!basePriceChange.isRead) return basePriceChange;
  const platformPriceChanges = platformPriceChangesOf(parameters.platform_price_changes);
  if (!platformPriceChanges.isRead) return platformPriceChanges;
  const unit = parameters.price_rounding_unit_yen;
  if (unit !== 1 && unit !== 10 && unit !== 100) return unread('price_rounding_unit_yen', unit);
  return {
    isRead: true,
    bulkPriceChange: {
      basePriceChange: basePriceChange.value,
      platformPriceChanges: platformPriceChanges.value,
      priceRoundingUnitYen: unit,
    },
  };
}

function basePriceChangeOf(change: unknown): Reading<BasePriceChange> {
  const fieldName = 'base_price_change';
  if (!isBodyObject(change)) return unread(fieldName, change);
  const { kind, amount } = change;
  if (kind === BasePriceChangeKind.UNCHANGED) return read({ kind });
  if (kind === BasePriceChangeKind.SET_TO && Number.isInteger(amount) && Number(amount) >= 1) {
    return read({ kind, amount: Number(amount) });
  }
  if (kind !== BasePriceChangeKind.ADJUST) return unread(fieldName, change);
  const adjustment = adjustmentOf(`${fieldName}.adjustment`, change.adjustment);
  if (!adjustment.isRead) return adjustment;
  return adjustment.value === null
    ? unread(fieldName, change)
    : read({ kind, adjustment: adjustment.value });
}

function platformPriceChangesOf(
  changes: unknown,
): Reading<ReadonlyMap<string, PlatformPriceChange>> {
  const fieldName = 'platform_price_changes';
  if (!isBodyObject(changes)) return unread(fieldName, changes);
  const readChanges = new Map<string, PlatformPriceChange>();
  for (const [platformCode, change] of Object.entries(changes)) {
    const reading = platformPriceChangeOf(`${fieldName}.${platformCode}`, change);
    if (!reading.isRead) return reading;
    readChanges.set(platformCode, reading.value);
  }
  return read(readChanges);
}

function platformPriceChangeOf(fieldName: string, change: unknown): Reading<PlatformPriceChange> {
  if (!isBodyObject(change)) return unread(fieldName, change);
  const kind = Object.values(PlatformPriceChangeKind).find((one) => one === change.kind);
  if (!kind) return unread(`${fieldName}.kind`, change.kind);
  const adjustmentName = `${fieldName}.adjustment`;
  const adjustment = adjustmentOf(adjustmentName, change.adjustment);
  if (!adjustment.isRead) return adjustment;
  if (isAdjustingPlatformPrice(kind)) {
    return adjustment.value === null
      ? unread(adjustmentName, change.adjustment)
      : read({ kind, adjustment: adjustment.value });
  }
  return adjustment.value === null ? read({ kind }) : unread(adjustmentName, change.adjustment);
}

export function isAdjustingPlatformPrice(kind: PlatformPriceChangeKind): kind is AdjustingKind {
  return (
    kind === PlatformPriceChangeKind.ADJUST_FROM_BASE ||
    kind === PlatformPriceChangeKind.ADJUST_FROM_CURRENT
  );
}

/** A change without an adjustment has to say null. */
function adjustmentOf(fieldName: string, adjustment: unknown): Reading<PriceAdjustment | null> {
  if (adjustment === null) return read(null);
  if (!isBodyObject(adjustment)) return unread(fieldName, adjustment);
  const kind = Object.values(PriceAdjustmentKind).find((one) => one === adjustment.kind);
  if (!kind) return unread(`${fieldName}.kind`, adjustment.kind);
  const valueText = adjustment.adjustment_value;
  const adjustmentValue = typeof valueText === 'string' ? parseExactDecimal(valueText) : null;
  return adjustmentValue === null ||
    (kind === PriceAdjustmentKind.YEN && !isWholeNumber(adjustmentValue))
    ? unread(`${fieldName}.adjustment_value`, valueText)
    : read({ kind, adjustmentValue });
}

function read<Value>(value: Value): Reading<Value> {
  return { isRead: true, value };
}

function unread(fieldName: string, seenValue: unknown): UnreadParameters {
  return { isRead: false, fieldName, seenValueText: JSON.stringify(seenValue) ?? 'undefined' };
}
