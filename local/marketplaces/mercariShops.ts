import { DEMO_ACCOUNT } from './demoAccount.ts';
import { loginPage } from './loginPage.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceSites,
  page,
  redirect,
} from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';

/** By operation name. An operation answers with `data` or with `failure`. */
type GraphqlOperations = Readonly<Record<string, (variables: unknown) => MarketplaceAnswer>>;

export function mercariShopsStandIn(state: MarketplaceState): MarketplaceSites<'mercariShops'> {
  const operations: GraphqlOperations = {
    OwnShops: () =>
      data({ ownShops: [{ id: DEMO_ACCOUNT.accountId, name: DEMO_ACCOUNT.displayName }] }),
  };

  return {
    mercariShops: {
      refuse: ({ method, headers }) =>
        method === 'GET' || headers.origin === state.origins.mercariShops
          ? null
          : { httpStatus: 403 },
      routes: {
        'GET /signin/seller': () => loginPage('メルカリShops'),
        'POST /signin/seller': async (request) => {
          const cookie = state.logIn('mercariShops', await request.readForm());
          return cookie
            ? redirect(`/seller/shops/${DEMO_ACCOUNT.accountId}`, [cookie])
            : loginPage('メルカリShops', true);
        },
        'GET /seller/shops/{shopId}': (request) =>
          state.isLoggedIn('mercariShops', request)
            ? page('メルカリShops', `<p>${DEMO_ACCOUNT.displayName}</p>`)
            : redirect('/signin/seller'),
        'POST /graphql': async (request) => {
          const isUpload = request.headers['content-type']?.startsWith('multipart/form-data');
          if (isUpload && !request.headers['apollo-require-preflight']) {
            return { ...failure(FORGERY_MESSAGE, 'BAD_REQUEST'), httpStatus: 400 };
          }
          if (!state.isLoggedIn('mercariShops', request)) {
            return failure('anonymous PAT not allowed', 'UNAUTHENTICATED');
          }
          const { operationName, variables, query }: Record<string, unknown> = Object(
            isUpload
              ? JSON.parse(String((await request.readForm()).get('operations')))
              : await request.readJson(),
          );
          const name = String(operationName);
          const operation = String(query).includes(name) ? operations[name] : undefined;
          return (
            operation?.(variables) ?? failure(`no operation ${name}`, 'GRAPHQL_VALIDATION_FAILED')
          );
        },
      },
    },
  };
}

const FORGERY_MESSAGE =
  'This operation has been blocked as a potential Cross-Site Request Forgery (CSRF).';

// Success and failure alike are answered with the status 200.
function data(content: object): MarketplaceAnswer {
  return json({ data: content });
}

function failure(message: string, code: string): MarketplaceAnswer {
  return json({ errors: [{ message, extensions: { code } }] });
}
