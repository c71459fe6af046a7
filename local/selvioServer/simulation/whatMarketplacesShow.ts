import { ImportedListingState } from '#executor/jobs/adapterPorts/importPorts.ts';
import {
  type ImportDetailsReport,
  ImportDetailsReportKind,
} from '#executor/jobs/importDetails/importDetailsPolicy.ts';
import {
  SalesListKind,
  type SoldListing,
  TradeState,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  type ReconcilePageObservation,
  SHIPPING_NOT_READ,
} from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import {
  type Listing,
  ListingEnding,
  ListingState,
  type Marketplace,
  type Order,
  OrderState,
} from './marketplace.ts';

const { ACTIVE, HISTORY } = SalesListKind;
const DAY_MILLISECONDS = 86_400_000;

export const SALES_LISTS: Readonly<Record<PlatformCode, readonly SalesListKind[]>> = {
  MERCARI: [ACTIVE, HISTORY],
  MERCARI_SHOPS: [ACTIVE, HISTORY],
  RAKUMA: [ACTIVE, HISTORY],
  YAHOO_AUCTION: [HISTORY],
  YAHOO_FURIMA: [HISTORY],
};

/** Each marketplace tells something else of what has sold. */
export function salesListOf(marketplace: Marketplace, kind: SalesListKind): readonly SoldListing[] {
  const { orders, platformCode } = marketplace;
  const latest = orders.filter((order) => marketplace.latestOrderOf(order.listing) === order);
  const isIn = (state: OrderState) => (order: Order) => order.state === state;
  switch (platformCode) {
    case 'MERCARI_SHOPS':
      return orders
        .filter((order) => kind === HISTORY || isIn(OrderState.IN_PROGRESS)(order))
        .map((order) => ({
          ...soldListingOf(order),
          idInSalesList: order.externalSaleId,
          updateMarker: { timestamp: order.orderedAt, orderStatus: order.state },
          externalSaleIds: [order.externalSaleId],
          externalVariantId: order.variant.externalVariantId,
          tradeState: TradeState[order.state],
        }));
    case 'YAHOO_FURIMA':
      return latest.map((order) => ({
        ...soldListingOf(order),
        tradeState: TradeState[order.state],
      }));
    case 'YAHOO_AUCTION':
      // What was cancelled has no winner any more.
      return latest
        .filter((order) => order.state !== OrderState.CANCELLED)
        .map((order) => ({
          ...soldListingOf(order),
          updateMarker: { timestamp: order.orderedAt, orderStatus: null },
          externalSaleIds: [order.externalSaleId],
        }));
    case 'MERCARI':
    case 'RAKUMA':
      return latest
        .filter(isIn(kind === ACTIVE ? OrderState.IN_PROGRESS : OrderState.COMPLETED))
        .map((order) => ({
          ...soldListingOf(order),
          ...(platformCode === 'RAKUMA' && { updateMarker: null }),
        }));
  }
}

function soldListingOf({ changedAt, listing, price, quantity }: Order): SoldListing {
  const { externalItemId } = listing;
  return {
    idInSalesList: externalItemId,
    updateMarker: { timestamp: changedAt, orderStatus: null },
    externalSaleIds: [],
    externalItemId,
    externalVariantId: externalItemId,
    quantity,
    soldPrice: price,
    tradeState: TradeState.IN_PROGRESS,
    urlId: externalItemId,
    listedAt: null,
  };
}

