import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { findListingTaskOf } from '#screens/catalogue/product/listingQueries.ts';
import type {
  ListingPage,
  ListingSetting,
  PlatformListingState,
} from '#screens/catalogue/product/productDetail.ts';

/** Where a product stands on a marketplace. */
export enum ListingDestinationState {
  /** An item on the marketplace is being linked to the product. */
  CONNECTING_TO_LISTING = 'CONNECTING_TO_LISTING',
  LISTED = 'LISTED',
  /** Under an account that the seller no longer uses. */
  LISTED_ELSEWHERE = 'LISTED_ELSEWHERE',
  SCHEDULED = 'SCHEDULED',
  CHOSEN = 'CHOSEN',
  WITHDRAWN = 'WITHDRAWN',
  NOT_CHOSEN = 'NOT_CHOSEN',
}

export function listingDestinationStateOf(
  listingSetting: ListingSetting | null,
  platformListingState: Pick<
    PlatformListingState,
    'hasNeverListedSwitch' | 'isWithdrawalAwaited'
  > | null,
  isListedOnReleasedAccount = false,
): ListingDestinationState {
  if (!listingSetting) {
    return isListedOnReleasedAccount
      ? ListingDestinationState.LISTED_ELSEWHERE
      : ListingDestinationState.NOT_CHOSEN;
  }
  if (listingSetting.hasListingAwaitingItemId) return ListingDestinationState.CONNECTING_TO_LISTING;
  // A shop's withdrawn page stays until its open orders are done. Meanwhile the product can be listed again.
  if (platformListingState?.isWithdrawalAwaited && isWithdrawn(listingSetting)) {
    return ListingDestinationState.WITHDRAWN;
  }
  if (listingSetting.listingPages.some(isLivePage)) return ListingDestinationState.LISTED;
  if (isListedOnReleasedAccount) return ListingDestinationState.LISTED_ELSEWHERE;
  if (findListingTaskOf(listingSetting)) return ListingDestinationState.SCHEDULED;
  // Where another variation was withdrawn, one that was never listed doesn't make the marketplace chosen.
  const isChosenForFirstTime =
    platformListingState?.hasNeverListedSwitch === true && listingSetting.listingPages.length === 0;
  return hasListingSwitchOn(listingSetting) || isChosenForFirstTime
    ? ListingDestinationState.CHOSEN
    : ListingDestinationState.WITHDRAWN;
}

export function isListedOnReleasedAccountOf(
  listingSettings: readonly ListingSetting[],
  platformCode: string,
): boolean {
  return listingSettings.some(
    (setting) =>
      setting.platformCode === platformCode &&
      setting.releaseCause !== null &&
      setting.listingPages.some(isLivePage),
  );
}

export function isCheckedListingDestinationState(state: ListingDestinationState): boolean {
  return (
    state === ListingDestinationState.LISTED ||
    state === ListingDestinationState.SCHEDULED ||
    state === ListingDestinationState.CHOSEN
  );
}

/** What decides whether a start would list the product on a marketplace. */
export type DestinationToStart = {
  readonly isChecked: boolean;
  readonly state: ListingDestinationState;
  /** Another marketplace shows all variations there already. */
  readonly isShownThroughOther: boolean;
};

/** "出品する" would list the product there, once nothing is missing. */
export function isStartCandidate({
  isChecked,
  isShownThroughOther,
  state,
}: DestinationToStart): boolean {
  return (
    isChecked &&
    !isShownThroughOther &&
    (state === ListingDestinationState.CHOSEN || state === ListingDestinationState.WITHDRAWN)
  );
}

export function isLivePage(listingPage: Pick<ListingPage, 'state'>): boolean {
  return listingPage.state !== PageState.ENDED;
}

/** Nothing is to be sold there; the pages end by themselves. */
export function isWithdrawn(listingSetting: Pick<ListingSetting, 'listingSwitches'>): boolean {
  return !hasListingSwitchOn(listingSetting) && !findListingTaskOf(listingSetting);
}

export function hasListingSwitchOn({
  listingSwitches,
}: Pick<ListingSetting, 'listingSwitches'>): boolean {
  return listingSwitches.some((one) => one.isOn);
}
