import { z } from 'zod';
import {
  type ListingPage,
  type ListingSetting,
  listingFieldValues,
  platformCode,
} from '../listings/listing.ts';
import { listingTaskStateOf } from '../listings/listingTaskDisplay.ts';
import { taskOfSwitch } from '../listings/listingTasks.ts';
import { titleOfVariation } from '../listings/pageContent.ts';
import { shippingDuration, shippingOriginPrefecture, shippingPayer } from '../listings/shipping.ts';
import { isSoldFrom } from '../sales/tradeLookup.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { type Product, productCondition } from './product.ts';

const text = z.string().nullable();

const listedVariation = z.strictObject({
  listed_variation_id: z.int(),
  variation_id: z.int(),
  variation_name: text,
  state: z.enum(['LISTED', 'REMOVED']),
  is_listing_switch_on: z.boolean(),
  variation_stock: z.int(),
  /** How many the page sells. */
  split_stock: z.int(),
  has_sale: z.boolean(),
});

const listingPage = z.strictObject({
  listing_page_id: z.int(),
  state: z.enum(['OPEN', 'PAUSED', 'ENDED']),
  stop_cause: z.string(),
  external_item_id: z.string(),
  public_url: z.literal('').nullable(),
  listed_variations: z.array(listedVariation),
});

const listingSwitch = z.strictObject({
  listing_switch_id: z.int(),
  variation_id: z.int(),
  is_on: z.boolean(),
  listing_task: z
    .strictObject({
      listing_task_id: z.int(),
      state: z.enum(['WAITING', 'IN_FLIGHT', 'UNCERTAIN', 'WARNING_HELD', 'FAILED']),
      listing_origin: z.enum(['MANUAL', 'RELIST_AFTER_SALE', 'AUTO_RELIST']),
      scheduled_at: z.iso.datetime(),
      failure_error_number: text,
    })
    .nullable(),
});

/** The product's own data. What follows from them stands in its view. */
export const productDetailFields = {
  product_id: z.int(),
  name: z.string(),
  description: z.string(),
  base_price: z.int(),
  condition: productCondition,
  state: z.enum(['ACTIVE', 'TRASHED']),
  images: z.array(
    z.strictObject({ product_image_id: z.int(), path: z.string(), signed_url: z.url() }),
  ),
  variations: z.array(
    z.strictObject({
      variation_id: z.int(),
      state: z.enum(['ACTIVE', 'DELETED']),
      name: text,
      stock: z.int(),
      selected_product_image_ids: z.array(z.int()),
      sku_code: text,
      jan_code: text,
      title_override: text,
      description_override: text,
      title_used_without_override: z.string(),
      description_used_without_override: z.string(),
    }),
  ),
  shipping_payer: shippingPayer,
  shipping_duration: shippingDuration,
  shipping_origin_prefecture: shippingOriginPrefecture,
  listing_settings: z.array(
    z.strictObject({
      listing_setting_id: z.int(),
      platform_code: platformCode,
      platform_account_id: z.int(),
      is_platform_account_released: z.boolean(),
      listing_fields: listingFieldValues,
      title_override: text,
      description_override: text,
      selected_product_image_ids: z.array(z.int()),
      warning_consent: z
        .strictObject({ warning_kind_code: z.string(), consented_at: z.iso.datetime() })
        .nullable(),
      listing_switches: z.array(listingSwitch),
      listing_pages: z.array(listingPage),
    }),
  ),
};

type Surroundings = {
  readonly now: Date;
  readonly seller: SellerState;
  readonly serverAddress: string;
};

export function productDetailOf(
  product: Product,
  { now, seller, serverAddress }: Surroundings,
): z.infer<z.ZodObject<typeof productDetailFields>> {
  return {
    product_id: product.productId,
    name: product.name,
    description: product.description,
    base_price: product.basePrice,
    condition: product.condition,
    state: product.isTrashed ? 'TRASHED' : 'ACTIVE',
    images: product.photos.map(({ path, productImageId }) => ({
      product_image_id: productImageId,
      path,
      signed_url: `${serverAddress}/${path}`,
    })),
    variations: product.variations.map((variation) => ({
      variation_id: variation.variationId,
      state: variation.isDeleted ? 'DELETED' : 'ACTIVE',
      name: variation.name,
      stock: variation.stock,
      selected_product_image_ids: [...variation.selectedProductImageIds],
      sku_code: variation.skuCode,
      jan_code: variation.janCode,
      title_override: variation.titleOverride,
      description_override: variation.descriptionOverride,
      title_used_without_override: titleOfVariation(product, variation),
      description_used_without_override: product.description,
    })),
    shipping_payer: product.shipping.payer,
    shipping_duration: product.shipping.duration,
    shipping_origin_prefecture: product.shipping.originPrefecture,
    listing_settings: product.listingSettings.map((setting) => ({
      listing_setting_id: setting.listingSettingId,
      platform_code: setting.platformCode,
      platform_account_id: setting.platformAccountId,
      is_platform_account_released: isReleased(seller, setting),
      listing_fields: setting.listingFields,
      title_override: setting.titleOverride,
      description_override: setting.descriptionOverride,
      selected_product_image_ids: [...setting.selectedProductImageIds],
      warning_consent: setting.warningConsent && {
        warning_kind_code: setting.warningConsent.warningKindCode,
        consented_at: setting.warningConsent.consentedAt,
      },
      listing_switches: setting.switches.map((one) => {
        const task = taskOfSwitch(setting, one);
        return {
          listing_switch_id: one.listingSwitchId,
          variation_id: one.variationId,
          is_on: one.isOn,
          listing_task: task
            ? {
                listing_task_id: task.listingTaskId,
                state: listingTaskStateOf(task, now),
                listing_origin: task.origin,
                scheduled_at: task.scheduledAt,
                failure_error_number: task.failure?.errorNumber ?? null,
              }
            : null,
        };
      }),
      listing_pages: setting.pages.map((page) => pageDetailOf(product, setting, page)),
    })),
  };
}

function pageDetailOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
): z.infer<typeof listingPage> {
  const { trades, variations } = product;
  return {
    listing_page_id: page.listingPageId,
    state: page.state,
    stop_cause: page.stopCause,
    external_item_id: page.externalItemId,
    // Empty, as the local marketplaces show no pages. Null means a draft on Rakuma.
    public_url: page.state === 'PAUSED' ? null : '',
    listed_variations: page.listedVariations.map(
      ({ isRemoved, listedVariationId, variationId }) => {
        const variation = variations.find((one) => one.variationId === variationId);
        return {
          listed_variation_id: listedVariationId,
          variation_id: variationId,
          variation_name: variation?.name ?? null,
          state: isRemoved ? 'REMOVED' : 'LISTED',
          is_listing_switch_on: setting.switches.some(
            (one) => one.variationId === variationId && one.isOn,
          ),
          variation_stock: variation?.stock ?? 0,
          split_stock:
            page.lastSent?.variations.find((one) => one.variationId === variationId)?.quantity ??
            quantityOnPageOf(product, setting, variationId),
          has_sale: trades.some(
            (trade) => isSoldFrom(page, trade) && trade.variationId === variationId,
          ),
        };
      },
    ),
  };
}
