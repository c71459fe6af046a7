import { randomUUID } from 'node:crypto';
import { DEMO_ACCOUNT } from './demoAccount.ts';
import { loginPage } from './loginPage.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceRoutes,
  type MarketplaceSites,
  page,
  redirect,
} from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';
import { MERCARI_PAGE_SCRIPT } from './mercariPageScript.ts';
import { ProofChecks, ProofFault, type ProvenRequest } from './proofOfPossession.ts';

/** A web site whose pages hold the login, and an interface that believes no request without proof. */
export function mercariStandIn(
  state: MarketplaceState,
): MarketplaceSites<'mercariWeb' | 'mercariInterface'> {
  const proofs = new ProofChecks();

  const showPage = (request: MarketplaceRequest): MarketplaceAnswer => {
    const isLoggedIn = state.isLoggedIn('mercari', request);
    return page(
      'メルカリ',
      `${isLoggedIn ? `<p>${DEMO_ACCOUNT.displayName}</p>` : '<a href="/login">ログイン</a>'}
      <script type="module">const isLoggedIn = ${isLoggedIn};${MERCARI_PAGE_SCRIPT}</script>`,
    );
  };

  const webRoutes: MarketplaceRoutes = {
    'GET /': showPage,
    'GET /mypage': showPage,
    'GET /login': () => loginPage('メルカリ'),
    'POST /login': async (request) => {
      const cookie = state.logIn('mercari', await request.readForm());
      return cookie ? redirect('/', [cookie]) : loginPage('メルカリ', true);
    },
    // The page's own way to an access token, which is then good for the page's key alone.
    'POST /token': (request) => {
      if (!state.isLoggedIn('mercari', request)) return refusal('the session has ended');
      return answerProven(async () => {
        const thumbprint = await proofs.readKeyThumbprint(provenRequestOf(request, null));
        const accessToken = randomUUID();
        state.keyThumbprintByMercariToken.set(accessToken, thumbprint);
        return json({ accessToken });
      });
    },
  };

  const interfaceRoutes: MarketplaceRoutes = {
    'GET /users/get_profile': () =>
      json({ result: 'OK', data: { id: DEMO_ACCOUNT.accountId, name: DEMO_ACCOUNT.displayName } }),
  };

  return {
    mercariWeb: { routes: webRoutes },
    mercariInterface: {
      routes: interfaceRoutes,
      callingOrigin: state.origins.mercariWeb,
      refuse: (request) =>
        answerProven(async () => {
          if (request.headers['x-platform'] !== 'web') return json({ code: 3 }, 400);
          const accessToken = request.headers.authorization ?? '';
          const thumbprint = await proofs.readKeyThumbprint(provenRequestOf(request, accessToken));
          return state.keyThumbprintByMercariToken.get(accessToken) === thumbprint
            ? null
            : refusal('the access token is not good for this key');
        }),
    },
  };
}

function provenRequestOf(
  { method, address, headers }: MarketplaceRequest,
  accessToken: string | null,
): ProvenRequest {
  return { method, address, proof: headers.dpop, accessToken };
}

async function answerProven<Answer>(answer: () => Promise<Answer>) {
  try {
    return await answer();
  } catch (failure) {
    if (failure instanceof ProofFault) return refusal(failure.message);
    throw failure;
  }
}

function refusal(message: string): MarketplaceAnswer {
  return json(
    {
      code: 16,
      message,
      details: [{ unauthenticatedInfo: { unauthenticatedType: 'INVALID_TOKEN' } }],
    },
    401,
  );
}
