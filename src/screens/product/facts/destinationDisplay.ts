import { destinationLoginTextOf } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import {
  PlatformChoiceLineActionKind,
  PlatformChoiceStatusTone,
} from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import {
  type PlatformMarkFacts,
  PlatformMarkState,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import {
  choosePageToShow,
  findListingSettingOf,
  unregisteredAccountPagesOf,
} from '#screens/catalogue/product/listingQueries.ts';
import {
  AWAITING_WITHDRAWAL_BADGE,
  LISTING_STATE_BADGES,
  LISTING_TASK_STATE_BADGES,
  type ListingStandingBadge,
  listingStateBadgeOf,
  listingTaskBadgeOf,
  WITHDRAWAL_FAILED_TEXT,
} from '#screens/catalogue/product/listingStandings.ts';
import {
  CrossListingDisplayState,
  ListingState,
  ListingTaskState,
  ProductState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { trashedProductGuideOf } from '#screens/catalogue/product/trashedProductGuide.ts';
import {
  isLivePage,
  isStartCandidate,
  ListingDestinationState,
} from './listingDestinationState.ts';
import {
  isLoginNeededDestination,
  type ListingDestination,
  ListingDestinationStatusKind,
} from './listingDestinations.ts';

export type DestinationStatusLine = {
  readonly text: string | null;
  readonly tone: PlatformChoiceStatusTone;
  /** The text says how the product stands, not what has to be done. */
  readonly isStandingOnly: boolean;
};

/** How the details of a marketplace open. */
export enum DetailOpeningWay {
  SHEET = 'SHEET',
  SCROLL_TO_TABLE_LINE = 'SCROLL_TO_TABLE_LINE',
}

export type DestinationLineAction =
  | { readonly kind: PlatformChoiceLineActionKind.LOG_IN }
  | {
      readonly kind: PlatformChoiceLineActionKind.OPEN_PRODUCT_PAGE;
      readonly productPageUrl: string;
    };

export const LISTED_ELSEWHERE_TEXT = 'このフリマに出ています';
export const CONNECTING_TO_LISTING_TEXT = 'フリマの出品と紐付けています';

/** How the product stands on the marketplace, in words; null where it was never meant to go. */
export function destinationStatusLineOf(
  destination: ListingDestination,
  now: Date,
): DestinationStatusLine {
  const { state, status, crossListing, platformNeedsSettingCount } = destination;
  const badge = destinationBadgeOf(destination, now);
  if (state === ListingDestinationState.LISTED_ELSEWHERE) return words(LISTED_ELSEWHERE_TEXT);
  if (state === ListingDestinationState.CONNECTING_TO_LISTING) {
    return words(CONNECTING_TO_LISTING_TEXT);
  }
  if (isListingFailed(destination)) {
    return words(LISTING_TASK_STATE_BADGES.FAILED.label, PlatformChoiceStatusTone.DANGER);
  }
  if (destination.isWithdrawalFailing) {
    return words(WITHDRAWAL_FAILED_TEXT, PlatformChoiceStatusTone.DANGER);
  }
  const loginText = destination.isAwaitingLogin
    ? destinationLoginTextOf(destination.awaitedLoginStanding)
    : null;
  const withLogin = (label: string) => (loginText ? `${label}・${loginText}` : label);
  if (destination.isWithdrawalAwaited) {
    return words(withLogin(AWAITING_WITHDRAWAL_BADGE.label), PlatformChoiceStatusTone.ATTENTION);
  }
  if (crossListing) return words(crossListing.text);
  if (isStartCandidate(destination) && platformNeedsSettingCount > 0) {
    const names = destination.platformNeedsSettingItemNames.join('、');
    return words(
      `要設定 ${platformNeedsSettingCount} 件・${names}`,
      PlatformChoiceStatusTone.ATTENTION,
    );
  }
  if (loginText) {
    const isWaiting = state === ListingDestinationState.SCHEDULED;
    return words(
      isWaiting && badge ? withLogin(badge.label) : loginText,
      PlatformChoiceStatusTone.ATTENTION,
    );
  }
  const isOnSale =
    state === ListingDestinationState.LISTED && hasListingState(status, ListingState.ON_SALE);
  return {
    text: badge?.label ?? null,
    tone: isOnSale ? PlatformChoiceStatusTone.ON_SALE : PlatformChoiceStatusTone.PLAIN,
    isStandingOnly: true,
  };
}

/** Null for an item that isn't Selvio's own, and where the product was never meant to go. */
export function destinationBadgeOf(
  { status, isWithdrawalAwaited }: ListingDestination,
  now: Date,
): ListingStandingBadge | null {
  switch (status?.kind) {
    case ListingDestinationStatusKind.LISTING_STATE:
      return listingStateBadgeOf(status.listingState, { isWithdrawalAwaited });
    case ListingDestinationStatusKind.LISTING_TASK:
      return listingTaskBadgeOf(status.listingTask, now);
    case ListingDestinationStatusKind.NOT_LISTED_YET:
      return LISTING_STATE_BADGES.LISTING_CANDIDATE;
    default:
      return null;
  }
}

/**
 * What the end of a marketplace's line offers. Null where there is nothing to offer, and where the line opens a
 * sheet, which offers it itself.
 */
export function destinationLineActionOf(
  destination: ListingDestination,
  { listingSettings }: Pick<ProductDetail, 'listingSettings'>,
  detailOpeningWay: DetailOpeningWay,
): DestinationLineAction | null {
  if (detailOpeningWay === DetailOpeningWay.SHEET) return null;
  if (isLoginNeededDestination(destination)) return { kind: PlatformChoiceLineActionKind.LOG_IN };
  const productPageUrl = productPageUrlOf(destination, listingSettings);
  return productPageUrl
    ? { kind: PlatformChoiceLineActionKind.OPEN_PRODUCT_PAGE, productPageUrl }
    : null;
}

export function destinationPlatformMarkFactsOf(
  destination: ListingDestination,
): PlatformMarkFacts & { readonly isListedElsewhere: boolean } {
  const needsAttention = isListingFailed(destination) || destination.isWithdrawalFailing;
  const isShownThroughOther =
    destination.crossListing?.display.state === CrossListingDisplayState.CROSS_LISTING_CONFIRMED;
  return {
    state: markStateOf(destination),
    needsAttention,
    needsLogin: isLoginNeededDestination(destination),
    isListedElsewhere:
      destination.state === ListingDestinationState.LISTED_ELSEWHERE ||
      (isShownThroughOther && !needsAttention),
  };
}

export function destinationDetailOpeningWayOf(isNarrowFrame: boolean): DetailOpeningWay {
  return isNarrowFrame ? DetailOpeningWay.SHEET : DetailOpeningWay.SCROLL_TO_TABLE_LINE;
}

/** The restoring band stands in place of the band with "出品する". */
export function isRestoringBandShownOf(
  product: Pick<ProductDetail, 'state'>,
  canRestore: boolean,
): boolean {
  return trashedProductGuideOf(product, canRestore)?.isRestoringOffered ?? false;
}

/** The marketplaces' lines need not repeat what the band in the trash says. */
export function isDestinationRefusalSaidByTrashedBand({
  state,
}: Pick<ProductDetail, 'state'>): boolean {
  return state === ProductState.TRASHED;
}

export function isListingFailed({ status }: Pick<ListingDestination, 'status'>): boolean {
  return (
    status?.kind === ListingDestinationStatusKind.LISTING_TASK &&
    status.listingTask.state === ListingTaskState.FAILED
  );
}

function words(text: string, tone = PlatformChoiceStatusTone.PLAIN): DestinationStatusLine {
  return { text, tone, isStandingOnly: false };
}

function hasListingState(
  status: ListingDestination['status'],
  listingState: ListingState,
): boolean {
  return (
    status?.kind === ListingDestinationStatusKind.LISTING_STATE &&
    status.listingState === listingState
  );
}

function productPageUrlOf(
  { state, platformCode, isWithdrawalAwaited }: ListingDestination,
  listingSettings: ProductDetail['listingSettings'],
): string | null {
  if (state === ListingDestinationState.LISTED_ELSEWHERE) {
    const pages = unregisteredAccountPagesOf(listingSettings, platformCode);
    const shownPage = pages.find(
      ({ listingPage }) => isLivePage(listingPage) && listingPage.publicUrl,
    );
    return shownPage?.listingPage.publicUrl ?? null;
  }
  if (state !== ListingDestinationState.LISTED && !isWithdrawalAwaited) return null;
  const listingSetting = findListingSettingOf(listingSettings, platformCode);
  return choosePageToShow(listingSetting?.listingPages ?? [])?.publicUrl ?? null;
}

function markStateOf(destination: ListingDestination): PlatformMarkState {
  const { state, status } = destination;
  if (isStartCandidate(destination)) {
    if (hasListingState(status, ListingState.SOLD_OUT)) return PlatformMarkState.SOLD_OUT;
    return hasListingState(status, ListingState.AWAITING_STOCK)
      ? PlatformMarkState.AWAITING_STOCK
      : PlatformMarkState.LISTING_CANDIDATE;
  }
  if (destination.isWithdrawalAwaited) return PlatformMarkState.AWAITING_WITHDRAWAL;
  switch (state) {
    case ListingDestinationState.LISTED:
      return hasListingState(status, ListingState.PAUSED)
        ? PlatformMarkState.PAUSED
        : PlatformMarkState.ON_SALE;
    case ListingDestinationState.CONNECTING_TO_LISTING:
    case ListingDestinationState.SCHEDULED:
      return PlatformMarkState.WAITING_FOR_LISTING;
    case ListingDestinationState.CHOSEN:
      return PlatformMarkState.LISTING_CANDIDATE;
    case ListingDestinationState.WITHDRAWN:
      return hasListingState(status, ListingState.SOLD_OUT)
        ? PlatformMarkState.SOLD_OUT
        : PlatformMarkState.WITHDRAWN;
    case ListingDestinationState.NOT_CHOSEN:
    case ListingDestinationState.LISTED_ELSEWHERE:
      return PlatformMarkState.NOT_DESTINATION;
  }
}
