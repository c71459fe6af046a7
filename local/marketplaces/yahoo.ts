import type { MarketplaceOrigins } from '#device/marketplaceOrigins.ts';
import { loginPage } from './loginPage.ts';
import { json, type MarketplaceSite, page, redirect } from './marketplaceRoutes.ts';
import { DEMO_ACCOUNT, type MarketplaceState } from './marketplaceState.ts';

type Sites<Host extends keyof MarketplaceOrigins> = Record<Host, MarketplaceSite>;

/** One login serves the flea market and the auctions. */
export function yahooLoginStandIn(state: MarketplaceState): Sites<'yahooLogin'> {
  const ownOrigins = Object.values(state.origins);
  return {
    yahooLogin: {
      routes: {
        'GET /config/login': () => loginPage('Yahoo! JAPAN'),
        'POST /config/login': async (request) => {
          const cookie = state.logIn('yahoo', await request.readForm());
          if (!cookie) return loginPage('Yahoo! JAPAN', true);
          const next = URL.parse(request.address.searchParams.get('.done') ?? '');
          const isOwn = next !== null && ownOrigins.includes(next.origin);
          return redirect(isOwn ? next.href : state.origins.yahooAuction, [cookie]);
        },
      },
    },
  };
}

export function yahooFurimaStandIn(
  state: MarketplaceState,
): Sites<'yahooFurimaWeb' | 'yahooFurimaSecure'> {
  return {
    yahooFurimaWeb: {
      routes: {
        'GET /': () => page('Yahoo!フリマ', '<p>Yahoo!フリマ</p>'),
        'GET /api/user/v1/users/self': (request) =>
          state.isLoggedIn('yahoo', request)
            ? json({ id: DEMO_ACCOUNT.accountId, nickname: DEMO_ACCOUNT.displayName })
            : json({ error: { name: 'UnauthorizedError', message: 'ログインが必要です' } }, 401),
      },
    },
    // Lets no page read it: Selvio's own page goes there with its web security off.
    yahooFurimaSecure: { routes: {} },
  };
}

export function yahooAuctionStandIn(
  state: MarketplaceState,
): Sites<'yahooAuction' | 'yahooAuctionTradeContact' | 'yahooAucpay'> {
  const { yahooAuction, yahooLogin } = state.origins;
  const loginAddress = `${yahooLogin}/config/login?.done=${encodeURIComponent(`${yahooAuction}/`)}`;
  return {
    yahooAuction: {
      routes: {
        'GET /': () => page('Yahoo!オークション', `<a href="${loginAddress}">ログイン</a>`),
        'GET /api/myauction/v1/myauction/items/selling': (request) =>
          state.isLoggedIn('yahoo', request)
            ? json({ items: [] })
            : json({ error: { code: 'G0001', message: 'ログインが必要です' } }, 401),
      },
    },
    yahooAuctionTradeContact: { routes: {} },
    yahooAucpay: { routes: {} },
  };
}
