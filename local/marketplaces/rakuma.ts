import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { DEMO_ACCOUNT } from './demoAccount.ts';
import { loginPage } from './loginPage.ts';
import { type MarketplaceSites, page, redirect } from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';

export function rakumaStandIn(
  state: MarketplaceState,
): MarketplaceSites<Extract<keyof MarketplaceOrigins, `rakuma${string}`>> {
  const toLogin = redirect(`${state.origins.rakumaWeb}/users/sign_in`);
  return {
    rakumaWeb: {
      // The forms bring the token of the top page, the server actions what their own page holds.
      refuse: (request) =>
        request.method === 'GET' ||
        request.address.pathname === '/users/sign_in' ||
        request.headers['next-action'] ||
        state.hasCsrfToken(request)
          ? null
          : { httpStatus: 422 },
      routes: {
        'GET /': (request) =>
          page(
            'ラクマ',
            `<meta name="csrf-token" content="${state.csrfTokenOf(request)}"><a href="/users/sign_in">ログイン</a>`,
          ),
        'GET /users/sign_in': () => loginPage('ラクマ'),
        'POST /users/sign_in': async (request) => {
          const cookie = state.logIn('rakuma', await request.readForm());
          return cookie ? redirect('/mypage', [cookie]) : loginPage('ラクマ', true);
        },
        'GET /item/new': (request) =>
          state.isLoggedIn('rakuma', request) ? page('出品する', '<form></form>') : toLogin,
        'GET /mypage': (request) => {
          if (!state.isLoggedIn('rakuma', request)) return toLogin;
          const { accountId, displayName } = DEMO_ACCOUNT;
          return page(
            'マイページ',
            `<div class="user-item"><img class="img-user-icon" alt="${displayName}"></div>
            <script>window.pageData = {"eventData": {"user_id": "${accountId}"}};</script>`,
          );
        },
      },
    },
    rakumaItemPage: { routes: {} },
    rakumaWebApplication: { routes: {} },
    rakumaInterface: { routes: {}, callingOrigin: state.origins.rakumaWeb },
    rakumaImage: { routes: {} },
    rakumaPortal: { routes: {} },
  };
}
