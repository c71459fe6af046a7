import type { z } from 'zod';
import { variationIdsOn } from '../listings/listing.ts';
import type { findPage } from '../listings/listingLookup.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { newId, type ServerState } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import { type Trade, tradeRecord } from './trade.ts';

export type PagePlace = NonNullable<ReturnType<typeof findPage>>;

type Sale = Omit<z.input<typeof tradeRecord>, 'saleId' | 'listingPageId'>;

/**
 * Keeps a sale and takes it from the stock. That the pages elsewhere have to follow is seen from there.
 * `shortage`: so many pieces were sold though there were none left.
 */
export function sellFromPage(
  state: ServerState,
  { page, product, setting }: PagePlace,
  sale: Sale,
): { readonly trade: Trade; readonly shortage: number } {
  const trade = tradeRecord.parse({
    ...sale,
    saleId: newId(state),
    listingPageId: page.listingPageId,
  });
  const sets = trade.quantity;
  const taken = [
    { variationId: trade.variationId, quantity: sets },
    ...(product.bundleComponents ?? []).map(({ quantityPerSet, variationId }) => ({
      variationId,
      quantity: quantityPerSet * sets,
    })),
  ];
  const shortages = taken.map((one) => takeFromStock(state, one));
  const isSoldOut = variationIdsOn(page).every((id) =>
    product.variations.every(({ stock, variationId }) => variationId !== id || stock === 0),
  );
  if (!PLATFORMS[setting.platformCode].hasQuantity || isSoldOut) {
    page.state = 'ENDED';
    page.stopCause = 'SOLD';
    page.endedAt ??= trade.soldAt;
  }
  product.trades.push(trade);
  return { trade, shortage: Math.max(...shortages) };
}

/** Gives how many pieces were missing. */
function takeFromStock(
  { sellers }: ServerState,
  { quantity, variationId }: { readonly variationId: number; readonly quantity: number },
): number {
  const isIt = (one: { readonly variationId: number }) => one.variationId === variationId;
  for (const { products } of sellers) {
    const product = products.find(({ variations }) => variations.some(isIt));
    const variation = product?.variations.find(isIt);
    if (!product || !variation) continue;
    const missing = Math.max(0, quantity - variation.stock);
    changeStock(product, variationId, variation.stock - quantity);
    return missing;
  }
  return 0; // its product was deleted for good
}
