import type { PlatformCode } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import { newId, type ServerState } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import { type Trade, tradeRecord } from './trade.ts';

/**
 * One piece of the product's first variation in stock has been sold on a marketplace. That the pages
 * elsewhere have to follow is seen from the stock.
 */
export function recordSale(
  state: ServerState,
  product: Product,
  { on, at, soldPrice = product.basePrice }: SaleOnPlatform,
): Trade {
  const variation = product.variations.find(({ stock }) => stock > 0);
  const setting = product.listingSettings.find(({ platformCode }) => platformCode === on);
  const page = setting?.pages.find(({ state: pageState }) => pageState === 'OPEN');
  if (!variation || !page) throw new Error(`"${product.name}" is not on sale on ${on}.`);
  changeStock(product, variation.variationId, variation.stock - 1);
  // Only Mercari Shops sells several pieces on one page.
  if (on !== 'MERCARI_SHOPS' || variation.stock === 0) {
    page.state = 'ENDED';
    page.stopCause = 'SOLD';
  }
  const trade = tradeRecord.parse({
    saleId: newId(state),
    listingPageId: page.listingPageId,
    variationId: variation.variationId,
    soldPrice,
    soldAt: at.toISOString(),
  });
  product.trades.push(trade);
  return trade;
}

type SaleOnPlatform = {
  readonly on: PlatformCode;
  readonly at: Date;
  readonly soldPrice?: number;
};
