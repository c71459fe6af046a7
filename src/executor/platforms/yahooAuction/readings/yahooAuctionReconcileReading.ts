import type { ListedTimeReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  ClosedListCleanupPort,
  ReconcileListPageReadingPort,
  ReconcileReadingPort,
} from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import {
  type ListedTimeRange,
  pointListedTimeOrNullOf,
} from '#executor/jobs/shared/listingSearchWindow.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type { JobClock } from '#executor/jobs/shared/pcClock.ts';
import {
  type ClosedListingSeen,
  ExpiryTimeClueKind,
  type LookedUpPage,
  type ObservedPrice,
  PriceSetBySellerConfirmation,
  type ReconcileListingSeen,
  ReconcileListKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { type JsonObject, nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooAuctionReconcileErrorNumber } from '#executor/platforms/yahooAuction/errors/yahooAuctionErrorNumber.ts';
import {
  isFixedPriceFormOfSellingItem,
  yenOf,
} from '#executor/platforms/yahooAuction/listing/auctionPriceForm.ts';
import type { YahooAuctionClosedListingDeletion } from '#executor/platforms/yahooAuction/listing/yahooAuctionClosedListingDeletion.ts';
import {
  nonNegativeIntegerOrNull,
  readAuctionStartTime,
  readDateTimeWithOffset,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  closedUnsoldListPageRequest,
  sellingAuctionListPageRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import { readAuctionPage } from './auctionPageReading.ts';
import { lookedUpAuctionPageOf } from './lookedUpAuctionPage.ts';
import { offsetOfNextPagePosition, readMyAuctionListPage } from './myAuctionListPage.ts';

type AuctionTarget = { readonly externalItemId: string };

export class YahooAuctionReconcileReading implements ReconcileReadingPort {
  readonly listPageReadings: ReconcileReadingPort['listPageReadings'];
  readonly closedListCleanup: ClosedListCleanupPort;
  readonly watchedTradeReading = null;
  readonly #session: PlatformSession;
  readonly #clock: Pick<JobClock, 'serverNow'>;

  constructor(
    session: PlatformSession,
    closedListingDeletion: Pick<YahooAuctionClosedListingDeletion, 'deleteFromClosedList'>,
    clock: Pick<JobClock, 'serverNow'>,
  ) {
    this.#session = session;
    this.#clock = clock;
    this.listPageReadings = {
      [ReconcileListKind.SELLING]: {
        readReconcileListPage: (pagePosition) => this.#readSellingListPage(pagePosition),
      },
      [ReconcileListKind.DRAFTS]: null,
    };
    this.closedListCleanup = {
      readClosedUnsoldListPage: (pagePosition) => this.#readClosedUnsoldListPage(pagePosition),
      deleteFromClosedList: (auctionId) => closedListingDeletion.deleteFromClosedList(auctionId),
    };
  }

  lookUpPage({ externalItemId }: AuctionTarget): Promise<PlatformCallOutcome<LookedUpPage>> {
    return readAuctionPage(
      this.#session,
      externalItemId,
      (pageText, responseKind) =>
        lookedUpAuctionPageOf(pageText, responseKind, this.#clock.serverNow()),
      YahooAuctionReconcileErrorNumber.ENDED_AUCTION_PAGE_NOT_READ,
    );
  }

  async #readSellingListPage(
    pagePosition: string | null,
  ): ReturnType<ReconcileListPageReadingPort['readReconcileListPage']> {
    const offset = offsetOfNextPagePosition(pagePosition, 'readReconcileListPage');
    return sendAndRead(this.#session, sellingAuctionListPageRequest(offset), ({ bodyText }) => {
      const page = readMyAuctionListPage(bodyText, offset, reconcileListingOf);
      return page && { listingsSeen: page.auctionsInList, nextPagePosition: page.nextPagePosition };
    });
  }

  async #readClosedUnsoldListPage(
    pagePosition: string | null,
  ): ReturnType<ClosedListCleanupPort['readClosedUnsoldListPage']> {
    const offset = offsetOfNextPagePosition(pagePosition, 'readClosedUnsoldListPage');
    return sendAndRead(this.#session, closedUnsoldListPageRequest(offset), ({ bodyText }) => {
      const page = readMyAuctionListPage(bodyText, offset, closedListingOf);
      return (
        page && {
          closedListingsSeen: page.auctionsInList,
          nextPagePosition: page.nextPagePosition,
        }
      );
    });
  }
}

export class YahooAuctionListedTimeReading implements ListedTimeReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  readListedTime({ externalItemId }: AuctionTarget): Promise<PlatformCallOutcome<ListedTimeRange>> {
    return readAuctionPage(
      this.#session,
      externalItemId,
      (pageText) => pointListedTimeOrNullOf(readAuctionStartTime(pageText)),
      YahooAuctionReconcileErrorNumber.AUCTION_START_TIME_NOT_READ,
    );
  }
}

function reconcileListingOf(item: JsonObject): ReconcileListingSeen | null {
  const externalItemId = nonEmptyTextOf(item.auctionId);
  const { leftTime, title } = item;
  if (externalItemId === null || typeof title !== 'string') return null;
  const likeCount = nonNegativeIntegerOrNull(item.watchCount);
  return {
    externalItemId,
    observationKind: PageObservationKind.OPEN,
    observedPrices: observedPricesOf(externalItemId, item),
    reactionIndicators:
      likeCount === null ? null : { likeCount, viewCount: null, commentCount: null },
    expiryTimeClue:
      typeof leftTime === 'number' && leftTime >= 0
        ? { kind: ExpiryTimeClueKind.SECONDS_LEFT, secondsLeft: leftTime }
        : null,
    title,
    listedTimeRange: null,
    imageReferencesOnPlatform: null,
  };
}

/** Only a buy-now price counts: the price where the bids start is none that the product could take over. */
function observedPricesOf(externalVariantId: string, item: JsonObject): readonly ObservedPrice[] {
  const price = yenOf(item.buyNowPrice);
  if (item.bidCount !== 0 || price === null) return [];
  const priceSetBySellerConfirmation = isFixedPriceFormOfSellingItem(item)
    ? PriceSetBySellerConfirmation.CONFIRMED
    : PriceSetBySellerConfirmation.UNCONFIRMED;
  return [{ externalVariantId, price, priceSetBySellerConfirmation }];
}

function closedListingOf({ auctionId, endTime }: JsonObject): ClosedListingSeen | null {
  const externalItemId = nonEmptyTextOf(auctionId);
  const endedAt = readDateTimeWithOffset(endTime);
  return externalItemId !== null && endedAt ? { externalItemId, endedAt } : null;
}
