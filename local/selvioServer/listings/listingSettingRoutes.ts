import { z } from 'zod';
import { isShippingMethodUsable } from '../masters/shippingMethods.ts';
import { productOf } from '../products/productLookup.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { chooseDestination } from './addListingSetting.ts';
import { stopAutoRelisting } from './autoRelist.ts';
import { type ListingSetting, listingFieldValues, platformCode } from './listing.ts';
import { findSetting } from './listingLookup.ts';
import { listingFieldsToSendOf, shippingToSendOf } from './pageContent.ts';
import {
  isInPriorityOrder,
  listingSettingUsagesOf,
  removeListingSetting,
} from './removeListingSetting.ts';
import { shippingDuration, shippingOriginPrefecture, shippingPayer } from './shipping.ts';

const usage = z.enum([
  'LISTING_SWITCH_ON',
  'LISTING_PAGE',
  'LISTING_TASK',
  'LISTED_VARIATION_RELINK',
  'LINK_REQUEST',
  'LISTING_AWAITING_ITEM_ID',
]);

/** What a product says differently on one marketplace. Its pages follow by themselves. */
export const listingSettingRoutes: readonly Route[] = [
  route(
    'POST api/listing-settings/',
    {
      body: { product_id: z.int(), platform_code: platformCode },
      answer: { listing_setting_id: z.int() },
    },
    ({ body, seller, state }) => {
      const product = productOf(seller, body.product_id);
      if (product.isTrashed) throw refused('PRODUCT_TRASHED', 'E-PRODUCT-502');
      const setting = chooseDestination({ seller, state }, product, body.platform_code);
      return { listing_setting_id: setting.listingSettingId };
    },
  ),

  route(
    'POST api/listing-settings/{listing_setting_id}/edit-listing-fields/',
    { body: { field_values: listingFieldValues } },
    ({ body, seller, slots }) => {
      const { product, setting } = settingToEdit(seller, slots.listing_setting_id);
      const values = { ...setting.listingFields, ...body.field_values };
      setting.listingFields = Object.fromEntries(
        Object.entries(values).filter(([, value]) => value !== null),
      );
      requireUsableShippingMethod(product, setting, sellerSettingsOf(seller));
      return {};
    },
  ),

  route(
    'POST api/listing-settings/{listing_setting_id}/edit/',
    {
      body: {
        overrides: z
          .strictObject({
            title_override: z.string().nullable(),
            description_override: z.string().nullable(),
            shipping_payer: shippingPayer.nullable(),
            shipping_duration: shippingDuration.nullable(),
            shipping_origin_prefecture: shippingOriginPrefecture.nullable(),
          })
          .partial()
          .optional(),
        selected_product_image_ids: z.array(z.int()).optional(),
        auto_relist: z.enum(['ENABLED', 'DISABLED', 'INHERIT']).optional(),
      },
    },
    ({ body, seller, slots }) => {
      const { product, setting } = settingToEdit(seller, slots.listing_setting_id);
      const { auto_relist, overrides = {}, selected_product_image_ids } = body;
      if (overrides.title_override !== undefined) setting.titleOverride = overrides.title_override;
      if (overrides.description_override !== undefined) {
        setting.descriptionOverride = overrides.description_override;
      }
      if (overrides.shipping_payer !== undefined) {
        setting.shipping.payer = overrides.shipping_payer ?? 'INHERIT';
        requireUsableShippingMethod(product, setting, sellerSettingsOf(seller));
      }
      if (overrides.shipping_duration !== undefined) {
        setting.shipping.duration = overrides.shipping_duration ?? 'INHERIT';
      }
      if (overrides.shipping_origin_prefecture !== undefined) {
        setting.shipping.originPrefecture = overrides.shipping_origin_prefecture ?? 'INHERIT';
      }
      if (selected_product_image_ids) {
        const isOwn = (id: number) =>
          product.photos.some(({ productImageId }) => productImageId === id);
        if (!selected_product_image_ids.every(isOwn)) {
          throw refused('IMAGE_OF_OTHER_PRODUCT', 'E-PHOTO-031');
        }
        setting.selectedProductImageIds = selected_product_image_ids;
      }
      setting.autoRelist = auto_relist ?? setting.autoRelist;
      stopAutoRelisting(setting, sellerSettingsOf(seller));
      return {};
    },
  ),

  route(
    'POST api/listing-settings/{listing_setting_id}/remove/',
    { refusal: { listing_setting_usages: z.array(usage) } },
    ({ seller, slots }) => {
      const found = findSetting(seller, slots.listing_setting_id);
      if (!found) {
        throw refused('LISTING_SETTING_ABSENT', 'E-SETTING-102', { listing_setting_usages: [] });
      }
      const { product, setting } = found;
      const usages = listingSettingUsagesOf(setting);
      const details = { listing_setting_usages: usages };
      if (usages.length > 0) throw refused('LISTING_SETTING_USED', 'E-SETTING-302', details);
      if (isInPriorityOrder(product, setting)) {
        throw refused('IN_APPARENT_STOCK_PRIORITY_ORDER', 'E-SETTING-303', details);
      }
      removeListingSetting(product, setting);
      return {};
    },
  ),

  route(
    'POST api/listing-settings/{listing_setting_id}/withdraw-warning-consent/',
    {},
    ({ seller, slots }) => {
      const found = findSetting(seller, slots.listing_setting_id);
      if (!found) throw refused('LISTING_SETTING_ABSENT', 'E-WARNINGCONSENT-010');
      found.setting.warningConsent = null;
      return {};
    },
  ),
];

function settingToEdit(seller: SellerState, id: number) {
  const found = findSetting(seller, id);
  if (!found) throw refused('LISTING_SETTING_ABSENT', 'E-SETTING-102');
  if (found.product.isTrashed) throw refused('PRODUCT_NOT_ACTIVE', 'E-PRODUCT-502');
  return found;
}

function requireUsableShippingMethod(
  product: Parameters<typeof shippingToSendOf>[0],
  setting: ListingSetting,
  settings: SellerSettings,
): void {
  const { payer } = shippingToSendOf(product, setting, settings);
  const fields = listingFieldsToSendOf(setting, settings);
  if (!isShippingMethodUsable(setting.platformCode, fields, payer)) {
    throw refused('SHIPPING_METHOD_NOT_USABLE_WITH_PAYER', 'E-SETTING-202');
  }
}
