import { loginPage } from './loginPage.ts';
import { type MarketplaceSites, redirect } from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';

/** One login serves the flea market and the auctions. */
export function yahooLoginSites(state: MarketplaceState): MarketplaceSites<'yahooLogin'> {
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
