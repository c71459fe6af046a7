import { MARKETPLACE_ORIGINS, type MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';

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

/** Login windows and cookies know Yahoo! Flea Market by a key of its own. */
export function platformCodeOfKey(platformKey: string): string {
  return platformKey === 'YAHOO' ? 'YAHOO_FURIMA' : platformKey;
}

export enum LoginWindowStep {
  KEEP_OPEN = 'KEEP_OPEN',
  ASK_EXECUTOR = 'ASK_EXECUTOR',
  CLOSE = 'CLOSE',
}

/** What to do with a login window once a page has loaded, and again once the executor answered. */
export function decideLoginWindowStep(
  page: {
    readonly platformKey: string;
    readonly address: string;
    /** Null until the executor has answered for this page. */
    readonly loginCheckVerdict: string | null;
  },
  origins: MarketplaceOrigins = MARKETPLACE_ORIGINS,
): LoginWindowStep {
  if (!isSignedInAddress(page.platformKey, page.address, origins)) return LoginWindowStep.KEEP_OPEN;
  if (page.loginCheckVerdict === null) return LoginWindowStep.ASK_EXECUTOR;
  return page.loginCheckVerdict === 'CONFIRMED' ? LoginWindowStep.CLOSE : LoginWindowStep.KEEP_OPEN;
}

function isOnHostOf(origin: string, address: string): boolean {
  return URL.parse(address)?.host === new URL(origin).host;
}
