import { isStillInSellingList } from '../executor/reconcileReads.ts';
import { type ListingPlace, snapshotsLike } from '../imports/similarListings.ts';
import { variationIdsOn } from '../listings/listing.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { notify } from '../notifications/notify.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import { platformAccountOf, settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';

/** What the seller has listed without Selvio goes on selling the last piece, and nobody ends it. */
export function tellOfListingsLeft(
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
  const places = [
    ...snapshotsLike(seller, product).filter(
      (one) => !isSold(one) && isStillInSellingList(seller, one),
    ),
    ...settingsEndedByHand(seller, product),
  ];
  for (const platformAccountId of new Set(places.map((one) => one.platformAccountId))) {
    const { platformCode } = platformAccountOf(seller, platformAccountId);
    notify(surroundings, {
      kind: 'ONLY_NOTIFIED_FAILURES',
      title: `${PLATFORMS[platformCode].name}に同じ商品の出品が残っていないか確かめてください`,
      bodyTexts: [
        'Selvio に紐付けていない出品は、売れても取り下げられません。残っていれば、フリマで取り下げるか、商品のいちばん下の「ID 紐付け」で紐付けて「在庫 0 のまま出品を終える」を選んでください。',
      ],
      productId: product.productId,
      platformCode,
      platformAccountId,
    });
  }
}

/** Whoever deletes a listing on the marketplace mostly lists it anew there, which no list has told yet. */
const settingsEndedByHand = (seller: SellerState, product: Product) =>
  settingsInUseOf(seller, product).filter(({ pages }) =>
    variationsInUse(product).some(({ variationId }) => {
      const page = pages.findLast((one) => variationIdsOn(one).includes(variationId));
      return page?.state === 'ENDED' && page.stopCause === 'EXTERNAL';
    }),
  );
