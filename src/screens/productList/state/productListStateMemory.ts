import type { ProductListOpening } from '#screens/catalogue/productList/productListOpening.ts';
import { productListQueryOf } from '#screens/catalogue/productList/productListQuery.ts';
import {
  INITIAL_PRODUCT_LIST_SCREEN_STATE,
  type ProductListScreenState,
} from '#screens/catalogue/productList/productListScreenState.ts';
import { type BulkSelection, emptyBulkSelectionFor } from './bulkSelection.ts';
import type { ViewedListPlace, ViewedPlaceMemory } from './viewedListPlace.ts';

/** Keeps the list as the seller left it, for as long as the window lives. */
export type ProductListStateMemory = ViewedPlaceMemory & {
  readonly remember: (state: ProductListScreenState) => void;
  readonly recall: () => ProductListScreenState;
  /**
   * Where another screen opens the list with products selected, shows all products, the newest first, and gives
   * that selection. Once the visit is remembered, coming back to it leaves the list as it was.
   */
  readonly openWith: (
    opening: ProductListOpening | null,
    listVisitIdentity: string,
  ) => BulkSelection;
  readonly rememberVisit: (listVisitIdentity: string) => void;
};

export function createProductListStateMemory(): ProductListStateMemory {
  let rememberedState = INITIAL_PRODUCT_LIST_SCREEN_STATE;
  const visitIdentities = new Set<string>();
  let viewedPlace: ViewedListPlace | null = null;
  return {
    remember: (state) => {
      rememberedState = state;
    },
    recall: () => rememberedState,
    openWith: (opening, listVisitIdentity) => {
      if (!opening || visitIdentities.has(listVisitIdentity)) return NOTHING_SELECTED;
      rememberedState = INITIAL_PRODUCT_LIST_SCREEN_STATE;
      return { ...NOTHING_SELECTED, checkedProductIds: opening.selectedProductIds };
    },
    rememberVisit: (listVisitIdentity) => {
      visitIdentities.add(listVisitIdentity);
    },
    rememberViewedPlace: (place) => {
      viewedPlace = place;
    },
    takeViewedPlace: () => {
      const place = viewedPlace;
      viewedPlace = null;
      return place;
    },
  };
}

const NOTHING_SELECTED = emptyBulkSelectionFor(
  productListQueryOf(INITIAL_PRODUCT_LIST_SCREEN_STATE, { selectedPlatformCodes: [], tags: null }),
);
