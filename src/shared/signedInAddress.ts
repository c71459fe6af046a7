import { MARKETPLACE_ORIGINS, type MarketplaceOrigins } from './marketplaceOrigins.ts';

/**
 * Whether a login window at this address shows a signed-in page. It is only a hint: some of these
 * pages open without a login as well, so the executor is asked before anything is believed.
 */
export function isSignedInAddress(
  platformKey: string,
  address: string,
  origins: MarketplaceOrigins = MARKETPLACE_ORIGINS,
): boolean {
  switch (platformKey) {
    case 'YAHOO':
      return isOnHostOf(origins.yahooFurimaWeb, address);
    case 'YAHOO_AUCTION':
      return isOnHostOf(origins.yahooAuction, address);
    case 'RAKUMA':
      return isOnHostOf(origins.rakumaWeb, address);
    case 'MERCARI_SHOPS':
      return address.toLowerCase().includes(`${new URL(origins.mercariShops).host}/seller/`);
    default:
      return false;
  }
}

function isOnHostOf(origin: string, address: string): boolean {
  return URL.parse(address)?.host === new URL(origin).host;
}
