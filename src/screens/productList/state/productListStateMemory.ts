import type { ProductListOpening } from '#screens/catalogue/productList/productListOpening.ts';
import { productListQueryOf } from '#screens/catalogue/productList/productListQuery.ts';
import {
  INITIAL_PRODUCT_LIST_SCREEN_STATE,
  type ProductListScreenState,
} from '#screens/catalogue/productList/productListScreenState.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { type BulkSelection, emptyBulkSelectionFor } from './bulkSelection.ts';
import { keepList, keptListIn } from './keptList.ts';
import type { ViewedPlaceMemory } from './viewedListPlace.ts';

/** Keeps the list as the seller left it, for as long as the window lives, also over a page that is dropped. */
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

export function createProductListStateMemory(storage?: TextStorage): ProductListStateMemory {
  const kept = storage ? keptListIn(storage) : null;
  let rememberedState = kept?.state ?? INITIAL_PRODUCT_LIST_SCREEN_STATE;
  let rememberedSelection = NOTHING_SELECTED;
  let openedVisitIdentity: string | null = null;
  let viewedPlace = kept?.viewedPlace ?? null;
  const keep = () => {
    if (storage) keepList({ state: rememberedState, viewedPlace }, storage);
  };
  return {
    remember: (state) => {
      rememberedState = state;
      keep();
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
      keep();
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
