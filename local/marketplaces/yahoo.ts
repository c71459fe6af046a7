import { DEMO_ACCOUNT } from './demoAccount.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceSites,
  page,
} from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';

export function yahooFurimaStandIn(
  state: MarketplaceState,
): MarketplaceSites<'yahooFurimaWeb' | 'yahooFurimaSecure'> {
  const refuse = refusingForgedWrites(state);
  return {
    yahooFurimaWeb: {
      refuse,
      routes: {
        'GET /': () => page('Yahoo!フリマ', '<p>Yahoo!フリマ</p>'),
        'GET /api/user/v1/users/self': (request) =>
          state.isLoggedIn('yahoo', request)
            ? json({ id: DEMO_ACCOUNT.accountId, nickname: DEMO_ACCOUNT.displayName })
            : UNAUTHORIZED,
      },
    },
    // Lets no page read it: Selvio's own page goes there with its web security off.
    yahooFurimaSecure: {
      refuse,
      routes: {
        'GET /api/v1/crumb': (request) =>
          state.isLoggedIn('yahoo', request)
            ? json({}, 200, { 'x-csrf-token': state.csrfTokenOf(request) })
            : UNAUTHORIZED,
      },
    },
  };
}

export function yahooAuctionStandIn(
  state: MarketplaceState,
): MarketplaceSites<'yahooAuction' | 'yahooAuctionTradeContact' | 'yahooAucpay'> {
  const refuse = refusingForgedWrites(state);
  const { yahooAuction, yahooLogin } = state.origins;
  const loginAddress = `${yahooLogin}/config/login?.done=${encodeURIComponent(`${yahooAuction}/`)}`;
  return {
    yahooAuction: {
      refuse,
      routes: {
        'GET /': () => page('Yahoo!オークション', `<a href="${loginAddress}">ログイン</a>`),
        'GET /api/myauction/v1/myauction/items/selling': (request) =>
          state.isLoggedIn('yahoo', request)
            ? json({ items: [] })
            : json({ error: { code: 'G0001', message: 'ログインが必要です' } }, 401),
      },
    },
    yahooAuctionTradeContact: { refuse, routes: {} },
    yahooAucpay: { routes: {} },
  };
}

const UNAUTHORIZED = json(
  { error: { name: 'UnauthorizedError', message: 'ログインが必要です' } },
  401,
);

/** All that changes something, but for photos, brings the token that a reading answered with. */
function refusingForgedWrites(state: MarketplaceState) {
  return (request: MarketplaceRequest): MarketplaceAnswer | null => {
    const { method, address } = request;
    const isGuarded =
      method !== 'GET' && address.pathname.includes('/api/') && address.pathname !== '/api/images';
    return isGuarded && !state.hasCsrfToken(request)
      ? json({ error: { name: 'ForbiddenError', message: 'x-csrf-token' } }, 403)
      : null;
  };
}
