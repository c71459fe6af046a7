import type { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';
import type { AutoRelistChoice } from '../product/autoRelist.ts';
import type {
  ShippingDurationSetting,
  ShippingPayerSetting,
} from '../product/listingStateEnums.ts';
import type { ListingSetting, PlatformAccount, ProductDetail } from '../product/productDetail.ts';
import type { FinalPriceOutsideRange } from '../serverAnswers/serverAnswer.ts';
import type { HashtagLayout, PlatformState } from '../settingValues/settingValues.ts';
import type { SellerTaxSetting } from './taxSetting.ts';

// A missing field is one that the server left out.

/** Everything that the settings screen shows and edits. */
export type SellerSettings = {
  readonly sellerCommonSettings: SellerCommonSettings;
  readonly isPlatformPriceEnabled: boolean;
  /** What giving up the marketplaces' own prices would change; null while it changes nothing. */
  readonly platformPriceDisablingConfirmation: PlatformPriceDisablingConfirmation | null;
  readonly selectedPlatforms: readonly SelectedPlatformInSettings[];
  readonly platformAccounts: readonly PlatformAccountInSettings[];
  /** Null while no PC is the main PC. */
  readonly platformOperatingDevice: PlatformOperatingDevice | null;
  readonly sellerTaxSetting: SellerTaxSetting;
  readonly sellerCommonDefaultShippingSettings?: CommonShippingValues;
  /** What applies where the seller has no common default. */
  readonly shippingSettingsByPlatformFixedValues?: CommonShippingValues;
  readonly includesPayoutFeesInAccounting?: boolean;
};

/** Applies on every marketplace without a default of its own. */
export type SellerCommonSettings = ShippingDefaults & {
  readonly shouldAcceptPlatformWarnings: boolean;
  /** 1, 10 or 100. */
  readonly priceRoundingUnitYen: number;
  readonly hashtagLayout: HashtagLayout;
  readonly shouldGenerateWithAiOnPhotoUpload: boolean;
  /** Null when none is sent. */
  readonly purchaseGreeting: string | null;
};

export type SelectedPlatformInSettings = {
  readonly platformCode: string;
  readonly platformName: string;
  /** The seller's order, smaller first. */
  readonly displayOrder: number;
  readonly platformState: PlatformState;
  readonly isLaunched: boolean;
  /** Listings end after a time. */
  readonly hasExpiry: boolean;
  readonly sellerPlatformPreference: SellerPlatformPreference;
  readonly isDefaultShippingMethodNotUsableWithPayer?: boolean;
  readonly shippingSettingsBySellerDefaults?: ListingSetting['shippingSettings'];
  /** What following the common default gives on this marketplace. */
  readonly shippingSettingsBySellerCommonDefault?: ListingSetting['shippingSettings'];
  /** Set when the default shipping method leaves no choice. */
  readonly defaultShippingPayerFollowingShippingMethod?: 'SELLER' | 'BUYER' | null;
  /** Listings on this marketplace also appear on that one. */
  readonly crossListingTargetPlatformCode?: string | null;
};

/** The seller's defaults for one marketplace. */
export type SellerPlatformPreference = ShippingDefaults & {
  readonly defaultListingFields: Readonly<Record<string, unknown>>;
  readonly defaultAutoRelist: AutoRelistChoice.ENABLED | AutoRelistChoice.DISABLED;
  /** A decimal text, such as 0.1 for 10%. */
  readonly feeRateForEstimate: string | null;
  readonly initialPriceAdjustment: InitialPriceAdjustment | null;
  readonly shouldListIndependentlyOnCrossListingTarget?: boolean;
};

/** Some of these fields, changed for one marketplace. */
export type PlatformPreferenceEdit<Name extends keyof SellerPlatformPreference> = {
  readonly platformCode: string;
} & Partial<Pick<SellerPlatformPreference, Name>>;

export type PlatformAccountInSettings = PlatformAccount;

/** The main PC: the only one that works on the marketplaces. */
export type PlatformOperatingDevice = {
  readonly deviceId: string;
  readonly deviceName: string;
  readonly lastContactedAt: Date;
  /** As the server judges it. */
  readonly isStopped: boolean;
};

export type PlatformPriceDisablingConfirmation = {
  readonly productCount: number;
  readonly listingPageCount: number;
  readonly pricesOutsideRange: readonly PriceOutsidePlatformRange[];
};

export type PriceOutsidePlatformRange = FinalPriceOutsideRange & {
  readonly productId: number;
  readonly variationId: number;
};

/** How the first price on a marketplace differs from the base price. */
export type InitialPriceAdjustment = {
  readonly kind: PriceAdjustmentKind;
  /** A decimal text; below zero it lowers the price. */
  readonly adjustmentValue: string;
};

/** A product to which a changed initial price may be applied. */
export type InitialPriceApplicationProduct = {
  readonly productId: number;
  readonly hasPriceNotFollowingPreviousInitial: boolean;
  readonly isFinalPriceChanged: boolean;
};

/** `INHERIT` follows the level above; above the common settings there is none. */
type ShippingDefaults = {
  readonly defaultShippingPayer: ShippingPayerSetting;
  readonly defaultShippingDuration: ShippingDurationSetting;
  /** `INHERIT`, `UNDECIDED` or a prefecture's name in capital Latin letters. */
  readonly defaultShippingOriginPrefecture: string;
};

type CommonShippingValues = NonNullable<ProductDetail['sellerCommonDefaultShippingSettings']>;
