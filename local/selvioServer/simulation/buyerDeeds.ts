import type { Deed } from './deed.ts';
import { ListingState, OrderState } from './marketplace.ts';
import type { Shop } from './shop.ts';

const MINUTE = 60_000;
/** Sales are looked for every two minutes, and what sells the thing elsewhere ends right after. */
const LONGEST_SALE_ELSEWHERE = 8 * MINUTE;

export const buy: Deed = (shop) => {
  const offers = shop.marketplaces.flatMap((marketplace) =>
    marketplace.offers.map((offer) => ({ ...offer, marketplace })),
  );
  if (offers.length === 0) return null;
  const { listing, marketplace, variant } = shop.random.pick(offers);
  const left = shop.piecesOf(variant.variationId);
  if (left <= 0) {
    const isKnown =
      !listing.isMadeByHand &&
      !isSoldUnseen(shop, variant.variationId) &&
      shop.isKnownFor(LONGEST_SALE_ELSEWHERE, variant.variationId);
    // The buyer is spared, so that one fault doesn't hide the next.
    if (isKnown) {
      shop.break(`${listing.externalItemId} sells what is gone`);
    }
    return null;
  }
  const quantity = shop.random.between(1, Math.min(left, variant.quantity));
  marketplace.buy(listing, variant, quantity);
  shop.addPieces(variant.variationId, -quantity);
  return `${listing.externalItemId} ${listing.title} × ${quantity}`;
};

/** From a listing that the seller has made by hand and not linked. */
const isSoldUnseen = (shop: Shop, variationId: number): boolean =>
  shop.marketplaces.some(({ orders }) =>
    orders.some(
      ({ listing, variant }) =>
        variant.variationId === variationId && !shop.isKnownToSelvio(listing),
    ),
  );

export const cancelOrder: Deed = (shop) => {
  const order = shop.pickOrder(OrderState.IN_PROGRESS);
  if (!order) return null;
  const { listing, quantity, variant } = order;
  const { platform, platformCode } = shop.marketplaceOf(listing.platformCode);
  shop.marketplaceOf(platformCode).settle(order, OrderState.CANCELLED);
  shop.addPieces(variant.variationId, quantity);
  // An auction stays as it ended; others leave the page to the seller, or drop it.
  if (listing.state === ListingState.SOLD && platformCode !== 'YAHOO_AUCTION') {
    const isKept = platform.canResumePages && shop.random.happens(0.7);
    listing.state = isKept ? ListingState.STOPPED : ListingState.ENDED;
    if (isKept) variant.quantity = 1;
  }
  return `${listing.externalItemId}, now ${listing.state}`;
};

export const completeOrder: Deed = (shop) => {
  const order = shop.pickOrder(OrderState.IN_PROGRESS);
  if (!order) return null;
  shop.marketplaceOf(order.listing.platformCode).settle(order, OrderState.COMPLETED);
  return order.listing.externalItemId;
};
