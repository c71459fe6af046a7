import type { z } from 'zod';
import type { ListingPage } from '../listings/listing.ts';
import type { findPage } from '../listings/listingLookup.ts';
import { keepLinkedPrices } from '../listings/mismatches.ts';
import { pageContentOf } from '../listings/pageContent.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState, type ServerState } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import { piecesOf, takeFromStock } from './soldPieces.ts';
import { type Trade, tradeRecord } from './trade.ts';

export type PagePlace = NonNullable<ReturnType<typeof findPage>>;

type Sale = Omit<z.input<typeof tradeRecord>, 'saleId' | 'listingPageId'>;

/** Keeps a sale and takes it from the stock. That the pages elsewhere have to follow is seen from there. */
export function sellFromPage(
  { seller, state }: { readonly seller: SellerState; readonly state: ServerState },
  { page, product, setting }: PagePlace,
  sale: Sale,
): Trade {
  const variation = product.variations.find(({ variationId }) => variationId === sale.variationId);
  const stockBefore = variation?.stock ?? null;
  const shortages = piecesOf(product, { ...sale, quantity: sale.quantity ?? 1 })
    .map((pieces) => ({ ...pieces, quantity: takeFromStock(seller, pieces) }))
    .filter(({ quantity }) => quantity > 0);
  // The set itself is gone too, beside what it was made of.
  if (product.bundleComponents && variation) changeStock(product, variation.variationId, 0);
  const settings = sellerSettingsOf(seller);
  const content = pageContentOf(product, setting, [sale.variationId], settings);
  const trade = tradeRecord.parse({
    ...sale,
    saleId: newId(state),
    listingPageId: page.listingPageId,
    title: page.lastSent && content.title,
    stockBefore,
    shortages,
  });
  if (PLATFORMS[setting.platformCode].hasQuantity) {
    // A page with a quantity stays, and is told what is left.
    forgetQuantity(page, sale.variationId);
  } else {
    page.state = 'ENDED';
    page.stopCause = 'SOLD';
    page.endedAt ??= trade.soldAt;
    keepLinkedPrices({ page, product, setting }, settings);
  }
  product.trades.push(trade);
  return trade;
}

/** Nobody knows whether the page was told its last quantity before or after an order. */
export function forgetQuantity({ lastSent }: ListingPage, variationId: number): void {
  const shown = lastSent?.variations.find((one) => one.variationId === variationId);
  if (shown) shown.quantity = null;
}
