import { type AppliedFilterCondition, FilterConditionKind } from './appliedFilterConditions.ts';
import {
  PlatformListingCondition,
  type PriceFilter,
  type ProductListSort,
  ProductListSortField,
  ProductListTab,
  ProductSearchScope,
  type ProductStockCondition,
} from './productListConditions.ts';

/** What the seller has chosen and typed on the list. Only committed texts decide what is read. */
export type ProductListScreenState = {
  readonly tab: ProductListTab;
  /** By platform code. A marketplace without an entry doesn't matter. */
  readonly platformConditions: Readonly<Record<string, PlatformListingCondition>>;
  readonly searchInput: string;
  readonly committedSearchWords: string;
  readonly searchScope: ProductSearchScope;
  readonly lowestPriceText: string;
  readonly highestPriceText: string;
  readonly priceFilter: PriceFilter | null;
  readonly tagId: number | null;
  readonly stockCondition: ProductStockCondition | null;
  readonly needsAttention: boolean;
  readonly minimumLikeCountText: string;
  readonly minimumLikeCount: number | null;
  readonly sort: ProductListSort;
  /** Where the first product of the page stands, from 0. */
  readonly offset: number;
};

export enum ProductListScreenChangeKind {
  TAB = 'TAB',
  PLATFORM_CONDITION = 'PLATFORM_CONDITION',
  LISTED_PLATFORM_PICK = 'LISTED_PLATFORM_PICK',
  SEARCH_INPUT = 'SEARCH_INPUT',
  SEARCH_COMMIT = 'SEARCH_COMMIT',
  SEARCH_SCOPE = 'SEARCH_SCOPE',
  PRICE_TEXT = 'PRICE_TEXT',
  PRICE_FILTER = 'PRICE_FILTER',
  TAG = 'TAG',
  STOCK = 'STOCK',
  NEEDS_ATTENTION = 'NEEDS_ATTENTION',
  LIKE_COUNT_TEXT = 'LIKE_COUNT_TEXT',
  LIKE_COUNT_FILTER = 'LIKE_COUNT_FILTER',
  SORT = 'SORT',
  PAGE = 'PAGE',
  REMOVE_FILTER_CONDITION = 'REMOVE_FILTER_CONDITION',
  CLEAR_FILTER_CONDITIONS = 'CLEAR_FILTER_CONDITIONS',
}

type Kind = typeof ProductListScreenChangeKind;
type ChangeOf<ChangeKind, Fields extends keyof ProductListScreenState> = {
  readonly kind: ChangeKind;
} & Pick<ProductListScreenState, Fields>;

export type ProductListScreenChange =
  | ChangeOf<Kind['TAB'], 'tab'>
  | {
      readonly kind: Kind['PLATFORM_CONDITION'];
      readonly platformCode: string;
      readonly condition: PlatformListingCondition | null;
    }
  | { readonly kind: Kind['LISTED_PLATFORM_PICK']; readonly platformCode: string | null }
  | ChangeOf<Kind['SEARCH_INPUT'], 'searchInput'>
  | { readonly kind: Kind['SEARCH_COMMIT'] }
  | ChangeOf<Kind['SEARCH_SCOPE'], 'searchScope'>
  | ChangeOf<Kind['PRICE_TEXT'], 'lowestPriceText' | 'highestPriceText'>
  | ChangeOf<Kind['PRICE_FILTER'], 'priceFilter'>
  | ChangeOf<Kind['TAG'], 'tagId'>
  | ChangeOf<Kind['STOCK'], 'stockCondition'>
  | ChangeOf<Kind['NEEDS_ATTENTION'], 'needsAttention'>
  | ChangeOf<Kind['LIKE_COUNT_TEXT'], 'minimumLikeCountText'>
  | ChangeOf<Kind['LIKE_COUNT_FILTER'], 'minimumLikeCount'>
  | ChangeOf<Kind['SORT'], 'sort'>
  | ChangeOf<Kind['PAGE'], 'offset'>
  | { readonly kind: Kind['REMOVE_FILTER_CONDITION']; readonly condition: AppliedFilterCondition }
  | { readonly kind: Kind['CLEAR_FILTER_CONDITIONS'] };

const NO_FILTER_CONDITIONS = {
  platformConditions: {},
  lowestPriceText: '',
  highestPriceText: '',
  priceFilter: null,
  tagId: null,
  stockCondition: null,
  needsAttention: false,
  minimumLikeCountText: '',
  minimumLikeCount: null,
} as const;

