import type { ScreenTab } from '#screens/catalogue/lists/tabStripPolicy.ts';
import {
  type NamedPlatform,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import {
  type AppliedFilterCondition,
  appliedFilterConditionsOf,
  FilterConditionKind,
} from '#screens/catalogue/productList/appliedFilterConditions.ts';
import {
  PlatformListingCondition,
  type ProductListTab,
} from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductListCounts } from '#screens/catalogue/productList/productListPage.ts';
import type { ProductListQueryFacts } from '#screens/catalogue/productList/productListQuery.ts';
import type {
  ProductListScreenChange,
  ProductListScreenState,
} from '#screens/catalogue/productList/productListScreenState.ts';

/** What every part of the search line draws from. */
export type FilterFields = {
  readonly state: ProductListScreenState;
  readonly counts: ProductListCounts | null;
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly applyChange: (change: ProductListScreenChange) => void;
  /** Null where the list has no prices of marketplaces to show. */
  readonly platformPriceDisplay: {
    readonly isPlatformPriceShown: boolean;
    readonly onShownChange: (isShown: boolean) => void;
  } | null;
};

export function filterFactsOf({
  counts,
  selectedPlatforms,
}: Pick<FilterFields, 'counts' | 'selectedPlatforms'>): ProductListQueryFacts {
  return {
    selectedPlatformCodes: platformsInSellerOrder(selectedPlatforms).map((one) => one.platformCode),
    tags: counts?.tags ?? null,
  };
}

/** The marketplace that the picker shows; null when none is picked. */
export function pickedListedPlatformCodeOf(
  { platformConditions }: Pick<ProductListScreenState, 'platformConditions'>,
  { selectedPlatformCodes }: ProductListQueryFacts,
): string | null {
  return (
    selectedPlatformCodes.find(
      (platformCode) => platformConditions[platformCode] === PlatformListingCondition.LISTED,
    ) ?? null
  );
}

/** Without the one that the marketplace picker shows already. */
export function appliedFilterTagConditionsOf(
  state: ProductListScreenState,
  facts: ProductListQueryFacts,
): readonly AppliedFilterCondition[] {
  const pickedPlatformCode = pickedListedPlatformCodeOf(state, facts);
  return appliedFilterConditionsOf(state, facts).filter(
    (condition) =>
      condition.kind !== FilterConditionKind.PLATFORM ||
      condition.platformCode !== pickedPlatformCode,
  );
}

export function productListScrollingTabsOf(
  tabs: readonly { readonly tab: ProductListTab; readonly label: string }[],
  counts: ProductListCounts | null,
): readonly ScreenTab[] {
  return tabs.map(({ tab, label }) => ({
    tabName: tab,
    label,
    count: counts?.tabCounts[tab] ?? null,
  }));
}
