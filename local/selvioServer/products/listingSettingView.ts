import { z } from 'zod';
import { categoryInferenceDecisionOf } from '../listings/categoryInference.ts';
import { crossListingDisplay, crossListingDisplayOf } from '../listings/crossListing.ts';
import {
  type ShippingLevel,
  sellerShippingLevelsOf,
  shippingView,
  shippingViewOf,
} from '../listings/effectiveShipping.ts';
import { itemsRefusedOnPage } from '../listings/itemsRefusedOnPage.ts';
import type { ListingPage, ListingSetting } from '../listings/listing.ts';
import { listingTaskDisplay, listingTaskDisplayOf } from '../listings/listingTaskDisplay.ts';
import { taskOfSwitch } from '../listings/listingTasks.ts';
import { hasUnendedPage } from '../listings/listSwitches.ts';
import { fieldMismatchesOf, priceMismatchesOf } from '../listings/mismatches.ts';
import { listingFieldsToSendOf, pageContentOf, wholeTitleOf } from '../listings/pageContent.ts';
import { isPriceAwaited } from '../listings/pageSync.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { isShippingMethodChosen } from '../masters/shippingMethods.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { preferenceOf, type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import type { Product } from './product.ts';

const text = z.string().nullable();
const category = z.strictObject({ category_id: z.string(), category_path: z.null() });

export const listingSettingView = z.strictObject({
  listing_setting_id: z.int(),
  release_cause: text,
  is_price_awaited: z.boolean(),
  shipping_settings: shippingView,
  shipping_settings_without_override: shippingView,
  listing_fields_to_send: z.array(
    z.strictObject({
      field_name: z.string(),
      effective_value: z.json(),
      source: z.enum(['INDIVIDUAL', 'SELLER_DEFAULT']),
    }),
  ),
  category_inference: z.strictObject({
    category_inference_kind: z.enum(['IMAGE', 'TITLE', 'NONE']),
    category_inference_state: z.enum(['NOT_INFERRED', 'HAS_CANDIDATES', 'NO_CANDIDATES']),
    category_inference_decision_reason: z.string(),
    inferred_categories: z.array(category),
    resolved_categories: z.array(category),
    is_waiting_for_login: z.boolean(),
  }),
  auto_relist: z.strictObject({
    choice: z.enum(['ENABLED', 'DISABLED', 'INHERIT']),
    effective_choice: z.enum(['ENABLED', 'DISABLED']),
    source: z.enum(['LISTING_SETTING', 'SELLER_PLATFORM_DEFAULT', 'NO_SELLER_PLATFORM_DEFAULT']),
    choice_by_seller_default: z.enum(['ENABLED', 'DISABLED']),
  }),
  listing_switches: z.array(
    z.strictObject({
      listing_switch_id: z.int(),
      is_listing_candidate: z.boolean(),
      is_awaiting_stock: z.boolean(),
      is_never_listed: z.boolean(),
      platform_price: z.int().nullable(),
      listing_task_display: listingTaskDisplay.nullable(),
      cross_listing_display: crossListingDisplay.nullable(),
      is_title_shortened: z.boolean(),
      title_to_send: z.string(),
    }),
  ),
  listing_pages: z.array(
    z.strictObject({
      listing_page_id: z.int(),
      is_unregistered_account_page: z.boolean(),
      items_not_reflected_on_open_page: z.array(z.string()),
      price_mismatch: z
        .strictObject({
          is_platform_price_enabled: z.boolean(),
          variations: z.array(
            z.strictObject({
              variation_id: z.int(),
              variation_name: text,
              selvio_price: z.int(),
              observed_price: z.int(),
              changed_at: z.iso.datetime(),
            }),
          ),
        })
        .nullable(),
      listing_field_mismatch: z
        .strictObject({
          changed_at: z.iso.datetime(),
          fields: z.array(
            z.strictObject({
              field_name: z.string(),
              selvio_value: z.json(),
              observed_value: z.json(),
            }),
          ),
        })
        .nullable(),
    }),
  ),
});

export function listingSettingViewOf(
  product: Product,
  setting: ListingSetting,
  { now, seller }: { readonly now: Date; readonly seller: SellerState },
): z.infer<typeof listingSettingView> {
  const { autoRelist, categoryInference, platformCode } = setting;
  const settings = sellerSettingsOf(seller);
  const account = platformAccountOf(seller, setting.platformAccountId);
  const { defaultAutoRelist } = preferenceOf(settings, platformCode);
  const decision = categoryInferenceDecisionOf(product, setting, settings);
  const candidates = (categoryInference?.categoryIds ?? []).map((id) => ({
    category_id: id,
    category_path: null,
  }));
  const inferredState = candidates.length > 0 ? 'HAS_CANDIDATES' : 'NO_CANDIDATES';
  const fields = listingFieldsToSendOf(setting, settings);
  const ownShipping = { source: 'LISTING_SETTING', shipping: setting.shipping } as const;
  const inheritedShipping = [
    { source: 'PRODUCT', shipping: product.shipping } as const,
    ...sellerShippingLevelsOf(settings, platformCode),
  ];
  const shippingOf = (levels: readonly ShippingLevel[]) =>
    shippingViewOf(platformCode, levels, fields, !isShippingMethodChosen(setting));
  const inheritedSource = settings.preferences[platformCode]
    ? 'SELLER_PLATFORM_DEFAULT'
    : 'NO_SELLER_PLATFORM_DEFAULT';
  return {
    listing_setting_id: setting.listingSettingId,
    release_cause: account.releaseCause,
    is_price_awaited: account.releaseCause === null && isPriceAwaited(product, setting, settings),
    shipping_settings: shippingOf([ownShipping, ...inheritedShipping]),
    shipping_settings_without_override: shippingOf(inheritedShipping),
    listing_fields_to_send: Object.entries(fields).map(([name, value]) => ({
      field_name: name,
      effective_value: value,
      source: name in setting.listingFields ? 'INDIVIDUAL' : 'SELLER_DEFAULT',
    })),
    category_inference: {
      category_inference_kind: PLATFORMS[platformCode].categoryInferenceKind,
      category_inference_state: categoryInference ? inferredState : 'NOT_INFERRED',
      category_inference_decision_reason: decision,
      inferred_categories: candidates,
      resolved_categories: candidates,
      is_waiting_for_login:
        account.externalAccountId === null &&
        (decision === 'NOT_INFERRED_YET' || decision === 'INPUT_CHANGED'),
    },
    auto_relist: {
      choice: autoRelist,
      effective_choice: autoRelist === 'INHERIT' ? defaultAutoRelist : autoRelist,
      source: autoRelist === 'INHERIT' ? inheritedSource : 'LISTING_SETTING',
      choice_by_seller_default: defaultAutoRelist,
    },
    listing_switches: setting.switches.map((one) => {
      const task = taskOfSwitch(setting, one);
      const isUnlisted = !task && !hasUnendedPage(setting, one);
      const stock =
        product.variations.find(({ variationId }) => variationId === one.variationId)?.stock ?? 0;
      const { title } = pageContentOf(product, setting, [one.variationId], settings);
      const variation = PLATFORMS[platformCode].hasVariants
        ? null
        : (product.variations.find(({ variationId }) => variationId === one.variationId) ?? null);
      return {
        listing_switch_id: one.listingSwitchId,
        is_listing_candidate: isUnlisted && stock > 0,
        is_awaiting_stock: isUnlisted && one.isOn && stock === 0,
        is_never_listed: !setting.pages.some(({ listedVariations }) =>
          listedVariations.some(({ variationId }) => variationId === one.variationId),
        ),
        platform_price: one.platformPrice,
        listing_task_display: task && listingTaskDisplayOf(seller, setting, task, now),
        cross_listing_display: crossListingDisplayOf(product, setting, one.variationId, settings),
        is_title_shortened: title !== wholeTitleOf(product, setting, variation),
        title_to_send: title,
      };
    }),
    listing_pages: setting.pages.map((page) => ({
      listing_page_id: page.listingPageId,
      is_unregistered_account_page: account.releaseCause !== null,
      items_not_reflected_on_open_page: itemsRefusedOnPage(product, setting, page, settings),
      ...mismatchesOf(product, setting, page, settings),
    })),
  };
}

function mismatchesOf(
  product: Product,
  setting: ListingSetting,
  page: ListingPage,
  settings: SellerSettings,
): Pick<
  z.infer<typeof listingSettingView>['listing_pages'][number],
  'price_mismatch' | 'listing_field_mismatch'
> {
  const prices = priceMismatchesOf(product, setting, page, settings);
  const fields = fieldMismatchesOf(setting, page, settings);
  const changedAt = page.observed.fields?.changedAt;
  const nameOf = (id: number) =>
    product.variations.find(({ variationId }) => variationId === id)?.name ?? null;
  return {
    price_mismatch:
      prices.length === 0
        ? null
        : {
            is_platform_price_enabled: settings.isPlatformPriceEnabled,
            variations: prices.map((one) => ({
              variation_id: one.variationId,
              variation_name: nameOf(one.variationId),
              selvio_price: one.selvioPrice,
              observed_price: one.observedPrice,
              changed_at: one.changedAt,
            })),
          },
    listing_field_mismatch:
      fields.length === 0 || !changedAt
        ? null
        : {
            changed_at: changedAt,
            fields: fields.map((one) => ({
              field_name: one.fieldName,
              selvio_value: one.selvioValue,
              observed_value: one.observedValue,
            })),
          },
  };
}
