import { z } from 'zod';
import { changeBusinessEntityKind } from '../accounting/taxCsvSettings.ts';
import { notePagesInStep } from '../bulkOperations/bulkKind.ts';
import { replacingFailedItems } from '../bulkOperations/replacingFailedItems.ts';
import { stopAutoRelisting } from '../listings/autoRelist.ts';
import {
  effectiveShippingOf,
  isShippingValueTaken,
  sellerShippingLevelsOf,
} from '../listings/effectiveShipping.ts';
import { platformCode } from '../listings/listing.ts';
import { isShippingMethodUsable, shippingMethodOf } from '../masters/shippingMethods.ts';
import { changeWaitingGreetings } from '../messages/purchaseGreetingTasks.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import { accountInUseOf } from './platformAccounts.ts';
import {
  initialPriceFitOf,
  pricesOutsideRangeAfterStop,
  startPlatformPrices,
  stopPlatformPrices,
} from './platformPrices.ts';
import {
  type PlatformPreference,
  preferenceToChange,
  type SellerSettings,
  sellerSettingsOf,
} from './sellerSettings.ts';
import {
  commonSettings,
  initialPriceAdjustment,
  platformPreference,
  pricesOutsideRange,
  sellerSettingsFields,
  sellerSettingsViewOf,
  type shippingDefaults,
} from './sellerSettingsView.ts';

const commonEdit = z.strictObject(commonSettings).partial();
const preferenceEdit = z
  .strictObject(platformPreference)
  .partial()
  .extend({ platform_code: platformCode });

export const sellerSettingsRoutes: readonly Route[] = [
  route('GET api/seller-settings/', { answer: sellerSettingsFields }, ({ now, seller }) =>
    sellerSettingsViewOf(seller, now),
  ),

  route(
    'POST api/seller-settings/edit/',
    {
      body: {
        seller_common_settings: commonEdit.optional(),
        seller_platform_preferences: z.tuple([preferenceEdit]).optional(),
      },
    },
    ({ body, seller }) => {
      const { seller_common_settings: common, seller_platform_preferences: preferences } = body;
      if ((common === undefined) === (preferences === undefined)) {
        throw notAccepted(400, 'E-SERVER-400', { detail: 'One of the two is to be changed.' });
      }
      if (common) editCommonSettings(seller, common);
      if (preferences) editPreference(seller, preferences[0]);
      return {};
    },
  ),

  route(
    'POST api/seller-settings/edit-tax-setting/',
    {
      body: {
        business_entity_kind: sellerSettingsFields.business_entity_kind.optional(),
        is_taxable_business: z.boolean().optional(),
      },
    },
    ({ body, seller }) => {
      if (body.business_entity_kind) changeBusinessEntityKind(seller, body.business_entity_kind);
      const settings = sellerSettingsOf(seller);
      settings.isTaxableBusiness = body.is_taxable_business ?? settings.isTaxableBusiness;
      return {};
    },
  ),

  route(
    'POST api/seller-settings/edit-accounting-inclusion/',
    { body: { includes_payout_fees_in_accounting: z.boolean() } },
    ({ body, seller }) => {
      const settings = sellerSettingsOf(seller);
      settings.includesPayoutFeesInAccounting = body.includes_payout_fees_in_accounting;
      return {};
    },
  ),

  route(
    'POST api/seller-settings/preview-initial-price-application/',
    {
      body: {
        platform_code: platformCode,
        previous_initial_price_adjustment: initialPriceAdjustment,
      },
      answer: {
        products: z.array(
          z.strictObject({
            product_id: z.int(),
            has_price_not_following_previous_initial: z.boolean(),
            is_final_price_changed: z.boolean(),
          }),
        ),
      },
    },
    ({ body, seller }) => {
      const settings = sellerSettingsOf(seller);
      const accountId = accountInUseOf(seller, body.platform_code)?.platformAccountId ?? null;
      const previous = adjustmentOf(body.previous_initial_price_adjustment);
      return {
        products: seller.products
          .filter(({ isTrashed }) => !isTrashed)
          .map((product) => {
            const fit = initialPriceFitOf(
              product,
              body.platform_code,
              accountId,
              previous,
              settings,
            );
            return {
              product_id: product.productId,
              has_price_not_following_previous_initial: !fit.isFollowingPrevious,
              is_final_price_changed: fit.isChanged,
            };
          }),
      };
    },
  ),

  route(
    'POST api/seller-settings/switch-platform-price/',
    {
      body: { is_platform_price_enabled: z.boolean() },
      refusal: { prices_outside_platform_range: pricesOutsideRange },
    },
    ({ body, ...surroundings }) => {
      const { seller } = surroundings;
      const settings = sellerSettingsOf(seller);
      if (body.is_platform_price_enabled) {
        if (!settings.isPlatformPriceEnabled) startPlatformPrices(seller, settings);
        return {};
      }
      const outsideRange = pricesOutsideRangeAfterStop(seller, settings);
      if (outsideRange.length > 0) {
        const reason = 'PRICE_OUTSIDE_PLATFORM_RANGE_AFTER_DISABLING';
        const details = { prices_outside_platform_range: outsideRange };
        throw refused(reason, 'E-SELLER-901', details);
      }
      replacingFailedItems(surroundings, () => {
        for (const one of stopPlatformPrices(seller, settings)) notePagesInStep(surroundings, one);
      });
      return {};
    },
  ),
];

