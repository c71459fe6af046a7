import * as z from 'zod/mini';
import type { ScreenOperationReference } from '#screens/catalogue/operations/screenOperation.ts';
import { finalPriceOutsideRange } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  type InitialPriceAdjustment,
  initialPriceApplicationProduct,
  type PlatformPreferenceEdit,
  type SellerCommonSettings,
  selectedPlatform,
  sellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import type { SellerTaxSettingEdit } from '#screens/catalogue/settings/taxSetting.ts';
import type { ThisDevice } from '#screens/session/screenHost/screenHostKind.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import { SelvioListingScreenServer } from '../product/listingScreenServer.ts';
import { bodyAs, fieldAs, ScreenServerPort } from '../screenServerPort.ts';

/** The seller's settings, marketplaces and accounts. */
export class SelvioSettingsScreenServer extends ScreenServerPort {
  readonly #listingScreenServer = new SelvioListingScreenServer(this.parts);

  readonly addSelectedPlatforms = this.#listingScreenServer.addSelectedPlatforms;
  readonly addPlatformAccount = this.#listingScreenServer.addPlatformAccount;
  readonly readPlatformAccounts = this.#listingScreenServer.readPlatformAccounts;

  readonly readSelectedPlatformsInSettings = () =>
    this.ask({
      operationId: 'read_selected_platforms',
      get: 'api/selected-platforms/',
      readDoneBody: fieldAs('selected_platforms', listOf(selectedPlatform)),
    });

  readonly removeSelectedPlatform = (platformCode: string) =>
    this.ask({
      operationId: 'remove_selected_platform',
      post: 'api/selected-platforms/remove/',
      body: { platform_code: platformCode },
      readDoneBody: readNothing,
    });

