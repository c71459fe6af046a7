import type { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import type { CategoryInference } from '#screens/catalogue/categories/categorySuggestion.ts';
import type { AutoRelist } from './autoRelist.ts';
import type {
  AiGenerationState,
  AwaitingListingReason,
  ContentItem,
  CrossListingDisplayState,
  ListingFieldSource,
  ListingOrigin,
  ListingState,
  ListingTaskState,
  PageStopCause,
  PlatformAccountReleaseCause,
  PlatformAccountState,
  ProductCondition,
  ProductState,
  ShippingDurationSetting,
  ShippingNeedsSettingReason,
  ShippingPayerSetting,
  ShippingSettingSource,
} from './listingStateEnums.ts';
import type { NeedsSetting } from './needsSettingReasons.ts';
import type { CategoryAttributeSource } from './productAnswerEnums.ts';
import type { CancellationQuestion } from './stockReturnQuestion.ts';

// Everywhere in these records, a missing field is one that the server left out: not known. Prices
// are in yen.

/** A product as the product screen reads it. Every read gives a fresh record. */
export type ProductDetail = {
  readonly productId: number;
  readonly name: string;
  readonly description: string;
  readonly basePrice: number;
  readonly condition: ProductCondition;
  readonly state: ProductState;
  /** In the order shown. */
  readonly images: readonly ProductImage[];
  /** Without the deleted ones. */
  readonly variations: readonly ProductVariation[];
  readonly listingSettings: readonly ListingSetting[];
  readonly listingState: ListingState | null;
  readonly reactionTotal: {
    readonly likeCount: number;
    readonly viewCount: number;
    readonly commentCount: number;
    /** Some marketplaces could not be counted. */
    readonly isPartial: boolean;
  } | null;
  readonly platformListingStates: readonly PlatformListingState[];
  /** Set when the product is a bundle of other products' variations. */
  readonly bundlePage: {
    readonly listingPageId: number | null;
    readonly platformCode: string | null;
    readonly components: readonly {
      readonly componentVariationId: number;
      readonly productId: number;
      readonly productName: string;
      readonly variationName: string | null;
      readonly quantityPerSet: number;
    }[];
  } | null;
  readonly attentions?: readonly Attention[];
  readonly needsSettings?: readonly NeedsSetting[];
  readonly organization: {
    readonly memo: string;
    readonly isPinned: boolean;
    readonly tagNames: readonly string[];
  };
  readonly detailPlatforms?: readonly DetailPlatform[];
  /** How many of a marketplace's product pages a withdrawal there deletes together. */
  readonly productDeletingPageCountsOnPlatformWithdrawal?: readonly {
    readonly platformCode: string;
    readonly productDeletingPageCount: number;
  }[];
  readonly aiGenerationState?: AiGenerationState;
  readonly relistOffers?: readonly {
    readonly platformCode: string;
    readonly isRelistable: boolean;
    readonly refusalReason: string | null;
    readonly declinedReason: string | null;
    readonly errorNumber: string | null;
  }[];
  readonly productShippingSettings?: {
    readonly shippingPayer: ShippingPayerSetting;
    readonly shippingDuration: ShippingDurationSetting;
    /** `INHERIT`, `UNDECIDED` or a prefecture's name in capital Latin letters. */
    readonly shippingOriginPrefecture: string;
  };
  readonly sellerCommonDefaultShippingSettings?: Readonly<
    Record<
      ShippingValueName,
      {
        readonly effectiveValue: string | null;
        readonly source:
          | ShippingSettingSource.SELLER_DEFAULT
          | ShippingSettingSource.PLATFORM_FIXED_VALUE
          | null;
      }
    >
  >;
};

export type ProductImage = {
  readonly productImageId: number;
  readonly path: string;
  /** Grants access by itself: never log it. */
  readonly signedUrl: string;
};

export type ProductVariation = {
  readonly variationId: number;
  readonly name: string | null;
  readonly stock: number;
  readonly selectedProductImageIds?: readonly number[];
  readonly skuCode?: string | null;
  readonly janCode?: string | null;
  readonly titleOverride?: string | null;
  readonly descriptionOverride?: string | null;
  readonly titleUsedWithoutOverride?: string;
  readonly descriptionUsedWithoutOverride?: string;
  readonly variationPrice?: number | null;
  readonly apparentStockQuantity?: number | null;
  readonly detailedAllocation?: {
    readonly isEnabled: boolean;
    readonly priorityOrder: readonly {
      readonly listingSwitchId: number;
      readonly enteredQuantity: number;
    }[];
  };
};

/** Where a product is listed: one marketplace and account. */
export type ListingSetting = {
  readonly listingSettingId: number;
  readonly platformCode: string;
  readonly platformAccountId: number;
  readonly listingFields: Readonly<Record<string, unknown>>;
  /** Set once the account was released; the setting is then only shown. */
  readonly releaseCause: PlatformAccountReleaseCause | null;
  readonly shippingSettings: ListingShippingSettings | null;
  readonly shippingSettingsWithoutOverride?: ListingShippingSettings | null;
  readonly listingFieldsToSend?:
    | readonly {
        readonly fieldName: string;
        readonly effectiveValue: unknown;
        readonly source: ListingFieldSource;
      }[]
    | null;
  readonly categoryAttributesToSend?:
    | readonly {
        readonly attributeId: string;
        readonly choiceIds: readonly string[];
        readonly source: CategoryAttributeSource;
      }[]
    | null;
  readonly categoryInference: CategoryInference;
  readonly hasListingAwaitingItemId?: boolean;
  readonly shouldChooseShippingMethodOnProduct?: boolean;
  readonly titleOverride?: string | null;
  readonly descriptionOverride?: string | null;
  readonly selectedProductImageIds?: readonly number[];
  readonly autoRelist: AutoRelist;
  readonly warningConsent?: {
    readonly warningKindCode: string;
    readonly consentedAt: string;
  } | null;
  readonly listingSwitches: readonly ListingSwitch[];
  readonly listingPages: readonly ListingPage[];
};

/** One variation on a listing setting. */
export type ListingSwitch = {
  readonly listingSwitchId: number;
  readonly variationId: number;
  readonly isOn: boolean;
  readonly listingTask: ListingTask | null;
  readonly switchListingState: {
    readonly isListingCandidate: boolean;
    readonly isAwaitingStock: boolean;
    readonly isNeverListed: boolean;
  } | null;
  readonly platformPrice?: number | null;
  readonly listingTaskDisplay?: {
    readonly awaitingListingReasons: readonly AwaitingListingReason[];
    readonly crossListingSourcePlatformCode: string | null;
  } | null;
  readonly crossListingDisplay?: {
    readonly state: CrossListingDisplayState;
    readonly sourcePlatformCode: string;
  } | null;
  readonly titleToSend?: string | null;
  readonly isTitleShortened?: boolean | null;
};

export type ListingTask = {
  readonly listingTaskId: number;
  readonly state: ListingTaskState;
  readonly listingOrigin: ListingOrigin;
  readonly scheduledAt: Date;
  readonly failureErrorNumber: string | null;
};

/** One item on a marketplace. */
export type ListingPage = {
  readonly listingPageId: number;
  readonly state: PageState;
  readonly stopCause: PageStopCause;
  readonly externalItemId: string;
  readonly publicUrl: string | null;
  /** The page belongs to an account that is no longer the seller's. */
  readonly isUnregisteredAccountPage: boolean;
  readonly itemsNotReflectedOnOpenPage: readonly ContentItem[];
  readonly priceMismatch: {
    readonly isPlatformPriceEnabled: boolean;
    readonly variations: readonly {
      readonly variationId: number;
      readonly variationName: string | null;
      readonly selvioPrice: number;
      readonly observedPrice: number;
      readonly changedAt: Date;
    }[];
  } | null;
  readonly listingFieldMismatch: {
    readonly changedAt: Date;
    readonly fields: readonly {
      readonly fieldName: string;
      readonly selvioValue: unknown;
      readonly observedValue: unknown;
    }[];
  } | null;
  readonly listedVariations?: readonly {
    readonly listedVariationId: number;
    readonly variationId: number;
    readonly variationName: string | null;
    readonly isRemoved: boolean;
    readonly isListingSwitchOn: boolean;
    readonly variationStock: number;
    readonly splitStock?: number;
    readonly hasSale?: boolean;
  }[];
};

export type PlatformListingState = {
  readonly platformCode: string;
  readonly isOn: boolean;
  readonly listingState: ListingState | null;
  readonly hasNeverListedSwitch: boolean;
  readonly hasSaleAfterWithdrawal: boolean;
};

/** A marketplace as the product detail declares it. */
export type DetailPlatform = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly isSelected: boolean;
  readonly hasQuantity: boolean;
  /** Several variations stand on one page. */
  readonly hasVariants: boolean;
  readonly hasImageSelection: boolean;
  readonly maxImageCount: number;
  readonly hasExpiry: boolean;
  readonly hasBuyerPaidShipping?: boolean;
  readonly hasUndecidedShippingOrigin?: boolean;
  readonly maxTitleLength?: number;
  readonly itemsSentToPlatform?: readonly ContentItem[];
  readonly maxDescriptionLength?: number;
};

