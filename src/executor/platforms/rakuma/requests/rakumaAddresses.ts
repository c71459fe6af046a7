import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** What Rakuma's page addresses hold in place of an item's number. */
export const RAKUMA_URL_ID_PATTERN = /^[0-9a-f]{16,}$/;
export const TRADE_URL_ID_PATTERN = RAKUMA_URL_ID_PATTERN;

/** Where every page leads once the login has ended. */
export const RAKUMA_LOGIN_PAGE_PATH_PATTERN = /\/(?:users\/sign_in|login)(?:\/|$)/;

export function rakumaEditPagePathOf(urlId: string): string {
  return `/item/${encodeURIComponent(urlId)}/edit`;
}

/** The time only has every reading load the page afresh. */
export function rakumaEditPageUrlOf(urlId: string, now: Date): string {
  return `${marketplaceOrigins().rakumaWeb}${rakumaEditPagePathOf(urlId)}?t=${now.getTime()}`;
}

export function rakumaDraftEditPageUrlOf(draftUrlId: string): string {
  return `${marketplaceOrigins().rakumaWeb}/drafts/${encodeURIComponent(draftUrlId)}/edit`;
}

/** Takes the trade's hash: the item's number names another page. */
export function tradePageUrlOf(tradeUrlId: string): string {
  return `${marketplaceOrigins().rakumaWeb}/transaction?item_id=${encodeURIComponent(tradeUrlId)}`;
}
