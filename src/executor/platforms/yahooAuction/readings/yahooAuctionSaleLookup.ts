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
  readCrossListingMarkOfAuctionPage,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { sendAndRead } from '#executor/platforms/yahooAuction/requests/yahooAuctionExchangeReading.ts';
import { auctionPageRequest } from '#executor/platforms/yahooAuction/requests/yahooAuctionRequests.ts';
import { isSoldAuction, readAuctionState } from './auctionPageReading.ts';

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
    const sale = await readAuctionState(this.#session, externalItemId, saleReadingOfAuctionPage);
    return sale.isSucceeded
      ? { isRead: true, saleReading: sale.succeededValue }
      : { isRead: false, triage: sale.triage };
  }
}

/** An auction that closed without a bidder may still be settled: that is no "not sold". */
export function saleReadingOfAuctionPage(state: AuctionPageState): SaleReading {
  if (state.auctionStatus === 'open') {
    return { kind: SaleReadingKind.NOT_SOLD, isListingOpen: true };
  }
  return isSoldAuction(state)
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
