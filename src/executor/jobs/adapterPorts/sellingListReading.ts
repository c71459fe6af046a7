import {
  nextSellingListPageStep,
  SELLING_LIST_NOT_STARTED,
  SellingListIncompleteReason,
  type SellingListProgress,
  type SellingListReading,
} from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { SellingListPageReadingPort } from './importPorts.ts';

type SeenListing = { readonly externalItemId: string };

/** Where a reading goes on. */
export type SellingListPlace<Listing extends SeenListing> = {
  readonly progress: SellingListProgress<Listing>;
  readonly pagePosition: string | null;
};

export const START_OF_SELLING_LIST: SellingListPlace<never> = {
  progress: SELLING_LIST_NOT_STARTED,
  pagePosition: null,
};

type SellingListPageStep<Listing extends SeenListing> = {
  readonly listingsOnPage: readonly Listing[];
} & (
  | { readonly isFinished: true; readonly reading: SellingListReading<Listing> }
  | { readonly isFinished: false; readonly nextPlace: SellingListPlace<Listing> }
);

export async function readSellingListPageAt<Listing extends SeenListing>(
  pageReading: SellingListPageReadingPort<Listing>,
  { pagePosition, progress }: SellingListPlace<Listing>,
): Promise<SellingListPageStep<Listing>> {
  const page = await pageReading.readSellingListPage(pagePosition);
  if (!page.isSucceeded) {
    const incompleteReason = SellingListIncompleteReason.PAGE_NOT_READ;
    const { triage } = page;
    const reading = { isReadToEnd: false, incompleteReason, triage } as const;
    return { listingsOnPage: [], isFinished: true, reading };
  }
  const listingsOnPage = page.succeededValue.listingsSeen;
  const step = nextSellingListPageStep(progress, page.succeededValue, pageReading.pageLimit);
  if (step.isFinished) return { listingsOnPage, ...step };
  const nextPlace = { progress: step.progress, pagePosition: step.nextPagePosition };
  return { listingsOnPage, isFinished: false, nextPlace };
}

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
  let place: SellingListPlace<Listing> = START_OF_SELLING_LIST;
  for (;;) {
    const step = await readSellingListPageAt(pageReading, place);
    const listingSeen = step.listingsOnPage.find(isSought);
    if (listingSeen) return { isSeen: true, listingSeen };
    if (step.isFinished) return { isSeen: false, reading: step.reading };
    place = step.nextPlace;
  }
}
