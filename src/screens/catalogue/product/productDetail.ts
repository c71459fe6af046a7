import * as z from 'zod/mini';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import { categoryInference } from '#screens/catalogue/categories/categorySuggestion.ts';
import {
  anyObject,
  anyValue,
  ITSELF,
  ifKnown,
  listOf,
  listOfPresent,
  openChoice,
  type RecordOf,
  record,
  time,
  unless,
} from '#shared/serverClient/serverRecords.ts';
import { SHIPPING_ORIGIN_TEXTS } from '../settingValues/settingValueTexts.ts';
import { autoRelist } from './autoRelist.ts';
import {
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
import { needsSetting } from './needsSettingReasons.ts';
import { CategoryAttributeSource } from './productAnswerEnums.ts';
import { inView, withViews } from './productViews.ts';
import { CancellationQuestionKind, cancellationQuestion } from './stockReturnQuestion.ts';

// Everywhere in these records, a missing field is one that the server left out: not known. Prices
// are in yen.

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

export const PLATFORM_LISTING_STATE = {
  platformCode: z.string(),
  listingState: z.nullable(z.enum(ListingState)),
  /** Still to be ended there. */
  isWithdrawalAwaited: z.optional(z.boolean()),
  hasNeverListedSwitch: z.boolean(),
  hasSaleAfterWithdrawal: z.boolean(),
};
export const platformListingState = record(PLATFORM_LISTING_STATE);
export type PlatformListingState = RecordOf<typeof platformListingState>;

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

/** Why a listing waits. */
export const listingTaskDisplay = record({
  awaitingListingReasons: listOf(z.enum(AwaitingListingReason)),
  crossListingSourcePlatformCode: z.nullable(z.string()),
});

export const crossListingDisplay = record({
  state: z.enum(CrossListingDisplayState),
  sourcePlatformCode: z.string(),
});

/** One variation on a listing setting. */
const listingSwitch = z.intersection(
  record({
    listingSwitchId: z.int(),
    variationId: z.int(),
    isOn: z.boolean(),
    listingTask: z.nullable(
      record({
        listingTaskId: z.int(),
        state: z.enum(ListingTaskState),
        listingOrigin: z.enum(ListingOrigin),
        scheduledAt: time,
        failureErrorNumber: z.nullable(z.string()),
      }),
    ),
  }),
  inView(
    z.intersection(
      z.pipe(
        unless(
          (view) => view.is_title_shortened === undefined,
          record({
            isTitleShortened: z.nullable(z.boolean()),
            titleToSend: z.nullable(z.string()),
          }),
        ),
        z.transform((title) => ({ ...title })),
      ),
      record(
        {
          switchListingState: z.optional(
            unless(
              (view) => view.is_listing_candidate === null,
              record({
                /** In stock, on no page, and nothing is about to list it. */
                isListingCandidate: z.boolean(),
                isAwaitingStock: z.boolean(),
                isNeverListed: z.boolean(),
              }),
            ),
          ),
          platformPrice: z.nullish(z.int()),
          listingTaskDisplay: z.nullish(listingTaskDisplay),
          crossListingDisplay: z.nullish(crossListingDisplay),
        },
        { switchListingState: ITSELF },
      ),
    ),
  ),
);

/** A variation as it stands on a listing page. */
export const listedVariation = record(
  {
    listedVariationId: z.int(),
    variationId: z.int(),
    variationName: z.nullable(z.string()),
    isRemoved: z.pipe(
      z.enum(['LISTED', 'REMOVED']),
      z.transform((state) => state === 'REMOVED'),
    ),
    isListingSwitchOn: z.boolean(),
    variationStock: z.int(),
    splitStock: z.optional(z.int()),
    hasSale: z.optional(z.boolean()),
  },
  { isRemoved: 'state' },
);

/** One item on a marketplace. */
const listingPage = z.intersection(
  record({
    listingPageId: z.int(),
    state: z.enum(PageState),
    stopCause: z.enum(PageStopCause),
    externalItemId: z.string(),
    publicUrl: z.nullable(z.string()),
    listedVariations: z.optional(listOf(listedVariation)),
  }),
  inView(
    record({
      /** The page belongs to an account that is no longer the seller's. */
      isUnregisteredAccountPage: z.boolean(),
      itemsNotReflectedOnOpenPage: listOf(z.enum(ContentItem)),
      priceMismatch: z.nullable(
        record({
          isPlatformPriceEnabled: z.boolean(),
          variations: listOf(
            record({
              variationId: z.int(),
              variationName: z.nullable(z.string()),
              selvioPrice: z.int(),
              observedPrice: z.int(),
            }),
          ),
        }),
      ),
      listingFieldMismatch: z.nullable(
        record({
          fields: listOf(
            record({ fieldName: z.string(), selvioValue: anyValue, observedValue: anyValue }),
          ),
        }),
      ),
    }),
  ),
);

/** Where a product is listed: one marketplace and account. */
const listingSetting = z.intersection(
  record({
    listingSettingId: z.int(),
    platformCode: z.string(),
    platformAccountId: z.int(),
    listingFields: anyObject,
    titleOverride: z.nullish(z.string()),
    descriptionOverride: z.nullish(z.string()),
    selectedProductImageIds: z.optional(listOf(z.int())),
    warningConsent: z.nullish(record({ warningKindCode: z.string() })),
    listingSwitches: listOf(listingSwitch),
    listingPages: listOf(listingPage),
  }),
  inView(
    record({
      /** Set once the account was released; the setting is then only shown. */
      releaseCause: z.nullable(z.enum(PlatformAccountReleaseCause)),
      /** The marketplace still sells for the price before. */
      isPriceAwaited: z.optional(z.boolean()),
      shippingSettings: z.nullable(shippingSettings),
      shippingSettingsWithoutOverride: z.nullish(shippingSettings),
      listingFieldsToSend: z.nullish(
        listOf(
          record({
            fieldName: z.string(),
            effectiveValue: anyValue,
            source: z.enum(ListingFieldSource),
          }),
        ),
      ),
      categoryAttributesToSend: z.nullish(
        listOf(
          record({
            attributeId: z.string(),
            choiceIds: listOf(z.string()),
            source: z.enum(CategoryAttributeSource),
          }),
        ),
      ),
      categoryInference,
      hasListingAwaitingItemId: z.optional(z.boolean()),
      shouldChooseShippingMethodOnProduct: z.optional(z.boolean()),
      autoRelist,
    }),
  ),
);

/** How a variation's stock is divided between the marketplaces. */
const detailedAllocation = record(
  {
    isEnabled: z.boolean(),
    /** The first marketplace gets its quantity first. */
    priorityOrder: z.readonly(
      z.pipe(
        listOf(
          record({ priorityPosition: z.int(), listingSwitchId: z.int(), enteredQuantity: z.int() }),
        ),
        z.transform((order) =>
          order
            .toSorted((one, other) => one.priorityPosition - other.priorityPosition)
            .map(({ enteredQuantity, listingSwitchId }) => ({ enteredQuantity, listingSwitchId })),
        ),
      ),
    ),
  },
  { isEnabled: 'is_detailed_allocation_enabled' },
);

const variation = z.intersection(
  record({
    variationId: z.int(),
    name: z.nullable(z.string()),
    stock: z.int(),
    selectedProductImageIds: z.optional(listOf(z.int())),
    skuCode: z.nullish(z.string()),
    janCode: z.nullish(z.string()),
    titleOverride: z.nullish(z.string()),
    descriptionOverride: z.nullish(z.string()),
    titleUsedWithoutOverride: z.optional(z.string()),
    descriptionUsedWithoutOverride: z.optional(z.string()),
  }),
  inView(
    z.pipe(
      z.optional(
        record(
          {
            variationPrice: z.nullable(z.int()),
            apparentStockQuantity: z.nullable(z.int()),
            detailedAllocation,
          },
          { variationPrice: 'price', detailedAllocation: ITSELF },
        ),
      ),
      z.transform((view) => ({ ...view })),
    ),
  ),
);

/** A product with a variation in any other state isn't read. */
const beingActive = z.pipe(
  record({ state: z.literal('ACTIVE') }),
  z.transform(() => ({})),
);

/** A marketplace as the product detail declares it. */
const detailPlatform = record(
  {
    platformCode: z.string(),
    platformName: z.string(),
    isSelected: z.boolean(),
    hasQuantity: z.boolean(),
    /** Several variations stand on one page. */
    hasVariants: z.boolean(),
    hasImageSelection: z.boolean(),
    maxImageCount: z.int(),
    hasExpiry: z.boolean(),
    hasBuyerPaidShipping: z.optional(z.boolean()),
    hasUndecidedShippingOrigin: z.optional(z.boolean()),
    maxTitleLength: z.optional(z.int()),
    itemsSentToPlatform: z.optional(listOf(z.enum(ContentItem))),
    maxDescriptionLength: z.nullish(z.int()),
  },
  { platformName: 'name' },
);

/** A product as the product screen reads it. Every read gives a fresh record. */
export const productDetail = z.pipe(
  withViews,
  z.intersection(
    record(
      {
        productId: z.int(),
        name: z.string(),
        description: z.string(),
        basePrice: z.int(),
        condition: z.enum(ProductCondition),
        state: z.enum(ProductState),
        /** In the order shown. */
        images: listOf(productImage),
        /** Without the deleted ones. */
        variations: listOfPresent(
          unless(({ state }) => state === 'DELETED', z.intersection(variation, beingActive)),
        ),
        listingSettings: listOf(listingSetting),
        productShippingSettings: z.optional(
          unless(
            (product) => product.shipping_payer === undefined,
            record({
              shippingPayer: z.enum(ShippingPayerSetting),
              shippingDuration: z.enum(ShippingDurationSetting),
              shippingOriginPrefecture,
            }),
          ),
        ),
        /** How many of a marketplace's product pages a withdrawal there deletes together. */
        productDeletingPageCountsOnPlatformWithdrawal: z.optional(
          listOf(record({ platformCode: z.string(), productDeletingPageCount: z.int() })),
        ),
      },
      { productShippingSettings: ITSELF },
    ),
    inView(
      record(
        {
          listingState: z.nullable(z.enum(ListingState)),
          reactionTotal: z.nullable(reactionTotal),
          platformListingStates: listOf(platformListingState),
          /** Set when the product is a bundle of other products' variations. */
          bundlePage: z.nullable(
            record({
              platformCode: z.nullable(z.string()),
              components: listOf(
                record({
                  componentVariationId: z.int(),
                  productId: z.int(),
                  productName: z.string(),
                  quantityPerSet: z.int(),
                }),
              ),
            }),
          ),
          attentions: z.optional(listOf(attention)),
          needsSettings: z.optional(listOf(needsSetting)),
          organization: record({
            memo: z.string(),
            isPinned: z.boolean(),
            tagNames: listOf(z.string()),
          }),
          detailPlatforms: z.optional(listOf(detailPlatform)),
          aiGenerationState: z.optional(z.enum(AiGenerationState)),
          relistOffers: z.optional(
            listOf(
              record({
                platformCode: z.string(),
                isRelistable: z.boolean(),
                refusalReason: z.nullable(z.string()),
                declinedReason: z.nullable(z.string()),
                errorNumber: z.nullable(z.string()),
              }),
            ),
          ),
          sellerCommonDefaultShippingSettings: z.optional(commonShippingSettings),
        },
        {
          organization: ITSELF,
          detailPlatforms: 'platforms',
          aiGenerationState: 'ai_generation_display_state',
        },
      ),
    ),
  ),
);

export type ProductDetail = RecordOf<typeof productDetail>;
export type ProductVariation = RecordOf<typeof variation>;
export type ListingSetting = RecordOf<typeof listingSetting>;
export type ListingSwitch = RecordOf<typeof listingSwitch>;
export type ListingTask = NonNullable<ListingSwitch['listingTask']>;
export type ListingPage = RecordOf<typeof listingPage>;
export type DetailPlatform = RecordOf<typeof detailPlatform>;
