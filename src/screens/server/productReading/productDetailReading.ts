import * as z from 'zod/mini';
import {
  AiGenerationState,
  ContentItem,
  ListingState,
  ProductCondition,
  ProductState,
  ShippingDurationSetting,
  ShippingPayerSetting,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { needsSetting } from '#screens/catalogue/product/needsSettingReasons.ts';
import {
  attention,
  commonShippingSettings,
  type DetailPlatform,
  type ProductDetail,
  type ProductVariation,
  platformListingState,
  productImage,
  reactionTotal,
  shippingOriginPrefecture,
} from '#screens/catalogue/product/productDetail.ts';
import {
  type BodyObject,
  type EveryFieldOf,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import type { BodyReader } from '../screenServerPort.ts';
import { listingSettingOf, productViewsOf } from './listingSettingReading.ts';
import { objectsById, presentListOf } from './listReading.ts';
import { detailedAllocationOf } from './variationReading.ts';

/** The product's own data, joined with what the server says follows from them. */
export const productDetailOf: BodyReader<EveryFieldOf<ProductDetail>> = (product, reading) => {
  const productView = reading.objectOf(product.product_view, 'product_view');
  const views = productViewsOf(productView, reading);
  return {
    productId: reading.integerOf(product, 'product_id'),
    name: reading.textOf(product, 'name'),
    description: reading.textOf(product, 'description'),
    basePrice: reading.integerOf(product, 'base_price'),
    condition: reading.choiceOf(product, 'condition', ProductCondition),
    state: reading.choiceOf(product, 'state', ProductState),
    images: reading.read(listOf(productImage), product.images, 'images'),
    variations: variationsOf(product, productView, reading),
    listingSettings: objectsOf(reading, product, 'listing_settings').map((setting) =>
      listingSettingOf(setting, views, reading),
    ),
    productShippingSettings: productShippingSettingsOf(product, reading),
    productDeletingPageCountsOnPlatformWithdrawal: presentListOf(
      product,
      'product_deleting_page_counts_on_platform_withdrawal',
      reading,
      (count) => ({
        platformCode: reading.textOf(count, 'platform_code'),
        productDeletingPageCount: reading.integerOf(count, 'product_deleting_page_count'),
      }),
    ),
    ...productFactsOf(productView, reading),
  };
};

type ProductFact =
  | 'listingState'
  | 'reactionTotal'
  | 'platformListingStates'
  | 'bundlePage'
  | 'attentions'
  | 'needsSettings'
  | 'organization'
  | 'detailPlatforms'
  | 'aiGenerationState'
  | 'relistOffers'
  | 'sellerCommonDefaultShippingSettings';

const productFactsOf: BodyReader<EveryFieldOf<Pick<ProductDetail, ProductFact>>> = (
  view,
  reading,
) => ({
  listingState: reading.nullableChoiceOf(view, 'listing_state', ListingState),
  reactionTotal: reading.read(z.nullable(reactionTotal), view.reaction_total, 'reaction_total'),
  platformListingStates: reading.read(
    listOf(platformListingState),
    view.platform_listing_states,
    'platform_listing_states',
  ),
  bundlePage: bundlePageOf(view, reading),
  attentions: reading.read(z.optional(listOf(attention)), view.attentions, 'attentions'),
  needsSettings: reading.read(
    z.optional(listOf(needsSetting)),
    view.needs_settings,
    'needs_settings',
  ),
  organization: {
    memo: reading.textOf(view, 'memo'),
    isPinned: reading.booleanOf(view, 'is_pinned'),
    tagNames: reading.textListOf(view, 'tag_names'),
  },
  detailPlatforms: presentListOf(view, 'platforms', reading, detailPlatformOf),
  aiGenerationState: reading.ifPresent(view, 'ai_generation_display_state', (object, name) =>
    reading.choiceOf(object, name, AiGenerationState),
  ),
  relistOffers: presentListOf(view, 'relist_offers', reading, (offer) => ({
    platformCode: reading.textOf(offer, 'platform_code'),
    isRelistable: reading.booleanOf(offer, 'is_relistable'),
    refusalReason: reading.nullableTextOf(offer, 'refusal_reason'),
    declinedReason: reading.nullableTextOf(offer, 'declined_reason'),
    errorNumber: reading.nullableTextOf(offer, 'error_number'),
  })),
  sellerCommonDefaultShippingSettings: reading.read(
    z.optional(commonShippingSettings),
    view.seller_common_default_shipping_settings,
    'seller_common_default_shipping_settings',
  ),
});

/** Without the deleted ones. */
function variationsOf(
  product: BodyObject,
  productView: BodyObject,
  reading: ServerBodyReading,
): ProductDetail['variations'] {
  const views =
    productView.variations === undefined
      ? null
      : objectsById(reading, [productView], { listName: 'variations', idName: 'variation_id' });
  return objectsOf(reading, product, 'variations')
    .filter((variation) => reading.choiceOf(variation, 'state', { ACTIVE: true, DELETED: false }))
    .map((variation) => {
      const view = views?.get(reading.integerOf(variation, 'variation_id'));
      return variationOf(variation, view, reading);
    });
}

function variationOf(
  variation: BodyObject,
  view: BodyObject | undefined,
  reading: ServerBodyReading,
): EveryFieldOf<ProductVariation> {
  return {
    variationId: reading.integerOf(variation, 'variation_id'),
    name: reading.nullableTextOf(variation, 'name'),
    stock: reading.integerOf(variation, 'stock'),
    selectedProductImageIds: reading.ifPresent(
      variation,
      'selected_product_image_ids',
      reading.integerListOf,
    ),
    skuCode: reading.ifPresent(variation, 'sku_code', reading.nullableTextOf),
    janCode: reading.ifPresent(variation, 'jan_code', reading.nullableTextOf),
    titleOverride: reading.ifPresent(variation, 'title_override', reading.nullableTextOf),
    descriptionOverride: reading.ifPresent(
      variation,
      'description_override',
      reading.nullableTextOf,
    ),
    titleUsedWithoutOverride: reading.optionalTextOf(variation, 'title_used_without_override'),
    descriptionUsedWithoutOverride: reading.optionalTextOf(
      variation,
      'description_used_without_override',
    ),
    variationPrice: view && reading.nullableIntegerOf(view, 'price'),
    apparentStockQuantity: view && reading.nullableIntegerOf(view, 'apparent_stock_quantity'),
    detailedAllocation: view && detailedAllocationOf(view, reading),
  };
}

const productShippingSettingsOf: BodyReader<ProductDetail['productShippingSettings']> = (
  product,
  reading,
) =>
  product.shipping_payer === undefined
    ? undefined
    : {
        shippingPayer: reading.choiceOf(product, 'shipping_payer', ShippingPayerSetting),
        shippingDuration: reading.choiceOf(product, 'shipping_duration', ShippingDurationSetting),
        shippingOriginPrefecture: reading.read(
          shippingOriginPrefecture,
          product.shipping_origin_prefecture,
          'shipping_origin_prefecture',
        ),
      };

const bundlePageOf: BodyReader<ProductDetail['bundlePage']> = (view, reading) => {
  const bundlePage = reading.nullableObjectOf(view, 'bundle_page');
  return (
    bundlePage && {
      listingPageId: reading.nullableIntegerOf(bundlePage, 'listing_page_id'),
      platformCode: reading.nullableTextOf(bundlePage, 'platform_code'),
      components: objectsOf(reading, bundlePage, 'components').map((component) => ({
        componentVariationId: reading.integerOf(component, 'component_variation_id'),
        productId: reading.integerOf(component, 'product_id'),
        productName: reading.textOf(component, 'product_name'),
        variationName: reading.nullableTextOf(component, 'variation_name'),
        quantityPerSet: reading.integerOf(component, 'quantity_per_set'),
      })),
    }
  );
};

const detailPlatformOf: BodyReader<EveryFieldOf<DetailPlatform>> = (platform, reading) => ({
  platformCode: reading.textOf(platform, 'platform_code'),
  platformName: reading.textOf(platform, 'name'),
  isSelected: reading.booleanOf(platform, 'is_selected'),
  hasQuantity: reading.booleanOf(platform, 'has_quantity'),
  hasVariants: reading.booleanOf(platform, 'has_variants'),
  hasImageSelection: reading.booleanOf(platform, 'has_image_selection'),
  maxImageCount: reading.integerOf(platform, 'max_image_count'),
  hasExpiry: reading.booleanOf(platform, 'has_expiry'),
  hasBuyerPaidShipping: reading.ifPresent(platform, 'has_buyer_paid_shipping', reading.booleanOf),
  hasUndecidedShippingOrigin: reading.ifPresent(
    platform,
    'has_undecided_shipping_origin',
    reading.booleanOf,
  ),
  maxTitleLength: reading.ifPresent(platform, 'max_title_length', reading.integerOf),
  itemsSentToPlatform: reading.ifPresent(platform, 'items_sent_to_platform', (object, name) =>
    reading.choiceListOf(object, name, ContentItem),
  ),
  maxDescriptionLength:
    reading.ifPresent(platform, 'max_description_length', reading.nullableIntegerOf) ?? undefined,
});
