import * as z from 'zod/mini';
import type { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import type { CategoryInference } from '#screens/catalogue/categories/categorySuggestion.ts';
import {
  anyObject,
  ifKnown,
  listOf,
  openChoice,
  type RecordOf,
  record,
} from '#shared/serverClient/serverRecords.ts';
import { SHIPPING_ORIGIN_TEXTS } from '../settingValues/settingValueTexts.ts';
import type { AutoRelist } from './autoRelist.ts';
import {
  type AiGenerationState,
  AwaitingListingReason,
  type ContentItem,
  CrossListingDisplayState,
  type ListingFieldSource,
  type ListingOrigin,
  ListingState,
  type ListingTaskState,
  type PageStopCause,
  type PlatformAccountReleaseCause,
  PlatformAccountState,
  type ProductCondition,
  type ProductState,
  type ShippingDurationSetting,
  ShippingNeedsSettingReason,
  type ShippingPayerSetting,
  ShippingSettingSource,
} from './listingStateEnums.ts';
import type { NeedsSetting } from './needsSettingReasons.ts';
import type { CategoryAttributeSource } from './productAnswerEnums.ts';
import { CancellationQuestionKind, cancellationQuestion } from './stockReturnQuestion.ts';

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
  readonly reactionTotal: RecordOf<typeof reactionTotal> | null;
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
  readonly sellerCommonDefaultShippingSettings?: RecordOf<typeof commonShippingSettings>;
};

export const reactionTotal = record({
  likeCount: z.int(),
  viewCount: z.int(),
  commentCount: z.int(),
  /** Some marketplaces could not be counted. */
  isPartial: z.boolean(),
});

export const productImage = record({
  productImageId: z.int(),
  path: z.string(),
  /** Grants access by itself: never log it. */
  signedUrl: z.string(),
});
export type ProductImage = RecordOf<typeof productImage>;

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
  readonly shippingSettings: RecordOf<typeof shippingSettings> | null;
  readonly shippingSettingsWithoutOverride?: RecordOf<typeof shippingSettings> | null;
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
  readonly listingTaskDisplay?: RecordOf<typeof listingTaskDisplay> | null;
  readonly crossListingDisplay?: RecordOf<typeof crossListingDisplay> | null;
  readonly titleToSend?: string | null;
  readonly isTitleShortened?: boolean | null;
};

/** Why a listing waits. */
export const listingTaskDisplay = record({
  awaitingListingReasons: listOf(z.enum(AwaitingListingReason)),
  crossListingSourcePlatformCode: z.nullable(z.string()),
});

export const crossListingDisplay = record({
  state: z.enum(CrossListingDisplayState),
  sourcePlatformCode: z.string(),
});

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

export const PLATFORM_LISTING_STATE = {
  platformCode: z.string(),
  listingState: z.nullable(z.enum(ListingState)),
  hasNeverListedSwitch: z.boolean(),
  hasSaleAfterWithdrawal: z.boolean(),
};
export const platformListingState = record(PLATFORM_LISTING_STATE);
export type PlatformListingState = RecordOf<typeof platformListingState>;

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
export const platformAccount = record({
  platformAccountId: z.int(),
  platformCode: z.string(),
  accountState: z.enum(PlatformAccountState),
  externalAccountId: z.nullable(z.string()),
  displayName: z.nullable(z.string()),
});
export type PlatformAccount = RecordOf<typeof platformAccount>;

/** Something that waits for the seller. */
export const attention = record(
  {
    /** Null for a kind that this version does not know. */
    kind: openChoice(AttentionKind),
    serverKindText: z.string(),
    subjectKind: openChoice(AttentionSubjectKind),
    subjectId: z.int(),
    platformAccountId: z.nullable(z.int()),
    warningContentHash: z.nullable(z.string()),
    isFailureRetryable: z.boolean(),
    /** The marketplace's own words. */
    listingWarning: z.nullish(record({ content: anyObject })),
    contentIssueWarning: z.nullish(
      record({
        errorNumber: z.nullable(z.string()),
        platformErrorCode: z.nullable(z.string()),
        platformMessage: z.nullable(z.string()),
      }),
    ),
    cancellationQuestion: z.nullish(
      ifKnown('question', CancellationQuestionKind, cancellationQuestion),
    ),
  },
  { serverKindText: 'kind' },
);
export type Attention = RecordOf<typeof attention>;

const shippingValue = record({
  effectiveValue: z.nullable(z.string()),
  source: z.nullable(z.enum(ShippingSettingSource)),
  skippedValues: listOf(z.string()),
});

/** What applies to a listing, and from where. */
export const shippingSettings = record({
  payer: shippingValue,
  duration: shippingValue,
  originPrefecture: shippingValue,
  needsSettingReasons: listOf(z.enum(ShippingNeedsSettingReason)),
});

const { PLATFORM_FIXED_VALUE, SELLER_DEFAULT } = ShippingSettingSource;
const commonShippingValue = record({
  effectiveValue: z.nullable(z.string()),
  source: z.nullable(z.enum({ PLATFORM_FIXED_VALUE, SELLER_DEFAULT })),
});

/** What applies on every marketplace without a default of its own. */
export const commonShippingSettings = record({
  payer: commonShippingValue,
  duration: commonShippingValue,
  originPrefecture: commonShippingValue,
});

/** `INHERIT`, `UNDECIDED` or a prefecture's name in capital Latin letters. */
export const shippingOriginPrefecture = z.enum(Object.keys(SHIPPING_ORIGIN_TEXTS));
