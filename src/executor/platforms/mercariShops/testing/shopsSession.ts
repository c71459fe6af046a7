import {
  type PlatformRequest,
  PlatformRequestBodyKind,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';

type Variables = Readonly<Record<string, unknown>>;

/** Gives the `data` of each answer, and fails for an endpoint that a test doesn't foresee. */
export function shopsSession(
  dataByEndpoint: Readonly<Record<string, (variables: Variables, query: string) => unknown>>,
): { readonly session: PlatformSession; readonly endpointsAsked: string[] } {
  const endpointsAsked: string[] = [];
  const session: PlatformSession = {
    sendRequest: async (request) => {
      endpointsAsked.push(request.endpoint);
      const dataOf = dataByEndpoint[request.endpoint];
      if (!dataOf) throw new Error(`unforeseen: ${request.endpoint}`);
      const { query, variables } = envelopeOf(request);
      const bodyText = JSON.stringify({ data: dataOf(variables, query) });
      const response = { httpStatus: 200, headers: {}, bodyText, finalUrl: '' };
      return { isReceived: true, response };
    },
  };
  return { session, endpointsAsked };
}

export function envelopeOf({ body }: PlatformRequest): {
  readonly operationName: string;
  readonly variables: Variables;
  readonly query: string;
} {
  if (body.kind !== PlatformRequestBodyKind.TEXT) throw new Error(`no text: ${body.kind}`);
  return JSON.parse(body.bodyText);
}

export const OWN_SHOPS = { ownShops: [{ id: 'shop-1', name: '皿の店' }] };

export const pageOfNodes = (nodes: readonly unknown[], endCursor: string | null = null) => ({
  pageInfo: { hasNextPage: endCursor !== null, endCursor },
  edges: nodes.map((node) => ({ node })),
});

export const PRODUCT = {
  id: 'product-1',
  snapshotId: 'snapshot-1',
  name: '皿',
  description: '白い\r\n皿',
  price: 1000,
  shop: { id: 'shop-1' },
  currentDualPrice: null,
  status: { id: 'STATUS_OPENED' },
  condition: { id: 'CONDITION_CLEAN' },
  brands: [],
  categories: [{ category: [{ id: 'top' }, { id: 'plates' }] }],
  thumbnails: [{ id: 'asset-1', imageUrl: 'https://images.test/1.jpg' }],
  shippingFromState: { id: 'jp13' },
  shippingDurationType: { id: 'DURATION_TYPE_ONE_TO_TWO_DAYS' },
  shippingMethodType: { id: 'METHOD_X' },
  shippingPayerType: { id: 'PAYER_TYPE_SELLER' },
  mercaribinForBusinessSetting: null,
  variants: [{ id: 'variant-1', name: '', quantity: 2, stockSnapshotId: 'stock-1' }],
};
