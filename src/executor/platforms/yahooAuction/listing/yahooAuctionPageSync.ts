import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  ContentItem,
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageSyncToSend,
  type PageToSync,
  type VariationReading,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  type PageCheckOutcome,
  type PageRereadOutcome,
  type PageSyncSendingOutcome,
  SENT_WITHOUT_ADDED_VARIATIONS,
} from '#executor/jobs/shared/pageSyncReport.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { jsonObjectOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { YahooAuctionAdapterErrorNumber } from '#executor/platforms/yahooAuction/errors/yahooAuctionErrorNumber.ts';
import {
  type AuctionPageState,
  objectAt,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import {
  isSoldAuction,
  readAuctionState,
} from '#executor/platforms/yahooAuction/readings/auctionPageReading.ts';
import {
  readAcceptedAnyBody,
  sendAndRead,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  closePreviewRequest,
  closeRequest,
  sellingAuctionListPageRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  auctionFormPriceRefusalOf,
  isFixedPriceFormOfSellingItem,
  yenOf,
} from './auctionPriceForm.ts';
import { sendAuctionPriceUpdate } from './auctionPriceUpdate.ts';
import type { YahooAuctionClosedListingDeletion } from './yahooAuctionClosedListingDeletion.ts';

type SellingRow = { readonly buyNowPrice: number | null; readonly isFixedPriceForm: boolean };
type SellingListPage = { readonly row: SellingRow | null; readonly nextOffset: number | null };

const MAX_SELLING_LIST_PAGES = 100;

/** Ends auctions and changes fixed prices; an auction can do no more. */
export class YahooAuctionPageSync implements PageSyncPort {
  readonly #session: PlatformSession;
  readonly #closedListingDeletion: Pick<YahooAuctionClosedListingDeletion, 'deleteFromClosedList'>;

  constructor(
    session: PlatformSession,
    closedListingDeletion: Pick<YahooAuctionClosedListingDeletion, 'deleteFromClosedList'>,
  ) {
    this.#session = session;
    this.#closedListingDeletion = closedListingDeletion;
  }

  async readPageBeforeSending(
    page: PageToSync,
  ): Promise<PlatformCallOutcome<PageReadingBeforeSending>> {
    const closePreview = await this.#readClosePreview(page);
    if (!closePreview.isSucceeded) return closePreview;
    const search = isSellingListReadBeforeSending(page.pageSyncToSend)
      ? await this.#findSellingRow(page.externalItemId)
      : { isSucceeded: true as const, succeededValue: { row: null } };
    if (!search.isSucceeded) return search;
    const { row } = search.succeededValue;
    const contentRefusal = auctionFormPriceRefusalOf(row);
    return {
      isSucceeded: true,
      succeededValue: {
        variationReadings: variationReadingsOf(page, row?.buyNowPrice ?? null),
        quantitiesInOrdersNotYetApplied: [],
        observedListingFields: null,
        ...(contentRefusal && { contentRefusal }),
      },
    };
  }

  async sendPageSync(page: PageToSync, plan: PageSyncSendingPlan): Promise<PageSyncSendingOutcome> {
    checkSendable(plan);
    if (plan.pageOperationToSend === DesiredPageAction.END) {
      return sendingOutcomeOf(await this.#endPage(page), PageSyncSendingSide.PROTECTING);
    }
    const price = priceToSendOnAuctionPage(plan);
    if (!plan.isContentSent || price === null) return SENT_WITHOUT_ADDED_VARIATIONS;
    const pricesRead = plan.priceComparison?.pricesReadBeforeSending ?? [];
    const isPriceThere = pricesRead.some((one) => one.price === price);
    // The seller has set the price by hand, as the refusal advises.
    if (plan.contentRefusal && isPriceThere) return SENT_WITHOUT_ADDED_VARIATIONS;
    const update: PlatformCallOutcome<true> = plan.contentRefusal
      ? { isSucceeded: false, triage: plan.contentRefusal }
      : await sendAuctionPriceUpdate(this.#session, page.externalItemId, price, plan.isStillToSend);
    return sendingOutcomeOf(update, PageSyncSendingSide.SELLING);
  }

  /** Only an open auction still has a close preview. */
  async rereadPage(page: PageToSync): Promise<PageRereadOutcome> {
    const closePreview = await this.#readClosePreview(page);
    return closePreview.isSucceeded
      ? {
          isRead: true,
          variationReadings: variationReadingsOf(page, null),
          observationKind: PageObservationKind.OPEN,
        }
      : { isRead: false, triage: closePreview.triage };
  }

  async checkPage({ externalItemId, pageSyncToSend }: PageToSync): Promise<PageCheckOutcome> {
    const isEnding = pageSyncToSend.desiredPageAction === DesiredPageAction.END;
    const check = await readAuctionState(this.#session, externalItemId, (state) => {
      if (state.auctionStatus === 'open') return PageObservationKind.OPEN;
      if (isSoldAuction(state)) return PageObservationKind.SOLD;
      // What ran out without a buyer needs no ending.
      return isEnding && hasRunOut(state) ? PageObservationKind.ABSENT : null;
    });
    return check.isSucceeded
      ? { isRead: true, observationKind: check.succeededValue }
      : { isRead: false, triage: check.triage };
  }

  #readClosePreview({ externalItemId }: PageToSync): Promise<PlatformCallOutcome<object>> {
    return sendAndRead(this.#session, closePreviewRequest(externalItemId), ({ bodyText }) =>
      jsonObjectOf(bodyText),
    );
  }

  async #findSellingRow(
    auctionId: string,
  ): Promise<PlatformCallOutcome<Pick<SellingListPage, 'row'>>> {
    let offset: number | null = 0;
    for (let pageCount = 0; offset !== null && pageCount < MAX_SELLING_LIST_PAGES; pageCount += 1) {
      const pageOffset: number = offset;
      const page: PlatformCallOutcome<SellingListPage> = await sendAndRead(
        this.#session,
        sellingAuctionListPageRequest(pageOffset),
        ({ bodyText }) => readSellingListPage(bodyText, auctionId, pageOffset),
      );
      if (!page.isSucceeded || page.succeededValue.row) return page;
      offset = page.succeededValue.nextOffset;
    }
    return { isSucceeded: true, succeededValue: { row: null } };
  }

  async #endPage({ externalItemId }: PageToSync): Promise<PlatformCallOutcome<true>> {
    const preview = await sendAndRead(
      this.#session,
      closePreviewRequest(externalItemId),
      ({ bodyText, headers }) => {
        const csrfToken = headers['x-csrf-token'];
        const body = jsonObjectOf(bodyText);
        return csrfToken && body ? { csrfToken, hasCancelFee: body.hasCancelFee === true } : null;
      },
    );
    if (!preview.isSucceeded) return preview;
    const { csrfToken, hasCancelFee } = preview.succeededValue;
    const closing = await sendAndRead(
      this.#session,
      closeRequest(externalItemId, csrfToken, hasCancelFee),
      readAcceptedAnyBody,
    );
    if (closing.isSucceeded) await this.#closedListingDeletion.deleteFromClosedList(externalItemId);
    return closing;
  }
}

