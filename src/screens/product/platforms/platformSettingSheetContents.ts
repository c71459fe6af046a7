import { CATEGORY_FIELD_NAME } from '#screens/catalogue/categories/categoryPaths.ts';
import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  type ListingFieldInput,
  SHIPPING_METHOD_FIELD_NAMES,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { listingFieldsWithSellerDefaultsOf } from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { FailureRetryOperationKind } from '#screens/catalogue/notifications/notificationKinds.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import { listMissingRequiredFields } from '#screens/catalogue/product/listingFieldValues.ts';
import {
  findListingSettingOf,
  platformListingStateOf,
  unregisteredAccountPagesOf,
} from '#screens/catalogue/product/listingQueries.ts';
import { ListingTaskState } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  Attention,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';
import type { StatusBadgeRecord } from '#screens/kit/conditions/StatusBadge.tsx';
import { type FailureRetryTarget, failureRetryTargetOf } from '../attentions/failureRetries.ts';
import { isListingFailed } from '../facts/destinationDisplay.ts';
import {
  isLivePage,
  isStartCandidate,
  listingDestinationStateOf,
} from '../facts/listingDestinationState.ts';
import { type ListingDestination, listingDestinationsOf } from '../facts/listingDestinations.ts';
import { listingSettingEditOffersOf } from '../facts/listingSettingEdit.ts';
import { PlatformCardDisplay, platformCardDisplayOf } from '../facts/platformCardDisplay.ts';

/** What one marketplace can have otherwise than the product. */
export type PlatformOnlyContents = {
  readonly canEditOverrides: boolean;
  readonly canChooseImages: boolean;
  readonly canChooseAutoRelist: boolean;
};

/** What the line and the sheet of a marketplace show at first. The other fields stand in a fold. */
export const MAIN_FIELD_NAME_GROUPS: readonly (readonly string[])[] = [
  [CATEGORY_FIELD_NAME],
  ['size'],
  SHIPPING_METHOD_FIELD_NAMES,
];

export function sheetStatusBadgesOf(
  statusBadge: StatusBadgeRecord | null,
  needsSettingCount: number,
): readonly StatusBadgeRecord[] {
  return [
    ...(statusBadge ? [statusBadge] : []),
    ...(needsSettingCount > 0
      ? [{ label: `要設定 ${needsSettingCount} 件`, tone: 'warning' } as const]
      : []),
  ];
}

/** The brand first. */
export function detailedFieldInputsOf(platformCode: string): readonly ListingFieldInput[] {
  const mainNames = MAIN_FIELD_NAME_GROUPS.flat();
  return (LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [])
    .filter(({ fieldName }) => !mainNames.includes(fieldName))
    .toSorted((one, other) => Number(isBrand(other)) - Number(isBrand(one)));
}

export function detailedSettingNamesOf({
  platformCode,
  hasShippingSettings,
  ...contents
}: PlatformOnlyContents & {
  readonly platformCode: string;
  readonly hasShippingSettings: boolean;
}): readonly string[] {
  return [
    ...detailedFieldInputsOf(platformCode).map(({ label }) => label || '項目'),
    ...(hasShippingSettings ? ['配送'] : []),
    ...platformOnlyContentNamesOf(contents),
  ];
}

export function platformOnlyContentsOf(
  listingSetting: Pick<
    ListingSetting,
    'platformCode' | 'titleOverride' | 'selectedProductImageIds'
  >,
  { images, detailPlatforms = [] }: Pick<ProductDetail, 'images' | 'detailPlatforms'>,
  canEdit: boolean,
): PlatformOnlyContents {
  const offers = listingSettingEditOffersOf(listingSetting.platformCode, detailPlatforms);
  return {
    canEditOverrides: canEdit && listingSetting.titleOverride !== undefined,
    canChooseImages:
      canEdit &&
      listingSetting.selectedProductImageIds !== undefined &&
      images.length > 0 &&
      offers.imageSelectionLimit !== null,
    canChooseAutoRelist: canEdit && offers.canChooseAutoRelist,
  };
}

