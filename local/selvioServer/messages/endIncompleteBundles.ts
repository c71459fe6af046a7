import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { notify } from '../notifications/notify.ts';
import { findVariation } from '../sales/soldPieces.ts';
import { changeStock } from '../stock/changeStock.ts';

/** What a buyer took elsewhere can't be sent with a bundle: nobody is to buy that any more. */
export function endIncompleteBundles(
  surroundings: ListingSurroundings,
  soldVariationIds: readonly number[],
): void {
  const { seller } = surroundings;
  const incomplete = seller.products.filter(({ bundleComponents }) =>
    bundleComponents?.some(
      ({ quantityPerSet, variationId }) =>
        soldVariationIds.includes(variationId) &&
        (findVariation(seller, variationId)?.variation.stock ?? 0) < quantityPerSet,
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
        '中の商品がほかで売れました。購入者へのご連絡は、フリマのアプリで行ってください。',
      ],
      productId: bundle.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
    });
  }
}
