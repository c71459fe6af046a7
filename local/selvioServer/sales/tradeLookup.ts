import type { ListingPage } from '../listings/listing.ts';
import { findPage } from '../listings/listingLookup.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import type { Trade } from './trade.ts';

export type TradePlace = { readonly product: Product; readonly trade: Trade };

export function findTrade(seller: SellerState, saleId: number): TradePlace | null {
  return findTradeBy(seller, (trade) => trade.saleId === saleId);
}

export function findTradeOfCancellation(
  seller: SellerState,
  saleCancellationId: number,
): TradePlace | null {
  return findTradeBy(
    seller,
    ({ cancellation }) => cancellation?.saleCancellationId === saleCancellationId,
  );
}

/** Earliest first. A page that has moved leaves them with the product whose pieces they took. */
export function tradesOfPage(
  { products }: SellerState,
  { listingPageId }: Pick<ListingPage, 'listingPageId'>,
): readonly TradePlace[] {
  const isOfPage = (trade: Trade) => trade.listingPageId === listingPageId;
  return products
    .filter(({ trades }) => trades.some(isOfPage))
    .flatMap((product) => product.trades.filter(isOfPage).map((trade) => ({ product, trade })))
    .sort((one, other) => one.trade.saleId - other.trade.saleId);
}

/** Whether the stock lacks what was sold from the page, as far as anybody knows. */
export function isSoldFrom(
  { listingPageId }: Pick<ListingPage, 'listingPageId'>,
  { cancellation, ...trade }: Trade,
): boolean {
  if (trade.listingPageId !== listingPageId) return false;
  return (
    !cancellation || (cancellation.stockReturnState === 'KEPT' && cancellation.missingQuantity > 0)
  );
}

/** For whoever goes through all pages: a search for each one would take long with thousands of products. */
export function tradesByPageIdOf({
  products,
}: SellerState): ReadonlyMap<number | null, readonly Trade[]> {
  return Map.groupBy(
    products.flatMap(({ trades }) => trades),
    ({ listingPageId }) => listingPageId,
  );
}

/** The page may belong to another product by now. */
export function findPageOfTrade(
  seller: SellerState,
  { product, trade: { listingPageId } }: TradePlace,
): ReturnType<typeof findPage> {
  if (listingPageId === null) return null;
  const isIt = (page: ListingPage) => page.listingPageId === listingPageId;
  const setting = product.listingSettings.find(({ pages }) => pages.some(isIt));
  const page = setting?.pages.find(isIt);
  return setting && page ? { page, product, setting } : findPage(seller, listingPageId);
}

/** As the marketplace names it. Where only the sold page was seen, that had one variant, named as the item. */
export function namesOfTrade(
  { externalItemId, urlId }: ListingPage,
  { externalSaleId, externalVariantId }: Trade,
) {
  return {
    external_item_id: externalItemId,
    url_id: urlId ?? externalItemId,
    external_variant_id: externalVariantId ?? externalItemId,
    external_sale_id: externalSaleId,
  };
}

function findTradeBy(
  { products }: SellerState,
  isIt: (trade: Trade) => boolean,
): TradePlace | null {
  const product = products.find(({ trades }) => trades.some(isIt));
  const trade = product?.trades.find(isIt);
  return product && trade ? { product, trade } : null;
}
