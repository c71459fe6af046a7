import { type Product, type Variation, variationsInUse } from '../products/product.ts';
import { shortageOf } from '../sales/soldPieces.ts';
import type { Deed } from './deed.ts';
import type { Shop } from './shop.ts';

/** The seller finds another piece, or breaks one. */
export const changeStock: Deed = (shop) => {
  const product = shop.pickProduct();
  const variation = shop.random.pick(variationsInUse(product));
  const { stock, variationId } = variation;
  // A buyer waits for the next piece.
  if (shop.piecesOf(variationId) < 0 || shortageOf(shop.server.seller, variationId) > 0)
    return null;
  if (stock === 0) return restock(shop, product, variation);
  const change = shop.random.happens(0.3) && shop.piecesOf(variationId) > 0 ? -1 : 1;
  const answer = shop.press(`api/variations/${variationId}/change-stock/`, {
    stock_before: stock,
    stock_after: stock + change,
    device_id: null,
    is_page_ending_confirmed: true,
  });
  if (answer.isDone) shop.addPieces(variationId, change);
  return `${variationId} from ${stock} by ${change}: ${answer.outcome}`;
};

/** Selvio asks where the new piece is to be sold, and ticks where it was before. */
function restock(shop: Shop, product: Product, { variationId }: Variation): string {
  const switches = product.listingSettings
    .flatMap((setting) => setting.switches)
    .filter((one) => one.variationId === variationId);
  const [first, ...others] = switches.filter(({ isLeftOut, isOn }) => isOn && !isLeftOut);
  const ticked = first ? [first, ...others.filter(() => shop.random.happens(0.9))] : [];
  const answer = shop.press(`api/variations/${variationId}/restore-stock-from-zero/`, {
    stock_before: 0,
    stock_after: 1,
    listing_switch_ids_to_list: ticked.map(({ listingSwitchId }) => listingSwitchId),
    device_id: null,
  });
  if (answer.isDone) shop.addPieces(variationId, 1);
  return `${variationId} again, for ${ticked.length} of ${switches.length}: ${answer.outcome}`;
}

/** Which marketplaces get the last pieces. */
export const allocate: Deed = (shop) => {
  const product = shop.pickProduct();
  const { allocation, variationId } = shop.random.pick(variationsInUse(product));
  const path = `api/variations/${variationId}`;
  if (allocation.isEnabled) {
    const body = { is_page_ending_confirmed: true };
    return `${variationId} off: ${shop.press(`${path}/disable-detailed-allocation/`, body).outcome}`;
  }
  const priority_order = product.listingSettings
    .flatMap(({ switches }) => switches)
    .filter((one) => one.variationId === variationId && shop.random.happens(0.6))
    .map((one) => ({ listing_switch_id: one.listingSwitchId, entered_quantity: 1 }));
  if (priority_order.length === 0) return null;
  const body = { priority_order, is_page_ending_confirmed: true };
  const { outcome } = shop.press(`${path}/save-detailed-allocation/`, body);
  return `${variationId} to ${priority_order.length}: ${outcome}`;
};

/** Buyers are to see fewer. */
export const changeApparentStock: Deed = (shop) => {
  const { variationId } = shop.random.pick(variationsInUse(shop.pickProduct()));
  const apparent_stock_quantity = shop.random.pick([null, 1, 2]);
  const { outcome } = shop.press(`api/variations/${variationId}/change-apparent-stock/`, {
    apparent_stock_quantity,
    is_page_ending_confirmed: true,
  });
  return `${variationId} ${apparent_stock_quantity}: ${outcome}`;
};

/** A buyer has sent it back, and it can be sold again. */
export const takeBackReturn: Deed = (shop) => {
  const trades = shop.products
    .flatMap((product) => product.trades)
    .filter(({ cancellation, tradeState }) => tradeState === 'COMPLETED' && !cancellation);
  if (trades.length === 0) return null;
  const { quantity, saleId, variationId } = shop.random.pick(trades);
  const { isDone, outcome } = shop.press(`api/sales/${saleId}/register-return/`);
  if (isDone) shop.takeBack(variationId, quantity);
  return `${variationId}: ${outcome}`;
};
