import { expect, test } from 'vitest';
import type { PlatformCode } from '../listings/listing.ts';
import { detectSale, saleIntakesOf } from '../sales/saleIntakes.ts';
import { sellerOf } from '../sellerState.ts';
import { putProduct } from '../startContent/putProduct.ts';
import {
  accountOn,
  endWaiting,
  get,
  itemOf,
  openServerForEachTest,
  post,
  products,
  readOn,
  requestOf,
  sellUnlinked,
  server,
  show,
  start,
  tellSale,
} from './testing/importsAtWork.ts';

openServerForEachTest();

test.each(['before', 'after'])(
  'a thing that sells on one marketplace while it is imported from two is not on sale on the other: %s it was read',
  async (sold) => {
    await show('RAKUMA', { r1: 'Mug' });
    await show('MERCARI', { m1: 'Mug' });
    const source = { platform_account_id: accountOn('MERCARI'), external_item_id: 'm1' };
    const { bulk_operation_id } = await start(
      'bundle',
      itemOf([requestOf('MERCARI', 'm1'), requestOf('RAKUMA', 'r1')], { source_listing: source }),
    );
    const seeSold = () =>
      server.change((state) =>
        detectSale(
          { seller: sellerOf(state), state, now: new Date() },
          {
            platformAccountId: accountOn('MERCARI'),
            externalItemId: 'm1',
            urlId: null,
            detectedVia: 'RECONCILE',
          },
        ),
      );
    if (sold === 'before') await readOn('MERCARI', {}, 'SOLD_OR_ENDED', 'TRADING');
    else await readOn('MERCARI', {});
    if (sold === 'after') seeSold();
    await readOn('RAKUMA', {});
    expect(products()).toMatchObject([
      { variations: [{ stock: 0 }], trades: [{ tradeState: 'IN_PROGRESS', shortages: [] }] },
    ]);
    const { body } = await get(`api/bulk-operations/${bulk_operation_id}/import-items/`);
    expect(body.import_items).toMatchObject([{ state: 'SUCCEEDED' }]);
    // The list of sales tells of it later.
    seeSold();
    expect(products()[0]?.trades).toHaveLength(1);
  },
);

test('what is still on sale of a thing that sold before its import becomes no product unasked', async () => {
  await show('MERCARI', { m1: 'Mug' });
  await show('RAKUMA', { r1: 'Mug' });
  sellUnlinked('MERCARI', 'm1');
  await show('MERCARI', {});
  expect((await get('api/listing-snapshots/')).body.listing_snapshots).toMatchObject([
    { external_item_id: 'r1', similar_listing_snapshots: [{ external_item_id: 'm1' }] },
  ]);
  const { declined_items } = await start('alone', itemOf([requestOf('RAKUMA', 'r1')]));
  expect(declined_items).toMatchObject([{ declined_reason: 'SIMILAR_CANDIDATES_NOT_CONFIRMED' }]);

  await start('bundle', itemOf([requestOf('RAKUMA', 'r1'), requestOf('MERCARI', 'm1')]));
  await readOn('RAKUMA', {});
  await readOn('MERCARI', {}, 'SOLD_OR_ENDED', 'TRADING');
  expect(products()).toMatchObject([{ variations: [{ stock: 0 }], trades: [{ shortages: [] }] }]);
});

test('what sold on an account that was given up keeps no shop’s listing from its import', async () => {
  const requests = [requestOf('MERCARI', 'm1'), requestOf('MERCARI_SHOPS', 's1')];
  await start('1', itemOf(requests));
  await readOn('MERCARI', {});
  sellUnlinked('MERCARI', 'm1');
  await post('api/platform-accounts/remove/', {
    platform_account_id: accountOn('MERCARI'),
    confirmed_unsent_purchase_greeting_count: 0,
  });
  await readOn('MERCARI_SHOPS', { quantity: 1 });
  const inShop = { platformCode: 'MERCARI_SHOPS', pages: [{}] };
  expect(products()).toMatchObject([{ listingSettings: [inShop] }]);
});

