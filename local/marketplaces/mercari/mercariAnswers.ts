import { z } from 'zod';
import {
  type ListingOnMarketplace,
  ListingState,
  type SellerAccount,
  type TradeOnMarketplace,
  TradeProgress,
} from '../marketplaceRecords.ts';
import { BUYER_ID, findTrade, secondsOf } from './mercariMessages.ts';
import { contentOf, DELIVERY_ADDRESSES, MercariRefusal, read, wrongField } from './mercariRules.ts';

type ItemStatus = 'on_sale' | 'stop' | 'trading' | 'sold_out' | 'cancel';

const STATUS_BY_PROGRESS = {
  [TradeProgress.IN_PROGRESS]: 'trading',
  [TradeProgress.COMPLETED]: 'sold_out',
  [TradeProgress.CANCELLED]: 'cancel',
} as const;

function statusOf({ state }: ListingOnMarketplace, trade?: TradeOnMarketplace): ItemStatus {
  if (state === ListingState.OPEN) return 'on_sale';
  if (state === ListingState.STOPPED) return 'stop';
  return trade ? STATUS_BY_PROGRESS[trade.progress] : 'cancel';
}

const listQuery = z.strictObject({
  sort_type: z.literal('updated'),
  order_by: z.literal('desc'),
  seller_id: z.string(),
  limit: z.coerce.number().int().min(1).max(150),
  with_item_metrics: z.literal('false'),
  with_auction: z.literal('false'),
  with_total_item_count: z.literal('false'),
  status: z.enum(['on_sale,stop', 'trading', 'sold_out']),
  max_pager_id: z.coerce.number().int().positive().optional(),
});

export type PhotoUrlOf = (path: string) => string;

type ListReading = { readonly address: URL; readonly listsShowUntil: Date };

export function itemListOf(
  { accountId, records }: SellerAccount,
  { address, listsShowUntil }: ListReading,
  photoUrlOf: PhotoUrlOf,
): object {
  const query = read(listQuery, Object.fromEntries(address.searchParams));
  if (query.seller_id !== accountId) throw wrongField('seller_id');
  const { listings, trades } = records;
  const found = listings
    .map((listing, index) => {
      const { externalItemId } = listing;
      const trade = trades.find((one) => one.externalItemId === externalItemId);
      const updatedAt = trade?.updatedAt ?? listing.updatedAt;
      // New listings come first, so what counts from the end stays the same.
      const pagerId = updatedAt.getTime() * 1000 + ((listings.length - index) % 1000);
      return { listing, status: statusOf(listing, trade), updatedAt, pagerId };
    })
    .filter(
      ({ listing, pagerId, status }) =>
        query.status.split(',').includes(status) &&
        listing.listedAt <= listsShowUntil &&
        pagerId < (query.max_pager_id ?? Number.POSITIVE_INFINITY),
    )
    .sort((one, other) => other.pagerId - one.pagerId);
  return {
    result: 'OK',
    meta: { has_next: found.length > query.limit },
    data: found.slice(0, query.limit).map(({ listing, pagerId, status, updatedAt }) => ({
      id: listing.externalItemId,
      name: listing.title,
      price: listing.variants[0]?.price,
      status,
      thumbnails: contentOf(listing).photoPaths.slice(0, 1).map(photoUrlOf),
      num_likes: 0,
      num_comments: listing.comments.length,
      created: secondsOf(listing.listedAt),
      updated: secondsOf(updatedAt),
      pager_id: pagerId,
    })),
  };
}

