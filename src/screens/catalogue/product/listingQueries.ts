import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  AwaitingListingReason,
  CrossListingDisplayState,
  ListingTaskState,
  type PlatformAccountReleaseCause,
} from './listingStateEnums.ts';
import type {
  ListingPage,
  ListingSetting,
  ListingSwitch,
  ListingTask,
  PlatformListingState,
} from './productDetail.ts';

type CrossListingDisplay = NonNullable<ListingSwitch['crossListingDisplay']>;
type ListingTaskDisplay = NonNullable<ListingSwitch['listingTaskDisplay']>;

type TurnedOnSwitch = Pick<
  ListingSwitch,
  'variationId' | 'isOn' | 'switchListingState' | 'crossListingDisplay'
>;

/** A listing that waits until another marketplace, if known which, has listed the item. */
export type CrossListingSourceWait = { readonly sourcePlatformCode: string | null };

const LISTING_TASK_FAILURE_FIRST_LINE = '前回の出品に失敗しました。';

/** The marketplace's setting, unless its account is released: such a setting is only shown. */
export function findListingSettingOf<
  Setting extends Pick<ListingSetting, 'platformCode' | 'releaseCause'>,
>(listingSettings: readonly Setting[], platformCode: string): Setting | null {
  return (
    listingSettings.find(
      (setting) => setting.platformCode === platformCode && setting.releaseCause === null,
    ) ?? null
  );
}

export function platformListingStateOf(
  platformListingStates: readonly PlatformListingState[],
  platformCode: string,
): PlatformListingState | null {
  return platformListingStates.find((state) => state.platformCode === platformCode) ?? null;
}

export function unregisteredAccountPagesOf(
  listingSettings: readonly ListingSetting[],
  platformCode: string,
): readonly {
  readonly listingPage: ListingPage;
  readonly releaseCause: PlatformAccountReleaseCause;
}[] {
  return listingSettings.flatMap(({ releaseCause, listingPages, ...setting }) =>
    releaseCause === null || setting.platformCode !== platformCode
      ? []
      : listingPages
          .filter((listingPage) => listingPage.isUnregisteredAccountPage)
          .map((listingPage) => ({ listingPage, releaseCause })),
  );
}

export function findListingTaskOf({
  listingSwitches,
}: Pick<ListingSetting, 'listingSwitches'>): ListingTask | null {
  return listingSwitches.find((one) => one.listingTask !== null)?.listingTask ?? null;
}

/** Whether a listing is being made right now, on any marketplace. */
export function isBeingListed({
  listingSettings,
}: {
  readonly listingSettings: readonly Pick<ListingSetting, 'listingSwitches'>[];
}): boolean {
  return listingSettings.some(({ listingSwitches }) =>
    listingSwitches.some((one) => one.listingTask?.state === ListingTaskState.IN_FLIGHT),
  );
}

/** Whether a variation can be listed by itself: also one that is off sale while others go on. */
export function canTurnOnListing(
  { listingSwitches, listingPages }: Pick<ListingSetting, 'listingSwitches' | 'listingPages'>,
  { crossListingDisplay, variationId, isOn, switchListingState }: TurnedOnSwitch,
): boolean {
  if (isShownThroughOther({ crossListingDisplay })) return false;
  const unendedPages = listingPages.filter(isUnended);
  const isOnPage = ({ listedVariations }: ListingPage) =>
    !listedVariations ||
    listedVariations.some((one) => one.variationId === variationId && !one.isRemoved);
  // A variation that is on joins a shared page by itself, but not where each has its own page.
  const isLeftOut = isOn
    ? switchListingState?.isListingCandidate === true
    : !unendedPages.some(isOnPage);
  return (
    findListingTaskOf({ listingSwitches }) === null && (unendedPages.length === 0 || isLeftOut)
  );
}

/** Another marketplace shows the variation there by itself. A listing of its own would be the second one. */
export function isShownThroughOther({
  crossListingDisplay,
}: Pick<ListingSwitch, 'crossListingDisplay'>): boolean {
  return crossListingDisplay?.state === CrossListingDisplayState.CROSS_LISTING_CONFIRMED;
}

export function choosePageToShow(listingPages: readonly ListingPage[]): ListingPage | null {
  return choosePagesToShow(listingPages)[0] ?? null;
}

/** Each size may have its own page. When all have ended, the newest tells best what happened. */
export function choosePagesToShow(listingPages: readonly ListingPage[]): readonly ListingPage[] {
  const unendedPages = listingPages.filter(isUnended);
  if (unendedPages.length > 0) return unendedPages;
  return listingPages.toSorted((one, other) => other.listingPageId - one.listingPageId).slice(0, 1);
}

export function choosePagesWithMismatch(
  listingPages: readonly ListingPage[],
): readonly ListingPage[] {
  return listingPages.filter((page) => page.priceMismatch || page.listingFieldMismatch);
}

/** Tells apart which item a mismatch is about, where that isn't plain. */
export function mismatchPageCaptionOf(
  listingPage: Pick<ListingPage, 'state'>,
  mismatchPageCount: number,
): string | null {
  if (listingPage.state === PageState.PAUSED) return '公開停止中の出品';
  return mismatchPageCount >= 2 ? '販売中の出品' : null;
}

export function crossListingDisplayOfListingSetting({
  listingSwitches,
}: Pick<ListingSetting, 'listingSwitches'>): CrossListingDisplay | null {
  const displays = listingSwitches.flatMap((one) => one.crossListingDisplay ?? []);
  const isConfirmed = ({ state }: CrossListingDisplay) =>
    state === CrossListingDisplayState.CROSS_LISTING_CONFIRMED;
  return displays.find(isConfirmed) ?? displays[0] ?? null;
}

export function crossListingTextOf(
  { state }: Pick<CrossListingDisplay, 'state'>,
  sourcePlatformName: string,
): string {
  switch (state) {
    case CrossListingDisplayState.CROSS_LISTING_CONFIRMED:
      return `${sourcePlatformName}連携で掲載中`;
    case CrossListingDisplayState.CROSS_LISTING_UNCONFIRMED:
      return `${sourcePlatformName}連携を確認中`;
  }
}

function crossListingSourceWaitOf(
  listingTaskDisplays: readonly ListingTaskDisplay[],
): CrossListingSourceWait | null {
  const display = listingTaskDisplays.find((one) =>
    one.awaitingListingReasons.includes(
      AwaitingListingReason.AWAITING_CROSS_LISTING_SOURCE_LISTING,
    ),
  );
  return display ? { sourcePlatformCode: display.crossListingSourcePlatformCode } : null;
}

export function crossListingSourceWaitOfListingSetting({
  listingSwitches,
}: Pick<ListingSetting, 'listingSwitches'>): CrossListingSourceWait | null {
  return crossListingSourceWaitOf(listingSwitches.flatMap((one) => one.listingTaskDisplay ?? []));
}

/** `guideOf` gives what stands under the first line. */
export function listingTaskFailureNoticeOf(
  { failureErrorNumber }: Pick<ListingTask, 'failureErrorNumber'>,
  guideOf: (errorNumber: string) => string,
): CustomerNotice | null {
  return failureErrorNumber === null
    ? null
    : {
        text: `${LISTING_TASK_FAILURE_FIRST_LINE}\n${guideOf(failureErrorNumber)}`,
        errorNumber: failureErrorNumber,
      };
}

export function isUnended(listingPage: ListingPage): boolean {
  return listingPage.state !== PageState.ENDED;
}
