import { parsedJsonOf } from '#shared/parsedJson.ts';

/** Every address of a marketplace that Selvio opens begins with one of these. */
export type MarketplaceOrigins = {
  readonly mercariWeb: string;
  readonly mercariInterface: string;
  readonly mercariStaticContent: string;
  readonly mercariShops: string;
  readonly ebay: string;
  readonly rakumaWeb: string;
  readonly rakumaItemPage: string;
  readonly rakumaWebApplication: string;
  readonly rakumaInterface: string;
  readonly rakumaImage: string;
  readonly rakumaPortal: string;
  readonly yahooLogin: string;
  readonly yahooFurimaWeb: string;
  readonly yahooFurimaSecure: string;
  readonly yahooAuction: string;
  readonly yahooAuctionTradeContact: string;
  readonly yahooAucpay: string;
};

export const MARKETPLACE_ORIGINS: MarketplaceOrigins = {
  mercariWeb: 'https://jp.mercari.com',
  mercariInterface: 'https://api.mercari.jp',
  mercariStaticContent: 'https://static.mercdn.net',
  mercariShops: 'https://mercari-shops.com',
  ebay: 'https://www.ebay.com',
  rakumaWeb: 'https://fril.jp',
  rakumaItemPage: 'https://item.fril.jp',
  rakumaWebApplication: 'https://web.fril.jp',
  rakumaInterface: 'https://api.fril.jp',
  rakumaImage: 'https://img.fril.jp',
  rakumaPortal: 'https://rakuma.rakuten.co.jp',
  yahooLogin: 'https://login.yahoo.co.jp',
  yahooFurimaWeb: 'https://paypayfleamarket.yahoo.co.jp',
  yahooFurimaSecure: 'https://paypayfleamarket-sec.yahoo.co.jp',
  yahooAuction: 'https://auctions.yahoo.co.jp',
  yahooAuctionTradeContact: 'https://contact.auctions.yahoo.co.jp',
  yahooAucpay: 'https://aucpay.yahoo.co.jp',
};

/**
 * The origins in force: the marketplaces' own, with those replaced that the setting names (JSON text,
 * origin by name). A value that is no http or https address replaces nothing.
 */
export function marketplaceOriginsOf(settingText: string | null | undefined): MarketplaceOrigins {
  const replacing: Readonly<Record<string, unknown>> = Object(parsedJsonOf(settingText));
  return Object.fromEntries(
    Object.entries(MARKETPLACE_ORIGINS).map(([name, origin]) => [
      name,
      originOf(Object.hasOwn(replacing, name) ? replacing[name] : undefined) ?? origin,
    ]),
  ) as MarketplaceOrigins; // same names as MARKETPLACE_ORIGINS
}

/** Null for all but http and https: other addresses share one origin, "null", with every file. */
export function originOf(value: unknown): string | null {
  const address = typeof value === 'string' ? URL.parse(value) : null;
  return address && /^https?:$/.test(address.protocol) ? address.origin : null;
}
