import { ListingState } from './executorPorts.ts';
import { hasPagesWithStock } from './platformAccounts.ts';
import type { SeededRandom } from './seededRandom.ts';
import { stockOf } from './serverRecords.ts';
import type { SimulatedWorld } from './simulatedWorld.ts';

/** Gives false when there is nothing yet that it could happen to. */
export type RareSale = (world: SimulatedWorld, random: SeededRandom) => boolean;

/** What buyers, the seller and marketplaces seldom do, with random numbers of its own. */
export const RARE_SALES: readonly RareSale[] = [putBackOnSale, sellSeveralPieces, addPieces];

/** An order comes to nothing, and the marketplace goes on selling the item by itself. */
function putBackOnSale({ log, marketplaces }: SimulatedWorld, random: SeededRandom): boolean {
  const sold = listingsOf(marketplaces, ListingState.SOLD);
  if (sold.length === 0) return false;
  const { listing, marketplace } = random.pick(sold);
  log?.(`${listing.externalItemId} is back on sale`);
  marketplace.putBackOnSale(listing.externalItemId);
  return true;
}

function sellSeveralPieces({ log, marketplaces }: SimulatedWorld, random: SeededRandom): boolean {
  const offers = listingsOf(marketplaces, ListingState.OPEN)
    .filter(({ marketplace }) => hasPagesWithStock(marketplace.platformCode))
    .flatMap(({ listing, marketplace }) =>
      listing.variants
        .filter(({ quantity }) => quantity > 1)
        .map((variant) => ({ listing, marketplace, variant })),
    );
  if (offers.length === 0) return false;
  const { listing, marketplace, variant } = random.pick(offers);
  const quantity = random.between(2, variant.quantity);
  log?.(`a buyer takes ${quantity} pieces at once of ${variant.externalVariantId}`);
  marketplace.sell(listing.externalItemId, variant.externalVariantId, quantity);
  return true;
}

/** The seller gets new pieces of something that is sold out. */
function addPieces(world: SimulatedWorld, random: SeededRandom): boolean {
  const soldOut = world.server.listingTasks.flatMap(({ product, variations }) =>
    variations
      .filter((variation) => stockOf(variation) === 0)
      .map((variation) => ({ product, variation })),
  );
  if (soldOut.length === 0) return false;
  const { product, variation } = random.pick(soldOut);
  const count = random.between(1, 3);
  world.log?.(`the seller has ${count} new pieces of ${product.productId}`);
  world.server.addPieces(product, variation, count);
  world.reportServerWrite();
  return true;
}

const listingsOf = (marketplaces: SimulatedWorld['marketplaces'], state: ListingState) =>
  [...marketplaces.values()].flatMap((marketplace) =>
    marketplace.listings
      .filter((listing) => listing.state === state)
      .map((listing) => ({ listing, marketplace })),
  );
