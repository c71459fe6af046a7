import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { loginPage } from '../loginPage.ts';
import {
  json,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  type MarketplaceSites,
  page,
  redirect,
} from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { GraphqlFault, readGraphqlOperation, selectedOf } from './graphqlSelection.ts';
import { mercariShopsOperations } from './mercariShopsOperations.ts';
import { MercariShopsRefusal, readInput } from './mercariShopsRules.ts';

const envelope = z.strictObject({
  operationName: z.string(),
  variables: z.record(z.string(), z.unknown()),
  query: z.string(),
});
const uploadVariables = z.strictObject({
  input: z.strictObject({
    file: z.null(),
    protectionKind: z.literal('none'),
    public: z.literal(true),
  }),
});

export function mercariShopsSites(state: MarketplaceState): MarketplaceSites<'mercariShops'> {
  const account = state.accountOf('MERCARI_SHOPS');
  const assetById = state.photos;
  const operations = mercariShopsOperations({
    account,
    now: () => state.now(),
    isKnownAsset: (assetId) => assetById.has(assetId),
    assetUrlOf: (assetId) => `${state.origins.mercariShops}/assets/${assetId}`,
  });

  const upload = (variables: unknown, form: FormData): object => {
    readInput(uploadVariables, variables);
    const file = form.get('1');
    if (form.get('map') !== '{"1":["variables.input.file"]}' || !(file instanceof File)) {
      throw new MercariShopsRefusal('File missing in the request');
    }
    const id = randomUUID();
    assetById.set(id, file);
    return { createImageAsset: { id, contentType: file.type } };
  };
  const answerGraphql = async (request: MarketplaceRequest): Promise<MarketplaceAnswer> => {
    const isUpload = isMultipart(request);
    const form = isUpload ? await request.readForm() : null;
    const sent = envelope.safeParse(
      form ? JSON.parse(String(form.get('operations'))) : await request.readJson(),
    );
    if (!sent.success) throw new GraphqlFault(`not an operation: ${sent.error.message}`);
    const { operationName, query, variables } = sent.data;
    const { name, selection } = readGraphqlOperation(query);
    const operation = operations[operationName];
    if (name !== operationName || (form === null && !operation)) {
      throw new GraphqlFault(`Unknown operation named "${operationName}".`);
    }
    const { records } = account;
    try {
      const data = form ? upload(variables, form) : operation?.(variables, request.listsShowUntil);
      return json({ data: selectedOf(data, selection) });
    } catch (failure) {
      // What is refused has changed nothing.
      account.records = records;
      throw failure;
    }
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
            ? redirect(`/seller/shops/${account.accountId}`, [cookie])
            : loginPage('メルカリShops', true);
        },
        'GET /seller/shops/{shopId}': (request) =>
          state.isLoggedIn('mercariShops', request)
            ? page('メルカリShops', `<p>${account.displayName}</p>`)
            : redirect('/signin/seller'),
        'GET /assets/{assetId}': async ({ slots }) => {
          const asset = assetById.get(slots.assetId ?? '');
          if (!asset) return { httpStatus: 404 };
          const headers = { 'content-type': asset.type };
          return { httpStatus: 200, headers, body: await asset.bytes() };
        },
        'POST /auth/token/refresh': (request) =>
          state.isLoggedIn('mercariShops', request) ? json({ id_token: randomUUID() }) : LOGGED_OUT,
        'POST /graphql': async (request) => {
          if (isMultipart(request) && request.headers['apollo-require-preflight'] !== 'true') {
            return { ...failureOf(FORGERY_MESSAGE, { code: 'BAD_REQUEST' }), httpStatus: 400 };
          }
          if (!state.isLoggedIn('mercariShops', request)) return LOGGED_OUT;
          try {
            return await answerGraphql(request);
          } catch (failure) {
            if (failure instanceof GraphqlFault) {
              return failureOf(failure.message, { code: 'GRAPHQL_VALIDATION_FAILED' });
            }
            if (!(failure instanceof MercariShopsRefusal)) throw failure;
            const { message, violationType: type } = failure;
            const details = type ? [{ violations: [{ type }] }] : [];
            return failureOf(message, { code: 'INTERNAL_SERVER_ERROR', details });
          }
        },
      },
    },
  };
}

const FORGERY_MESSAGE =
  'This operation has been blocked as a potential Cross-Site Request Forgery (CSRF).';

const LOGGED_OUT = failureOf('anonymous PAT not allowed', { code: 'UNAUTHENTICATED' });

function isMultipart({ headers }: MarketplaceRequest): boolean {
  return headers['content-type']?.startsWith('multipart/form-data') ?? false;
}

// Success and failure alike are answered with the status 200.
function failureOf(message: string, extensions: object): MarketplaceAnswer {
  return json({ errors: [{ message, extensions }] });
}
