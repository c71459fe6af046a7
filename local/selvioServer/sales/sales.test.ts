import { afterEach, beforeEach, expect, test } from 'vitest';
import type { PlatformCode } from '../listings/listing.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { detectSale, saleIntakesOf } from './saleIntakes.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

const coat = () => sellerOf(server.state).products[0];
const notifiedKinds = () =>
  notificationsOf(sellerOf(server.state)).notifications.map(({ kind }) => kind);

function putCoat(listedOn: readonly PlatformCode[], stock = 1): void {
  server.change((state) =>
    putProduct(state, { name: 'コート', variations: [{ stock }], listedOn }),
  );
}

function itemOn(code: PlatformCode) {
  const setting = coat()?.listingSettings.find(({ platformCode }) => platformCode === code);
  const externalItemId = setting?.pages[0]?.externalItemId ?? '';
  return { platformAccountId: setting?.platformAccountId ?? 0, externalItemId };
}

/** The executor has looked at the page itself. */
function seeSold(code: PlatformCode): void {
  const sale = { ...itemOn(code), urlId: null, detectedVia: 'RECONCILE' } as const;
  server.change((state) => detectSale({ seller: sellerOf(state), state, now: new Date() }, sale));
}

/** One whole reading of a sales list. */
async function readList(platformAccountId: number, sales: readonly object[]): Promise<void> {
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

test('a page that was seen sold counts once, and a cancellation gives no stock back by itself', async () => {
  putCoat(['RAKUMA']);
  const { externalItemId, platformAccountId } = itemOn('RAKUMA');
  seeSold('RAKUMA');
  seeSold('RAKUMA');
  for (const trade_state of ['IN_PROGRESS', 'CANCELLED']) {
    await readList(platformAccountId, [{ external_item_id: externalItemId, trade_state }]);
  }
  expect(coat()).toMatchObject({
    variations: [{ stock: 0 }],
    trades: [{ tradeState: 'CANCELLED', soldPrice: 1000 }],
  });
  expect(coat()?.trades).toHaveLength(1);
  expect(notifiedKinds()).toEqual(['SOLD', 'SALE_CANCELLED']);
});

test('the seller is told when the same piece was sold twice', () => {
  putCoat(['RAKUMA', 'MERCARI']);
  seeSold('RAKUMA');
  seeSold('MERCARI');
  expect(notifiedKinds()).toEqual(['SOLD', 'DOUBLE_SALE']);
});

test('where a page sells several pieces, each order takes its own from the stock', async () => {
  putCoat(['MERCARI_SHOPS'], 5);
  const { externalItemId, platformAccountId } = itemOn('MERCARI_SHOPS');
  const order = (id: string, quantity: number) => ({
    external_item_id: externalItemId,
    external_sale_ids: [id],
    quantity,
  });
  await readList(platformAccountId, [order('o-1', 2), order('o-2', 1)]);
  await readList(platformAccountId, [order('o-1', 2), order('o-2', 1)]);
  expect(coat()).toMatchObject({
    variations: [{ stock: 2 }],
    listingSettings: [{ pages: [{ state: 'OPEN' }] }],
  });
});

test('a sale of a listing that Selvio does not know waits for the seller, but not an old one', async () => {
  const platformAccountId = server.change((state) => {
    sellOn(state, 'MERCARI_SHOPS');
    return accountInUseOf(sellerOf(state), 'MERCARI_SHOPS')?.platformAccountId ?? 0;
  });
  await readList(platformAccountId, [{ external_item_id: 'old' }]);
  await readList(platformAccountId, [{ external_item_id: 'new' }, { external_item_id: 'old' }]);
  expect(saleIntakesOf(sellerOf(server.state)).intakes).toMatchObject([
    { externalItemId: 'new', state: 'UNLINKED' },
  ]);
});
