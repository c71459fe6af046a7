import { expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { productOf } from '../products/productLookup.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { sellerOf } from '../sellerState.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { importRequestsOf } from './importRequests.ts';
import {
  accountOn,
  failToRead,
  get,
  itemOf,
  openServerForEachTest,
  orderOf,
  post,
  products,
  readOn,
  requestOf,
  server,
  start,
  tellOrders,
  tellSale,
} from './testing/importsAtWork.ts';

openServerForEachTest();

async function answerZeroQuantity(...zero_quantity_answers: object[]) {
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
    zero_quantity_answers,
    device_id: null,
  });
}

async function answerLinkQuantity(link_quantity_answer: string) {
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
    link_quantity_answer,
    device_id: null,
  });
}

test.each([
  ['takes the piece that the seller has entered', { quantity: 0, entered: 1, left: 0 }],
  ['is no double sale where there was none to enter', { quantity: 0, entered: 0, left: 0 }],
  ['takes none of those that it had left', { quantity: 2, entered: 2, left: 2 }],
])(
  'an order from just before an import that is told only later %s',
  async (_, { entered, left, quantity }) => {
    const soldAt = new Date(Date.now() - 60_000);
    await tellOrders();
    await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
    const only = { external_variation_id: 'only', variation_name: null, quantity };
    await readOn('MERCARI_SHOPS', { variations: [{ ...only, sku_code: null, jan_code: null }] });
    if (quantity === 0) {
      await answerZeroQuantity({ external_variation_id: 'only', restock_quantity: entered });
    }
    const offered = { pages: [{ lastSent: { variations: [{ quantity }] } }] };
    expect(products()).toMatchObject([
      { variations: [{ stock: entered }], listingSettings: [offered] },
    ]);
    await tellOrders(orderOf('s1', 'only', { soldAt }));
    expect(products()).toMatchObject([
      { variations: [{ stock: left }], trades: [{ shortages: [] }] },
    ]);
  },
);

test('an order that the seller has put aside keeps no piece back that is entered for its listing', async () => {
  await tellSale('s1', 'only');
  const [intake] = saleIntakesOf(sellerOf(server.state)).intakes;
  await post(`api/sale-intakes/${intake?.saleIntakeId}/ignore/`, { ignore_cause: 'MANUAL' });
  await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
  const only = { external_variation_id: 'only', variation_name: null, quantity: 0 };
  await readOn('MERCARI_SHOPS', { variations: [{ ...only, sku_code: null, jan_code: null }] });
  await answerZeroQuantity({ external_variation_id: 'only', restock_quantity: 3 });
  const { claimed_page_sync_tasks } = (
    await post('api/page-sync-tasks/claim/', {
      platform_account_id: accountOn('MERCARI_SHOPS'),
      job_kind: 'PAGE_SYNC_TASKS_SELL',
      logged_in_platform_account_ids: [],
      device_id: 'pc',
    })
  ).body;
  expect(claimed_page_sync_tasks).toMatchObject([
    {
      page_sync_to_send: {
        variations: [{ desired_quantity: 3 }],
        trades_applied_to_stock: [{ external_sale_id: 'o-1', external_variant_id: 'only' }],
      },
    },
  ]);
});

test('what sells while a shop’s listing is being imported counts, though the orders are first read just then', async () => {
  await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
  const variation = { sku_code: null, jan_code: null };
  await readOn('MERCARI_SHOPS', {
    variations: [
      { ...variation, external_variation_id: 'red', variation_name: 'red', quantity: 2 },
      { ...variation, external_variation_id: 'blue', variation_name: 'blue', quantity: 0 },
    ],
  });
  const order = orderOf('s1', 'red');
  await tellOrders(order);
  await answerZeroQuantity({ external_variation_id: 'blue', restock_quantity: 0 });
  await tellOrders(order);
  expect(products()).toMatchObject([{ variations: [{ stock: 1 }, { stock: 0 }], trades: [{}] }]);
});

test.each(['before', 'after'])(
  'an order from before Selvio knew the shop takes no piece as it is shipped: the list was first read %s the import',
  async (firstRead) => {
    const soldAt = new Date(Date.now() - 3_600_000);
    const tell = (order_status: string) =>
      tellOrders(orderOf('s1', 'only', { soldAt, order_status }));
    if (firstRead === 'before') await tell('STATUS_WAITING_SHIPPING');
    await start('1', itemOf([requestOf('MERCARI_SHOPS', 's1')]));
    const only = { external_variation_id: 'only', variation_name: null, quantity: 4 };
    await readOn('MERCARI_SHOPS', { variations: [{ ...only, sku_code: null, jan_code: null }] });
    await tell('STATUS_COMPLETING');
    expect(products()).toMatchObject([{ variations: [{ stock: 4 }], trades: [] }]);

    // The executor doesn't keep back a piece for the order either.
    server.change((state) => {
      const [variation] = sellerOf(state).products.flatMap(({ variations }) => variations);
      if (variation) variation.stock = 3;
    });
    const { claimed_page_sync_tasks } = (
      await post('api/page-sync-tasks/claim/', {
        platform_account_id: accountOn('MERCARI_SHOPS'),
        job_kind: 'PAGE_SYNC_TASKS_PROTECT',
        logged_in_platform_account_ids: [],
        device_id: 'pc',
      })
    ).body;
    expect(claimed_page_sync_tasks[0]?.page_sync_to_send.trades_applied_to_stock).toContainEqual({
      external_sale_id: 'o-1',
      external_variant_id: 'only',
    });
  },
);