/** An account of the seller's on a marketplace. */
export type PlatformAccount = {
  readonly platformAccountId: number;
  readonly platformCode: string;
  readonly accountState: PlatformAccountState;
  readonly externalAccountId: string | null;
  readonly displayName: string | null;
};

/** Something that waits for the seller. A kind that this version does not know is null. */
export type Attention = {
  readonly kind: AttentionKind | null;
  readonly serverKindText: string;
  readonly subjectKind: AttentionSubjectKind | null;
  readonly subjectId: number;
  readonly platformAccountId: number | null;
  readonly warningContentHash: string | null;
  readonly isFailureRetryable: boolean;
  /** The marketplace's own words, kept as sent. */
  readonly listingWarningContent?: Readonly<Record<string, unknown>> | null;
  readonly contentIssueWarning?: {
    readonly errorNumber: string | null;
    readonly platformErrorCode: string | null;
    readonly platformMessage: string | null;
  } | null;
  readonly cancellationQuestion?: CancellationQuestion | null;
};

type ShippingValueName = 'payer' | 'duration' | 'originPrefecture';

type ListingShippingSettings = Readonly<
  Record<
    ShippingValueName,
    {
      readonly effectiveValue: string | null;
      readonly source: ShippingSettingSource | null;
      readonly skippedValues: readonly string[];
    }
  >
> & { readonly needsSettingReasons: readonly ShippingNeedsSettingReason[] };
