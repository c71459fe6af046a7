import { listingSnapshotsOf } from '../imports/listingSnapshots.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { comparableTitleOf } from '../products/duplicateProducts.ts';
import type { Product } from '../products/product.ts';
import type { Trade } from '../sales/trade.ts';
import { tradesByPageIdOf } from '../sales/tradeLookup.ts';
import type { SellerState } from '../sellerState.ts';
import type { Settlement } from './settlements.ts';
import { japanDateOf } from './sourceSettlement.ts';

export type SettlementMatch = {
  readonly trades: readonly Trade[];
  readonly products: readonly Product[];
  /** Whether the settlement names the sale or the listing. Otherwise the products only look right. */
  readonly isProductCertain: boolean;
};

/**
 * Finds what a settlement is for. Make one for each answer: it looks through all products once. A settlement's
 * account may be that of another marketplace, through which the sale was paid.
 */
export function newSettlementMatching(
  seller: SellerState,
): (settlement: Settlement) => SettlementMatch {
  const places = new Map<string, { product: Product; trades: Trade[] }>();
  const put = (key: string, product: Product, trades: readonly Trade[]) => {
    const place = places.get(key) ?? { product, trades: [] };
    place.trades.push(...trades.filter((one) => !place.trades.includes(one)));
    places.set(key, place);
  };
  const tradesByPageId = tradesByPageIdOf(seller);
  const titlesSeen = new Map(
    listingSnapshotsOf(seller).snapshots.map((one) => [one.externalItemId, one.title]),
  );
  const soldByLook = new Map<string, { openedOn: string; product: Product; trade: Trade }[]>();
  for (const product of seller.products) {
    for (const { pages, platformCode } of product.listingSettings) {
      for (const { externalItemId, listingPageId, openedAt, urlId } of pages) {
        const trades = tradesByPageId.get(listingPageId) ?? [];
        for (const trade of trades) {
          if (trade.externalSaleId !== null) {
            put(`${platformCode} ${trade.externalSaleId}`, product, [trade]);
          }
          if (platformCode === 'RAKUMA' && !isCalledOff(trade)) {
            // Selvio may have heard of the page only after its sale.
            const times = [openedAt ?? 0, trade.soldAt].map((time) => new Date(time).getTime());
            const openedOn = japanDateOf(Math.min(...times) / 1000);
            // An imported listing keeps its own title, whatever its product is called.
            const titles = [trade.title, titlesSeen.get(externalItemId) ?? trade.title];
            const looks = titles.map((title) => lookOf('RAKUMA', title ?? '', trade.soldPrice));
            for (const look of new Set(looks)) {
              soldByLook.set(look, [...(soldByLook.get(look) ?? []), { openedOn, product, trade }]);
            }
          }
        }
        for (const id of new Set([externalItemId, urlId])) {
          if (id !== null) put(`${platformCode} ${id}`, product, trades);
        }
      }
    }
  }
  const productsByName = Map.groupBy(
    seller.products.filter(({ isDeleted }) => !isDeleted),
    ({ name }) => comparableTitleOf(name),
  );
  return ({ dates, grossAmount, platformCode, productName, saleReferenceId }) => {
    const place = places.get(`${platformCode} ${saleReferenceId}`);
    if (place) return { trades: place.trades, products: [place.product], isProductCertain: true };
    if (!productName) return { trades: [], products: [], isProductCertain: false };
    const alike = soldByLook.get(lookOf(platformCode, productName, grossAmount)) ?? [];
    // A settlement that was paid before the page was there is for another sale.
    const soldAlike = alike.filter(
      ({ openedOn }) => dates.completed === null || openedOn <= dates.completed,
    );
    const sold =
      soldAlike.length > 0
        ? soldAlike
        : (soldByLook.get(lookOf(platformCode, '', grossAmount)) ?? []).filter(({ trade }) =>
            isSoldShortlyBefore(trade, dates.completed),
          );
    return {
      trades: sold.map(({ trade }) => trade),
      products:
        sold.length > 0
          ? [...new Set(sold.map(({ product }) => product))]
          : (productsByName.get(comparableTitleOf(productName)) ?? []),
      isProductCertain: false,
    };
  };
}

/** Rakuma's settlements name an order whose id no sale tells, so title and price tell which sale it is. */
const lookOf = (code: PlatformCode, title: string, price: number | null) =>
  `${code} ${comparableTitleOf(title)} ¥${price}`;

/** Beside the price, only this tells a sale whose title nobody knows. */
function isSoldShortlyBefore({ soldAt }: Trade, completedOn: string | null): boolean {
  const soldOn = japanDateOf(Date.parse(soldAt) / 1000);
  if (completedOn === null || soldOn > completedOn) return false;
  return Date.parse(completedOn) - Date.parse(soldOn) <= LONGEST_TRADE_MILLISECONDS;
}

const LONGEST_TRADE_MILLISECONDS = 30 * 24 * 60 * 60 * 1000;

/** Before its money came. */
function isCalledOff({ cancellation }: Trade): boolean {
  return cancellation !== null && cancellation.cause !== 'RETURNED';
}