/** Only a price that may be sent makes the long list worth reading. */
export const isSellingListReadBeforeSending = ({
  contentToSend,
  desiredPageAction,
  isLowerOnly,
}: Pick<PageSyncToSend, 'contentToSend' | 'desiredPageAction' | 'isLowerOnly'>): boolean =>
  contentToSend !== null && !isLowerOnly && desiredPageAction === DesiredPageAction.KEEP;

export function priceToSendOnAuctionPage({
  contentToSendOnPage,
}: Pick<PageSyncSendingPlan, 'contentToSendOnPage'>): number | null {
  if (!contentToSendOnPage) return null;
  const { pageItemValues, variations } = contentToSendOnPage;
  const itemValues = variations.flatMap((variation) => variation.itemValues);
  const priceValues = itemValues.filter((value) => value.item === ContentItem.PRICE);
  const isPriceAlone =
    pageItemValues.length === 0 &&
    variations.length <= 1 &&
    priceValues.length === itemValues.length;
  if (isPriceAlone) return priceValues[0]?.price ?? null;
  throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.CONTENT_OTHER_THAN_PRICE_REQUESTED, {
    pageItems: pageItemValues.map(({ item }) => item).join('・'),
    variationCount: variations.length,
    variationItems: itemValues.map(({ item }) => item).join('・'),
  });
}

function checkSendable(plan: PageSyncSendingPlan): void {
  const { isContentSent, pageOperationToSend } = plan;
  const { quantitiesToSend, variationIdsToAdd, variationIdsToRemove } = plan;
  const isSendable =
    (pageOperationToSend === null ||
      (pageOperationToSend === DesiredPageAction.END && !isContentSent)) &&
    [quantitiesToSend, variationIdsToAdd, variationIdsToRemove].every(({ length }) => length === 0);
  if (isSendable) return;
  throw new CallerMistakeError(YahooAuctionAdapterErrorNumber.PAGE_SYNC_NOT_SUPPORTED, {
    pageOperationToSend,
    quantityCount: quantitiesToSend.length,
    isContentSent,
    addedVariationCount: variationIdsToAdd.length,
    removedVariationCount: variationIdsToRemove.length,
  });
}

/** One unreadable item makes the page unread: it may be the one that is sought. */
function readSellingListPage(
  bodyText: string,
  auctionId: string,
  offset: number,
): SellingListPage | null {
  const body = jsonObjectOf(bodyText);
  const total = body?.totalResultsAvailable;
  if (!Array.isArray(body?.items) || typeof total !== 'number') return null;
  const items = body.items.map((item) => objectAt(item));
  if (!items.every((item) => typeof item?.auctionId === 'string' && item.auctionId !== '')) {
    return null;
  }
  const item = items.find((one) => one?.auctionId === auctionId);
  const nextOffset = offset + items.length;
  return {
    row: item
      ? {
          buyNowPrice: yenOf(item.buyNowPrice),
          isFixedPriceForm: isFixedPriceFormOfSellingItem(item),
        }
      : null,
    nextOffset: items.length === 0 || nextOffset >= total ? null : nextOffset,
  };
}

const variationReadingsOf = (
  { listedVariations }: PageToSync,
  price: number | null,
): readonly VariationReading[] =>
  listedVariations.map(({ variationId }) => ({ variationId, quantity: null, price }));

const hasRunOut = (state: AuctionPageState): boolean =>
  state.auctionStatus === 'closed' && state.highestBidderCount === 0 && !state.isToBeRelisted;

function sendingOutcomeOf(
  outcome: { readonly isSucceeded: true } | { isSucceeded: false; triage: PlatformTriage },
  side: PageSyncSendingSide,
): PageSyncSendingOutcome {
  if (outcome.isSucceeded) return SENT_WITHOUT_ADDED_VARIATIONS;
  return {
    isSent: false,
    triage: outcome.triage,
    failedSendingSides: [side],
    receivedWarning: null,
    pageOperationSentBeforeFailure: null,
  };
}
