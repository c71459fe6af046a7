import {
  AiGenerationState,
  ListingState,
  ProductState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import type {
  PlatformStateInRow,
  ProductListCounts,
  ProductListPageContent,
  ProductRow,
} from '#screens/catalogue/productList/productListPage.ts';
import { type EveryFieldOf, objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { presentAttentionsOf } from '../productReading/attentionReading.ts';
import {
  crossListingDisplayOf,
  listingTaskDisplayOf,
} from '../productReading/listingDisplayReading.ts';
import { presentListOf } from '../productReading/listReading.ts';
import { presentNeedsSettingsOf } from '../productReading/needsSettingReading.ts';
import {
  platformListingStateOf,
  productImageOf,
  reactionTotalOf,
} from '../productReading/productDetailReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

export const readProductListPage: BodyReader<EveryFieldOf<ProductListPageContent>> = (
  page,
  reading,
) => ({
  products: objectsOf(reading, page, 'products').map((product) => rowOf(product, reading)),
  totalCount: reading.integerOf(page, 'total_count'),
  priceColumnPlatformCode: reading.nullableTextOf(page, 'price_column_platform_code'),
  sellerAttentions: presentAttentionsOf(page, 'seller_attentions', reading),
});

export const readProductListCountsBody: BodyReader<ProductListCounts> = (body, reading) => {
  const counts = reading.objectOf(body.tab_counts, 'tab_counts');
  const tabCounts = Object.fromEntries(
    Object.values(ProductListTab).map((tab) => [tab, reading.integerOf(counts, tab)]),
  ) as ProductListCounts['tabCounts']; // one for each tab
  return {
    tabCounts,
    tags: objectsOf(reading, body, 'tags').map((tag) => ({
      tagId: reading.integerOf(tag, 'tag_id'),
      name: reading.textOf(tag, 'name'),
    })),
  };
};

const rowOf: BodyReader<EveryFieldOf<ProductRow>> = (product, reading) => {
  const skuColumn = reading.objectOf(product.sku_column, 'sku_column');
  return {
    productId: reading.integerOf(product, 'product_id'),
    name: reading.textOf(product, 'name'),
    basePrice: reading.integerOf(product, 'base_price'),
    state: reading.choiceOf(product, 'state', ProductState),
    isPinned: reading.booleanOf(product, 'is_pinned'),
    aiGenerationState: reading.choiceOf(product, 'ai_generation_state', AiGenerationState),
    createdAt: reading.timeOf(product, 'created_at'),
    updatedAt: reading.timeOf(product, 'updated_at'),
    coverImage: productImageOf(reading.objectOf(product.cover_image, 'cover_image'), reading),
    listPrice: listPriceOf(reading.objectOf(product.list_price, 'list_price'), reading),
    skuColumn: {
      firstSkuCode: reading.nullableTextOf(skuColumn, 'first_sku_code'),
      otherVariationCount: reading.integerOf(skuColumn, 'other_variation_count'),
    },
    separatePlatformPriceCount: reading.integerOf(product, 'separate_platform_price_count'),
    totalStock: reading.integerOf(product, 'total_stock'),
    tabs: reading.choiceListOf(product, 'tabs', ProductListTab),
    listingState: reading.nullableChoiceOf(product, 'listing_state', ListingState),
    hasOnSaleListing: reading.booleanOf(product, 'has_on_sale_listing'),
    isListingMissed: reading.booleanOf(product, 'is_listing_missed'),
    hasReservation: reading.booleanOf(product, 'has_reservation'),
    reactionTotal: reactionTotalOf(product, reading),
    platformListingStates: objectsOf(reading, product, 'platform_listing_states').map((state) =>
      platformStateOf(state, reading),
    ),
    platformPrices: presentListOf(product, 'platform_prices', reading, (price) => ({
      platformCode: reading.textOf(price, 'platform_code'),
      ...listPriceOf(price, reading),
    })),
    attentions: presentAttentionsOf(product, 'attentions', reading),
    needsSettings: presentNeedsSettingsOf(product, 'needs_settings', reading),
  };
};

const listPriceOf: BodyReader<ProductRow['listPrice']> = (price, reading) => ({
  price: reading.integerOf(price, 'price'),
  isVaryingByVariation: reading.booleanOf(price, 'is_varying_by_variation'),
});

const platformStateOf: BodyReader<EveryFieldOf<PlatformStateInRow>> = (state, reading) => {
  const crossListing = reading.ifPresent(state, 'cross_listing_display', reading.nullableObjectOf);
  return {
    ...platformListingStateOf(state, reading),
    listingTaskDisplays: presentListOf(
      state,
      'listing_task_displays',
      reading,
      listingTaskDisplayOf,
    ),
    isPlatformSelected: reading.ifPresent(state, 'is_platform_selected', reading.booleanOf),
    reservationScheduledAt: reading.ifPresent(
      state,
      'reservation_scheduled_at',
      reading.nullableTimeOf,
    ),
    crossListingDisplay: crossListing && crossListingDisplayOf(crossListing, reading),
  };
};
