import { z } from 'zod';
import { loginAttentionsOf } from '../executor/platformLogins.ts';
import { contentItem, itemsSentTo } from '../listings/contentItem.ts';
import { FIXED_SHIPPING, isShippingValueTaken } from '../listings/effectiveShipping.ts';
import { platformCode } from '../listings/listing.ts';
import { isWithdrawalAwaited } from '../listings/pageEndings.ts';
import { isPriceAwaited } from '../listings/pageSync.ts';
import { relistRefusalOf } from '../listings/relist.ts';
import { productDeletingPageCountOf } from '../listings/withdrawalChoice.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { listingSettingView, listingSettingViewOf } from './listingSettingView.ts';
import { MAX_PHOTOS, type Product } from './product.ts';
import { productDetailFields, productDetailOf } from './productDetail.ts';
import { productListRow, productListRowOf } from './productListRow.ts';
import { productOf } from './productLookup.ts';

const text = z.string().nullable();
const { attentions, listing_state, needs_settings, platform_listing_states, reaction_total } =
  productListRow.shape;

const defaultShippingValue = z.strictObject({
  effective_value: text,
  source: z.enum(['SELLER_DEFAULT', 'PLATFORM_FIXED_VALUE']).nullable(),
});

const productView = z.strictObject({
  listing_state,
  reaction_total,
  platform_listing_states: z.array(
    platform_listing_states.element.omit({
      listing_task_displays: true,
      cross_listing_display: true,
      reservation_scheduled_at: true,
    }),
  ),
  bundle_page: z
    .strictObject({
      listing_page_id: z.int().nullable(),
      platform_code: platformCode.nullable(),
      components: z.array(
        z.strictObject({
          component_variation_id: z.int(),
          product_id: z.int(),
          product_name: z.string(),
          variation_name: text,
          quantity_per_set: z.int(),
        }),
      ),
    })
    .nullable(),
  attentions,
  needs_settings,
  memo: z.string(),
  is_pinned: z.boolean(),
  tag_names: z.array(z.string()),
  platforms: z.array(
    z.strictObject({
      platform_code: platformCode,
      name: z.string(),
      is_selected: z.boolean(),
      has_quantity: z.boolean(),
      has_variants: z.boolean(),
      has_image_selection: z.boolean(),
      max_image_count: z.int(),
      has_expiry: z.boolean(),
      has_buyer_paid_shipping: z.boolean(),
      has_undecided_shipping_origin: z.boolean(),
      max_title_length: z.int(),
      max_description_length: z.int().nullable(),
      items_sent_to_platform: z.array(contentItem),
    }),
  ),
  seller_common_default_shipping_settings: z.strictObject({
    payer: defaultShippingValue,
    duration: defaultShippingValue,
    origin_prefecture: defaultShippingValue,
  }),
  ai_generation_display_state: productListRow.shape.ai_generation_state,
  relist_offers: z.array(
    z.strictObject({
      platform_code: platformCode,
      is_relistable: z.boolean(),
      refusal_reason: text,
      declined_reason: text,
      error_number: text,
    }),
  ),
  variations: z.array(
    z.strictObject({
      variation_id: z.int(),
      price: z.int().nullable(),
      apparent_stock_quantity: z.int().nullable(),
      is_detailed_allocation_enabled: z.boolean(),
      priority_order: z.array(
        z.strictObject({
          priority_position: z.int(),
          listing_switch_id: z.int(),
          entered_quantity: z.int(),
        }),
      ),
    }),
  ),
  listing_settings: z.array(listingSettingView),
});

export const productDetailRoutes: readonly Route[] = [
  route(
    'GET api/products/{product_id}/',
    {
      answer: {
        ...productDetailFields,
        product_deleting_page_counts_on_platform_withdrawal: z.array(
          z.strictObject({ platform_code: platformCode, product_deleting_page_count: z.int() }),
        ),
        product_view: productView,
      },
    },
    ({ slots, ...surroundings }) => {
      const product = productOf(surroundings.seller, slots.product_id);
      return {
        ...productDetailOf(product, surroundings),
        product_deleting_page_counts_on_platform_withdrawal: product.listingSettings.map(
          ({ platformCode: code, switches }) => ({
            platform_code: code,
            product_deleting_page_count: productDeletingPageCountOf(
              product,
              switches.map(({ listingSwitchId }) => listingSwitchId),
            ),
          }),
        ),
        product_view: productViewOf(product, surroundings),
      };
    },
  ),
];

