import { afterEach, beforeEach, expect } from 'vitest';
import type { PlatformCode } from '../../listings/listing.ts';
import { detectSale } from '../../sales/saleIntakes.ts';
import { accountInUseOf } from '../../seller/platformAccounts.ts';
import { sellerOf } from '../../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../../selvioServer.ts';
import { sellOn } from '../../startContent/putProduct.ts';
import { requestsTo } from '../../testing/requestsTo.ts';
import { finishImportOfSold } from '../finishImport.ts';
import { importRequestsOf } from '../importRequests.ts';

// For tests of imports: each has a server and a main PC of its own.

export let server: SelvioServer;
export let get: ReturnType<typeof requestsTo>['get'];
export let post: ReturnType<typeof requestsTo>['post'];

/** For each test file to call: what begins and ends a test belongs to the file that says so. */
export function openServerForEachTest(): void {
  beforeEach(async () => {
    server = await startSelvioServer();
    ({ get, post } = requestsTo(server));
    server.change((state) => {
      sellerOf(state).parts.mainPc = {
        device: { deviceId: 'pc', deviceName: 'PC', lastContactedAt: new Date().toISOString() },
      };
      for (const code of ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA', 'YAHOO_FURIMA'] as const) {
        sellOn(state, code);
      }
    });
  });

  afterEach(() => server.close());
}

export const accountOn = (code: PlatformCode) =>
  accountInUseOf(sellerOf(server.state), code)?.platformAccountId ?? 0;
export const products = () => sellerOf(server.state).products;

export async function show(code: PlatformCode, listings: Readonly<Record<string, string>>) {
  await post('api/listing-snapshots/replace/', {
    platform_account_id: accountOn(code),
    snapshot_refresh_id: 'refresh',
    listing_snapshots: Object.entries(listings).map(([external_item_id, title]) => ({
      external_item_id,
      title,
      price: 1200,
      first_image_url: null,
      platform_listed_at: null,
      listing_state: 'OPEN',
    })),
  });
}

export const requestOf = (code: PlatformCode, external_item_id: string, more: object = {}) => ({
  platform_account_id: accountOn(code),
  external_item_id,
  link_target_product_id: null,
  link_variations: [],
  assigned_external_variant_id: null,
  ...more,
});

export const itemOf = (import_requests: object[], more: object = {}) => ({
  import_requests,
  source_listing: null,
  is_new_product_confirmed: false,
  zero_stock_link_answers: [],
  is_previously_linked_listing_confirmed: false,
  ...more,
});

export const start = async (creating_request_id: string, ...import_items: object[]) =>
  (
    await post('api/bulk-operations/import/', {
      creating_request_id,
      import_items,
      device_id: null,
    })
  ).body;

/** As the main PC does: reads the listings that are to be imported. */
export async function readOn(
  code: PlatformCode,
  details: object,
  outcome = 'DETAILS',
  state = 'OPEN',
) {
  const device = { device_id: 'pc', platform_account_id: accountOn(code) };
  const { claimed_import_requests } = (await post('api/import-requests/claim/', device)).body;
  for (const request of claimed_import_requests) {
    const form = new FormData();
    form.set('claim_id', request.claim_id);
    form.set('outcome', outcome);
    form.set('listing_state', state);
    const listing = {
      title: 'Mug',
      description: 'Red.',
      price: 1200,
      condition: 'NEW',
      shipping: { payer: 'SELLER', duration: null, origin_prefecture: null },
      listing_fields: { category_id: '1' },
      variations: null,
      quantity: null,
      url_id: null,
      numeric_item_id: null,
      auction_resubmit: null,
      ...details,
    };
    if (outcome === 'TRANSIENT_FAILURE') {
      const failure = { error_number: 'E-IMPORT-913', platform_message: null };
      form.set('last_failure', JSON.stringify(failure));
    }
    if (outcome === 'DETAILS') {
      form.set('listing_details', JSON.stringify(listing));
      form.append('images', new Blob([new Uint8Array([0xff, 0xd8])]), 'image-1.jpeg');
    }
    const path = `api/import-requests/${request.import_request_id}/report-details/`;
    expect(await post(path, form)).toMatchObject({ httpStatus: 200 });
  }
}

/** Ends the waits after failed readings, as time does. */
export const endWaiting = () =>
  server.change((state) => {
    for (const one of importRequestsOf(sellerOf(state)).requests) one.retriedFrom = null;
  });

export async function failToRead(code: PlatformCode) {
  for (let reading = 1; reading <= 5; reading += 1) {
    await readOn(code, {}, 'TRANSIENT_FAILURE');
    endWaiting();
  }
}

/** As a look at the page tells it. */
export const sellUnlinked = (code: PlatformCode, externalItemId: string, secondsAgo = 0) =>
  server.change((state) => {
    const now = new Date(Date.now() - secondsAgo * 1000);
    const surroundings = { seller: sellerOf(state), state, now };
    const sale = { platformAccountId: accountOn(code), externalItemId, urlId: null };
    detectSale(surroundings, { ...sale, detectedVia: 'RECONCILE' });
    finishImportOfSold(surroundings, sale);
  });

/** As the list of sales tells them. */
export const tellOrders = async (...sold_listings: object[]) => {
  const list = { platform_account_id: accountOn('MERCARI_SHOPS'), list_kind: 'ACTIVE' };
  const page = { read_started_at: null, next_page_position: null, empty_message_shown: false };
  const path = 'api/sales-list-read-progresses';
  const { read_started_at } = (
    await post(`${path}/accept-page/`, { ...list, ...page, sold_listings })
  ).body;
  await post(`${path}/finish-read/`, { ...list, read_started_at, stop_reason: null });
};

export const orderOf = (
  external_item_id: string,
  external_variant_id: string,
  { soldAt = new Date(), order_status = null as string | null } = {},
) => ({
  id_in_sales_list: 'o-1',
  update_marker: { timestamp: soldAt.toISOString(), order_status },
  external_sale_ids: ['o-1'],
  external_item_id,
  external_variant_id,
  quantity: 1,
  sold_price: 1200,
  trade_state: 'IN_PROGRESS',
  url_id: null,
  listed_at: null,
});

export const tellSale = async (external_item_id: string, external_variant_id: string) => {
  await tellOrders();
  await tellOrders(orderOf(external_item_id, external_variant_id));
};
