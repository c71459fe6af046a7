import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { ExpiryTimeClueKind, type LookedUpPage } from '#executor/jobs/shared/reconcileRecords.ts';
import { shippingOfAuctionPage } from '#executor/platforms/yahooAuction/listing/auctionPageContent.ts';
import {
  type AuctionPageEnding,
  readAuctionPageEnding,
  readCrossListingMarkOfAuctionPage,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';

export enum AuctionPageResponseKind {
  SUCCESS = 'SUCCESS',
  /** An ended auction's page can count as not found and still show the auction. */
  UNSUCCESSFUL_WITH_AUCTION_ITEM = 'UNSUCCESSFUL_WITH_AUCTION_ITEM',
}

/** So long after an auction's end, its page surely tells who has won. */
const SETTLING_MILLISECONDS = 10 * 60 * 1000;

export function lookedUpAuctionPageOf(
  pageText: string,
  responseKind: AuctionPageResponseKind,
  /** Null when the auction was open a moment ago: its page may not tell yet who has won. */
  now: Date | null,
): LookedUpPage | null {
  const ending = readAuctionPageEnding(pageText);
  const pageState = ending && pageStateOf(ending, responseKind, now);
  if (!pageState) return null;
  const isOpen = pageState.observationKind === PageObservationKind.OPEN;
  return {
    pageState,
    observedPrices: [],
    expiryTimeClue:
      isOpen && ending.endTime
        ? { kind: ExpiryTimeClueKind.END_TIME, endTime: ending.endTime }
        : null,
    crossListingMark: readCrossListingMarkOfAuctionPage(pageText),
    observedListingFields: null,
    observedShipping: shippingOfAuctionPage(pageText),
  };
}

function pageStateOf(
  { auctionStatus, bidCount, endTime, highestBidderCount }: AuctionPageEnding,
  responseKind: AuctionPageResponseKind,
  now: Date | null,
): LookedUpPage['pageState'] | null {
  if (auctionStatus === 'open') {
    return responseKind === AuctionPageResponseKind.SUCCESS
      ? { observationKind: PageObservationKind.OPEN }
      : null;
  }
  const isCancelled = auctionStatus === 'cancelled';
  if ((!isCancelled && auctionStatus !== 'closed') || !endTime || bidCount === null) return null;
  // A winner who cancels leaves the bids there.
  const hasLostWinner =
    highestBidderCount === 0 &&
    now !== null &&
    now.getTime() - endTime.getTime() >= SETTLING_MILLISECONDS;
  return {
    observationKind: PageObservationKind.ENDED_PUBLIC_PAGE,
    endedPublicPage: { endedAt: endTime, hasBids: bidCount >= 1 && !hasLostWinner, isCancelled },
  };
}