export const INITIAL_PRODUCT_LIST_SCREEN_STATE: ProductListScreenState = {
  ...NO_FILTER_CONDITIONS,
  tab: ProductListTab.ALL,
  searchInput: '',
  committedSearchWords: '',
  searchScope: ProductSearchScope.ALL,
  sort: { sortField: ProductListSortField.CREATED_AT, isDescending: true },
  offset: 0,
};

export function applyProductListScreenChange(
  state: ProductListScreenState,
  change: ProductListScreenChange,
): ProductListScreenState {
  const changedState = { ...state, ...effectOf(state, change) };
  return isPageKept(state, changedState, change.kind)
    ? changedState
    : { ...changedState, offset: 0 };
}

/** Typing alone changes nothing about the products, unless it empties a search. */
function isPageKept(
  before: ProductListScreenState,
  after: ProductListScreenState,
  kind: ProductListScreenChangeKind,
): boolean {
  switch (kind) {
    case ProductListScreenChangeKind.PRICE_TEXT:
    case ProductListScreenChangeKind.LIKE_COUNT_TEXT:
    case ProductListScreenChangeKind.PAGE:
      return true;
    case ProductListScreenChangeKind.SEARCH_INPUT:
      return before.committedSearchWords.trim() === after.committedSearchWords.trim();
    default:
      return false;
  }
}

function effectOf(
  state: ProductListScreenState,
  change: ProductListScreenChange,
): Partial<ProductListScreenState> {
  switch (change.kind) {
    case ProductListScreenChangeKind.PLATFORM_CONDITION:
      return {
        platformConditions: conditionsWith(
          state.platformConditions,
          change.platformCode,
          change.condition,
        ),
      };
    case ProductListScreenChangeKind.LISTED_PLATFORM_PICK: {
      const otherConditions = Object.fromEntries(
        Object.entries(state.platformConditions).filter(
          ([, condition]) => condition !== PlatformListingCondition.LISTED,
        ),
      );
      return {
        platformConditions:
          change.platformCode === null
            ? otherConditions
            : { ...otherConditions, [change.platformCode]: PlatformListingCondition.LISTED },
      };
    }
    case ProductListScreenChangeKind.SEARCH_INPUT: {
      const { searchInput } = change;
      return { searchInput, ...(searchInput.trim() === '' && { committedSearchWords: '' }) };
    }
    case ProductListScreenChangeKind.SEARCH_COMMIT:
      return { committedSearchWords: state.searchInput };
    case ProductListScreenChangeKind.REMOVE_FILTER_CONDITION:
      return effectOfRemoving(state, change.condition);
    case ProductListScreenChangeKind.CLEAR_FILTER_CONDITIONS:
      return NO_FILTER_CONDITIONS;
    default: {
      const { kind: _, ...chosen } = change;
      return chosen;
    }
  }
}

function effectOfRemoving(
  { platformConditions, priceFilter }: ProductListScreenState,
  condition: AppliedFilterCondition,
): Partial<ProductListScreenState> {
  switch (condition.kind) {
    case FilterConditionKind.NEEDS_ATTENTION:
      return { needsAttention: false };
    case FilterConditionKind.PLATFORM:
      return {
        platformConditions: conditionsWith(platformConditions, condition.platformCode, null),
      };
    case FilterConditionKind.LOWEST_PRICE:
      return {
        lowestPriceText: '',
        priceFilter: priceFilterOf(null, priceFilter?.highestPrice ?? null),
      };
    case FilterConditionKind.HIGHEST_PRICE:
      return {
        highestPriceText: '',
        priceFilter: priceFilterOf(priceFilter?.lowestPrice ?? null, null),
      };
    case FilterConditionKind.TAG:
      return { tagId: null };
    case FilterConditionKind.STOCK:
      return { stockCondition: null };
    case FilterConditionKind.LIKE_COUNT:
      return { minimumLikeCountText: '', minimumLikeCount: null };
  }
}

export function priceFilterOf(
  lowestPrice: number | null,
  highestPrice: number | null,
): PriceFilter | null {
  return lowestPrice === null && highestPrice === null ? null : { lowestPrice, highestPrice };
}

function conditionsWith(
  conditions: ProductListScreenState['platformConditions'],
  platformCode: string,
  condition: PlatformListingCondition | null,
): ProductListScreenState['platformConditions'] {
  const { [platformCode]: _, ...others } = conditions;
  return condition === null ? others : { ...others, [platformCode]: condition };
}
