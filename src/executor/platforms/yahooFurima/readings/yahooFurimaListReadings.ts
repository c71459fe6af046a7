import type {
  ImportDetail,
  ImportDetailReadingPort,
  ListingToImport,
  SellingListPageReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { OwnListingReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  ReconcileListPageReadingPort,
  ReconcileReadingPort,
} from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import type {
  SaleConfirmationLookupPort,
  SaleLookupOutcome,
  SalesListPageReadingPort,
} from '#executor/jobs/adapterPorts/salePorts.ts';
import {
  SalesListKind,
  type SalesListSpec,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { OwnListingsRead } from '#executor/jobs/shared/listingSearchWindow.ts';
import {
  type LookedUpPage,
  type PageLookupTarget,
  ReconcileListKind,
} from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { readWholeOwnListings } from '#executor/platforms/wholeOwnListings.ts';
import {
  YahooFurimaAdapterErrorNumber,
  YahooFurimaImportErrorNumber,
  YahooFurimaReconcileErrorNumber,
} from '#executor/platforms/yahooFurima/errors/yahooFurimaErrorNumber.ts';
import { sendAndRead } from '#executor/platforms/yahooFurima/requests/yahooFurimaExchangeReading.ts';
import {
  itemDetailRequest,
  ownSellingListPageRequest,
  soldListPageRequest,
  YAHOO_FURIMA_PLATFORM_CODE,
} from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { readItemDetail, saleReadingOfItemStatus } from './yahooFurimaAnswerReaders.ts';
import { readImportDetail, readImportSellingListPage } from './yahooFurimaImportReaders.ts';
import {
  nextSellingListOffsetOf,
  nextSellingListPositionOf,
  offsetOfPagePosition,
} from './yahooFurimaListOffsets.ts';
import { readOwnSellingListPage, readSoldListPage } from './yahooFurimaListReaders.ts';
import { lookedUpPageOf, readReconcileSellingListPage } from './yahooFurimaReconcileReaders.ts';

type Clock = { readonly now: () => Date };

export class YahooFurimaSalesListPageReading implements SalesListPageReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSalesListPage(
    { salesListSpec }: { readonly salesListSpec: SalesListSpec },
    pagePosition: string | null,
  ): ReturnType<SalesListPageReadingPort['readSalesListPage']> {
    const { listKind, platformCode } = salesListSpec;
    if (platformCode !== YAHOO_FURIMA_PLATFORM_CODE || listKind !== SalesListKind.HISTORY) {
      throw new CallerMistakeError(
        YahooFurimaAdapterErrorNumber.SALES_LIST_NOT_YAHOO_FURIMA_HISTORY,
        { platformCode, listKind },
      );
    }
    const offset = offsetOfPagePosition(
      pagePosition,
      YahooFurimaAdapterErrorNumber.NEXT_PAGE_POSITION_NOT_OFFSET,
    );
    return sendAndRead(this.#session, soldListPageRequest(offset), ({ bodyText }) =>
      readSoldListPage(bodyText, offset),
    );
  }
}

const OWN_LISTINGS_PAGE_LIMIT = 20;

export class YahooFurimaOwnListingReading implements OwnListingReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  readOwnListingsSince(): Promise<PlatformCallOutcome<OwnListingsRead>> {
    return readWholeOwnListings(OWN_LISTINGS_PAGE_LIMIT, (offset) =>
      sendAndRead(this.#session, ownSellingListPageRequest(offset), ({ bodyText }) => {
        const page = readOwnSellingListPage(bodyText);
        return page && { ...page, nextOffset: nextSellingListOffsetOf(page, offset) };
      }),
    );
  }
}

export class YahooFurimaSellingListPageReading implements SellingListPageReadingPort {
  /** 100 full pages, and the empty one that ends them. */
  readonly pageLimit = 101;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSellingListPage(
    pagePosition: string | null,
  ): ReturnType<SellingListPageReadingPort['readSellingListPage']> {
    const offset = offsetOfPagePosition(
      pagePosition,
      YahooFurimaImportErrorNumber.NEXT_PAGE_POSITION_NOT_OFFSET,
    );
    return sendAndRead(this.#session, ownSellingListPageRequest(offset), ({ bodyText }) => {
      const page = readImportSellingListPage(bodyText);
      return (
        page && {
          listingsSeen: page.listingsSeen,
          nextPagePosition: nextSellingListPositionOf(page, offset),
          totalListingCount: null,
        }
      );
    });
  }
}

export class YahooFurimaReconcileReading implements ReconcileReadingPort {
  readonly listPageReadings: ReconcileReadingPort['listPageReadings'];
  readonly closedListCleanup = null;
  readonly watchedTradeReading = null;
  readonly #session: PlatformSession;
  readonly #clock: Clock;

  constructor(session: PlatformSession, clock: Clock) {
    this.#session = session;
    this.#clock = clock;
    this.listPageReadings = {
      [ReconcileListKind.SELLING]: {
        readReconcileListPage: (pagePosition) => this.#readSellingListPage(pagePosition),
      },
      [ReconcileListKind.DRAFTS]: null,
    };
  }

  lookUpPage({ externalItemId }: PageLookupTarget): Promise<PlatformCallOutcome<LookedUpPage>> {
    return sendAndRead(
      this.#session,
      itemDetailRequest(externalItemId, this.#clock.now()),
      ({ bodyText }) => lookedUpPageOf(externalItemId, bodyText),
    );
  }

  async #readSellingListPage(
    pagePosition: string | null,
  ): ReturnType<ReconcileListPageReadingPort['readReconcileListPage']> {
    const offset = offsetOfPagePosition(
      pagePosition,
      YahooFurimaReconcileErrorNumber.NEXT_PAGE_POSITION_NOT_OFFSET,
    );
    return sendAndRead(this.#session, ownSellingListPageRequest(offset), ({ bodyText }) => {
      const page = readReconcileSellingListPage(bodyText);
      return (
        page && {
          listingsSeen: page.listingsSeen,
          nextPagePosition: nextSellingListPositionOf(page, offset),
        }
      );
    });
  }
}

/** What is asked of a single item. */
export class YahooFurimaItemLookups implements SaleConfirmationLookupPort, ImportDetailReadingPort {
  readonly #session: PlatformSession;
  readonly #clock: Clock;

  constructor(session: PlatformSession, clock: Clock) {
    this.#session = session;
    this.#clock = clock;
  }

  async lookUpSale({
    externalItemId,
  }: {
    readonly externalItemId: string;
  }): Promise<SaleLookupOutcome> {
    const sale = await sendAndRead(
      this.#session,
      itemDetailRequest(externalItemId, this.#clock.now()),
      ({ bodyText }) => saleReadingOfItemStatus(readItemDetail(bodyText)?.status),
    );
    return sale.isSucceeded
      ? { isRead: true, saleReading: sale.succeededValue }
      : { isRead: false, triage: sale.triage };
  }

  readImportDetail({
    externalItemId,
    shouldReadPrice,
  }: ListingToImport): Promise<PlatformCallOutcome<ImportDetail>> {
    return sendAndRead(
      this.#session,
      itemDetailRequest(externalItemId, this.#clock.now()),
      ({ bodyText }) => readImportDetail(bodyText, shouldReadPrice),
    );
  }
}
