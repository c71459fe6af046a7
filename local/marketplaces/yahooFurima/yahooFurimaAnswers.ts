import {
  type ListingOnMarketplace,
  ListingState,
  type SellerAccount,
  type SellerRecords,
  type TradeOnMarketplace,
  TradeProgress,
} from '../marketplaceRecords.ts';
import { buyerIdOf, contentOf, YahooFurimaRefusal } from './yahooFurimaRules.ts';

type ListReading = {
  /** Has "offset" and "limit". */
  readonly address: URL;
  readonly listsShowUntil: Date;
};

export function sellingListOf({ listings }: SellerRecords, reading: ListReading): object {
  const selling = listings.filter(
    (listing) =>
      (listing.state === ListingState.OPEN || listing.state === ListingState.STOPPED) &&
      !isHeldForBundle(listing) &&
      listing.listedAt <= reading.listsShowUntil,
  );
  return listPageOf(selling, reading, (listing) => ({
    ...listElementOf(listing),
    sellStatus: listing.state === ListingState.OPEN ? 'OPEN' : 'CLOSE',
    likeCount: 0,
    viewCount: 0,
  }));
}

const TRADE_STATUS_BY_PROGRESS = {
  [TradeProgress.IN_PROGRESS]: ['WAIT_FOR_SELLER_SHIP', '発送をお願いします'],
  [TradeProgress.COMPLETED]: ['COMPLETE', '取引が完了しました'],
  [TradeProgress.CANCELLED]: ['CANCELED', '取引がキャンセルされました'],
} as const;

export function soldListOf({ listings, trades }: SellerRecords, reading: ListReading): object {
  const sold = trades.flatMap((trade) => {
    const listing = listings.find(({ externalItemId }) => externalItemId === trade.externalItemId);
    return listing && listing.listedAt <= reading.listsShowUntil ? [{ listing, trade }] : [];
  });
  return listPageOf(sold, reading, ({ listing, trade }) => {
    const [tradeStatus, tradeStatusMessage] = TRADE_STATUS_BY_PROGRESS[trade.progress];
    return {
      ...listElementOf(listing),
      price: trade.soldPrice,
      updateTime: trade.updatedAt.toISOString(),
      tradeStatus,
      tradeStatusMessage,
    };
  });
}

function listPageOf<Element>(
  elements: readonly Element[],
  { address: { searchParams } }: ListReading,
  write: (element: Element) => object,
): object {
  const [offset = 0, limit = 0] = ['offset', 'limit'].map((name) => {
    const text = searchParams.get(name) ?? '';
    if (!/^\d+$/.test(text)) throw new YahooFurimaRefusal(400, 'field', `不正な値です: ${name}`);
    return Number(text);
  });
  return {
    items: elements.slice(offset, offset + limit).map(write),
    totalResultsAvailable: elements.length,
  };
}

function listElementOf(listing: ListingOnMarketplace): object {
  return {
    id: listing.externalItemId,
    title: listing.title,
    price: listing.variants[0]?.price,
    image: { url: contentOf(listing).images[0] },
    openTime: listing.listedAt.toISOString(),
  };
}

const ITEM_STATUS_BY_STATE = {
  [ListingState.OPEN]: 'OPEN',
  [ListingState.STOPPED]: 'CLOSE',
  [ListingState.SOLD]: 'SOLD',
  [ListingState.ENDED]: 'CLOSE',
};

const SCHEDULE_BY_TIME_TO_SHIP = {
  ONE_TO_TWO_DAYS: 'DAYS_1_TO_2',
  TWO_TO_THREE_DAYS: 'DAYS_2_TO_3',
  THREE_TO_SEVEN_DAYS: 'DAYS_4_TO_7',
} as const;

/** A buyer has asked for it together with others. */
function isHeldForBundle(listing: ListingOnMarketplace): boolean {
  return contentOf(listing).heldByBundleItemId !== undefined && listing.state !== ListingState.SOLD;
}

export function itemDetailOf(listing: ListingOnMarketplace, { listings }: SellerRecords): object {
  const content = contentOf(listing);
  const { heldByBundleItemId, sourceItemIds } = content;
  const isHeld = isHeldForBundle(listing);
  const bundle = listings.find(({ externalItemId }) => externalItemId === heldByBundleItemId);
  return {
    id: listing.externalItemId,
    status: isHeld ? 'HOLD' : ITEM_STATUS_BY_STATE[listing.state],
    title: listing.title,
    description: content.description,
    images: content.images.map((url) => ({ url })),
    price: listing.variants[0]?.price,
    condition: { key: content.itemStatus.toLowerCase() },
    hashtags: content.hashtags,
    specs: content.specs.map(({ id, specRefs }) => ({
      id,
      specRefs: specRefs.map((specId) => ({ id: specId })),
    })),
    productCategory: { id: content.productCategoryId },
    catalogId: content.catalogId ?? null,
    brandId: content.brandId ?? null,
    deliveryMethod: { id: content.shipVendor },
    deliverySchedule: { id: SCHEDULE_BY_TIME_TO_SHIP[content.timeToShip] },
    deliverySize: content.deliverySize,
    location: content.shippingPref,
    createDate: listing.listedAt.toISOString(),
    bulk: {
      source: isHeld
        ? {
            purchaseItemId: heldByBundleItemId,
            isBulkPurchaseItemSold: bundle?.state === ListingState.SOLD,
          }
        : undefined,
      purchase: sourceItemIds && { sourceItems: sourceItemIds.map((itemId) => ({ itemId })) },
    },
  };
}

/** Stands in the seller's page of a trade. */
export function tradePageStateOf(
  trade: TradeOnMarketplace,
  account: SellerAccount,
  tradeCrumb: string,
): object {
  const { accountId, displayName } = account;
  const listing = account.listingOf(trade.externalItemId);
  const tradeSeller = {
    seller: { id: accountId, nickname: displayName },
    buyer: { id: buyerIdOf(trade), nickname: trade.buyerName },
    order: { id: trade.externalSaleId },
    item: { title: listing?.title, thumbnailImageUrl: listing && contentOf(listing).images[0] },
    messages: { thread: threadOf(trade, accountId) },
  };
  return { props: { initialState: { tradeState: { trade: { tradeCrumb, tradeSeller } } } } };
}

export function threadOf(trade: TradeOnMarketplace, sellerId: string): readonly object[] {
  return trade.messages.map(({ body, isSentBySeller, sentAt }) => ({
    text: body,
    date: sentAt.toISOString(),
    userId: isSentBySeller ? sellerId : buyerIdOf(trade),
  }));
}