/** The item as everybody may read it. */
export function itemOf(
  account: SellerAccount,
  itemId: string | null,
  photoUrlOf: PhotoUrlOf,
): object {
  const { accountId, displayName, records } = account;
  const listing = records.listings.find(({ externalItemId }) => externalItemId === itemId);
  if (!listing) {
    throw new MercariRefusal(403, 'InvisibleItemException', '商品が見つかりません', '404');
  }
  const trade = records.trades.find(({ externalItemId }) => externalItemId === itemId);
  const content = contentOf(listing);
  return {
    result: 'OK',
    data: {
      id: listing.externalItemId,
      name: listing.title,
      description: content.description,
      price: listing.variants[0]?.price,
      status: statusOf(listing, trade),
      seller: { id: Number(accountId), name: displayName },
      photos: content.photoPaths.map(photoUrlOf),
      item_condition: { id: Number(content.conditionId) },
      shipping_payer: { id: Number(content.payerId) },
      shipping_duration: { id: Number(content.durationId) },
      shipping_from_area: { id: Number(content.areaId) },
      comments: listing.comments.map((comment) => ({
        id: comment.externalCommentId,
        message: comment.body,
        user: {
          id: comment.isWrittenBySeller ? accountId : String(BUYER_ID),
          name: comment.writerName,
          status: content.deletedCommentIds?.includes(comment.externalCommentId) ? 'dead' : 'alive',
        },
        created: secondsOf(comment.postedAt),
      })),
      ...(trade && { transaction_evidence: { id: Number(trade.externalSaleId) } }),
      created: secondsOf(listing.listedAt),
      updated: secondsOf(listing.updatedAt),
    },
  };
}

/** What its seller's page shows in the form. */
export function listingDetailOf(listing: ListingOnMarketplace, photoUrlOf: PhotoUrlOf): object {
  const content = contentOf(listing);
  const { collection } = content;
  const address = DELIVERY_ADDRESSES.find(({ id }) => id === collection?.addressId);
  return {
    itemName: listing.title,
    itemDescription: content.description,
    itemCategoryId: content.categoryId,
    itemConditionId: content.conditionId,
    ...(content.sizeId !== '0' && { itemSizeId: content.sizeId }),
    ...(content.brandId !== '0' && { itemBrandId: content.brandId }),
    itemAttributeData: content.attributes,
    price: String((listing.variants[0]?.price ?? 0) - (collection?.fee ?? 0)),
    photos: content.photoPaths.map((path) => ({ path, url: photoUrlOf(path) })),
    shippingInfo: {
      shippingMethodId: content.shippingMethodId,
      shippingPayerId: content.payerId,
      shippingDurationId: content.durationId,
      shippingAreaId: content.areaId,
      shippingClassId: collection?.classId ?? '0',
      ...(address && {
        shippingFromAddress: { id: address.id, prefecture: address.prefecture },
      }),
    },
  };
}

const historyQuery = z.strictObject({
  limit: z.coerce.number().int().min(1).max(100),
  offset: z.coerce.number().int().min(0),
});

export function soldHistoriesOf({ records }: SellerAccount, { searchParams }: URL): object {
  const { limit, offset } = read(historyQuery, Object.fromEntries(searchParams));
  const latestFirst = records.settlements.toSorted(
    (one, other) => other.settledAt.getTime() - one.settledAt.getTime(),
  );
  return {
    result: 'OK',
    data: {
      total_count: latestFirst.length,
      sold_histories: latestFirst.slice(offset, offset + limit).map((settlement) => {
        const trade = records.trades.find(
          ({ externalSaleId }) => externalSaleId === settlement.externalSaleId,
        );
        const listing = records.listings.find(
          ({ externalItemId }) => externalItemId === trade?.externalItemId,
        );
        return {
          id: settlement.externalSettlementId,
          item: { item_id: trade?.externalItemId, name: listing?.title, price: settlement.gross },
          sales_fee: settlement.fee,
          shipping_fee: settlement.shipping,
          profit: settlement.gross - settlement.fee - settlement.shipping,
          transaction_finished_at: secondsOf(settlement.settledAt),
        };
      }),
    },
  };
}

export function transactionEvidenceOf({ records }: SellerAccount, { searchParams }: URL): object {
  if (searchParams.get('_datetime_format') !== 'U') throw wrongField('_datetime_format');
  const trade = findTrade(records, searchParams.get('item_id'));
  return {
    result: 'OK',
    data: { id: Number(trade.externalSaleId), created: secondsOf(trade.orderedAt) },
  };
}
