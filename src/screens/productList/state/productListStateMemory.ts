import {
  INITIAL_PRODUCT_LIST_SCREEN_STATE,
  type ProductListScreenState,
} from '#screens/catalogue/productList/productListScreenState.ts';
import type { ViewedListPlace, ViewedPlaceMemory } from './viewedListPlace.ts';

/** Keeps the list as the seller left it, for as long as the window lives. */
export type ProductListStateMemory = ViewedPlaceMemory & {
  readonly remember: (state: ProductListScreenState) => void;
  readonly recall: () => ProductListScreenState;
};

export function createProductListStateMemory(): ProductListStateMemory {
  let rememberedState = INITIAL_PRODUCT_LIST_SCREEN_STATE;
  let viewedPlace: ViewedListPlace | null = null;
  return {
    remember: (state) => {
      rememberedState = state;
    },
    recall: () => rememberedState,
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
