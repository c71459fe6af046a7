import { PlatformListingCondition } from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';

/** For a call's `query`. */
export function productListQueryParametersOf({ conditions, sort }: ProductListQuery) {
  const { needsAttention, priceFilter, search } = conditions;
  const { LISTED, NOT_LISTED } = PlatformListingCondition;
  return {
    tab: conditions.tab,
    listed_platforms: platformCodesTextOf(conditions, LISTED),
    not_listed_platforms: platformCodesTextOf(conditions, NOT_LISTED),
    search: search?.words,
    search_scope: search?.scope,
    lowest_price: priceFilter?.lowestPrice ?? undefined,
    highest_price: priceFilter?.highestPrice ?? undefined,
    tag_id: conditions.tagId ?? undefined,
    min_like_count: conditions.minimumLikeCount ?? undefined,
    stock_condition: conditions.stockCondition ?? undefined,
    needs_attention: needsAttention,
    sort_field: sort.sortField,
    is_descending: sort.isDescending,
  };
}

/** For an operation on all products of the query: its `product_list_query`. */
export function productListQueryBodyOf({ conditions, sort }: ProductListQuery) {
  const { minimumLikeCount = null, priceFilter, search } = conditions;
  return {
    tab: conditions.tab,
    platform_conditions: conditions.platformConditions,
    search: search && { words: search.words, scope: search.scope },
    price_filter: priceFilter && {
      lowest_price: priceFilter.lowestPrice,
      highest_price: priceFilter.highestPrice,
    },
    tag_id: conditions.tagId,
    stock_condition: conditions.stockCondition,
    ...(conditions.needsAttention && { needs_attention: true }),
    ...(minimumLikeCount !== null && { reaction_filter: { min_like_count: minimumLikeCount } }),
    sort: { sort_field: sort.sortField, is_descending: sort.isDescending },
  };
}

function platformCodesTextOf(
  { platformConditions }: ProductListQuery['conditions'],
  condition: PlatformListingCondition,
): string | undefined {
  const platformCodes = Object.keys(platformConditions).filter(
    (platformCode) => platformConditions[platformCode] === condition,
  );
  return platformCodes.length === 0 ? undefined : platformCodes.join(',');
}