function productViewOf(
  product: Product,
  surroundings: Parameters<typeof productListRowOf>[1],
): z.infer<typeof productView> {
  const { seller } = surroundings;
  const settings = sellerSettingsOf(seller);
  const row = productListRowOf(product, surroundings);
  return {
    listing_state: row.listing_state,
    reaction_total: row.reaction_total,
    platform_listing_states: settings.selectedPlatforms.map((code) => {
      const state = row.platform_listing_states.find((one) => one.platform_code === code);
      return {
        platform_code: code,
        is_on: state?.is_on ?? false,
        listing_state: state?.listing_state ?? null,
        is_withdrawal_awaited: state?.is_withdrawal_awaited ?? false,
        has_never_listed_switch: state?.has_never_listed_switch ?? false,
        has_sale_after_withdrawal: state?.has_sale_after_withdrawal ?? false,
      };
    }),
    bundle_page: bundlePageOf(seller, product),
    attentions: [
      ...row.attentions,
      // Only for a single product: in a list, one line for the whole account is enough.
      ...loginAttentionsOf(seller).filter(({ subject_id }) =>
        product.listingSettings.some(
          (one) =>
            one.platformAccountId === subject_id &&
            (one.tasks.length > 0 ||
              isWithdrawalAwaited(seller, product, one) ||
              isPriceAwaited(product, one, settings)),
        ),
      ),
    ],
    needs_settings: row.needs_settings,
    memo: product.memo,
    is_pinned: product.isPinned,
    tag_names: [...product.tagNames],
    platforms: platformCode.options.map((code) => ({
      platform_code: code,
      name: PLATFORMS[code].name,
      is_selected: settings.selectedPlatforms.includes(code),
      has_quantity: PLATFORMS[code].hasQuantity,
      has_variants: PLATFORMS[code].hasVariants,
      has_image_selection: true,
      max_image_count: MAX_PHOTOS,
      has_expiry: PLATFORMS[code].hasExpiry,
      has_buyer_paid_shipping: isShippingValueTaken(code, 'BUYER'),
      has_undecided_shipping_origin: isShippingValueTaken(code, 'UNDECIDED'),
      max_title_length: PLATFORMS[code].maxTitleLength,
      max_description_length: PLATFORMS[code].maxDescriptionLength,
      items_sent_to_platform: itemsSentTo(code),
    })),
    seller_common_default_shipping_settings: {
      payer: defaultShippingValueOf(settings, 'payer'),
      duration: defaultShippingValueOf(settings, 'duration'),
      origin_prefecture: defaultShippingValueOf(settings, 'originPrefecture'),
    },
    ai_generation_display_state: row.ai_generation_state,
    relist_offers: settingsInUseOf(surroundings.seller, product)
      // A draft has nothing to list again, and nobody to be told so.
      .filter((setting) => setting.pages.length > 0)
      .map((setting) => {
        const refusal = relistRefusalOf(surroundings, product, setting);
        return {
          platform_code: setting.platformCode,
          is_relistable: refusal === null,
          refusal_reason: null,
          declined_reason: refusal,
          error_number: null,
        };
      }),
    variations: product.variations.map((variation) => ({
      variation_id: variation.variationId,
      price: variation.price,
      apparent_stock_quantity: variation.apparentStock,
      is_detailed_allocation_enabled: variation.allocation.isEnabled,
      priority_order: variation.allocation.priorityOrder.map((one, index) => ({
        priority_position: index + 1,
        listing_switch_id: one.listingSwitchId,
        entered_quantity: one.enteredQuantity,
      })),
    })),
    listing_settings: product.listingSettings.map((setting) =>
      listingSettingViewOf(product, setting, surroundings),
    ),
  };
}

function defaultShippingValueOf(
  { defaultShipping }: SellerSettings,
  name: keyof SellerSettings['defaultShipping'],
): z.infer<typeof defaultShippingValue> {
  const said = defaultShipping[name];
  if (said !== 'INHERIT') return { effective_value: said, source: 'SELLER_DEFAULT' };
  const fixed = FIXED_SHIPPING.shipping[name];
  return fixed === 'INHERIT'
    ? { effective_value: null, source: null }
    : { effective_value: fixed, source: 'PLATFORM_FIXED_VALUE' };
}

function bundlePageOf(
  { products }: SellerState,
  { bundleComponents, listingSettings }: Product,
): z.infer<typeof productView>['bundle_page'] {
  if (!bundleComponents) return null;
  const setting = listingSettings.find(({ pages }) => pages.length > 0);
  return {
    listing_page_id: setting?.pages.at(-1)?.listingPageId ?? null,
    platform_code: setting?.platformCode ?? null,
    components: bundleComponents.flatMap(({ quantityPerSet, variationId }) =>
      products.flatMap((product) =>
        product.variations
          .filter((one) => one.variationId === variationId)
          .map(({ name }) => ({
            component_variation_id: variationId,
            product_id: product.productId,
            product_name: product.name,
            variation_name: name,
            quantity_per_set: quantityPerSet,
          })),
      ),
    ),
  };
}
