import { setTimeout as wait } from 'node:timers/promises';
import { buyListing } from './marketplaces/marketplaceDeeds.ts';
import { ListingState } from './marketplaces/marketplaceRecords.ts';
import type { PlatformCode } from './selvioServer/listings/listing.ts';
import { sellerOf } from './selvioServer/sellerState.ts';
import type { TryOut } from './tryOut.ts';

const NAMES: Readonly<Record<PlatformCode, string>> = {
  MERCARI: 'Mercari',
  MERCARI_SHOPS: 'Mercari Shops',
  RAKUMA: 'Rakuma',
  YAHOO_AUCTION: 'Yahoo! Auctions',
  YAHOO_FURIMA: 'Yahoo! Flea Market',
};

/** Somebody buys the shop's newest product on Rakuma. Tells that, and when it is gone from the others. */
export function sellNewestProduct(
  { marketplaces: { state }, server }: TryOut,
  tell: (event: string) => void,
): void {
  const product = sellerOf(server.state).products.at(-1);
  for (const { pages, platformCode } of product?.listingSettings ?? []) {
    const account = state.accountOf(platformCode);
    for (const { externalItemId } of pages) {
      const isIn = (sought: ListingState) => account.listingOf(externalItemId)?.state === sought;
      if (!isIn(ListingState.OPEN)) continue;
      if (platformCode === 'RAKUMA') {
        buyListing({ account, now: state.now() }, externalItemId);
        tell(`Somebody buys the books on ${NAMES[platformCode]}.`);
      } else {
        // Mercari Shops keeps what is out of stock.
        const isWithdrawn = () => isIn(ListingState.ENDED) || isIn(ListingState.STOPPED);
        until(isWithdrawn).then(() => tell(`Selvio withdraws them from ${NAMES[platformCode]}.`));
      }
    }
  }
}

async function until(isReached: () => boolean): Promise<void> {
  while (!isReached()) await wait(100, undefined, { ref: false });
}