function editCommonSettings(seller: SellerState, edit: z.infer<typeof commonEdit>): void {
  const settings = sellerSettingsOf(seller);
  Object.assign(
    settings,
    withoutUndefined({
      shouldAcceptPlatformWarnings: edit.should_accept_platform_warnings,
      priceRoundingUnitYen: edit.price_rounding_unit_yen,
      hashtagLayout: edit.hashtag_layout,
      shouldGenerateWithAiOnPhotoUpload: edit.should_generate_with_ai_on_photo_upload,
      purchaseGreeting: edit.purchase_greeting,
    }),
  );
  editShipping(settings, edit);
  if (edit.purchase_greeting !== undefined) changeWaitingGreetings(seller, edit.purchase_greeting);
}

function editPreference(seller: SellerState, edit: z.infer<typeof preferenceEdit>): void {
  const settings = sellerSettingsOf(seller);
  const { platform_code: code } = edit;
  const preference = preferenceToChange(settings, code);
  const payerAndMethod = () => {
    const { payer } = effectiveShippingOf(code, sellerShippingLevelsOf(settings, code));
    const method = shippingMethodOf(code, preference.defaultListingFields)?.shippingMethod;
    return { payer, method };
  };
  const before = payerAndMethod();
  const { initial_price_adjustment: adjustment } = edit;
  Object.assign(
    preference,
    withoutUndefined({
      defaultListingFields: edit.default_listing_fields,
      defaultAutoRelist: edit.default_auto_relist,
      initialPriceAdjustment: adjustment === undefined ? undefined : adjustmentOf(adjustment),
      shouldListIndependentlyOnCrossListingTarget:
        edit.should_list_independently_on_cross_listing_target,
    }),
  );
  if (edit.default_auto_relist === 'DISABLED') {
    for (const { listingSettings } of seller.products) {
      for (const one of listingSettings) stopAutoRelisting(one, settings);
    }
  }
  editShipping(preference, edit);
  if (!Object.values(preference.defaultShipping).every((one) => isShippingValueTaken(code, one))) {
    throw refused('SHIPPING_VALUE_NOT_ACCEPTED', 'E-SETTING-203');
  }
  const after = payerAndMethod();
  // A shipping method that didn't fit before keeps nobody from changing something else.
  const isOther = after.payer !== before.payer || after.method !== before.method;
  if (isOther && !isShippingMethodUsable(code, preference.defaultListingFields, after.payer)) {
    throw refused('SHIPPING_METHOD_NOT_USABLE_WITH_PAYER', 'E-SETTING-202');
  }
}

function editShipping(
  { defaultShipping }: Pick<SellerSettings, 'defaultShipping'>,
  edit: Partial<z.infer<z.ZodObject<typeof shippingDefaults>>>,
): void {
  defaultShipping.payer = edit.default_shipping_payer ?? defaultShipping.payer;
  defaultShipping.duration = edit.default_shipping_duration ?? defaultShipping.duration;
  defaultShipping.originPrefecture =
    edit.default_shipping_origin_prefecture ?? defaultShipping.originPrefecture;
}

function adjustmentOf(
  adjustment: z.infer<typeof initialPriceAdjustment>,
): PlatformPreference['initialPriceAdjustment'] {
  return adjustment && { kind: adjustment.kind, adjustmentValue: adjustment.adjustment_value };
}

function withoutUndefined(edit: object): object {
  return Object.fromEntries(Object.entries(edit).filter(([, value]) => value !== undefined));
}
