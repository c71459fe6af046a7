import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceSites,
  page,
} from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';

export function yahooAuctionStandIn(
  state: MarketplaceState,
): MarketplaceSites<'yahooAuction' | 'yahooAuctionTradeContact'> {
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
  };
}

/** All that changes something brings the token that a reading answered with. */
function refusingForgedWrites(state: MarketplaceState) {
  return (request: MarketplaceRequest): MarketplaceAnswer | null => {
    const { method, address } = request;
    const isGuarded = method !== 'GET' && address.pathname.includes('/api/');
    return isGuarded && !state.hasCsrfToken(request)
      ? json({ error: { name: 'ForbiddenError', message: 'x-csrf-token' } }, 403)
      : null;
  };
}
