import * as z from 'zod/mini';
import {
  PlatformListingCondition,
  ProductListSortField,
  ProductListTab,
  ProductSearchScope,
  ProductStockCondition,
} from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductListScreenState } from '#screens/catalogue/productList/productListScreenState.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import type { ViewedListPlace } from './viewedListPlace.ts';

const STORAGE_NAME = 'selvio.productList.kept';

type KeptList = {
  readonly state: ProductListScreenState;
  readonly viewedPlace: ViewedListPlace | null;
};

const amount = z.nullable(z.number());

/** An update may have come between the page that wrote it and this one. */
const keptList: z.ZodMiniType<KeptList> = z.object({
  state: z.object({
    tab: z.enum(ProductListTab),
    platformConditions: z.record(z.string(), z.enum(PlatformListingCondition)),
    searchInput: z.string(),
    committedSearchWords: z.string(),
    searchScope: z.enum(ProductSearchScope),
    lowestPriceText: z.string(),
    highestPriceText: z.string(),
    priceFilter: z.nullable(z.object({ lowestPrice: amount, highestPrice: amount })),
    tagId: amount,
    stockCondition: z.nullable(z.enum(ProductStockCondition)),
    needsAttention: z.boolean(),
    minimumLikeCountText: z.string(),
    minimumLikeCount: amount,
    sort: z.object({ sortField: z.enum(ProductListSortField), isDescending: z.boolean() }),
    offset: z.number(),
  }),
  viewedPlace: z.nullable(
    z.object({
      listVisitIdentity: z.string(),
      listQueryIdentity: z.string(),
      offset: z.number(),
      scrollTop: z.number(),
      topProductId: amount,
      topProductDepth: z.number(),
      productIdsOnPage: z.array(z.number()),
    }),
  ),
});

export function keepList(list: KeptList, storage: TextStorage): void {
  try {
    storage.setItem(STORAGE_NAME, JSON.stringify(list));
  } catch {
    // The list then begins at its top.
  }
}

export function keptListIn(storage: TextStorage): KeptList | null {
  return keptList.safeParse(parsedJsonOf(storage.getItem(STORAGE_NAME))).data ?? null;
}
