import type { OwnListingReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type SaleConfirmationLookupPort,
  type SaleLookupOutcome,
  type SaleReading,
  SaleReadingKind,
  type SalesListPageReadingPort,
} from '#executor/jobs/adapterPorts/salePorts.ts';
import type { ListingSeen, OwnListingsRead } from '#executor/jobs/shared/listingSearchWindow.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { RakumaAdapterErrorNumber } from '#executor/platforms/rakuma/errors/rakumaAdapterErrorNumber.ts';
import {
  PublicItemPageState,
  publicItemPageRequestOf,
  publicItemPageStateOf,
} from '#executor/platforms/rakuma/pages/rakumaPublicItemPage.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { sendAndRead } from '#executor/platforms/rakuma/requests/rakumaSendAndRead.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  LIST_ENDPOINT_BY_SALES_LIST_KIND,
  listPageRequestOf,
  ownListingsOfPageReadOf,
  pageNumberOf,
  salesListPageReadOf,
} from './rakumaListPages.ts';

const OWN_LISTING_PAGE_LIMIT = 100;

export class RakumaSalesListPageReading implements SalesListPageReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSalesListPage(
    { salesListSpec }: Parameters<SalesListPageReadingPort['readSalesListPage']>[0],
    nextPagePosition: string | null,
  ): ReturnType<SalesListPageReadingPort['readSalesListPage']> {
    const pageNumber = pageNumberOf(nextPagePosition);
    if (pageNumber === null) {
      throw new CallerMistakeError(RakumaAdapterErrorNumber.SALES_LIST_PAGE_POSITION_MALFORMED, {
        nextPagePosition,
      });
    }
    const endpoint = LIST_ENDPOINT_BY_SALES_LIST_KIND[salesListSpec.listKind];
    return sendAndRead(this.#session, listPageRequestOf(endpoint, pageNumber), (answerText) =>
      salesListPageReadOf(answerText, pageNumber),
    );
  }
}

/** Rakuma's list is in no order of time: it is read whole. */
export class RakumaOwnListingReading implements OwnListingReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readOwnListingsSince(): Promise<PlatformCallOutcome<OwnListingsRead>> {
    const listingByItemId = new Map<string, ListingSeen>();
    for (let pageNumber = 1; pageNumber <= OWN_LISTING_PAGE_LIMIT; pageNumber += 1) {
      const request = listPageRequestOf(RakumaEndpoint.SELLING_LIST, pageNumber);
      const page = await sendAndRead(this.#session, request, (answerText) =>
        ownListingsOfPageReadOf(answerText, pageNumber),
      );
      if (!page.isSucceeded) return page;
      const seenBefore = listingByItemId.size;
      for (const listing of page.succeededValue) {
        if (!listingByItemId.has(listing.externalItemId)) {
          listingByItemId.set(listing.externalItemId, listing);
        }
      }
      if (listingByItemId.size === seenBefore) return ownListingsRead(listingByItemId, true);
    }
    return ownListingsRead(listingByItemId, false);
  }
}

function ownListingsRead(
  listingByItemId: ReadonlyMap<string, ListingSeen>,
  isReadPastBoundary: boolean,
): PlatformCallOutcome<OwnListingsRead> {
  const listingsSeen = [...listingByItemId.values()];
  return { isSucceeded: true, succeededValue: { listingsSeen, isReadPastBoundary } };
}

const SALE_BY_PAGE_STATE: Readonly<Record<PublicItemPageState, SaleReading>> = {
  [PublicItemPageState.OPEN]: { kind: SaleReadingKind.NOT_SOLD, isListingOpen: true },
  [PublicItemPageState.SOLD]: {
    kind: SaleReadingKind.SOLD,
    externalSaleId: null,
    isTradeCancelled: false,
  },
  [PublicItemPageState.UNCLEAR]: { kind: SaleReadingKind.UNDETERMINED },
};

export class RakumaSaleConfirmationLookup implements SaleConfirmationLookupPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async lookUpSale({ urlId }: { readonly urlId: string }): Promise<SaleLookupOutcome> {
    const request = publicItemPageRequestOf(urlId);
    const state = await sendAndRead(this.#session, request, publicItemPageStateOf);
    return state.isSucceeded
      ? { isRead: true, saleReading: SALE_BY_PAGE_STATE[state.succeededValue] }
      : { isRead: false, triage: state.triage };
  }
}