test.each([
  { sale: 'on another marketplace', code: 'MERCARI', secondsAgo: 0, stock: 0 },
  { sale: 'that came to nothing before the import', code: 'RAKUMA', secondsAgo: 9, stock: 1 },
] as const)(
  'an import takes the sale $sale for what it is, and asks nothing',
  async ({ code, secondsAgo, stock }) => {
    if (secondsAgo > 0) sellUnlinked(code, 'one', secondsAgo);
    const codes = ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA'] as const;
    await start('bundle', itemOf(codes.map((one) => requestOf(one, 'one'))));
    await readOn('MERCARI', {});
    if (secondsAgo === 0) sellUnlinked(code, 'one');
    await readOn('MERCARI_SHOPS', { quantity: 1 });
    await readOn('RAKUMA', {});
    const { body } = await get('api/import-requests/awaiting-confirmation/');
    expect(body.awaiting_import_confirmations).toEqual([]);
    expect(products()).toMatchObject([{ variations: [{ stock }], listingSettings: [{}, {}, {}] }]);
  },
);

test.each(['left', 'put aside'])(
  'a listing sells again after the import, though the seller had %s an earlier sale',
  async (answer) => {
    sellUnlinked('RAKUMA', 'one', 9);
    const waiting = async () =>
      (await get('api/sale-intakes/awaiting-answer/')).body.sale_intakes_awaiting_answer;
    const [earlier] = await waiting();
    if (answer === 'put aside') {
      const path = `api/sale-intakes/${earlier.sale_intake_id}/ignore/`;
      expect((await post(path, { ignore_cause: 'MANUAL' })).httpStatus).toBe(200);
    }
    await start('1', itemOf([requestOf('RAKUMA', 'one')]));
    await readOn('RAKUMA', {});
    expect(await waiting()).toEqual([]);
    sellUnlinked('RAKUMA', 'one');
    expect(products()).toMatchObject([{ variations: [{ stock: 0 }], trades: [{}] }]);
  },
);

test('what sells during its import waits for no marketplace that has logged the seller out', async () => {
  const codes = ['MERCARI', 'RAKUMA', 'YAHOO_FURIMA'] as const;
  const source = { platform_account_id: accountOn('MERCARI'), external_item_id: 'MERCARI' };
  await start(
    'bundle',
    itemOf(
      codes.map((code) => requestOf(code, code)),
      { source_listing: source },
    ),
  );
  await readOn('MERCARI', {});
  await readOn('RAKUMA', {}, 'UNAUTHENTICATED');
  await readOn('YAHOO_FURIMA', {});
  expect(products()).toEqual([]);
  sellUnlinked('MERCARI', 'MERCARI');
  const sold = { variations: [{ stock: 0 }], trades: [{ shortages: [] }] };
  const pageOn = (platformCode: PlatformCode) => ({ platformCode, pages: [{}] });
  const inReach = [pageOn('MERCARI'), pageOn('YAHOO_FURIMA')];
  expect(products()).toMatchObject([{ ...sold, listingSettings: inReach }]);

  // Logged in again.
  endWaiting();
  await readOn('RAKUMA', {});
  expect(products()).toMatchObject([{ ...sold, listingSettings: [...inReach, pageOn('RAKUMA')] }]);
});

