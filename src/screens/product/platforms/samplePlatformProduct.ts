import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import { CategoryInferenceDecisionReason } from '#screens/catalogue/categories/categorySuggestion.ts';
import { AutoRelistChoice } from '#screens/catalogue/product/autoRelist.ts';
import {
  ListingOrigin,
  ListingState,
  type ListingTaskState,
  PageStopCause,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  ListingPage,
  ListingSetting,
  ListingTask,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import { isLivePage } from '../facts/listingDestinationState.ts';
import { sampleVariedProductOf } from '../variations/sampleVariedProduct.ts';

// For samples and tests.

export const SAMPLE_PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  { platformCode: 'YAHOO_FURIMA', platformName: 'Yahoo!フリマ' },
  { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション' },
] as const;

type SettingChanges = Partial<Omit<ListingSetting, 'listingSwitches'>> & {
  /** One for each variation. */
  readonly listingSwitches?: readonly Partial<ListingSetting['listingSwitches'][number]>[];
};

/** With a listing setting for each named marketplace; the first has the id 1 and the switches 11, 12, … */
export function samplePlatformProductOf(
  settingByPlatform: Readonly<Record<string, SettingChanges>>,
  variationNames: readonly (string | null)[] = [null],
): ProductDetail {
  const product = sampleVariedProductOf(variationNames.map((name) => ({ name })));
  const listingSettings = Object.entries(settingByPlatform).map(
    ([platformCode, { listingSwitches = [], ...changes }], index) => {
      const listingSettingId = index + 1;
      return {
        listingSettingId,
        platformCode,
        platformAccountId: listingSettingId,
        listingFields: {},
        releaseCause: null,
        shippingSettings: null,
        titleOverride: null,
        descriptionOverride: null,
        selectedProductImageIds: [],
        autoRelist: {
          choice: AutoRelistChoice.INHERIT,
          effectiveChoice: AutoRelistChoice.ENABLED,
        },
        categoryInference: {
          categoryInferenceKind: CategoryInferenceKind.IMAGE,
          categoryInferenceDecisionReason: CategoryInferenceDecisionReason.NOT_INFERRED_YET,
          inferredCategories: [],
          resolvedCategories: [],
          isWaitingForLogin: false,
        },
        listingPages: [],
        ...changes,
        listingSwitches: product.variations.map(({ variationId }, position) => ({
          listingSwitchId: listingSettingId * 10 + variationId,
          variationId,
          isOn: true,
          listingTask: null,
          ...listingSwitches[position],
        })),
      };
    },
  );
  return {
    ...product,
    bundlePage: null,
    listingSettings,
    platformListingStates: listingSettings.map(({ platformCode, listingPages }) => ({
      platformCode,
      isOn: true,
      listingState: listingPages.some(isLivePage)
        ? ListingState.ON_SALE
        : ListingState.LISTING_CANDIDATE,
      hasNeverListedSwitch: false,
      hasSaleAfterWithdrawal: false,
    })),
    detailPlatforms: SAMPLE_PLATFORMS.map((platform) => ({
      ...platform,
      isSelected: true,
      hasQuantity: false,
      hasVariants: false,
      hasImageSelection: true,
      maxImageCount: 2,
      hasExpiry: true,
      maxTitleLength: 40,
    })),
  };
}

export function samplePageOf(changes: Partial<ListingPage> = {}): ListingPage {
  return {
    listingPageId: 1,
    state: PageState.OPEN,
    stopCause: PageStopCause.NONE,
    externalItemId: 'm1',
    publicUrl: 'https://example.com/item/m1',
    isUnregisteredAccountPage: false,
    itemsNotReflectedOnOpenPage: [],
    priceMismatch: null,
    listingFieldMismatch: null,
    listedVariations: [],
    ...changes,
  };
}

export function sampleTaskOf(
  state: ListingTaskState,
  changes: Partial<ListingTask> = {},
): ListingTask {
  return {
    listingTaskId: 5,
    state,
    listingOrigin: ListingOrigin.MANUAL,
    scheduledAt: new Date('2026-03-05T00:00:00Z'), // 9:00 in Japan
    failureErrorNumber: null,
    ...changes,
  };
}
