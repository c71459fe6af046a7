import type { PlatformCode } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import type { ServerState } from '../sellerState.ts';
import { sellFromPage } from './sellFromPage.ts';
import type { Trade } from './trade.ts';

/** One piece of the product's first variation in stock has been sold on a marketplace. */
export function recordSale(
  state: ServerState,
  product: Product,
  { on, at, soldPrice = product.basePrice }: SaleOnPlatform,
): Trade {
  const variation = product.variations.find(({ stock }) => stock > 0);
  const setting = product.listingSettings.find(({ platformCode }) => platformCode === on);
  const page = setting?.pages.find(({ state: pageState }) => pageState === 'OPEN');
  if (!variation || !setting || !page) {
    throw new Error(`"${product.name}" is not on sale on ${on}.`);
  }
  const seller = state.sellers.find(({ products }) =>
    products.some(({ productId }) => productId === product.productId),
  );
  if (!seller) throw new Error(`"${product.name}" is in no catalogue.`);
  const sale = { variationId: variation.variationId, soldPrice, soldAt: at.toISOString() };
  return sellFromPage({ seller, state }, { page, product, setting }, sale);
}

type SaleOnPlatform = {
  readonly on: PlatformCode;
  readonly at: Date;
  readonly soldPrice?: number;
};
