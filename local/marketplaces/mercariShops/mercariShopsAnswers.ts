import {
  type ListingOnMarketplace,
  ListingState,
  type SellerRecords,
  type TradeOnMarketplace,
  TradeProgress,
} from '../marketplaceRecords.ts';
import {
  contentOf,
  productSnapshotIdOf,
  stockSnapshotIdOf,
  wrongField,
} from './mercariShopsRules.ts';

export type PagePosition = {
  /** The last element's id of the page before. */
  readonly after: string | null;
  readonly first: number;
};

export function connectionOf<Element>(
  elements: readonly Element[],
  { after, first }: PagePosition,
  idOf: (element: Element) => string,
  /** Gives null for what isn't shown. */
  nodeOf: (element: Element) => object | null,
): object {
  const start = after === null ? 0 : elements.findIndex((element) => idOf(element) === after) + 1;
  if (after !== null && start === 0) throw wrongField('after');
  const shown = elements.slice(start).flatMap((element) => {
    const node = nodeOf(element);
    return node ? [{ id: idOf(element), node }] : [];
  });
  const edges = shown.slice(0, first);
  return {
    pageInfo: { hasNextPage: shown.length > first, endCursor: edges.at(-1)?.id ?? null },
    edges: edges.map(({ node }) => ({ node })),
  };
}

export function productsOf(
  { listings }: SellerRecords,
  position: PagePosition,
  shown: {
    readonly statuses: readonly string[];
    readonly until: Date;
    readonly assetUrlOf: (assetId: string) => string;
  },
): object {
  const idOf = ({ externalItemId }: ListingOnMarketplace) => externalItemId;
  return connectionOf(listings, position, idOf, (listing) => {
    const isShown =
      listing.state !== ListingState.ENDED &&
      listing.listedAt <= shown.until &&
      shown.statuses.includes(contentOf(listing).status);
    return isShown ? commonProductOf(listing, shown.assetUrlOf) : null;
  });
}

function commonProductOf(
  listing: ListingOnMarketplace,
  assetUrlOf: (assetId: string) => string,
): object {
  const { assetIds, originalPrice, status } = contentOf(listing);
  return {
    id: listing.externalItemId,
    name: listing.title,
    price: listing.variants[0]?.price,
    likesCount: 0,
    viewCount: 0,
    variants: listing.variants.map(({ externalVariantId }) => ({ id: externalVariantId })),
    status: { id: status },
    thumbnails: assetIds.map((assetId) => ({ id: assetId, imageUrl: assetUrlOf(assetId) })),
    currentDualPrice: originalPrice === undefined ? null : { originalPrice },
    createdAt: secondsOf(listing.listedAt),
  };
}

export function productOf(
  listing: ListingOnMarketplace,
  records: SellerRecords,
  shop: { readonly shopId: string; readonly assetUrlOf: (assetId: string) => string },
): object {
  const content = contentOf(listing);
  const setting = content.mercariBinForBusinessSetting;
  return {
    ...commonProductOf(listing, shop.assetUrlOf),
    snapshotId: productSnapshotIdOf(listing),
    description: content.description,
    shop: { id: shop.shopId },
    condition: { id: content.condition },
    brands: content.brandIds.map((id) => ({ id })),
    categories: content.categoryIds.map((id) => ({
      category: [
        { id: 'all', name: 'すべて' },
        { id, name: `カテゴリー${id}` },
      ],
    })),
    shippingFromState: { id: content.shippingFromStateId },
    shippingDurationType: { id: content.shippingDurationType },
    shippingMethodType: { id: content.shippingMethodType },
    shippingPayerType: { id: content.shippingPayerType },
    mercaribinForBusinessSetting: setting
      ? {
          id: setting.id ?? `setting-${listing.externalItemId}`,
          mercaribinForBusinessCoolType: { id: setting.coolType },
          mercaribinForBusinessShippingFeeType: { id: setting.shippingFeeType },
        }
      : null,
    variants: listing.variants.map(({ externalVariantId, name, quantity }) => ({
      id: externalVariantId,
      name: name ?? '',
      quantity,
      stockSnapshotId: stockSnapshotIdOf(records, externalVariantId),
      optionTypes: name
        ? [{ id: 'option-type', options: [{ id: `option-${externalVariantId}` }] }]
        : [],
      ...content.contentByVariantId[externalVariantId],
    })),
  };
}

/** What an update answers. */
export function updatedProductOf(listing: ListingOnMarketplace, records: SellerRecords): object {
  return {
    id: listing.externalItemId,
    name: listing.title,
    price: listing.variants[0]?.price,
    status: { id: contentOf(listing).status },
    inStock: listing.variants.some(({ quantity }) => quantity > 0),
    updatedAt: secondsOf(listing.updatedAt),
    variants: listing.variants.map(({ externalVariantId, name, quantity }) => ({
      id: externalVariantId,
      name: name ?? '',
      quantity,
      stockSnapshotId: stockSnapshotIdOf(records, externalVariantId),
    })),
  };
}

const ORDER_STATUS_BY_PROGRESS = {
  [TradeProgress.IN_PROGRESS]: 'STATUS_WAITING_SHIPPING',
  [TradeProgress.COMPLETED]: 'STATUS_COMPLETED',
  [TradeProgress.CANCELLED]: 'STATUS_CANCELED',
};

export function ordersOf(
  records: SellerRecords,
  position: PagePosition,
  statuses: readonly string[],
): object {
  const idOf = ({ externalSaleId }: TradeOnMarketplace) => externalSaleId;
  return connectionOf(records.trades, position, idOf, (trade) =>
    statuses.includes(ORDER_STATUS_BY_PROGRESS[trade.progress])
      ? orderOf(trade, records, () => null)
      : null,
  );
}

export function displayIdOf({ externalSaleId }: TradeOnMarketplace): string {
  return `order_${externalSaleId}`;
}

/** An order has one line here. */
export function orderOf(
  trade: TradeOnMarketplace,
  { listings }: SellerRecords,
  assetUrlOf: (assetId: string) => string | null,
): object {
  const listing = listings.find(({ externalItemId }) => externalItemId === trade.externalItemId);
  const variant = listing?.variants.find(
    ({ externalVariantId }) => externalVariantId === trade.externalVariantId,
  );
  const assetId = listing && contentOf(listing).assetIds[0];
  const line = {
    lineId: 1,
    productId: trade.externalItemId,
    variant: { id: trade.externalVariantId, name: variant?.name ?? '' },
    quantity: trade.quantity,
    price: trade.soldPrice / trade.quantity,
    name: listing?.title ?? '',
    asset: assetId ? { id: assetId, imageUrl: assetUrlOf(assetId) } : null,
  };
  return {
    id: trade.externalSaleId,
    displayId: displayIdOf(trade),
    openedAt: secondsOf(trade.orderedAt),
    status: ORDER_STATUS_BY_PROGRESS[trade.progress],
    totalPrice: trade.soldPrice,
    shippingSegments: [{ orderProducts: [line] }],
    orderProducts: [line],
  };
}

export function secondsOf(time: Date): number {
  return Math.floor(time.getTime() / 1000);
}
