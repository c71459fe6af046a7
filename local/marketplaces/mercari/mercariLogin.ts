import { randomUUID } from 'node:crypto';
import { loginPage } from '../loginPage.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceRoutes,
  page,
  redirect,
} from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { MERCARI_PAGE_SCRIPT } from '../mercariPageScript.ts';
import { type ProofChecks, ProofFault, type ProvenRequest } from '../proofOfPossession.ts';

/** The pages that hold the login. */
export function webRoutes(state: MarketplaceState, proofs: ProofChecks): MarketplaceRoutes {
  const account = state.accountOf('MERCARI');
  const showPage = (request: MarketplaceRequest): MarketplaceAnswer => {
    const isLoggedIn = state.isLoggedIn('mercari', request);
    return page(
      'メルカリ',
      `${isLoggedIn ? `<p>${account.displayName}</p>` : '<a href="/login">ログイン</a>'}
      <script type="module">const isLoggedIn = ${isLoggedIn};${MERCARI_PAGE_SCRIPT}</script>`,
    );
  };
  return {
    'GET /': showPage,
    'GET /mypage': showPage,
    'GET /item/{itemId}': showPage,
    'GET /login': () => loginPage('メルカリ'),
    'POST /login': async (request) => {
      const cookie = state.logIn('mercari', await request.readForm());
      return cookie ? redirect('/', [cookie]) : loginPage('メルカリ', true);
    },
    // The page's own way to an access token, which is then good for the page's key alone.
    'POST /token': (request) => {
      if (!state.isLoggedIn('mercari', request)) return unauthenticated('the session has ended');
      return answerProven(async () => {
        const thumbprint = await proofs.readKeyThumbprint(provenRequestOf(request, null));
        const accessToken = randomUUID();
        state.keyThumbprintByMercariToken.set(accessToken, thumbprint);
        return json({ accessToken });
      });
    },
  };
}

/** Null for a request that brings a token and the proof of the key that it is good for. */
export function refuseUnproven(
  state: MarketplaceState,
  proofs: ProofChecks,
  request: MarketplaceRequest,
): Promise<MarketplaceAnswer | null> {
  return answerProven(async () => {
    if (request.headers['x-platform'] !== 'web') return json({ code: 3 }, 400);
    const accessToken = request.headers.authorization ?? '';
    const thumbprint = await proofs.readKeyThumbprint({
      ...provenRequestOf(request, accessToken),
      now: state.now(),
    });
    return state.keyThumbprintByMercariToken.get(accessToken) === thumbprint
      ? null
      : unauthenticated('the access token is not good for this key');
  });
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
    if (failure instanceof ProofFault) return unauthenticated(failure.message);
    throw failure;
  }
}

function unauthenticated(message: string): MarketplaceAnswer {
  return json(
    {
      code: 16,
      message,
      details: [{ unauthenticatedInfo: { unauthenticatedType: 'INVALID_TOKEN' } }],
    },
    401,
  );
}
