import {
  nextSellingListPageStep,
  SELLING_LIST_NOT_STARTED,
  SellingListIncompleteReason,
  type SellingListProgress,
  type SellingListReading,
} from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { SellingListPageReadingPort } from './importPorts.ts';

type SeenListing = { readonly externalItemId: string };

export async function readSellingListToEnd<Listing extends SeenListing>(
  pageReading: SellingListPageReadingPort<Listing>,
): Promise<SellingListReading<Listing>> {
  const outcome = await readSellingListUntilSeen(pageReading, () => false);
  if (outcome.isSeen) throw new Error('no listing passes this test');
  return outcome.reading;
}

/** Stops at the first listing that passes. */
export async function readSellingListUntilSeen<Listing extends SeenListing>(
  pageReading: SellingListPageReadingPort<Listing>,
  isSought: (listing: Listing) => boolean,
): Promise<
  | { readonly isSeen: true; readonly listingSeen: Listing }
  | { readonly isSeen: false; readonly reading: SellingListReading<Listing> }
> {
  let progress: SellingListProgress<Listing> = SELLING_LIST_NOT_STARTED;
  let pagePosition: string | null = null;
  for (;;) {
    const page = await pageReading.readSellingListPage(pagePosition);
    if (!page.isSucceeded) {
      const incompleteReason = SellingListIncompleteReason.PAGE_NOT_READ;
      const { triage } = page;
      return { isSeen: false, reading: { isReadToEnd: false, incompleteReason, triage } };
    }
    const listingSeen = page.succeededValue.listingsSeen.find(isSought);
    if (listingSeen) return { isSeen: true, listingSeen };
    const step = nextSellingListPageStep(progress, page.succeededValue, pageReading.pageLimit);
    if (step.isFinished) return { isSeen: false, reading: step.reading };
    progress = step.progress;
    pagePosition = step.nextPagePosition;
  }
}