export function platformOnlyContentNamesOf({
  canEditOverrides,
  canChooseImages,
  canChooseAutoRelist,
}: PlatformOnlyContents): readonly string[] {
  return [
    ...(canEditOverrides ? ['タイトルと説明'] : []),
    ...(canChooseImages ? ['送る写真'] : []),
    ...(canChooseAutoRelist ? ['自動再出品'] : []),
  ];
}

export function otherOperationNamesOf({
  isRelistOffered,
  isRelinkOffered,
}: {
  readonly isRelistOffered: boolean;
  readonly isRelinkOffered: boolean;
}): readonly string[] {
  return [
    ...(isRelistOffered ? ['再出品'] : []),
    ...(isRelinkOffered ? ['別の商品に紐付け直す'] : []),
  ];
}

export function isWithdrawalZoneShownOf(
  { listingPages }: Pick<ListingSetting, 'listingPages'>,
  variationCount: number,
): boolean {
  return variationCount >= 2 || listingPages.some(isLivePage);
}

/** The failed listings of one marketplace that the server can run again. */
export function sheetFailureRetryTargetsOf(
  attentions: readonly Attention[] | undefined,
  { listingSwitches }: Pick<ListingSetting, 'listingSwitches'>,
): readonly FailureRetryTarget[] {
  const failedTaskIds = listingSwitches.flatMap(({ listingTask }) =>
    listingTask?.state === ListingTaskState.FAILED ? [listingTask.listingTaskId] : [],
  );
  return (attentions ?? []).flatMap((attention) => {
    const target = failureRetryTargetOf(attention);
    return target?.operationKind === FailureRetryOperationKind.LISTING_TASK &&
      failedTaskIds.includes(target.retryTargetId)
      ? [target]
      : [];
  });
}

/** Null when nothing is missing. */
export function sheetRetryBlockedReasonOf(
  platformCode: string,
  listingSetting: Pick<ListingSetting, 'listingFields' | 'listingFieldsToSend'>,
): string | null {
  const missingFields = listMissingRequiredFields(
    platformCode,
    listingFieldsWithSellerDefaultsOf(listingSetting),
  );
  return missingFields.length > 0
    ? `${missingFields.map(({ label }) => label).join('・')}を選ぶと押せます`
    : null;
}

/** The marketplace that needs the seller most; null when the table has none. */
export function initiallyOpenPlatformCodeOf(
  placements: readonly { readonly platformCode: string }[],
  product: ProductDetail | null,
): string | null {
  if (!product) return null;
  const platformCodes = placements
    .map(({ platformCode }) => platformCode)
    .filter((platformCode) => isLineShown(platformCode, product));
  const destinations = listingDestinationsOf({
    product,
    platforms: platformCodes.map((platformCode) => ({
      platformCode,
      platformName: PLATFORM_FALLBACK_NAME,
    })),
    ...NOTHING_CHOSEN_ON_SCREEN,
  }).toSorted(
    (one, other) =>
      platformCodes.indexOf(one.platformCode) - platformCodes.indexOf(other.platformCode),
  );
  const needsSetting = (destination: ListingDestination) =>
    isStartCandidate(destination) && destination.platformNeedsSettingCount > 0;
  const opened =
    destinations.find((one) => isListingFailed(one) || one.isWithdrawalFailing) ??
    destinations.find(needsSetting) ??
    destinations[0];
  return opened?.platformCode ?? null;
}

/** For destinations that are only looked at. */
export const NOTHING_CHOSEN_ON_SCREEN = {
  platformCodesWithAccountQuestion: [],
  platformCodesChosenOnScreen: [],
  abilities: {
    canAddSelectedPlatforms: false,
    canRemoveFromDestinations: false,
    canWithdraw: false,
  },
} as const;

function isBrand({ fieldName }: ListingFieldInput): boolean {
  return fieldName === 'brand';
}

function isLineShown(
  platformCode: string,
  { listingSettings, platformListingStates }: ProductDetail,
): boolean {
  const display = platformCardDisplayOf({
    state: listingDestinationStateOf(
      findListingSettingOf(listingSettings, platformCode),
      platformListingStateOf(platformListingStates, platformCode),
    ),
    hasAccountQuestion: false,
    hasNotice: false,
    hasUnregisteredAccountPages:
      unregisteredAccountPagesOf(listingSettings, platformCode).length > 0,
  });
  return display !== PlatformCardDisplay.HIDDEN;
}
