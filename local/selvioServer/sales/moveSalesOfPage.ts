import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { endIncompleteBundles } from '../messages/endIncompleteBundles.ts';
import { notificationsOf, notify } from '../notifications/notify.ts';
import type { Product } from '../products/product.ts';
import type { PagePlace } from './sellFromPage.ts';
import { findVariation, isPerhapsCountedSince, putBack, takeFromStock } from './soldPieces.ts';
import type { Trade } from './trade.ts';
import { isSoldFrom } from './tradeLookup.ts';

/**
 * The page has sold another product's pieces all along: these are taken from that one, and the ones that were
 * taken here are back. A cancelled sale stays, and so does the question where its piece is, unless that is gone
 * for good. Gives whether any sale went.
 */
export function moveSalesOfPage(
  surroundings: ListingSurroundings,
  { page, product, setting }: PagePlace,
  target: Product,
  variationIdOf: (listedVariationId: number) => number,
): boolean {
  const { seller } = surroundings;
  const isCounted = (trade: Trade) =>
    trade.cancellation !== null && isPerhapsCountedSince(seller, trade, trade.soldAt);
  const toMove = product.trades.flatMap((trade) => {
    const listed = page.listedVariations.find((one) => one.variationId === trade.variationId);
    return listed && isSoldFrom(page, trade) && !isCounted(trade)
      ? [{ trade, variationId: variationIdOf(listed.listedVariationId) }]
      : [];
  });
  // Where two buyers got one piece's worth of stock, the other piece was this page's: none comes back.
  const uncounted = product.trades.filter(
    ({ cancellation, uncountedPieces }) => cancellation === null && uncountedPieces.length > 0,
  );
  for (const trade of uncounted) trade.shortages.push(...trade.uncountedPieces.splice(0));
  const movedIds = toMove.map(({ trade }) => trade.saleId);
  product.trades = product.trades.filter(({ saleId }) => !movedIds.includes(saleId));
  for (const { trade, variationId } of toMove) {
    const { cancellation, saleId, shortages } = trade;
    const quantity = cancellation?.missingQuantity ?? trade.quantity;
    const missing = shortages.reduce((total, one) => total + one.quantity, 0);
    putBack(seller, { variationId: trade.variationId, quantity: quantity - missing });
    const stockBefore = findVariation(seller, variationId)?.variation.stock ?? null;
    const shortage = takeFromStock(seller, { variationId, quantity });
    const isSoldTwice = shortage > 0 && !cancellation;
    target.trades.push({
      ...trade,
      variationId,
      stockBefore,
      shortages: isSoldTwice ? [{ variationId, quantity: shortage }] : [],
      cancellation: cancellation && { ...cancellation, missingQuantity: quantity - shortage },
    });
    for (const one of notificationsOf(seller).notifications) {
      if (one.kind !== 'SOLD' || one.saleId !== saleId) continue;
      Object.assign(one, { productId: target.productId, variationId });
    }
    if (!isSoldTwice) continue;
    notify(surroundings, {
      kind: 'DOUBLE_SALE',
      title: '在庫より多く売れました',
      productId: target.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
      saleId,
      variationId,
    });
  }
  for (const trade of uncounted) trade.uncountedPieces = trade.shortages.splice(0);
  endIncompleteBundles(
    surroundings,
    toMove.map((one) => one.variationId),
  );
  return toMove.length > 0;
}
