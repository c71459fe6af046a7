import { type ListingPlace, snapshotsLike } from '../imports/similarListings.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { notify } from '../notifications/notify.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { settled } from '../settled.ts';

/** What the seller has listed without Selvio goes on selling the last piece, and nobody ends it. */
export function tellOfUnknownListings(
  surroundings: ListingSurroundings,
  product: Product,
  unknownSales: readonly ListingPlace[],
): void {
  if (variationsInUse(product).some(({ stock }) => stock > 0)) return;
  const seller = settled(surroundings.seller);
  const isSold = ({ externalItemId, platformAccountId }: ListingPlace) =>
    unknownSales.some(
      (one) => one.externalItemId === externalItemId && one.platformAccountId === platformAccountId,
    );
  const accountIds = snapshotsLike(seller, product)
    .filter((one) => !isSold(one))
    .map(({ platformAccountId }) => platformAccountId);
  for (const platformAccountId of new Set(accountIds)) {
    const { platformCode } = platformAccountOf(seller, platformAccountId);
    notify(surroundings, {
      kind: 'ONLY_NOTIFIED_FAILURES',
      title: `${PLATFORMS[platformCode].name}に同じ商品の出品が残っていないか確かめてください`,
      bodyTexts: [
        'Selvio に紐付けていない出品は、売れても取り下げられません。残っていれば、フリマで取り下げてください。',
      ],
      productId: product.productId,
      platformCode,
      platformAccountId,
    });
  }
}
