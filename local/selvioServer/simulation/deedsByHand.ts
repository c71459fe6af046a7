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

function pickOpen(shop: Shop, isMeant: (listing: Listing) => boolean = () => true): Listing | null {
  const open = shop.marketplaces
    .flatMap(({ offers }) => offers.map(({ listing }) => listing))
    .filter(isMeant);
  return open.length > 0 ? shop.random.pick(open) : null;
}