  readonly switchPlatformPrice = (
    isPlatformPriceEnabled: boolean,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'switch_platform_price',
      screenOperation,
      post: 'api/seller-settings/switch-platform-price/',
      body: { is_platform_price_enabled: isPlatformPriceEnabled },
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(
        record({ pricesOutsidePlatformRange: listOf(finalPriceOutsideRange) }),
      ),
    });

  /** Makes this PC the main PC. A refusal names the PC that stays the main one. */
  readonly switchPlatformOperatingDevice = (
    { deviceId, deviceName }: ThisDevice,
    shouldTakeOver: boolean,
    screenOperation: ScreenOperationReference,
  ) =>
    this.ask({
      operationId: 'switch_platform_operating_device',
      screenOperation,
      post: 'api/platform-operating-devices/',
      body: { device_id: deviceId, device_name: deviceName, should_take_over: shouldTakeOver },
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(record({ operatingDeviceName: z.nullable(z.string()) })),
    });

  readonly readSellerSettings = (screenOperation: ScreenOperationReference) =>
    this.ask({
      operationId: 'read_seller_settings',
      screenOperation,
      get: 'api/seller-settings/',
      readDoneBody: bodyAs(sellerSettings),
    });

  readonly editSellerTaxSetting = (edit: SellerTaxSettingEdit) =>
    this.ask({
      operationId: 'edit_seller_tax_setting',
      post: 'api/seller-settings/edit-tax-setting/',
      body: {
        business_entity_kind: edit.businessEntityKind,
        is_taxable_business: edit.isTaxableBusiness,
      },
      readDoneBody: readNothing,
    });

  readonly editAccountingInclusion = (includesPayoutFeesInAccounting: boolean) =>
    this.ask({
      operationId: 'edit_accounting_inclusion',
      post: 'api/seller-settings/edit-accounting-inclusion/',
      body: { includes_payout_fees_in_accounting: includesPayoutFeesInAccounting },
      readDoneBody: readNothing,
    });

  // The edits send what they hold, and nothing else. Null is a value.

  readonly editSellerCommonSettings = (
    edit: Partial<SellerCommonSettings>,
    screenOperation: ScreenOperationReference,
  ) =>
    this.#editSellerSettings(
      {
        seller_common_settings: {
          should_accept_platform_warnings: edit.shouldAcceptPlatformWarnings,
          price_rounding_unit_yen: edit.priceRoundingUnitYen,
          ...shippingDefaultsBodyOf(edit),
          hashtag_layout: edit.hashtagLayout,
          should_generate_with_ai_on_photo_upload: edit.shouldGenerateWithAiOnPhotoUpload,
          purchase_greeting: edit.purchaseGreeting,
        },
      },
      screenOperation,
    );

  readonly editSellerPlatformPreference = (
    edit: PlatformPreferenceEdit<'defaultListingFields'>,
    screenOperation: ScreenOperationReference,
  ) =>
    this.#editPlatformPreference(
      edit.platformCode,
      { default_listing_fields: edit.defaultListingFields },
      screenOperation,
    );

  readonly editSellerPlatformShipping = (
    edit: PlatformPreferenceEdit<keyof ShippingDefaults | 'defaultListingFields'>,
    screenOperation: ScreenOperationReference,
  ) =>
    this.#editPlatformPreference(
      edit.platformCode,
      { ...shippingDefaultsBodyOf(edit), default_listing_fields: edit.defaultListingFields },
      screenOperation,
    );

  readonly editSellerPlatformAutoRelist = (
    edit: PlatformPreferenceEdit<'defaultAutoRelist'>,
    screenOperation: ScreenOperationReference,
  ) =>
    this.#editPlatformPreference(
      edit.platformCode,
      { default_auto_relist: edit.defaultAutoRelist },
      screenOperation,
    );

  readonly editSellerPlatformIndependentListing = (
    edit: PlatformPreferenceEdit<'shouldListIndependentlyOnCrossListingTarget'>,
    screenOperation: ScreenOperationReference,
  ) =>
    this.#editPlatformPreference(
      edit.platformCode,
      {
        should_list_independently_on_cross_listing_target:
          edit.shouldListIndependentlyOnCrossListingTarget,
      },
      screenOperation,
    );

  readonly editInitialPriceAdjustment = (
    platformCode: string,
    adjustment: InitialPriceAdjustment | null,
    screenOperation: ScreenOperationReference,
  ) =>
    this.#editPlatformPreference(
      platformCode,
      { initial_price_adjustment: priceAdjustmentBodyOf(adjustment) },
      screenOperation,
    );

  /** The products that a changed initial price could be applied to. */
  readonly readInitialPriceApplicationProducts = (
    platformCode: string,
    previousAdjustment: InitialPriceAdjustment | null,
  ) =>
    this.ask({
      operationId: 'preview_initial_price_application',
      post: 'api/seller-settings/preview-initial-price-application/',
      body: {
        platform_code: platformCode,
        previous_initial_price_adjustment: priceAdjustmentBodyOf(previousAdjustment),
      },
      readDoneBody: fieldAs('products', listOf(initialPriceApplicationProduct)),
    });

  /** Null until the server has asked for the count. */
  readonly relinquishPlatformAccount = (
    platformAccountId: number,
    confirmedUnsentGreetingCount: number | null,
  ) =>
    this.ask({
      operationId: 'relinquish_platform_account',
      post: 'api/platform-accounts/remove/',
      body: {
        platform_account_id: platformAccountId,
        confirmed_unsent_purchase_greeting_count: confirmedUnsentGreetingCount,
      },
      readDoneBody: readNothing,
      readRefusalDetails: bodyAs(record({ unsentPurchaseGreetingCount: z.int() })),
    });

  #editPlatformPreference(
    platformCode: string,
    preference: object,
    screenOperation: ScreenOperationReference,
  ) {
    return this.#editSellerSettings(
      { seller_platform_preferences: [{ platform_code: platformCode, ...preference }] },
      screenOperation,
    );
  }

  #editSellerSettings(body: object, screenOperation: ScreenOperationReference) {
    return this.ask({
      operationId: 'edit_seller_settings',
      screenOperation,
      post: 'api/seller-settings/edit/',
      body,
      readDoneBody: readNothing,
    });
  }
}

type ShippingDefaults = Pick<
  SellerCommonSettings,
  'defaultShippingPayer' | 'defaultShippingDuration' | 'defaultShippingOriginPrefecture'
>;

function shippingDefaultsBodyOf(edit: Partial<ShippingDefaults>): object {
  return {
    default_shipping_payer: edit.defaultShippingPayer,
    default_shipping_duration: edit.defaultShippingDuration,
    default_shipping_origin_prefecture: edit.defaultShippingOriginPrefecture,
  };
}

function priceAdjustmentBodyOf(adjustment: InitialPriceAdjustment | null): object | null {
  return adjustment && { kind: adjustment.kind, adjustment_value: adjustment.adjustmentValue };
}

export type SellerSettingsServerPort = Pick<SelvioSettingsScreenServer, 'readSellerSettings'>;
