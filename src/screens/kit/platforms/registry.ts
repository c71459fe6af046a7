import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import ebayLogo from './pictures/ebay.svg';
import mercariMark from './pictures/mercari.svg';
import rakumaMark from './pictures/rakuma.svg';
import yahooAuctionMark from './pictures/yahooAuction.svg';
import yahooFurimaMark from './pictures/yahooFurima.svg';

/** The name of a marketplace among the host process's logins and cookies. */
export type PlatformKey =
  'MERCARI' | 'YAHOO' | 'YAHOO_AUCTION' | 'RAKUMA' | 'MERCARI_SHOPS' | 'EBAY';

export type PlatformEntry = {
  readonly key: PlatformKey;
  readonly displayName: string;
  readonly shortLabel: string;
  readonly iconSrc: string;
  readonly color: { readonly bg: string; readonly text: string; readonly ring: string };
  /** In the Chrome that the host process drives, or in a login window of its own. */
  readonly loginStrategy: 'automated-chrome' | 'webview-in-browser-window';
  readonly loginUrl: string;
  /** Whose cookies a logout clears, with all hosts below them. */
  readonly logoutCookieDomains?: readonly string[];
};

export const ALL_PLATFORM_KEYS: readonly PlatformKey[] = [
  'MERCARI',
  'YAHOO',
  'YAHOO_AUCTION',
  'RAKUMA',
  'MERCARI_SHOPS',
  'EBAY',
];

const ROSE = { bg: 'bg-rose-ground', text: 'text-rose', ring: 'ring-rose-line' };
const RED = { bg: 'bg-red-ground', text: 'text-red', ring: 'ring-red-line' };
const VIOLET = { bg: 'bg-violet-ground', text: 'text-violet', ring: 'ring-violet-line' };
const PINK = { bg: 'bg-pink-ground', text: 'text-pink', ring: 'ring-pink-line' };
const AMBER = { bg: 'bg-amber-ground', text: 'text-amber', ring: 'ring-amber-line' };

/** The addresses are made when they are read, from the origins that are in force in this window. */
export const PLATFORM_REGISTRY: Readonly<Record<PlatformKey, PlatformEntry>> = {
  MERCARI: {
    key: 'MERCARI',
    displayName: 'メルカリ',
    shortLabel: 'M',
    iconSrc: mercariMark,
    color: ROSE,
    loginStrategy: 'automated-chrome',
    get loginUrl() {
      return `${marketplaceOrigins().mercariWeb}/`;
    },
    get logoutCookieDomains() {
      const { mercariInterface, mercariWeb } = marketplaceOrigins();
      return [mercariWeb, mercariInterface].map(domainOf).flatMap((name) => [name, `.${name}`]);
    },
  },
  YAHOO: {
    key: 'YAHOO',
    displayName: 'Yahoo!フリマ',
    shortLabel: 'Y',
    iconSrc: yahooFurimaMark,
    color: RED,
    loginStrategy: 'webview-in-browser-window',
    get loginUrl() {
      const { yahooFurimaWeb, yahooLogin } = marketplaceOrigins();
      return `${yahooLogin}/config/login?.src=fma&.done=${encodeURIComponent(`${yahooFurimaWeb}/`)}`;
    },
    get logoutCookieDomains() {
      const { yahooFurimaWeb, yahooLogin } = marketplaceOrigins();
      return [`.${domainOf(yahooLogin)}`, `.${hostOf(yahooFurimaWeb)}`];
    },
  },
  YAHOO_AUCTION: {
    key: 'YAHOO_AUCTION',
    displayName: 'ヤフオク',
    shortLabel: 'YA',
    iconSrc: yahooAuctionMark,
    color: VIOLET,
    loginStrategy: 'webview-in-browser-window',
    get loginUrl() {
      return `${marketplaceOrigins().yahooAuction}/`;
    },
    get logoutCookieDomains() {
      const { yahooAuction, yahooLogin } = marketplaceOrigins();
      return [`.${domainOf(yahooLogin)}`, `.${hostOf(yahooAuction)}`];
    },
  },
  RAKUMA: {
    key: 'RAKUMA',
    displayName: 'ラクマ',
    shortLabel: 'R',
    iconSrc: rakumaMark,
    color: PINK,
    loginStrategy: 'webview-in-browser-window',
    get loginUrl() {
      return `${marketplaceOrigins().rakumaWeb}/`;
    },
    get logoutCookieDomains() {
      const { rakumaPortal, rakumaWeb } = marketplaceOrigins();
      return [`.${hostOf(rakumaWeb)}`, `.${hostOf(rakumaPortal)}`];
    },
  },
  MERCARI_SHOPS: {
    key: 'MERCARI_SHOPS',
    displayName: 'メルカリShops',
    shortLabel: 'MS',
    iconSrc: mercariMark,
    color: RED,
    loginStrategy: 'webview-in-browser-window',
    get loginUrl() {
      return `${marketplaceOrigins().mercariShops}/signin/seller`;
    },
    get logoutCookieDomains() {
      const { mercariShops, mercariWeb } = marketplaceOrigins();
      return [`.${hostOf(mercariShops)}`, `.${hostOf(mercariWeb)}`];
    },
  },
  EBAY: {
    key: 'EBAY',
    displayName: 'eBay',
    shortLabel: 'E',
    iconSrc: ebayLogo,
    color: AMBER,
    loginStrategy: 'webview-in-browser-window',
    get loginUrl() {
      return `${marketplaceOrigins().ebay}/`;
    },
  },
};

export function getPlatform(key: PlatformKey): PlatformEntry {
  return PLATFORM_REGISTRY[key];
}

export function tryGetPlatform(key: string | null | undefined): PlatformEntry | null {
  return isPlatformKey(key) ? PLATFORM_REGISTRY[key] : null;
}

export function isPlatformKey(value: unknown): value is PlatformKey {
  return ALL_PLATFORM_KEYS.some((key) => key === value);
}

/** The whole company's domain: its logins leave cookies for all of its hosts. */
function domainOf(origin: string): string {
  return hostOf(origin).replace(/^(?:api|jp|login)\./, '');
}

/** Without the port, which cookies don't know. */
function hostOf(origin: string): string {
  return new URL(origin).hostname;
}
