import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  type DeclaredPlatform,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import {
  type BasePriceChange,
  BasePriceChangeKind,
  type PlatformPriceChange,
  PlatformPriceChangeKind,
  readBulkPriceChangeParameters,
} from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { type PriceAdjustment, PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';

/**
 * Whoever ends a sale has to know by how much the prices went down. Null where the parameters are those of
 * another kind of operation.
 */
export function priceOrderTextOf(
  parameters: Readonly<Record<string, unknown>>,
  platforms: readonly DeclaredPlatform[],
): string | null {
  const reading = readBulkPriceChangeParameters(parameters);
  if (!reading.isRead) return null;
  const { basePriceChange, platformPriceChanges } = reading.bulkPriceChange;
  const platformTexts = [...platformPriceChanges].flatMap(([platformCode, change]) => {
    const text = platformChangeTextOf(change);
    return text === null ? [] : `${platformNameOf(platformCode, platforms)}は${text}`;
  });
  return [`基準価格は${baseChangeTextOf(basePriceChange)}`, ...platformTexts].join('、');
}

function baseChangeTextOf(change: BasePriceChange): string {
  switch (change.kind) {
    case BasePriceChangeKind.UNCHANGED:
      return '変更なし';
    case BasePriceChangeKind.SET_TO:
      return formatYen(change.amount);
    case BasePriceChangeKind.ADJUST:
      return adjustmentTextOf(change.adjustment);
  }
}

/** Null where the marketplace went along with the price that its own derives from. */
function platformChangeTextOf(change: PlatformPriceChange): string | null {
  switch (change.kind) {
    case PlatformPriceChangeKind.KEEP_CURRENT_DIFFERENCE:
      return null;
    case PlatformPriceChangeKind.ADJUST_FROM_BASE:
      return `基準価格から ${adjustmentTextOf(change.adjustment)}`;
    case PlatformPriceChangeKind.ADJUST_FROM_CURRENT:
      return `それまでの価格から ${adjustmentTextOf(change.adjustment)}`;
    case PlatformPriceChangeKind.KEEP_CURRENT_PRICE:
      return '変更なし';
    case PlatformPriceChangeKind.CLEAR:
      return '基準価格と同じ';
  }
}

function adjustmentTextOf({ adjustmentValue, kind }: PriceAdjustment): string {
  const { coefficient, scale } = adjustmentValue;
  const value = Number(coefficient) / 10 ** scale;
  const text = value.toLocaleString('ja-JP', { signDisplay: 'exceptZero' });
  return kind === PriceAdjustmentKind.PERCENT ? `${text}%` : `${text} 円`;
}
