import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { LISTING_STATE_BADGES } from '#screens/catalogue/product/listingStandings.ts';
import type { ListingState } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  type AppliedFilterCondition,
  FilterConditionKind,
} from '#screens/catalogue/productList/appliedFilterConditions.ts';
import type { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import { ProductListEmptiness } from './productListEmptiness.ts';
import {
  PLATFORM_CONDITION_LABELS,
  PRODUCT_LIST_SEARCH_WORDS,
  PRODUCT_LIST_TABS,
  STOCK_CONDITION_LABELS,
} from './productListWords.ts';

type Platforms = Parameters<typeof platformNameOf>[1];

/** An item that still sells where the seller doesn't sell any more. */
export type UnselectedPlatformListing = {
  readonly platformCode: string;
  readonly listingState: ListingState;
};

export function filterResultLabelOf(totalCount: number | null): string {
  return totalCount === null
    ? PRODUCT_LIST_SEARCH_WORDS.closeSheet
    : `${countTextOf(totalCount)} 件を見る`;
}

export function appliedFilterConditionLabelOf(
  condition: AppliedFilterCondition,
  platforms: Platforms,
): string {
  switch (condition.kind) {
    case FilterConditionKind.PLATFORM:
      return `${platformNameOf(condition.platformCode, platforms)}: ${PLATFORM_CONDITION_LABELS[condition.condition]}`;
    case FilterConditionKind.LOWEST_PRICE:
      return `${countTextOf(condition.price)} 円以上`;
    case FilterConditionKind.HIGHEST_PRICE:
      return `${countTextOf(condition.price)} 円以下`;
    case FilterConditionKind.TAG:
      return condition.tagName ?? PRODUCT_LIST_SEARCH_WORDS.unnamedTag;
    case FilterConditionKind.STOCK:
      return STOCK_CONDITION_LABELS[condition.stockCondition];
    case FilterConditionKind.NEEDS_ATTENTION:
      return PRODUCT_LIST_SEARCH_WORDS.attentionOnly;
    case FilterConditionKind.LIKE_COUNT:
      return likeCountFilterLabelOf(condition.minimumLikeCount);
  }
}

export function likeCountFilterLabelOf(minimumLikeCount: number): string {
  return `いいね ${countTextOf(minimumLikeCount)} 件以上`;
}

export function appliedFilterRemovalNameOf(conditionLabel: string): string {
  return `${conditionLabel}を外す`;
}

export function attentionProductCountTextOf(productCount: number): string {
  return `要対応の商品が ${countTextOf(productCount)} 件あります`;
}

export function offscreenSelectedTextOf(productCount: number): string {
  return `画面の外に ${countTextOf(productCount)} 件`;
}

export function emptyProductListTextOf(
  emptiness: ProductListEmptiness,
  tab: ProductListTab,
): { readonly title: string; readonly description?: string } {
  switch (emptiness) {
    case ProductListEmptiness.NO_PRODUCTS:
      return {
        title: 'まだ商品がありません',
        description: '写真を上げると、商品を作れます。',
      };
    case ProductListEmptiness.NO_MATCHING_PRODUCTS:
      return {
        title: '条件に合う商品はありません',
        description: '絞り込みを変えるか、外してください。',
      };
    case ProductListEmptiness.NO_PRODUCTS_IN_TAB:
      return { title: `「${productListTabLabelOf(tab)}」の商品はありません` };
  }
}

export function productListTabLabelOf(tab: ProductListTab): string {
  return PRODUCT_LIST_TABS.find((one) => one.tab === tab)?.label ?? '';
}

export function unselectedPlatformListingsLineOf(
  listings: readonly UnselectedPlatformListing[],
  platforms: Platforms,
): string {
  const names = listings.map(
    ({ platformCode, listingState }) =>
      `${platformNameOf(platformCode, platforms)} ${LISTING_STATE_BADGES[listingState].label}`,
  );
  return `利用していないフリマ: ${names.join('・')}`;
}

export function unselectedPlatformListingsHintOf(
  listings: readonly UnselectedPlatformListing[],
  platforms: Platforms,
): string {
  const names = new Set(listings.map((one) => platformNameOf(one.platformCode, platforms)));
  return `利用していないフリマで売れても、Selvio は在庫を減らしません。ほかのフリマで二重に売れないよう、${[...names].join('・')}で出品を取り下げるか、設定で利用するフリマに戻してください。`;
}

function countTextOf(count: number): string {
  return count.toLocaleString('ja-JP');
}
