import {
  type ImportDetail,
  type ImportDetailReadingPort,
  ImportedListingState,
  type ListingToImport,
  type SellingListPageReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { YahooAuctionImportReadingErrorNumber } from '#executor/platforms/yahooAuction/errors/yahooAuctionErrorNumber.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import {
  auctionUpdateFormRequest,
  sellingAuctionListPageRequest,
} from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import { readAuctionPage } from './auctionPageReading.ts';
import { offsetOfNextPagePosition } from './myAuctionListPage.ts';
import {
  AuctionPageForImportKind,
  importedListingDetailsOf,
  type OpenAuctionPage,
  readAuctionPageForImport,
  readAuctionUpdateFormForImport,
  readSellingListPageForImport,
} from './yahooAuctionImportResponseReading.ts';

export class YahooAuctionSellingListReading implements SellingListPageReadingPort {
  readonly pageLimit = 100;
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSellingListPage(
    pagePosition: string | null,
  ): ReturnType<SellingListPageReadingPort['readSellingListPage']> {
    const offset = offsetOfNextPagePosition(pagePosition, 'readSellingListPage');
    return sendAndRead(this.#session, sellingAuctionListPageRequest(offset), ({ bodyText }) =>
      readSellingListPageForImport(bodyText, offset),
    );
  }
}

export class YahooAuctionImportDetailReading implements ImportDetailReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readImportDetail(
    listing: Pick<ListingToImport, 'canBeWithoutPrice' | 'externalItemId'>,
  ): Promise<PlatformCallOutcome<ImportDetail>> {
    const page = await readAuctionPage(
      this.#session,
      listing.externalItemId,
      readAuctionPageForImport,
      YahooAuctionImportReadingErrorNumber.ENDED_PAGE_UNREADABLE,
    );
    if (!page.isSucceeded) return page;
    switch (page.succeededValue.kind) {
      case AuctionPageForImportKind.LISTING_STATE_ONLY: {
        const { listingState } = page.succeededValue;
        return { isSucceeded: true, succeededValue: { listingState } };
      }
      case AuctionPageForImportKind.OPEN_IN_SELLER_VIEW:
        return this.#readOpenAuctionDetails(listing, page.succeededValue.openPage);
      case AuctionPageForImportKind.NOT_SELLER_VIEW:
        return NOT_IN_SELLER_VIEW;
    }
  }

  /** The form for changing the auction holds what its page shows only in part. */
  async #readOpenAuctionDetails(
    { canBeWithoutPrice, externalItemId }: Parameters<typeof this.readImportDetail>[0],
    openPage: OpenAuctionPage,
  ): Promise<PlatformCallOutcome<ImportDetail>> {
    return sendAndRead(this.#session, auctionUpdateFormRequest(externalItemId), ({ bodyText }) => {
      const updateForm = readAuctionUpdateFormForImport(bodyText);
      return (
        updateForm && {
          listingState: ImportedListingState.OPEN,
          listingDetails: {
            ...importedListingDetailsOf(openPage, updateForm),
            price: canBeWithoutPrice && updateForm.isForBidsAlone ? 0 : null,
          },
        }
      );
    });
  }
}

/** Only a logged-in seller sees the seller's view. */
const NOT_IN_SELLER_VIEW: PlatformCallOutcome<never> = {
  isSucceeded: false,
  triage: {
    meaning: PlatformResponseMeaning.AUTHENTICATION,
    errorNumber: YahooAuctionImportReadingErrorNumber.AUCTION_PAGE_NOT_IN_SELLER_VIEW.number,
    platformErrorCode: null,
    platformMessage: null,
  },
};
