import { z } from 'zod';
import { chooseDestination } from '../listings/addListingSetting.ts';
import { categoryInferenceDecisionOf } from '../listings/categoryInference.ts';
import { type ListingSetting, type PlatformCode, platformCode } from '../listings/listing.ts';
import { listingFieldsToSendOf, shippingToSendOf } from '../listings/pageContent.ts';
import { retryPageSyncsOf } from '../listings/retries.ts';
import { shippingDuration, shippingOriginPrefecture, shippingPayer } from '../listings/shipping.ts';
import { CATEGORIES } from '../masters/categories.ts';
import { isShippingMethodUsable, SHIPPING_METHOD_FIELDS } from '../masters/shippingMethods.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import {
  type BulkKind,
  type BulkWork,
  bulkKind,
  declined,
  notePagesInStep,
  pageIdsBehindOf,
  type WorkResult,
} from './bulkKind.ts';
import { settingOrReason } from './listingKinds.ts';

/** What listings say. Their pages follow by themselves. */
export const CONTENT_KINDS = {
  SET_CATEGORY: bulkKind(
    { platform_code: platformCode, category_id: z.string().min(1) },
    ({ category_id, platform_code }) =>
      fillInSetting(platform_code, ({ setting }) => {
        setCategory(setting, category_id);
        return undefined;
      }),
  ),

  ADOPT_SUGGESTED_CATEGORY: bulkKind({ platform_code: platformCode }, ({ platform_code }) =>
    changeSetting(platform_code, ({ product, seller, setting }) => {
      const decision = categoryInferenceDecisionOf(product, setting, sellerSettingsOf(seller));
      if (decision === 'HAS_CATEGORY') return declined('CATEGORY_ALREADY_SET');
      const categoryId = setting.categoryInference?.categoryIds[0];
      if (decision !== 'HAS_CANDIDATES' || !categoryId) return declined('NO_SUGGESTED_CATEGORY');
      setCategory(setting, categoryId);
      const category = CATEGORIES[platform_code].find((one) => one.categoryId === categoryId);
      return {
        kind: 'DONE',
        taskIds: pageIdsBehindOf(seller, product, setting),
        adoptedCategory: { categoryId, path: category?.path ?? [] },
      };
    }),
  ),

  SET_SHIPPING_METHOD: bulkKind(
    {
      platform_code: platformCode,
      shipping_method_choice: z.enum(['VALUE', 'INHERIT']),
      shipping_method: z.string().nullable(),
    },
    ({ platform_code, shipping_method }) =>
      changeSetting(platform_code, ({ product, seller, setting }) => {
        const { [SHIPPING_METHOD_FIELDS[platform_code]]: _earlier, ...others } =
          setting.listingFields;
        setting.listingFields =
          shipping_method === null
            ? others
            : { ...others, [SHIPPING_METHOD_FIELDS[platform_code]]: shipping_method };
        const settings = sellerSettingsOf(seller);
        const { payer } = shippingToSendOf(product, setting, settings);
        const fields = listingFieldsToSendOf(setting, settings);
        return isShippingMethodUsable(platform_code, fields, payer)
          ? undefined
          : {
              kind: 'LEFT_UNDONE',
              reason: 'SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
              errorNumber: 'E-SETTING-202',
            };
      }),
  ),

  SET_SHIPPING: bulkKind(
    {
      shipping_settings: z
        .strictObject({
          shipping_payer: shippingPayer,
          shipping_duration: shippingDuration,
          shipping_origin_prefecture: shippingOriginPrefecture,
        })
        .partial(),
    },
    ({ shipping_settings }) =>
      ({ now, seller }, product) => {
        if (product.isTrashed) return TRASHED;
        const { shipping } = product;
        shipping.payer = shipping_settings.shipping_payer ?? shipping.payer;
        shipping.duration = shipping_settings.shipping_duration ?? shipping.duration;
        shipping.originPrefecture =
          shipping_settings.shipping_origin_prefecture ?? shipping.originPrefecture;
        product.updatedAt = now.toISOString();
        product.listingSettings.forEach(retryPageSyncsOf);
        notePagesInStep({ now, seller }, product);
        return { kind: 'DONE', taskIds: pageIdsBehindOf(seller, product) };
      },
  ),
} as const satisfies Record<string, BulkKind>;

const TRASHED: WorkResult = {
  kind: 'LEFT_UNDONE',
  reason: 'PRODUCT_TRASHED',
  errorNumber: 'E-PRODUCT-502',
};

type PlaceToChange = {
  readonly product: Parameters<BulkWork>[1];
  readonly seller: Parameters<BulkWork>[0]['seller'];
  readonly setting: ListingSetting;
};

type SettingChange = (place: PlaceToChange) => WorkResult | undefined;

/**
 * Who gives products a category where they have never been wants to list them there next, and a bulk listing takes
 * them nowhere without one. A shipping method is no such sign: sellers change that for all their products at once.
 */
function fillInSetting(code: PlatformCode, change: SettingChange): BulkWork {
  const changeExisting = changeSetting(code, change);
  return (surroundings, product, doneCount) => {
    const setting = settingOrReason(surroundings.seller, product, code);
    if (setting === 'NO_LISTING_SETTING_ON_PLATFORM' && !product.isTrashed) {
      chooseDestination(surroundings, product, code);
    }
    return changeExisting(surroundings, product, doneCount);
  };
}

/** A change that gives no result of its own counts as done. */
function changeSetting(code: PlatformCode, change: SettingChange): BulkWork {
  return ({ now, seller }, product) => {
    if (product.isTrashed) return TRASHED;
    const setting = settingOrReason(seller, product, code);
    if (typeof setting === 'string') return declined(setting);
    const result = change({ product, seller, setting });
    retryPageSyncsOf(setting);
    product.updatedAt = now.toISOString();
    notePagesInStep({ now, seller }, product);
    return result ?? { kind: 'DONE', taskIds: pageIdsBehindOf(seller, product, setting) };
  };
}

/** Yahoo! Flea Market counts its categories; all others name them by a text. */
function setCategory(setting: ListingSetting, categoryId: string): void {
  const isNumber = setting.platformCode === 'YAHOO_FURIMA';
  setting.listingFields = {
    ...setting.listingFields,
    category_id: isNumber ? Number(categoryId) : categoryId,
  };
}
