import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
} from '#screens/navigation/screenPaths/productScreenPath.ts';

/** How the list shows prices now. */
export type PriceDisplay = {
  /** The seller uses prices of their own for marketplaces. */
  readonly isPlatformPriceEnabled: boolean;
  /** The seller wants to see the marketplaces' prices. */
  readonly isPlatformPriceShown: boolean;
  readonly priceColumnPlatformCode: string | null;
};

export type PlatformPriceLine = ProductRow['listPrice'] & {
  readonly platformCode: string;
  readonly platformName: string;
};

export function priceColumnHeadingOf(
  priceColumnPlatformCode: string | null,
  platforms: readonly NamedPlatform[],
): string {
  return priceColumnPlatformCode === null
    ? '価格'
    : `商品価格（${platformNameOf(priceColumnPlatformCode, platforms)}）`;
}

/** A list that shows the price of one marketplace has no room for those of all. */
export function isPlatformPriceDisplayOffered({
  isPlatformPriceEnabled,
  priceColumnPlatformCode,
}: Omit<PriceDisplay, 'isPlatformPriceShown'>): boolean {
  return isPlatformPriceEnabled && priceColumnPlatformCode === null;
}

/** Null when the product's own price stands for all. */
export function platformPriceLinesOf(
  { platformPrices }: Pick<ProductRow, 'platformPrices'>,
  display: PriceDisplay,
  platforms: readonly NamedPlatform[],
): readonly PlatformPriceLine[] | null {
  if (!display.isPlatformPriceShown || !isPlatformPriceDisplayOffered(display)) return null;
  if (!platformPrices?.length) return null;
  return platformPrices.map((price) => ({
    ...price,
    platformName: platformNameOf(price.platformCode, platforms),
  }));
}

/** Null when no marketplace has a price of its own. */
export function separatePlatformPriceTextOf(
  { separatePlatformPriceCount }: Pick<ProductRow, 'separatePlatformPriceCount'>,
  isPlatformPriceEnabled: boolean,
): string | null {
  return isPlatformPriceEnabled && separatePlatformPriceCount > 0
    ? `別価格 ${separatePlatformPriceCount}`
    : null;
}

export function skuCellTextOf({
  firstSkuCode,
  otherVariationCount,
}: ProductRow['skuColumn']): string {
  const firstText = firstSkuCode ?? '—';
  return otherVariationCount > 0 ? `${firstText} ほか ${otherVariationCount}` : firstText;
}

/** Null when no marketplace tells any reactions. */
export function reactionCellOf(
  reactionTotal: ProductRow['reactionTotal'],
): { readonly text: string; readonly hint?: string } | null {
  if (!reactionTotal) return null;
  const { commentCount, isPartial, likeCount, viewCount } = reactionTotal;
  const text = `いいね ${likeCount} / 閲覧 ${viewCount} / コメント ${commentCount}`;
  return isPartial ? { text: `${text} +`, hint: '一部のフリマの分だけです' } : { text };
}

export function stockTextOf(totalStock: number): string {
  return `在庫 ${totalStock}`;
}

/** Where the product screen opens: at what the seller is to do. */
export function productOpeningFocusOf({
  attentions,
  needsSettings,
}: Pick<ProductRow, 'attentions' | 'needsSettings'>): ProductScreenFocus | null {
  if (attentions?.length) return { kind: ProductScreenFocusKind.ATTENTIONS };
  return needsSettings?.length ? { kind: ProductScreenFocusKind.NEEDS_SETTINGS } : null;
}
