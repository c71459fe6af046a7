import type { Deed } from './deed.ts';
import { ListingEnding, ListingState, type Order, OrderState } from './marketplace.ts';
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
    if (isKnown) shop.break(`${listing.externalItemId} sells what is gone`);
    // Two buyers may come within a minute, and one of them is disappointed. A third one is spared.
    if (isKnown || left < 0 || !shop.isKnownToSelvio(listing)) return null;
  }
  const quantity = shop.random.between(1, Math.min(Math.max(left, 1), variant.quantity));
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
  return order && cancel(shop, order);
};

/** Gives what has become of the listing. */
export function cancel(shop: Shop, order: Order): string {
  const { listing, quantity, variant } = order;
  const marketplace = shop.marketplaceOf(listing.platformCode);
  marketplace.settle(order, OrderState.CANCELLED);
  order.isUnfilled = shop.piecesOf(variant.variationId) < 0;
  shop.addPieces(variant.variationId, quantity);
  // An auction stays as it ended; others leave the page to the seller, or drop it.
  if (listing.state === ListingState.SOLD && listing.platformCode !== 'YAHOO_AUCTION') {
    const isKept = marketplace.platform.canResumePages && shop.random.happens(0.7);
    listing.state = isKept ? ListingState.STOPPED : ListingState.ENDED;
    if (isKept) variant.quantity = 1;
  }
  return `${listing.externalItemId}, now ${listing.state}`;
}

export const completeOrder: Deed = (shop) => {
  const order = shop.pickOrder(OrderState.IN_PROGRESS);
  if (!order) return null;
  shop.marketplaceOf(order.listing.platformCode).settle(order, OrderState.COMPLETED);
  return order.listing.externalItemId;
};

/** A buyer wants several things together, and comes for them a little later, or not at all. */
export const buyTogether: Deed = (shop) => {
  const marketplace = shop.marketplaces.find((one) => one.platformCode === 'YAHOO_FURIMA');
  const [first, ...others] = (marketplace?.offers ?? []).filter(
    ({ listing, variant }) =>
      shop.piecesOf(variant.variationId) > 0 && shop.isKnownToSelvio(listing),
  );
  const second = others.find(({ variant }) => variant.variationId !== first?.variant.variationId);
  if (!marketplace || !first || !second) return null;
  const parts = [first.listing, second.listing];
  for (const part of parts) part.state = ListingState.HELD;
  const bundle = marketplace.list({
    title: 'まとめ買い',
    isMadeByHand: true,
    parts,
    variants: [{ variationId: 0, price: first.variant.price + second.variant.price, quantity: 1 }],
  });
  const wanted = [first, second].map(({ variant }) => variant.variationId);
  const [bundleVariant] = bundle.variants;
  shop.time.runAfter(shop.random.between(1, 15) * MINUTE, () => {
    if (bundle.state !== ListingState.OPEN || !bundleVariant) return;
    const isBought = shop.random.happens(0.7) && wanted.every((id) => shop.piecesOf(id) > 0);
    shop.tell(`${bundle.externalItemId} is ${isBought ? 'bought' : 'wanted no more'}`);
    if (!isBought) return marketplace.end(bundle, ListingEnding.EXPIRY);
    marketplace.buy(bundle, bundleVariant, 1);
    for (const id of wanted) shop.addPieces(id, -1);
  });
  return `${parts.map(({ externalItemId }) => externalItemId)} as ${bundle.externalItemId}`;
};
