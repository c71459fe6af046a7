import { afterEach, beforeEach } from 'vitest';
import { productOf } from '../../products/productLookup.ts';
import { sellerOf } from '../../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../../selvioServer.ts';
import { putProduct } from '../../startContent/putProduct.ts';
import { requestsTo } from '../../testing/requestsTo.ts';

// For tests of bulk operations: each has a server and a clock of its own.

export let server: SelvioServer;
export let get: ReturnType<typeof requestsTo>['get'];
export let post: ReturnType<typeof requestsTo>['post'];
export let time = new Date('2026-04-01T00:00:00Z');

/** For each test file to call: what begins and ends a test belongs to the file that says so. */
export function openServerForEachTest(): void {
  beforeEach(async () => {
    time = new Date('2026-04-01T00:00:00Z');
    server = await startSelvioServer({ now: () => time });
    ({ get, post } = requestsTo(server));
  });

  afterEach(() => server.close());
}

export const put = (content: Parameters<typeof putProduct>[1]) =>
  server.change((state) => putProduct(state, content).productId);
export const productIn = (id: number) => productOf(sellerOf(server.state), id);
export const later = (seconds: number) => {
  time = new Date(time.getTime() + seconds * 1000);
};

/** The main PC is there, and takes what the server leaves to it. */
export function letMainPcWork(): void {
  server.change((state) => {
    sellerOf(state).parts.mainPc = {
      device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: time.toISOString() },
    };
  });
}

export function orderOf(
  operation_kind: string,
  operation_parameters: object,
  selected_product_ids: readonly number[] | null = null,
) {
  return {
    operation_kind,
    operation_parameters,
    selected_product_ids,
    product_list_query: { tab: selected_product_ids ? 'ALL' : 'UNLISTED' },
  };
}