/** As it stands in the selling list, or alone. */
export function observationOf(
  marketplace: Marketplace,
  listing: Listing,
): ReconcilePageObservation {
  const observation = (
    observationKind: PageObservationKind,
    endedPublicPage: ReconcilePageObservation['endedPublicPage'] = null,
  ) => ({
    externalItemId: listing.externalItemId,
    observationKind,
    endedPublicPage,
    observedPrices: [ListingState.OPEN, ListingState.STOPPED].includes(listing.state)
      ? pricesOf(marketplace, listing)
      : [],
    reactionIndicators: null,
    expiryTimeClue: null,
    crossListingMark:
      marketplace.platform.crossListingTarget === null ? null : listing.isCrossListed,
    observedListingFields: null,
    observedShipping: null,
    listedAt: null,
    urlId: null,
    ...bundleDetailsOf(listing),
    observedTradeStates: [],
  });
  switch (listing.state) {
    case ListingState.OPEN:
      return observation(PageObservationKind.OPEN);
    case ListingState.STOPPED:
      return observation(PageObservationKind.STOPPED);
    case ListingState.HELD:
      return {
        ...observation(PageObservationKind.HELD_FOR_BUNDLE),
        bundleHold: marketplace.holdOf(listing),
      };
    case ListingState.SOLD:
    case ListingState.ENDED:
      if (marketplace.platformCode === 'YAHOO_AUCTION') {
        return observation(
          PageObservationKind.ENDED_PUBLIC_PAGE,
          endedAuctionOf(marketplace, listing),
        );
      }
      return observation(
        listing.state === ListingState.SOLD ? PageObservationKind.SOLD : PageObservationKind.ABSENT,
      );
  }
}

/** A marketplace tells what it has put together, and what it says of it. */
function bundleDetailsOf({ parts, title, variants }: Listing) {
  if (parts.length === 0) return { listingDetails: null };
  return {
    listingDetails: {
      title,
      description: '2 点',
      price: variants[0]?.price ?? null,
      condition: null,
      shipping: SHIPPING_NOT_READ,
    },
    bundleSourceExternalItemIds: parts.map(({ externalItemId }) => externalItemId),
  };
}

function pricesOf({ platform }: Marketplace, { variants }: Listing) {
  return variants.map(({ externalVariantId, price }) => ({
    externalVariantId: platform.hasVariants ? externalVariantId : '',
    price,
  }));
}

/** An auction that was called off says when it would have ended. */
function endedAuctionOf(marketplace: Marketplace, listing: Listing) {
  const order = marketplace.latestOrderOf(listing);
  const isCancelled =
    listing.ending === ListingEnding.SELVIO || listing.ending === ListingEnding.SELLER;
  const endedAt = listing.endedAt ?? listing.listedAt;
  return {
    endedAt: new Date(endedAt.getTime() + (isCancelled ? DAY_MILLISECONDS : 0)),
    hasBids: order !== undefined && order.state !== OrderState.CANCELLED,
    isCancelled,
  };
}

const IMAGE = { fileBytes: new Uint8Array([1]), contentType: 'image/jpeg' };

/** What the seller's own page of a listing tells. */
export function importReportOf(
  { platform, platformCode }: Marketplace,
  listing: Listing,
): ImportDetailsReport {
  const { DETAILS, SOLD_OR_ENDED } = ImportDetailsReportKind;
  const { ENDED, OPEN, SOLD, STOPPED } = ImportedListingState;
  if (listing.state === ListingState.SOLD) return { kind: SOLD_OR_ENDED, listingState: SOLD };
  if (listing.state === ListingState.ENDED) return { kind: SOLD_OR_ENDED, listingState: ENDED };
  return {
    kind: DETAILS,
    listingState: listing.state === ListingState.OPEN ? OPEN : STOPPED,
    listingDetails: {
      title: listing.title,
      description: '数回使いました。',
      imageUrls: [],
      price: listing.variants[0]?.price ?? null,
      condition: 'LIKE_NEW',
      shipping: { payer: 'SELLER', duration: 'WITHIN_2_3_DAYS', originPrefecture: 'TOKYO' },
      listingFields: USUAL_LISTING_FIELDS[platformCode],
      variations: platform.hasVariants
        ? listing.variants.map(({ externalVariantId, quantity }) => ({
            externalVariationId: externalVariantId,
            variationName: null,
            quantity,
            skuCode: null,
            janCode: null,
          }))
        : null,
      quantity: null,
      urlId: null,
      numericItemId: null,
      auctionResubmit: null,
    },
    images: [IMAGE],
  };
}
