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
  readonly rememberSelection: (selection: BulkSelection) => void;
  readonly recallSelection: () => BulkSelection;
  /**
   * The list shows all products, the newest first, and these are selected. Done once a visit: who comes back to
   * the same one finds what she has selected since.
   */
  readonly openWith: (opening: ProductListOpening, listVisitIdentity: string) => void;
};

export function createProductListStateMemory(): ProductListStateMemory {
  let rememberedState = INITIAL_PRODUCT_LIST_SCREEN_STATE;
  let rememberedSelection = NOTHING_SELECTED;
  let openedVisitIdentity: string | null = null;
  let viewedPlace: ViewedListPlace | null = null;
  return {
    remember: (state) => {
      rememberedState = state;
    },
    recall: () => rememberedState,
    rememberSelection: (selection) => {
      rememberedSelection = selection;
    },
    recallSelection: () => rememberedSelection,
    openWith: ({ selectedProductIds }, listVisitIdentity) => {
      if (openedVisitIdentity === listVisitIdentity) return;
      openedVisitIdentity = listVisitIdentity;
      rememberedState = INITIAL_PRODUCT_LIST_SCREEN_STATE;
      rememberedSelection = { ...NOTHING_SELECTED, checkedProductIds: selectedProductIds };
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
