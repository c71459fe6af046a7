import type { Deed } from './deed.ts';
import { type Listing, ListingEnding, ListingState } from './marketplace.ts';
import type { Shop } from './shop.ts';

// What the seller does on the marketplaces' own pages.

export const endByHand: Deed = (shop) => {
  const listing = pickOpen(shop);
  if (!listing) return null;
  shop.marketplaceOf(listing.platformCode).end(listing, ListingEnding.SELLER);
  return listing.externalItemId;
};

export const letAuctionEnd: Deed = (shop) => {
  const listing = pickOpen(shop, ({ platformCode }) => platformCode === 'YAHOO_AUCTION');
  if (!listing) return null;
  shop.marketplaceOf(listing.platformCode).end(listing, ListingEnding.EXPIRY);
  return listing.externalItemId;
};

export const stopByHand: Deed = (shop) => {
  const listing = pickOpen(
    shop,
    ({ platformCode }) => shop.marketplaceOf(platformCode).platform.canResumePages,
  );
  if (!listing) return null;
  listing.state = ListingState.STOPPED;
  return listing.externalItemId;
};

export const changePriceByHand: Deed = (shop) => {
  const listing = pickOpen(shop);
  if (!listing) return null;
  for (const variant of listing.variants) variant.price += 10;
  return listing.externalItemId;
};

export const resumeByHand: Deed = (shop) => {
  const stopped = shop.marketplaces
    .flatMap(({ listings }) => listings)
    .filter(
      ({ state, variants }) =>
        state === ListingState.STOPPED &&
        variants.every(({ variationId }) => shop.piecesOf(variationId) > 0),
    );
  if (stopped.length === 0) return null;
  const listing = shop.random.pick(stopped);
  listing.state = ListingState.OPEN;
  return listing.externalItemId;
};

/** Copied from a listing that has ended, where nothing else sells it. */
export const listAnewByHand: Deed = (shop) => {
  const ended = shop.marketplaces.flatMap((marketplace) =>
    marketplace.listings
      .filter(
        ({ ending, variants: [only, ...others] }) =>
          [ListingEnding.SELLER, ListingEnding.EXPIRY].some((one) => one === ending) &&
          others.length === 0 &&
          only !== undefined &&
          shop.piecesOf(only.variationId) > 0 &&
          !marketplace.offers.some(({ variant }) => variant.variationId === only.variationId),
      )
      .map((listing) => ({ listing, marketplace })),
  );
  if (ended.length === 0) return null;
  const { listing, marketplace } = shop.random.pick(ended);
  const copy = marketplace.list({
    title: shop.random.happens(0.8) ? listing.title : `${listing.title} 値下げ`,
    isMadeByHand: true,
    variants: listing.variants.map(({ price, variationId }) => ({
      price,
      variationId,
      quantity: 1,
    })),
  });
  return `${copy.externalItemId} ${copy.title}`;
};

function pickOpen(shop: Shop, isMeant: (listing: Listing) => boolean = () => true): Listing | null {
  const open = shop.marketplaces
    .flatMap(({ offers }) => offers.map(({ listing }) => listing))
    .filter(isMeant);
  return open.length > 0 ? shop.random.pick(open) : null;
}
