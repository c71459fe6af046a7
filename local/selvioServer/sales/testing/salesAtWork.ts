import { afterEach, beforeEach, expect } from 'vitest';
import type { PlatformCode } from '../../listings/listing.ts';
import type { ListingSurroundings } from '../../listings/listSwitches.ts';
import { notificationsOf } from '../../notifications/notify.ts';
import { sellerOf } from '../../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../../selvioServer.ts';
import { putProduct } from '../../startContent/putProduct.ts';
import { relinkPage } from '../../testing/relinkPage.ts';
import { requestsTo } from '../../testing/requestsTo.ts';
import { detectSale } from '../saleIntakes.ts';
import type { TradePlace } from '../tradeLookup.ts';

// For tests of sales: each has a server of its own.

export let server: SelvioServer;

/** For each test file to call: what begins and ends a test belongs to the file that says so. */
export function openServerForEachTest(): void {
  beforeEach(async () => {
    server = await startSelvioServer();
  });

  afterEach(() => server.close());
}

export const coat = () => sellerOf(server.state).products[0];
export const notifiedKinds = () =>
  notificationsOf(sellerOf(server.state)).notifications.map(({ kind }) => kind);

export function putCoat(listedOn: readonly PlatformCode[], stock = 1): void {
  server.change((state) =>
    putProduct(state, { name: 'コート', variations: [{ stock }], listedOn }),
  );
}

export function itemOn(code: PlatformCode) {
  const setting = coat()?.listingSettings.find(({ platformCode }) => platformCode === code);
  const externalItemId = setting?.pages[0]?.externalItemId ?? '';
  return { platformAccountId: setting?.platformAccountId ?? 0, externalItemId };
}

/** The executor has looked at the page itself. */
export function seeSold(code: PlatformCode): void {
  const sale = { ...itemOn(code), urlId: null, detectedVia: 'RECONCILE' } as const;
  server.change((state) => detectSale({ seller: sellerOf(state), state, now: new Date() }, sale));
}

/** One whole reading of a sales list. */
export async function readList(platformAccountId: number, sales: readonly object[]): Promise<void> {
  const { post } = requestsTo(server);
  const list = { platform_account_id: platformAccountId, list_kind: 'HISTORY' };
  const soldListings = sales.map((sale) => ({
    id_in_sales_list: JSON.stringify(sale),
    update_marker: null,
    external_sale_ids: [],
    external_variant_id: '',
    quantity: 1,
    sold_price: 1000,
    trade_state: 'IN_PROGRESS',
    url_id: null,
    listed_at: null,
    ...sale,
  }));
  const { body } = await post('api/sales-list-read-progresses/accept-page/', {
    ...list,
    read_started_at: null,
    next_page_position: null,
    sold_listings: soldListings,
    empty_message_shown: false,
  });
  const end = { ...list, read_started_at: body.read_started_at, stop_reason: body.stop_reason };
  const finished = await post('api/sales-list-read-progresses/finish-read/', end);
  expect(finished.httpStatus).toBe(200);
}

/** Of the coat's first sale. */
export function endTrade(
  end: (surroundings: ListingSurroundings, place: TradePlace) => unknown,
): void {
  server.change((state) => {
    const surroundings = { now: new Date(), seller: sellerOf(state), state };
    const [product] = surroundings.seller.products;
    const [trade] = product?.trades ?? [];
    if (product && trade) end(surroundings, { product, trade });
  });
}

/** The coat's page was another product's. */
export async function movePageTo(productId: number): Promise<void> {
  const [page] = coat()?.listingSettings[0]?.pages ?? [];
  await relinkPage(server, page, productId);
}