test.each(['before', 'after'])(
  'of a stock that the seller keeps, open orders take what the shop lacked, first read %s the import',
  async (firstRead) => {
    const product = server.change((state) =>
      putProduct(state, { variations: [{ name: 'red', stock: 4 }, { name: 'blue' }] }),
    );
    const tell = (id: string, variant: string, trade_state: string) => ({
      ...orderOf('s1', variant, { soldAt: new Date(Date.now() - 3_600_000) }),
      ...{ id_in_sales_list: id, external_sale_ids: [id], trade_state },
    });
    const orders = [
      tell('o-1', 'red', 'IN_PROGRESS'),
      tell('o-2', 'red', 'COMPLETED'),
      tell('o-3', 'red', 'IN_PROGRESS'),
      tell('o-4', 'blue', 'IN_PROGRESS'),
    ];
    if (firstRead === 'before') {
      await tellOrders(...orders);
      orders[0] = tell('o-1', 'red', 'COMPLETED');
    }
    const link = {
      link_target_product_id: product.productId,
      link_variations: product.variations.map(({ name, variationId }) => ({
        external_variant_id: name,
        variation_id: variationId,
      })),
    };
    await start('link', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
    const variations = Object.entries({ red: 3, blue: 1 }).map(([name, quantity]) => ({
      ...{ external_variation_id: name, variation_name: name, quantity },
      ...{ sku_code: null, jan_code: null },
    }));
    await readOn('MERCARI_SHOPS', { variations });
    await answerLinkQuantity('KEEP_SELVIO_STOCK');
    await tellOrders(...orders);
    expect(products()).toMatchObject([
      { variations: [{ stock: 3 }, { stock: 1 }], trades: [{ externalSaleId: 'o-1' }] },
    ]);
  },
);

test.each(['before', 'after'])(
  'a shop’s listing that the seller links because its report got lost sells its own variations, bought %s that',
  async (moment) => {
    const productId = server.change((state) => {
      const coat = putProduct(state, { variations: [{ name: 'S', stock: 2 }, { name: 'M' }] });
      const shop = sellOn(state, 'MERCARI_SHOPS');
      const setting = addListingSetting({ seller: sellerOf(state), state }, coat, shop);
      setting.listingFields = { ...USUAL_LISTING_FIELDS.MERCARI_SHOPS };
      return coat.productId;
    });
    await post(`api/products/${productId}/start-listing/`, {
      platform_codes: ['MERCARI_SHOPS'],
      scheduled_at: null,
    });
    const [task, listingSwitch] = server.change((state) => {
      const [setting] = productOf(sellerOf(state), productId).listingSettings;
      for (const one of setting?.tasks ?? []) one.state = 'UNCERTAIN';
      return [setting?.tasks[0], setting?.switches[0]];
    });
    await tellOrders();
    const buy = () => tellOrders(orderOf('s1', 'v-M'));
    if (moment === 'before') await buy();
    const listed = { listing_switch_id: listingSwitch?.listingSwitchId, external_variant_id: null };
    const link = () =>
      post(`api/listing-tasks/${task?.listingTaskId}/resolve-uncertain/`, {
        resolution_choice: 'LINK_LISTING',
        is_relist_confirmed: false,
        listing_to_link: { external_item_id: 's1', url_id: null, listed_variations: [listed] },
      });
    // What could not be read is linked once more.
    await link();
    await failToRead('MERCARI_SHOPS');
    expect((await link()).httpStatus).toBe(200);
    const { body } = await get(`api/products/${productId}/`);
    expect(body.product_view.attentions).toEqual([]);
    const variations = Object.entries({ S: 2, M: moment === 'before' ? 0 : 1 }).map(
      ([name, quantity]) => ({
        ...{ external_variation_id: `v-${name}`, variation_name: name, quantity },
        ...{ sku_code: null, jan_code: null },
      }),
    );
    await readOn('MERCARI_SHOPS', { variations });
    expect(importRequestsOf(sellerOf(server.state)).requests).toEqual([]);
    if (moment === 'after') await buy();
    expect(products()).toMatchObject([
      {
        variations: [{ stock: 2 }, { stock: 0 }],
        trades: [{ shortages: [] }],
        listingSettings: [{ tasks: [], pages: [{ listedVariations: [{}, {}] }] }],
      },
    ]);
  },
);

test('whoever takes over the quantity of a shop’s listing gets it, whatever was entered before', async () => {
  const { productId, variations } = server.change((state) =>
    putProduct(state, { variations: [{ stock: 0 }] }),
  );
  const variation_id = variations[0]?.variationId ?? 0;
  const link = {
    link_target_product_id: productId,
    link_variations: [{ external_variant_id: 's1', variation_id }],
  };
  const zero_stock_link_answers = [
    { variation_id, choice: 'RESTOCK_AND_KEEP_LISTING', restock_quantity: 2 },
  ];
  await start(
    'link',
    itemOf([requestOf('MERCARI_SHOPS', 's1', link)], { zero_stock_link_answers }),
  );
  await readOn('MERCARI_SHOPS', { quantity: 0 });
  await answerLinkQuantity('COPY_PLATFORM_QUANTITY');
  expect(products()).toMatchObject([
    { variations: [{ stock: 0 }], listingSettings: [{ pages: [{ externalItemId: 's1' }] }] },
  ]);
});
