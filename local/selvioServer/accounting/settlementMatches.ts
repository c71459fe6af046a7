import { wholeTitleOf } from '../listings/pageContent.ts';
import { comparableTitleOf } from '../products/duplicateProducts.ts';
import type { Product } from '../products/product.ts';
import type { Trade } from '../sales/trade.ts';
import { tradesByPageIdOf } from '../sales/tradeLookup.ts';
import type { SellerState } from '../sellerState.ts';
import type { Settlement } from './settlements.ts';

export type SettlementMatch = {
  readonly trades: readonly Trade[];
  readonly products: readonly Product[];
  /** By the sale or the listing; otherwise by what it looks like. */
  readonly isProductCertain: boolean;
};

/**
 * Finds what a settlement is for. For one answer: it looks through all products once. Its account may be that
 * of another marketplace, through which the sale was paid.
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
  for (const product of seller.products) {
    for (const setting of product.listingSettings) {
      const { pages, platformCode } = setting;
      for (const { externalItemId, listingPageId, urlId } of pages) {
        const trades = tradesByPageId.get(listingPageId) ?? [];
        for (const trade of trades) {
          if (trade.externalSaleId !== null) {
            put(`${platformCode} ${trade.externalSaleId}`, product, [trade]);
          }
          if (platformCode !== 'RAKUMA' || isCalledOff(trade)) continue;
          const sold = product.variations.find((one) => one.variationId === trade.variationId);
          const title = wholeTitleOf(product, setting, sold ?? null);
          put(lookOf(title, trade.soldPrice), product, [trade]);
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
  return ({ grossAmount, platformCode, productName, saleReferenceId }) => {
    const place = places.get(`${platformCode} ${saleReferenceId}`);
    if (place) return { trades: place.trades, products: [place.product], isProductCertain: true };
    const title = productName ?? '';
    const alike = platformCode === 'RAKUMA' ? places.get(lookOf(title, grossAmount)) : undefined;
    const products = title && productsByName.get(comparableTitleOf(title));
    return {
      trades: alike?.trades ?? [],
      products: products || (alike ? [alike.product] : []),
      isProductCertain: false,
    };
  };
}

/** Rakuma settles an order, which nothing names when it sells. */
const lookOf = (title: string, price: number | null) => `${comparableTitleOf(title)} ¥${price}`;

/** Before its money came. */
function isCalledOff({ cancellation }: Trade): boolean {
  return cancellation !== null && cancellation.cause !== 'RETURNED';
}
