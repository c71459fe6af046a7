import { MARKETPLACE_ORIGINS, type MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { isSignedInAddress } from '#shared/signedInAddress.ts';

/** Login windows and cookies know Yahoo! Flea Market by a key of its own. */
export function platformCodeOfKey(platformKey: string): string {
  return platformKey === 'YAHOO' ? 'YAHOO_FURIMA' : platformKey;
}

/** Whoever logs in to one of them is logged in to all. */
export function platformCodesOfSameLogin(platformKey: string): readonly string[] {
  return platformKey.startsWith('YAHOO') ? ['YAHOO_FURIMA', 'YAHOO_AUCTION'] : [platformKey];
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
