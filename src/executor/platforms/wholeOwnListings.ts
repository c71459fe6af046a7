import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ListingSeen, OwnListingsRead } from '#executor/jobs/shared/listingSearchWindow.ts';

type OwnListingsPage = {
  readonly listingsSeen: readonly ListingSeen[];
  readonly totalResultsAvailable: number;
  /** Null on the last page. */
  readonly nextOffset: number | null;
};

/** For selling lists that can't be read from a time on. */
export async function readWholeOwnListings(
  pageLimit: number,
  readPage: (offset: number) => Promise<PlatformCallOutcome<OwnListingsPage>>,
): Promise<PlatformCallOutcome<OwnListingsRead>> {
  const listingsSeen: ListingSeen[] = [];
  let largestTotal = 0;
  let offset = 0;
  for (let pageCount = 0; pageCount < pageLimit; pageCount += 1) {
    const page = await readPage(offset);
    if (!page.isSucceeded) return page;
    const { nextOffset, totalResultsAvailable } = page.succeededValue;
    listingsSeen.push(...page.succeededValue.listingsSeen);
    largestTotal = Math.max(largestTotal, totalResultsAvailable);
    if (nextOffset === null) {
      // A list that ends early or moves while it is read proves no absence.
      const seenCount = new Set(listingsSeen.map(({ externalItemId }) => externalItemId)).size;
      const isReadPastBoundary = seenCount >= largestTotal;
      return { isSucceeded: true, succeededValue: { listingsSeen, isReadPastBoundary } };
    }
    offset = nextOffset;
  }
  return { isSucceeded: true, succeededValue: { listingsSeen, isReadPastBoundary: false } };
}
