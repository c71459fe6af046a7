import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { notify } from '../notifications/notify.ts';
import { findVariation } from '../sales/soldPieces.ts';
import type { SellerState } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';

/**
 * After any change that may take pieces away. What was sold elsewhere or given up can't be sent with a bundle:
 * nobody is to buy that any more.
 */
export function endIncompleteBundles(
  surroundings: ListingSurroundings,
  variationIds: readonly number[],
): void {
  const { seller } = surroundings;
  const incomplete = seller.products.filter(({ bundleComponents }) =>
    bundleComponents?.some(
      ({ quantityPerSet, variationId }) =>
        variationIds.includes(variationId) &&
        sellablePiecesOf(seller, variationId) < quantityPerSet,
    ),
  );
  for (const bundle of incomplete) {
    const setting = bundle.listingSettings.find(({ pages }) =>
      pages.some(({ state }) => state !== 'ENDED'),
    );
    const [variation] = bundle.variations;
    if (!setting || !variation || variation.stock === 0) continue;
    changeStock(bundle, variation.variationId, 0);
    notify(surroundings, {
      kind: 'BUNDLE_CLOSED_UNSOLD',
      title: 'まとめ商品の出品を終えます',
      bodyTexts: [
        '中の商品の在庫がなくなりました。購入者へのご連絡は、フリマのアプリで行ってください。',
      ],
      productId: bundle.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
    });
  }
}

function sellablePiecesOf(seller: SellerState, variationId: number): number {
  const found = findVariation(seller, variationId);
  return found && !found.product.isTrashed && !found.variation.isDeleted
    ? found.variation.stock
    : 0;
}
