import * as z from 'zod/mini';
import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import {
  anyObject,
  listOf,
  type RecordOf,
  record,
  time,
} from '#shared/serverClient/serverRecords.ts';
import { DECIDED_AUTO_RELIST } from '../product/autoRelist.ts';
import { ShippingDurationSetting, ShippingPayerSetting } from '../product/listingStateEnums.ts';
import {
  commonShippingSettings,
  platformAccount,
  shippingOriginPrefecture,
  shippingSettings,
} from '../product/productDetail.ts';
import { finalPriceOutsideRange } from '../serverAnswers/serverAnswer.ts';
import {
  BusinessEntityKind,
  HashtagLayout,
  PlatformState,
} from '../settingValues/settingValues.ts';

// A missing field is one that the server left out.

/** `INHERIT` follows the level above; above the common settings there is none. */
const SHIPPING_DEFAULTS = {
  defaultShippingPayer: z.enum(ShippingPayerSetting),
  defaultShippingDuration: z.enum(ShippingDurationSetting),
  defaultShippingOriginPrefecture: shippingOriginPrefecture,
};

/** Applies on every marketplace without a default of its own. */
const sellerCommonSettings = record({
  ...SHIPPING_DEFAULTS,
  shouldAcceptPlatformWarnings: z.boolean(),
  priceRoundingUnitYen: z.int().check(z.refine((unit) => [1, 10, 100].includes(unit))),
  hashtagLayout: z.enum(HashtagLayout),
  shouldGenerateWithAiOnPhotoUpload: z.boolean(),
  /** Null when none is sent. */
  purchaseGreeting: z.nullable(z.string()),
});

/** How the first price on a marketplace differs from the base price. */
const initialPriceAdjustment = record({
  kind: z.enum(PriceAdjustmentKind),
  /** A decimal text; below zero it lowers the price. */
  adjustmentValue: z.string(),
});

/** The seller's defaults for one marketplace. */
const sellerPlatformPreference = record({
  ...SHIPPING_DEFAULTS,
  defaultListingFields: anyObject,
  defaultAutoRelist: z.enum(DECIDED_AUTO_RELIST),
  /** A decimal text, such as 0.1 for 10%. */
  feeRateForEstimate: z.nullable(z.string()),
  initialPriceAdjustment: z.nullable(initialPriceAdjustment),
  shouldListIndependentlyOnCrossListingTarget: z.optional(z.boolean()),
});

const SELECTED_PLATFORM = {
  platformCode: z.string(),
  platformName: z.string(),
  /** The seller's order, smaller first. */
  displayOrder: z.int(),
  platformState: z.enum(PlatformState),
};
export const selectedPlatform = record(SELECTED_PLATFORM);

const selectedPlatformInSettings = record({
  ...SELECTED_PLATFORM,
  /** Listings end after a time. */
  hasExpiry: z.boolean(),
  sellerPlatformPreference,
  isDefaultShippingMethodNotUsableWithPayer: z.optional(z.boolean()),
  shippingSettingsBySellerDefaults: z.nullish(shippingSettings),
  /** What following the common default gives on this marketplace. */
  shippingSettingsBySellerCommonDefault: z.nullish(shippingSettings),
  /** Set when the default shipping method leaves no choice. */
  defaultShippingPayerFollowingShippingMethod: z.nullish(z.enum(['SELLER', 'BUYER'])),
  /** Listings on this marketplace also appear on that one. */
  crossListingTargetPlatformCode: z.nullish(z.string()),
});

/** The main PC: the only one that works on the marketplaces. */
export const platformOperatingDevice = record({
  deviceId: z.string(),
  deviceName: z.string(),
  lastContactedAt: time,
  /** As the server judges it. */
  isStopped: z.boolean(),
});

const platformPriceDisablingConfirmation = record({
  pricesOutsidePlatformRange: listOf(finalPriceOutsideRange),
  productCount: z.int(),
  listingPageCount: z.int(),
});

/** Everything that the settings screen shows and edits. */
export const sellerSettings = record({
  sellerCommonSettings,
  isPlatformPriceEnabled: z.boolean(),
  /** What giving up the marketplaces' own prices would change; null while it changes nothing. */
  platformPriceDisablingConfirmation: z.nullable(platformPriceDisablingConfirmation),
  selectedPlatforms: listOf(selectedPlatformInSettings),
  platformAccounts: listOf(platformAccount),
  /** Null while no PC is the main PC. */
  platformOperatingDevice: z.nullable(platformOperatingDevice),
  businessEntityKind: z.enum(BusinessEntityKind),
  isTaxableBusiness: z.boolean(),
  sellerCommonDefaultShippingSettings: z.optional(commonShippingSettings),
  /** What applies where the seller has no common default. */
  shippingSettingsByPlatformFixedValues: z.optional(commonShippingSettings),
  includesPayoutFeesInAccounting: z.optional(z.boolean()),
});

/** A product to which a changed initial price may be applied. */
export const initialPriceApplicationProduct = record({
  productId: z.int(),
  hasPriceNotFollowingPreviousInitial: z.boolean(),
  isFinalPriceChanged: z.boolean(),
});

export type SellerSettings = RecordOf<typeof sellerSettings>;
export type SellerCommonSettings = RecordOf<typeof sellerCommonSettings>;
export type SelectedPlatformInSettings = RecordOf<typeof selectedPlatformInSettings>;
export type SellerPlatformPreference = RecordOf<typeof sellerPlatformPreference>;
export type PlatformOperatingDevice = RecordOf<typeof platformOperatingDevice>;
export type PlatformPriceDisablingConfirmation = RecordOf<
  typeof platformPriceDisablingConfirmation
>;
export type InitialPriceAdjustment = RecordOf<typeof initialPriceAdjustment>;
export type InitialPriceApplicationProduct = RecordOf<typeof initialPriceApplicationProduct>;

/** Some of these fields, changed for one marketplace. */
export type PlatformPreferenceEdit<Name extends keyof SellerPlatformPreference> = {
  readonly platformCode: string;
} & Partial<Pick<SellerPlatformPreference, Name>>;
