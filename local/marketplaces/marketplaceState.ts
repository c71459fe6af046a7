import { createHash, randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { MARKETPLACE_OWNERS } from './demoAccount.ts';
import { SellerAccount } from './marketplaceRecords.ts';
import type { MarketplaceAnswer, MarketplaceRequest } from './marketplaceRoutes.ts';

/** Hosts that share a login. */
export type MarketplaceLogin = 'mercari' | 'mercariShops' | 'rakuma' | 'yahoo';

type MarketplaceTrouble =
  | { readonly kind: 'RATE_LIMITED' }
  | { readonly kind: 'SLOW'; readonly milliseconds: number }
  /** No answer at all. */
  | { readonly kind: 'SILENT' }
  /** An answer that begins and never ends. */
  | { readonly kind: 'ENDLESS' }
  | { readonly kind: 'REFUSED'; readonly answer: MarketplaceAnswer }
  /** Does what was asked, then hangs up. */
  | { readonly kind: 'ANSWER_LOST' }
  | {
      readonly kind: 'CHANGED';
      readonly change: (answer: MarketplaceAnswer) => MarketplaceAnswer;
    }
  /** What happens between the request and its answer. */
  | { readonly kind: 'MEANWHILE'; readonly deed: () => void }
  /** New listings show up in the lists this much later. */
  | { readonly kind: 'LIST_LAGS'; readonly milliseconds: number };

const SESSION_COOKIE = 'session';

const PLATFORM_CODES_OF_LOGIN: Readonly<Record<MarketplaceLogin, readonly string[]>> = {
  mercari: ['MERCARI'],
  mercariShops: ['MERCARI_SHOPS'],
  rakuma: ['RAKUMA'],
  yahoo: ['YAHOO_AUCTION', 'YAHOO_FURIMA'],
};

/** Of the hosts that have the same name here, a program may ask only one at a time. */
const MARKETPLACE_BY_HOST: Readonly<Record<keyof MarketplaceOrigins, string>> = {
  // Its pages ask for access tokens by themselves, whenever they like.
  mercariWeb: "Mercari's pages",
  mercariInterface: 'Mercari',
  mercariStaticContent: 'Mercari',
  mercariShops: 'Mercari Shops',
  rakumaWeb: 'Rakuma',
  rakumaItemPage: 'Rakuma',
  rakumaWebApplication: 'Rakuma',
  rakumaInterface: 'Rakuma',
  rakumaImage: 'Rakuma',
  rakumaPortal: 'Rakuma',
  yahooLogin: 'Yahoo! login',
  yahooFurimaWeb: 'Yahoo! Flea Market',
  yahooFurimaSecure: 'Yahoo! Flea Market',
  yahooAucpay: 'Yahoo! Flea Market',
  yahooAuction: 'Yahoo! Auctions',
  yahooAuctionTradeContact: 'Yahoo! Auctions',
  ebay: 'eBay',
};

/** What the marketplaces know of the seller, and how they are made to fail. */
export class MarketplaceState {
  readonly origins: MarketplaceOrigins;
  /** Such as "rakumaWeb GET /mypage", in the order in which they came. */
  readonly receivedRequests: string[] = [];
  /** Clear it to have the access tokens run out. */
  readonly keyThumbprintByMercariToken = new Map<string, string>();
  /** Pages of an earlier number gave tokens that are good no more. */
  pageGeneration = 0;
  /** Move it to get past what a marketplace refuses for a while. */
  now: () => Date = () => new Date();
  readonly accountByPlatformCode = new Map<string, SellerAccount>();
  readonly loginBySession = new Map<string, MarketplaceLogin>();
  /** By the path or id that its marketplace gave each. */
  readonly photos = new Map<string, File>();
  /** Called after each change of records and logins, before anybody gets an answer to it. */
  onChange: () => void = () => {};
  readonly #troubleByPlace = new Map<string, MarketplaceTrouble>();
  readonly #owedAnswers = new Map<string, ServerResponse>();

  constructor(origins: MarketplaceOrigins) {
    this.origins = origins;
  }

  /** The seller's listings, trades and settlements on one marketplace. */
  accountOf(platformCode: string): SellerAccount {
    const account =
      this.accountByPlatformCode.get(platformCode) ?? new SellerAccount(() => this.onChange());
    this.accountByPlatformCode.set(platformCode, account);
    return account;
  }

  /** Gives the cookie of the new session, or null for an unknown account. */
  logIn(login: MarketplaceLogin, form: FormData): string | null {
    const owner = MARKETPLACE_OWNERS.find(
      ({ mailAddress, password }) =>
        form.get('mailAddress') === mailAddress && form.get('password') === password,
    );
    if (!owner) return null;
    const accounts = PLATFORM_CODES_OF_LOGIN[login].map((code) => this.accountOf(code));
    if (accounts.some(({ accountId }) => accountId !== owner.accountId)) {
      this.endSessions(login);
      for (const account of accounts) account.turnTo(owner);
    }
    const session = randomUUID();
    this.loginBySession.set(session, login);
    this.onChange();
    return `${SESSION_COOKIE}=${session}; Path=/; HttpOnly; SameSite=Lax; Max-Age=2592000`;
  }

  isLoggedIn(login: MarketplaceLogin, { cookies }: MarketplaceRequest): boolean {
    return this.loginBySession.get(cookies[SESSION_COOKIE] ?? '') === login;
  }

  /** The token stands in what the session reads, and its writes have to bring it back. */
  csrfTokenOf({ cookies }: MarketplaceRequest): string {
    return createHash('sha256')
      .update(`csrf ${cookies[SESSION_COOKIE]} ${this.pageGeneration}`)
      .digest('base64url');
  }

  hasCsrfToken(request: MarketplaceRequest): boolean {
    return request.headers['x-csrf-token'] === this.csrfTokenOf(request);
  }

  /** As when the marketplace goes over to new pages. */
  outdatePages(): void {
    this.pageGeneration += 1;
    this.keyThumbprintByMercariToken.clear();
  }

  /** As when the marketplace lets the sessions run out. */
  endSessions(login: MarketplaceLogin): void {
    if (login === 'mercari') this.keyThumbprintByMercariToken.clear();
    for (const [session, itsLogin] of this.loginBySession) {
      if (itsLogin === login) this.loginBySession.delete(session);
    }
    this.onChange();
  }

  /** Gives false while one of the marketplace's hosts still owes an earlier answer. */
  beginAnswer(host: keyof MarketplaceOrigins, answer: ServerResponse): boolean {
    const marketplace = MARKETPLACE_BY_HOST[host];
    const owed = this.#owedAnswers.get(marketplace);
    if (owed && !owed.writableEnded) return false;
    this.#owedAnswers.set(marketplace, answer);
    // Also when its receiver hangs up.
    answer.once('close', () => {
      if (this.#owedAnswers.get(marketplace) === answer) this.#owedAnswers.delete(marketplace);
    });
    return true;
  }

  /** Trouble of one route, such as "GET /mypage", or of the whole host. Null ends it. */
  setTrouble(
    host: keyof MarketplaceOrigins,
    trouble: MarketplaceTrouble | null,
    routeKey = '',
  ): void {
    const place = `${host} ${routeKey}`;
    if (trouble) this.#troubleByPlace.set(place, trouble);
    else this.#troubleByPlace.delete(place);
  }

  troubleOf(host: keyof MarketplaceOrigins, routeKey: string): MarketplaceTrouble | null {
    return (
      this.#troubleByPlace.get(`${host} ${routeKey}`) ??
      this.#troubleByPlace.get(`${host} `) ??
      null
    );
  }
}
