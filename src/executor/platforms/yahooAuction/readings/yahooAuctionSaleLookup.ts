import type { CrossListingMarkReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type SaleConfirmationLookupPort,
  type SaleLookupOutcome,
  type SaleReading,
  SaleReadingKind,
} from '#executor/jobs/adapterPorts/salePorts.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  type AuctionPageState,
  readAuctionPageState,
  readCrossListingMarkOfAuctionPage,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import { auctionPageRequest } from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';

export class YahooAuctionSaleLookup implements SaleConfirmationLookupPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async lookUpSale({
    externalItemId,
  }: {
    readonly externalItemId: string;
  }): Promise<SaleLookupOutcome> {
    const page = await sendAndRead(
      this.#session,
      auctionPageRequest(externalItemId),
      ({ bodyText }) => readAuctionPageState(bodyText),
    );
    return page.isSucceeded
      ? { isRead: true, saleReading: saleReadingOfAuctionPage(page.succeededValue) }
      : { isRead: false, triage: page.triage };
  }
}

/** An auction that closed without a bidder may still be settled: that is no "not sold". */
export function saleReadingOfAuctionPage({
  auctionStatus,
  highestBidderCount,
}: AuctionPageState): SaleReading {
  if (auctionStatus === 'open') return { kind: SaleReadingKind.NOT_SOLD, isListingOpen: true };
  return auctionStatus === 'closed' && (highestBidderCount ?? 0) >= 1
    ? { kind: SaleReadingKind.SOLD, externalSaleId: null, isTradeCancelled: false }
    : { kind: SaleReadingKind.UNDETERMINED };
}

export class YahooAuctionCrossListingMarkReading implements CrossListingMarkReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  readCrossListingMark(auctionId: string): Promise<PlatformCallOutcome<boolean>> {
    return sendAndRead(this.#session, auctionPageRequest(auctionId), ({ bodyText }) =>
      readCrossListingMarkOfAuctionPage(bodyText),
    );
  }
}
