import type { SalesListPageAcceptance } from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import type { SoldListing } from '#executor/jobs/marketplaceLists/salesListRecords.ts';

type SalesListOfAccount = {
  /** How each sale stood in the list, and the reading that saw it so first. */
  readonly seenSales: Map<string, { readonly sold: SoldListing; readonly reading: number }>;
  reading: number | null;
  finishedReading: number;
};

/** What the server has seen of the marketplaces' lists. It has no page read that it knows already. */
export class SimulatedSalesLists {
  readonly #lists = new Map<string, SalesListOfAccount>();
  #lastReading = 0;

  /** Null for a page of a reading that another one has replaced. */
  takePage(
    platformAccountId: string,
    soldListings: readonly SoldListing[],
    readStartedAt: string | null,
  ): SalesListPageAcceptance | null {
    const list = this.#listOf(platformAccountId);
    if (readStartedAt === null) {
      this.#lastReading += 1;
      list.reading = this.#lastReading;
    }
    const { finishedReading, reading, seenSales } = list;
    if (reading === null || (readStartedAt !== null && readStartedAt !== String(reading))) {
      return null;
    }
    let isAllKnown = soldListings.length > 0;
    for (const sold of soldListings) {
      const seen = seenSales.get(sold.idInSalesList ?? '');
      const isSeenSo = seen?.sold.tradeState === sold.tradeState;
      if (!isSeenSo) seenSales.set(sold.idInSalesList ?? '', { sold, reading });
      // A reading that broke off may have left older sales unread behind those that it saw.
      isAllKnown &&= isSeenSo && seen.reading <= finishedReading;
    }
    return { shouldStopReading: isAllKnown, stopReason: null, readStartedAt: String(reading) };
  }

  finishReading(platformAccountId: string, readStartedAt: string): void {
    const list = this.#listOf(platformAccountId);
    if (readStartedAt !== String(list.reading)) return;
    list.finishedReading = list.reading ?? list.finishedReading;
    list.reading = null;
  }

  /** Also those of listings that the server has learnt of since. */
  salesOf(platformAccountId: string): readonly SoldListing[] {
    return [...this.#listOf(platformAccountId).seenSales.values()].map(({ sold }) => sold);
  }

  #listOf(platformAccountId: string): SalesListOfAccount {
    const list = this.#lists.get(platformAccountId) ?? {
      seenSales: new Map(),
      reading: null,
      finishedReading: 0,
    };
    this.#lists.set(platformAccountId, list);
    return list;
  }
}
