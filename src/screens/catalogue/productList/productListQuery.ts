import {
  isStockDecidedByTab,
  type PlatformListingCondition,
  type PriceFilter,
  type ProductListSort,
  ProductListSortField,
  ProductListTab,
  type ProductSearchScope,
  type ProductStockCondition,
} from './productListConditions.ts';

/** Which products are read, and in which order. The page is chosen beside it. */
export type ProductListQuery = {
  readonly conditions: {
    readonly tab: ProductListTab;
    /** By platform code. A marketplace without an entry doesn't matter. */
    readonly platformConditions: Readonly<Record<string, PlatformListingCondition>>;
    readonly search: { readonly words: string; readonly scope: ProductSearchScope } | null;
    readonly priceFilter: PriceFilter | null;
    readonly tagId: number | null;
    readonly stockCondition: ProductStockCondition | null;
    readonly needsAttention?: true;
    readonly minimumLikeCount?: number | null;
  };
  readonly sort: ProductListSort;
};

/** Every product outside the trash, the newest first. */
export const EVERY_PRODUCT_QUERY: ProductListQuery = {
  conditions: {
    tab: ProductListTab.ALL,
    platformConditions: {},
    search: null,
    priceFilter: null,
    tagId: null,
    stockCondition: null,
  },
  sort: { sortField: ProductListSortField.CREATED_AT, isDescending: true },
};

export type ProductListQueryFacts = {
  readonly selectedPlatformCodes: readonly string[];
  /** Null until they are read. */
  readonly tags: readonly { readonly tagId: number; readonly name: string }[] | null;
};

/** What the seller has chosen on the list, as far as it decides which products are read. */
type ChosenConditions = Pick<
  ProductListQuery['conditions'],
  'tab' | 'platformConditions' | 'priceFilter' | 'tagId' | 'stockCondition'
> & {
  readonly committedSearchWords: string;
  readonly searchScope: ProductSearchScope;
  readonly needsAttention: boolean;
  readonly minimumLikeCount: number | null;
  readonly sort: ProductListSort;
};

/** A condition that can't apply now is left out of the query; it stays chosen, and may apply again. */
export function productListQueryOf(
  state: ChosenConditions,
  { selectedPlatformCodes, tags }: ProductListQueryFacts,
): ProductListQuery {
  const words = state.committedSearchWords.trim();
  const isTagGone = tags !== null && !tags.some((tag) => tag.tagId === state.tagId);
  return {
    conditions: {
      tab: state.tab,
      platformConditions: Object.fromEntries(
        Object.entries(state.platformConditions).filter(([platformCode]) =>
          selectedPlatformCodes.includes(platformCode),
        ),
      ),
      search: words === '' ? null : { words, scope: state.searchScope },
      priceFilter: state.priceFilter,
      tagId: isTagGone ? null : state.tagId,
      stockCondition: isStockDecidedByTab(state.tab) ? null : state.stockCondition,
      ...(state.needsAttention && { needsAttention: true }),
      minimumLikeCount: state.minimumLikeCount,
    },
    sort: state.sort,
  };
}

/** Two queries with the same identity read the same products. */
export function productListQueryIdentity({ conditions, sort }: ProductListQuery): string {
  const { search, priceFilter } = conditions;
  return JSON.stringify([
    conditions.tab,
    Object.entries(conditions.platformConditions).sort(([one], [other]) => (one < other ? -1 : 1)),
    search?.words ?? null,
    search?.scope ?? null,
    priceFilter?.lowestPrice ?? null,
    priceFilter?.highestPrice ?? null,
    priceFilter === null,
    conditions.tagId,
    conditions.stockCondition,
    sort.sortField,
    sort.isDescending,
    ...(conditions.needsAttention ? ['NEEDS_ATTENTION'] : []),
    conditions.minimumLikeCount ?? null,
  ]);
}