test.each([
  ['a new product has the pieces that were left', null, 'before', 2, 2],
  ['so has one that takes them over', 'COPY_PLATFORM_QUANTITY', 'before', 2, 2],
  ['unless it was sold after they were read', 'COPY_PLATFORM_QUANTITY', 'after', 2, 1],
  ['or perhaps after they were read', null, 'meanwhile', 2, 1],
  ['but none is sold that was not there', 'COPY_PLATFORM_QUANTITY', 'meanwhile', 0, 0],
  ["the seller's own stock has one piece less", 'KEEP_SELVIO_STOCK', 'before', 2, 4],
  ['also where the shop offers more than that', 'KEEP_SELVIO_STOCK', 'before', 9, 4],
])('an import settles the sale of its listing: %s', async (_, choice, sold, quantity, stock) => {
  await show('MERCARI_SHOPS', { s1: 'Mug' });
  const sell = (hours: number) =>
    server.change((state) =>
      detectSale(
        { seller: sellerOf(state), state, now: new Date() },
        {
          platformAccountId: accountOn('MERCARI_SHOPS'),
          externalItemId: 's1',
          urlId: null,
          detectedVia: 'SALES_LIST',
          externalSaleId: 'o-1',
          soldAt: new Date(Date.now() + hours * 3_600_000).toISOString(),
        },
      ),
    );
  if (sold !== 'meanwhile') sell(sold === 'before' ? -1 : 1);
  server.switches.beforeAnswer = (request) => {
    if (sold === 'meanwhile' && request.endsWith('import-requests/claim/')) sell(0);
  };
  const link = server.change((state) => {
    if (!choice) return {};
    const { productId, variations } = putProduct(state, { variations: [{ stock: 5 }] });
    return {
      link_target_product_id: productId,
      link_variations: [
        { external_variant_id: 's1', variation_id: variations[0]?.variationId ?? 0 },
      ],
    };
  });
  await start('import', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
  await readOn('MERCARI_SHOPS', { quantity });
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  if (question) {
    await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
      link_quantity_answer: choice,
      device_id: null,
    });
  }
  expect(products()).toMatchObject([
    { variations: [{ stock }], trades: [{ externalSaleId: 'o-1', quantity: 1, shortages: [] }] },
  ]);
  expect(saleIntakesOf(sellerOf(server.state)).intakes).toEqual([]);
});

test.each(['before', 'after'])(
  'the last piece sells while it is imported: the sale told %s the reading leaves nothing to ask',
  async (told) => {
    await show('RAKUMA', { r1: 'Mug, red' });
    await show('MERCARI_SHOPS', { s1: 'Mug', s2: 'Cup' });
    const cup = server.change((state) => putProduct(state, { name: 'Cup', listedOn: ['RAKUMA'] }));
    const link = {
      link_target_product_id: cup.productId,
      link_variations: [
        { external_variant_id: 's2', variation_id: cup.variations[0]?.variationId ?? 0 },
      ],
    };
    await start(
      'import',
      itemOf(
        [
          requestOf('MERCARI_SHOPS', 's1'),
          requestOf('RAKUMA', 'r1', { assigned_external_variant_id: 'red' }),
        ],
        {
          source_listing: {
            platform_account_id: accountOn('MERCARI_SHOPS'),
            external_item_id: 's1',
          },
        },
      ),
    );
    if (told === 'before') await tellSale('s1', 'red');
    await readOn('RAKUMA', { title: 'Mug, red' });
    const variation = { sku_code: null, jan_code: null };
    await readOn('MERCARI_SHOPS', {
      variations: [
        { ...variation, external_variation_id: 'red', variation_name: 'red', quantity: 0 },
        { ...variation, external_variation_id: 'blue', variation_name: 'blue', quantity: 2 },
      ],
    });
    if (told === 'after') await tellSale('s1', 'red');
    expect(
      (await get('api/import-requests/awaiting-confirmation/')).body.awaiting_import_confirmations,
    ).toEqual([]);
    expect(products()).toMatchObject([
      { name: 'Cup' },
      { variations: [{ stock: 0 }, { stock: 2 }], trades: [{ shortages: [] }] },
    ]);

    await start('link', itemOf([requestOf('MERCARI_SHOPS', 's2', link)]));
    if (told === 'before') await tellSale('s2', 's2');
    await readOn('MERCARI_SHOPS', { quantity: 0 });
    if (told === 'after') await tellSale('s2', 's2');
    expect(products()[0]).toMatchObject({
      variations: [{ stock: 0 }],
      trades: [{ shortages: [] }],
    });
  },
);
