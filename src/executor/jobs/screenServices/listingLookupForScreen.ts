import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { ReconcileReadingPort } from '#executor/jobs/adapterPorts/reconcilePorts.ts';
import type {
  SalesListSpec,
  SoldListing,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { type LookedUpPage, SHIPPING_NOT_READ } from '#executor/jobs/shared/reconcileRecords.ts';

/** With the id in the page's address, where that is another one than the item's. */
export type ListingForScreen = LookedUpPage & { readonly urlId?: string | null };

type LookupPorts = {
  readonly adapter: Pick<
    PlatformAdapter,
    'importDetailReading' | 'listingIdentifierPageReading' | 'salesListPageReading'
  >;
  readonly reconcileReading: Pick<ReconcileReadingPort, 'lookUpPage'>;
  readonly salesLists: readonly SalesListSpec[];
};

/** A few pages do: sales that wait for the seller are recent. */
const PAGES_READ_OF_SALES_LIST = 5;

/**
 * A listing of which only the item's id is known. Some marketplaces open no page by that id, others tell no
 * title on it. What is still there is then read as for an import, the rest has to stand in the lists of what
 * was sold.
 */
export async function lookUpListingForScreen(
  { adapter, reconcileReading, salesLists }: LookupPorts,
  externalItemId: string,
): Promise<PlatformCallOutcome<ListingForScreen>> {
  const page =
    adapter.listingIdentifierPageReading === null
      ? await reconcileReading.lookUpPage({ externalItemId, urlId: null })
      : NOT_FOUND;
  if (!page.isSucceeded || page.succeededValue.listingDetails?.title) return page;
  const isStillThere = KINDS_STILL_THERE.includes(page.succeededValue.pageState.observationKind);
  if (isStillThere && adapter.importDetailReading) {
    const detail = await adapter.importDetailReading.readImportDetail({
      externalItemId,
      urlId: null,
      shouldReadPrice: false,
    });
    if (!detail.isSucceeded) return detail;
    if ('listingDetails' in detail.succeededValue) {
      const { condition, description, shipping, title } = detail.succeededValue.listingDetails;
      const listingDetails = { title, description, condition, shipping, listedAt: null };
      return { isSucceeded: true, succeededValue: { ...page.succeededValue, listingDetails } };
    }
  }
  for (const salesListSpec of salesLists) {
    let pagePosition: string | null = null;
    for (let pageCount = 0; pageCount < PAGES_READ_OF_SALES_LIST; pageCount += 1) {
      const salesList = await adapter.salesListPageReading.readSalesListPage(
        { salesListSpec },
        pagePosition,
      );
      if (!salesList.isSucceeded) return salesList;
      const { nextPagePosition, pageContent } = salesList.succeededValue;
      const sold = pageContent.soldListings.find((one) => one.externalItemId === externalItemId);
      if (sold) return { isSucceeded: true, succeededValue: pageOfSoldListing(sold) };
      if (nextPagePosition === null) break;
      pagePosition = nextPagePosition;
    }
  }
  return page;
}

const KINDS_STILL_THERE = [PageObservationKind.OPEN, PageObservationKind.STOPPED];

const UNREAD = {
  observedPrices: [],
  expiryTimeClue: null,
  crossListingMark: null,
  observedListingFields: null,
  observedShipping: SHIPPING_NOT_READ,
} as const;

const NOT_FOUND: PlatformCallOutcome<LookedUpPage> = {
  isSucceeded: true,
  succeededValue: { ...UNREAD, pageState: { observationKind: PageObservationKind.ABSENT } },
};

function pageOfSoldListing({
  externalVariantId,
  listedAt,
  soldPrice,
  title = null,
  urlId,
}: SoldListing): ListingForScreen {
  return {
    ...UNREAD,
    urlId,
    pageState: { observationKind: PageObservationKind.SOLD },
    observedPrices:
      soldPrice === null ? [] : [{ externalVariantId: externalVariantId ?? '', price: soldPrice }],
    listingDetails: {
      title,
      // Lists of sales tell no description, and without one the server records no bundle.
      description: title,
      condition: null,
      shipping: SHIPPING_NOT_READ,
      listedAt,
    },
  };
}
