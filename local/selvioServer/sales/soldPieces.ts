import { derivedOnce } from '../derivedOnce.ts';
import type { ListingPage } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import type { Trade } from './trade.ts';

export type Pieces = { readonly variationId: number; readonly quantity: number };

/** What a sale takes from the stock: of several products, where they were sold together. */
export function piecesOf(
  { bundleComponents }: Product,
  { quantity, variationId }: Pick<Trade, 'quantity' | 'variationId'>,
): readonly Pieces[] {
  return (
    bundleComponents?.map((one) => ({
      variationId: one.variationId,
      quantity: one.quantityPerSet * quantity,
    })) ?? [{ variationId, quantity }]
  );
}

/** Gives how many pieces were missing. */
export function takeFromStock(seller: SellerState, { quantity, variationId }: Pieces): number {
  const found = findVariation(seller, variationId);
  if (!found) return 0; // its product was deleted for good
  const { product, variation } = found;
  const missing = Math.max(0, quantity - variation.stock);
  changeStock(product, variationId, variation.stock - quantity);
  return missing;
}

/** So that an order from before its listing's import can count: what was gone by then is not taken again. */
export function returnMissingPieces(
  seller: SellerState,
  { listedVariations }: ListingPage,
  { quantity, variationId }: Pieces,
): void {
  const listed = listedVariations.find((one) => one.variationId === variationId);
  const found = findVariation(seller, variationId);
  if (!listed || !found) return;
  const { piecesForEarlierOrders = 0 } = listed;
  const taken = Math.min(quantity, piecesForEarlierOrders);
  listed.piecesForEarlierOrders = piecesForEarlierOrders - taken;
  changeStock(found.product, variationId, found.variation.stock + quantity - taken);
}

/** Sales that lack a piece come first. Gives how many are in stock again. */
export function putBack(seller: SellerState, { quantity, variationId }: Pieces): number {
  const isIt = (one: Pieces) => one.variationId === variationId;
  const isShort = ({ shortages }: Trade) => shortages.some(isIt);
  let left = quantity;
  for (const { trades } of seller.products.filter((product) => product.trades.some(isShort))) {
    for (const trade of trades.filter(isShort)) {
      trade.shortages = trade.shortages.flatMap((one) => {
        if (!isIt(one)) return [one];
        const covered = Math.min(left, one.quantity);
        left -= covered;
        return covered < one.quantity ? [{ ...one, quantity: one.quantity - covered }] : [];
      });
    }
  }
  const found = findVariation(seller, variationId);
  if (!found || left === 0) return 0;
  changeStock(found.product, variationId, found.variation.stock + left);
  return left;
}

/** Who has entered a stock since the sale may have counted its piece, and sold it again. */
export function isPerhapsCountedSince(
  seller: SellerState,
  { variationId }: Pick<Pieces, 'variationId'>,
  soldAt: string,
): boolean {
  const { stockChangedAt = null } = findVariation(seller, variationId)?.variation ?? {};
  return stockChangedAt !== null && stockChangedAt > soldAt;
}

/** Pieces that were sold though there were none left, as far as nobody has settled it. */
export function shortageOf({ products }: SellerState, variationId: number): number {
  return shortagesOf(products, null).get(variationId) ?? 0;
}

const shortagesOf = derivedOnce(
  (products: SellerState['products'], _settings: null): ReadonlyMap<number, number> => {
    const total = new Map<number, number>();
    const isShort = ({ shortages }: Trade) => shortages.length > 0;
    for (const { trades } of products.filter((product) => product.trades.some(isShort))) {
      for (const { quantity, variationId } of trades.flatMap(({ shortages }) => shortages)) {
        total.set(variationId, (total.get(variationId) ?? 0) + quantity);
      }
    }
    return total;
  },
);

export function findVariation({ products }: SellerState, variationId: number) {
  const isIt = (one: { readonly variationId: number }) => one.variationId === variationId;
  const product = products.find(({ variations }) => variations.some(isIt));
  const variation = product?.variations.find(isIt);
  return product && variation ? { product, variation } : null;
}
