import type { MarketplaceOrigins } from '#device/marketplaceOrigins.ts';
import { loginPage } from './loginPage.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceSite,
  page,
  redirect,
} from './marketplaceRoutes.ts';
import { DEMO_ACCOUNT, type MarketplaceState } from './marketplaceState.ts';

/** By operation name; gives what the operation puts under "data". */
type GraphqlOperations = Readonly<Record<string, (variables: unknown) => unknown>>;

export function mercariShopsStandIn(
  state: MarketplaceState,
): Pick<Record<keyof MarketplaceOrigins, MarketplaceSite>, 'mercariShops'> {
  const operations: GraphqlOperations = {
    OwnShops: () => ({
      ownShops: [{ id: DEMO_ACCOUNT.accountId, name: DEMO_ACCOUNT.displayName }],
    }),
  };

  return {
    mercariShops: {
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
        // Success and failure alike are answered with the status 200.
        'POST /graphql': async (request) => {
          if (!state.isLoggedIn('mercariShops', request)) {
            return failure('anonymous PAT not allowed', 'UNAUTHENTICATED');
          }
          const { operationName, variables }: Record<string, unknown> = Object(
            await request.readJson(),
          );
          const operation = operations[String(operationName)];
          return operation
            ? json({ data: operation(variables) })
            : failure(`no operation ${operationName}`, 'GRAPHQL_VALIDATION_FAILED');
        },
      },
    },
  };
}

function failure(message: string, code: string): MarketplaceAnswer {
  return json({ errors: [{ message, extensions: { code } }] });
}
