import { expect, test } from 'vitest';
import { changeProductPrices } from '../bulkOperations/changeProductPrices.ts';
import { addListingSwitch } from '../listings/addListingSetting.ts';
import { productRecord } from '../products/product.ts';
import { recordSale } from '../sales/recordSale.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import { relinkPage } from '../testing/relinkPage.ts';
import {
  addVariation,
  type ClaimedSync,
  change,
  claimableCounts,
  claimListingTask,
  claimPageSyncs,
  get,
  openServerForEachTest,
  PC,
  pagesOf,
  pass,
  post,
  putCoat,
  reportRefused,
  reportSync,
  seeOpen,
  server,
  setStock,
  shipInBulk,
  startInBulk,
  startOn,
  statesOf,
  time,
  variationIdOf,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

test('a variation that can not join its page yet is not tried again and again', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  change(coatId, ({ listingSettings: [setting], variations }, state) => {
    // The marketplace wants one price for all.
    const added = { name: 'M', price: 1200, stock: 1, variationId: newId(state) };
    variations.push(productRecord.shape.variations.element.parse(added));
    if (setting) addListingSwitch(state, setting, added.variationId).isOn = true;
  });
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toEqual([]);
});

test('content that waits for the seller is not taken with a lower quantity', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  const describe = (description: string) =>
    change(coatId, (coat) => {
      coat.description = description;
    });
  describe('');
  const shipping = await shipInBulk(coatId, 'OSAKA');
  pass(1000);
  setStock(coatId, 0);
  const [lowering] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportSync(lowering, { sent_page_operation: 'END' });
  setStock(coatId, 1);
  describe('暖かい');
  expect(await statesOf([shipping])).toEqual(['AWAITING_RESULT']);
});

test('a new price is awaited on each marketplace until that has taken it', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
  const areAwaited = async () => {
    const { listing_settings } = (await get(`api/products/${coatId}/`)).body.product_view;
    return listing_settings.map((one: { is_price_awaited: boolean }) => one.is_price_awaited);
  };
  expect(await areAwaited()).toEqual([false, false]);
  change(coatId, (coat) => {
    coat.basePrice = 1200;
  });
  const [sync] = await claimPageSyncs('SELL');
  expect(await areAwaited()).toEqual([true, true]);
  await reportSync(sync, { is_content_sent: true });
  expect(await areAwaited()).toEqual([false, true]);
  // Buyers still pay the price before where the marketplace doesn't take the new one.
  const [refused] = await claimPageSyncs('SELL', 'RAKUMA');
  const details = {
    error_number: 'E-ADAPTER-511',
    platform_error_code: null,
    platform_message: null,
  };
  await reportSync(refused, { content_issue: { state: 'REJECTED_BY_PLATFORM', ...details } });
  expect(await areAwaited()).toEqual([false, true]);
});

test('an open page gets its new price while its shipping waits for the seller', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const shipping = await startInBulk(coatId, 'SET_SHIPPING', {
    shipping_settings: { shipping_payer: 'BUYER' },
  });
  expect(await claimPageSyncs('SELL')).toEqual([]);
  pass(1000);
  const raise = await startInBulk(coatId, 'SET_PRICE', {
    base_price_change: { kind: 'SET_TO', amount: 1200, adjustment: null },
    platform_price_changes: {},
  });
  const { pending_items } = (await get(`api/bulk-operations/${raise}/pending-items/`)).body;
  const pricesOf = (base_price: number) => ({
    base_price,
    variation_prices: {},
    platform_prices: {},
  });
  const sent = await post(
    `api/bulk-operations/items/${pending_items[0].bulk_operation_item_id}/send/`,
    { ...PC, price_change: { read_prices: pricesOf(1000), new_prices: pricesOf(1200) } },
  );
  expect(sent.body).toMatchObject({ answer: 'DONE' });
  expect(await statesOf([shipping, raise])).toEqual(['WARNING_HELD', 'AWAITING_RESULT']);
  pass(1000);
  const [sync] = await claimPageSyncs('SELL');
  expect(sync).toMatchObject({
    page_sync_to_send: {
      content_to_send: { title: null, shipping_payer: null, variations: [{ price: 1200 }] },
    },
  });
  await reportSync(sync, { is_content_sent: true });
  expect(await claimPageSyncs('SELL')).toEqual([]);
  change(coatId, (coat) => {
    coat.basePrice = 1300;
  });
  expect(await statesOf([shipping, raise])).toEqual(['WARNING_HELD', 'SUCCEEDED']);
  // Whatever the seller orders meanwhile, the shipping waits.
  change(coatId, (coat) => {
    coat.basePrice = 1200;
  });
  const shippingAgain = await startInBulk(coatId, 'SET_SHIPPING', {
    shipping_settings: { shipping_payer: 'BUYER' },
  });
  expect(await statesOf([shipping, shippingAgain])).toEqual(['WARNING_HELD', 'WARNING_HELD']);
  change(coatId, ({ shipping }) => {
    shipping.payer = 'SELLER';
  });
  expect(await claimPageSyncs('SELL')).toMatchObject([
    { page_sync_to_send: { content_to_send: { title: 'コート', shipping_payer: 'SELLER' } } },
  ]);
});

test('a new price does not wait for a size that can not join the page yet', async () => {
  const coatId = putCoat({ size: 'L', listedOn: ['MERCARI_SHOPS'] });
  change(coatId, (coat) => {
    coat.condition = 'UNSET';
  });
  await addVariation(coatId);
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toEqual([]);
  change(coatId, (coat) => {
    coat.basePrice = 1200;
  });
  const [sync] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
  const { content_to_send, variations } = sync.page_sync_to_send;
  expect([variations, content_to_send.variations]).toMatchObject([
    [{ variation_id: variationIdOf(coatId) }],
    [{ variation_id: variationIdOf(coatId), price: 1200 }],
  ]);
  await reportSync(sync, { is_content_sent: true });
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toEqual([]);
  change(coatId, (coat) => {
    coat.condition = 'NEW';
  });
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toMatchObject([
    { page_sync_to_send: { variations: [{}, {}] } },
  ]);
});

test('a listing that got the texts of a wrongly linked product loses them with the link, and the price too', async () => {
  const [coatId, bagId] = [putCoat({ listedOn: ['MERCARI'] }), putCoat({})];
  const link = async (fromId: number, toId: number) => {
    const [page] = pagesOf(fromId);
    await relinkPage(server, page, toId);
  };
  await link(coatId, bagId);
  expect(await claimPageSyncs('SELL')).toEqual([]);
  change(bagId, (bag) => {
    bag.name = 'かばん';
    bag.basePrice += 500;
  });
  const [sync] = await claimPageSyncs('SELL');
  await reportSync(sync, { is_content_sent: true });
  await link(bagId, coatId);
  expect(await claimPageSyncs('SELL')).toHaveLength(1);
});

test('a wrong link is corrected also where its texts are still on their way', async () => {
  const [coatId, bagId, hatId] = [putCoat({ listedOn: ['MERCARI'] }), putCoat({}), putCoat({})];
  await relinkPage(server, pagesOf(coatId)[0], bagId);
  change(bagId, (bag) => Object.assign(bag, { description: '革' }));
  expect(await claimPageSyncs('SELL')).toHaveLength(1);
  await relinkPage(server, pagesOf(bagId)[0], hatId);
  expect(await claimPageSyncs('SELL')).toHaveLength(1);
});

test('a wrong link that is corrected to a third product leaves only the price to the question about it', async () => {
  const [coatId, bagId, hatId] = [putCoat({ listedOn: ['MERCARI'] }), putCoat({}), putCoat({})];
  const [price, hatPrice, description] = [1500, 2000, '袖に小さな傷があります'];
  for (const id of [coatId, bagId]) change(id, (one) => Object.assign(one, { description }));
  const link = (fromId: number, toId: number) => relinkPage(server, pagesOf(fromId)[0], toId);
  await link(coatId, bagId);
  change(bagId, (bag) => Object.assign(bag, { basePrice: price, description: '革' }));
  await reportSync((await claimPageSyncs('SELL'))[0], { is_content_sent: true });
  const photos = [{ path: 'hat', productImageId: 1 }];
  change(hatId, (hat) =>
    Object.assign(hat, { basePrice: hatPrice, description: 'ウール', photos }),
  );
  await link(bagId, hatId);
  const [sync] = await claimPageSyncs('SELL');
  expect(sync.page_sync_to_send).toMatchObject({
    content_to_send: { description, image_paths: ['hat'], variations: [{ price }] },
    is_lower_only: false,
    variations: [{ is_raise_allowed: false, price_to_send: price }],
  });
  const prices_read_before_sending = [{ price, variation_id: variationIdOf(hatId) }];
  await reportSync(sync, { is_content_sent: true, prices_read_before_sending });
  expect(await claimPageSyncs('SELL')).toEqual([]);
  const answer = await post(
    `api/listing-pages/${pagesOf(hatId)[0]?.listingPageId}/resolve-price-mismatch/`,
    {
      choice: 'REVERT_TO_SELVIO_PRICE',
      observed_prices: [{ observed_price: price, variation_id: variationIdOf(hatId) }],
      copy_destination: null,
      is_warned_content_sending_confirmed: false,
      is_origin_price_change_confirmed: false,
    },
  );
  expect(answer.httpStatus).toBe(200);
  const [answered] = await claimPageSyncs('SELL');
  expect(answered.page_sync_to_send.variations).toMatchObject([{ price_to_send: hatPrice }]);
});

test('what has sold out leaves a marketplace before what the seller only withdraws there', async () => {
  const [withdrawnId, soldId] = [
    putCoat({ listedOn: ['RAKUMA'] }),
    putCoat({ listedOn: ['RAKUMA'] }),
  ];
  change(withdrawnId, ({ listingSettings }) => {
    for (const one of listingSettings.flatMap(({ switches }) => switches)) one.isOn = false;
  });
  setStock(soldId, 0);
  const syncs = await claimPageSyncs('PROTECT', 'RAKUMA');
  const ids = syncs.map((sync: ClaimedSync) => sync.listing_page.product_id);
  expect(ids).toEqual([soldId, withdrawnId]);
});

test('a price that the seller corrects goes before what has waited for longer', async () => {
  const coatIds = [1, 2, 3].map(() => putCoat({ listedOn: ['MERCARI'] }));
  const prices = { base_price: 1200, variation_prices: {}, platform_prices: {} };
  for (const id of coatIds) {
    pass(1000);
    change(id, (coat, state) => changeProductPrices(sellerOf(state), coat, prices, time));
  }
  const syncs = await claimPageSyncs('SELL');
  const ids = syncs.map((sync: ClaimedSync) => sync.listing_page.product_id);
  expect(ids).toEqual(coatIds.toReversed());
});

test('a failed change of a page does not hold back its withdrawal', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
  change(coatId, (coat) => {
    coat.basePrice = 1200;
  });
  const [sync] = await claimPageSyncs('SELL');
  await post(`api/page-sync-tasks/${sync.page_sync_task_id}/register-result/`, {
    claim_id: sync.claim_id,
    page_sync_report: {
      kind: 'RELEASED',
      release_reason: 'TRANSIENT_FAILURE',
      last_failure: { failure_kind: 'TRANSIENT', error_number: 'E-JOB-1', platform_message: null },
    },
  });
  expect(await claimPageSyncs('SELL')).toEqual([]);
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'RAKUMA', at: time }));
  expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
});

test('texts that an auction keeps stay told as such after its price was sent and its fields changed', async () => {
  const coatId = putCoat({ listedOn: ['YAHOO_AUCTION'] });
  change(coatId, (coat) => {
    coat.description = '袖に小さな傷があります';
    coat.basePrice = 1200;
  });
  const [sync] = await claimPageSyncs('SELL', 'YAHOO_AUCTION');
  await reportSync(sync, { is_content_sent: true });
  expect(await claimPageSyncs('SELL', 'YAHOO_AUCTION')).toEqual([]);
  change(coatId, ({ listingSettings: [setting] }) => {
    if (setting) setting.listingFields.closing_time = '20';
  });
  const { body } = await get(`api/products/${coatId}/`);
  const [{ listing_pages: pages }] = body.product_view.listing_settings;
  expect(pages[0].items_not_reflected_on_open_page).toEqual(['DESCRIPTION', 'LISTING_FIELDS']);
});

test.each([true, false])(
  'a variation that is deleted while it joins a page leaves it again, reported or not: %s',
  async (isReported) => {
    const coatId = putCoat({ size: 'S', listedOn: ['MERCARI_SHOPS'] });
    const variation_id = await addVariation(coatId);
    let [joining] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
    await post(`api/variations/${variation_id}/delete/`, {
      confirmed_product_deleting_page_count: 0,
    });
    // Until somebody reports whether the variation has joined, each sync names it, so that the executor can
    // find it.
    for (const report of isReported ? [] : [{}, null]) {
      pass(600_000);
      [joining] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
      expect(joining.page_sync_to_send).toMatchObject({
        variations: [{}, { variation_id, is_listed_on_page: false, desired_quantity: 0 }],
        content_to_send: { variations: [{}, { variation_name: 'M', price: null }] },
      });
      if (report) await reportSync(joining, report);
    }
    await reportSync(joining, {
      added_variations: [{ variation_id, external_variant_id: 'M' }],
      sent_quantities: [{ variation_id, quantity: 1 }],
    });
    const [leaving] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
    expect(leaving?.page_sync_to_send.variations).toMatchObject([
      { is_kept_on_page: true },
      { variation_id, is_kept_on_page: false, is_listed_on_page: true },
    ]);
  },
);

test.each(['deleted', 'sold out'])(
  'a page whose only variation is %s rests until another one can join it',
  async (lot) => {
    const coatId = putCoat({ size: 'S', listedOn: ['MERCARI_SHOPS'] });
    const variation_id = variationIdOf(coatId);
    // No marketplace takes that.
    change(coatId, (coat) => {
      coat.name = '';
    });
    const stop = async (report: object) => {
      const [stopping] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
      await reportSync(stopping, report);
    };
    if (lot === 'deleted') {
      await addVariation(coatId);
      await post(`api/variations/${variation_id}/delete/`, {
        confirmed_product_deleting_page_count: 0,
      });
      await stop({ sent_quantities: [{ variation_id, quantity: 0 }] });
    } else {
      setStock(coatId, 0);
      await stop({ sent_page_operation: 'END' });
      await addVariation(coatId);
    }
    expect(await claimableCounts()).toEqual({});
    change(coatId, (coat) => {
      coat.name = 'コート';
    });
    expect(await claimableCounts()).toEqual({ 'PAGE_SYNC_TASK MERCARI_SHOPS': 1 });
  },
);

test('a page that waits for stock goes on with its pieces alone', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  const variation_id = Number(variationIdOf(coatId));
  const setStock = (stock: number) =>
    change(coatId, (coat) => changeStock(coat, variation_id, stock));
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'MERCARI_SHOPS', at: time }));
  const [ending] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(ending.page_sync_to_send).toMatchObject({ should_delete_product: false });
  await reportSync(ending, { sent_page_operation: 'END' });
  expect(pagesOf(coatId)).toMatchObject([{ state: 'PAUSED' }]);
  setStock(1);
  const [raising] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
  expect(raising.page_sync_to_send).toMatchObject({
    desired_page_action: 'KEEP',
    variations: [{ desired_quantity: 1, quantity_change: 'RAISE' }],
  });
  await reportSync(raising, { sent_quantities: [{ variation_id, quantity: 1 }] });
  expect(pagesOf(coatId)).toMatchObject([{ state: 'OPEN' }]);

  // The page offers one less than it was told, though the stock is the same again.
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'MERCARI_SHOPS', at: time }));
  setStock(1);
  expect(await claimPageSyncs('PROTECT', 'MERCARI_SHOPS')).toMatchObject([
    { page_sync_to_send: { variations: [{ desired_quantity: 1 }] } },
  ]);
});

test('a stopped page that is bought from all the same is stopped again', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  const endingsAfterOrder = async (externalSaleId: string) => {
    change(coatId, ({ listingSettings: [setting] }, state) => {
      const sale = {
        platformAccountId: setting?.platformAccountId ?? 0,
        externalItemId: setting?.pages[0]?.externalItemId ?? '',
        externalSaleId,
        urlId: null,
        detectedVia: 'SALES_LIST',
      } as const;
      detectSale({ now: time, seller: sellerOf(state), state }, sale);
    });
    const endings = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
    for (const one of endings) await reportSync(one, { sent_page_operation: 'END' });
    return endings.length;
  };
  expect(await endingsAfterOrder('o-1')).toBe(1);
  // Somebody has put pieces onto the stopped page on the marketplace.
  expect(await endingsAfterOrder('o-2')).toBe(1);
  expect(await claimPageSyncs('PROTECT', 'MERCARI_SHOPS')).toEqual([]);
});

test('pieces that were offered without a report are taken back when they are gone', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  const setStock = (stock: number) =>
    change(coatId, (coat) => changeStock(coat, Number(variationIdOf(coatId)), stock));
  setStock(0);
  const [stop] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportSync(stop, { sent_page_operation: 'END' });
  setStock(2);
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toHaveLength(1);
  setStock(0);
  pass(600_000);
  const stopped = { desired_page_action: 'END', should_delete_product: false };
  const syncs = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(syncs).toMatchObject([{ page_sync_to_send: stopped }]);

  // The page is stopped also where its product can't be deleted yet.
  change(coatId, ({ listingSettings: [setting] }) => {
    for (const one of setting?.switches ?? []) one.isOn = false;
  });
  pass(600_000);
  const [deletion] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(deletion.page_sync_to_send).toMatchObject({ should_delete_product: true });
  await reportRefused(deletion);
  expect(await claimPageSyncs('PROTECT', 'MERCARI_SHOPS')).toMatchObject([
    { page_sync_to_send: stopped },
  ]);
});

test('what the Flea Market shows through its auction is not listed there a second time, unless the seller wants that', async () => {
  const id = putCoat({ listedOn: ['YAHOO_AUCTION', 'YAHOO_FURIMA'] });
  startOn(putCoat({}), 'YAHOO_FURIMA'); // the listing of another product stays
  const [auction] = pagesOf(id);
  await seeOpen(auction, 1000, { code: 'YAHOO_AUCTION', isCrossListed: true });
  const wantBoth = (should_list_independently_on_cross_listing_target: boolean) =>
    post('api/seller-settings/edit/', {
      seller_platform_preferences: [
        { platform_code: 'YAHOO_AUCTION', should_list_independently_on_cross_listing_target },
      ],
    });
  const others = { 'LISTING_TASK YAHOO_FURIMA': 1 };
  expect(await claimableCounts()).toEqual({ ...others, 'PAGE_SYNC_TASK YAHOO_FURIMA': 1 });
  await wantBoth(true);
  expect(await claimableCounts()).toEqual(others);
  await wantBoth(false);
  const [ending] = await claimPageSyncs('PROTECT', 'YAHOO_FURIMA');
  await reportSync(ending, { sent_page_operation: 'END' });
  expect(pagesOf(id)[1]).toMatchObject({ state: 'ENDED', stopCause: 'CROSS_LISTED' });
  startOn(id, 'YAHOO_FURIMA');
  expect(await claimableCounts()).toEqual(others);
  const preview = await post('api/bulk-operations/preview/', {
    operation_kind: 'START_LISTING',
    operation_parameters: {
      platform_codes: ['YAHOO_FURIMA'],
      first_scheduled_at: null,
      products_per_scheduled_time: null,
      scheduling_interval_minutes: null,
    },
    selected_product_ids: [id],
    product_list_query: { tab: 'ALL' },
  });
  expect(preview.body.items_plan.items).toMatchObject([{ declined_reason: 'PRODUCT_ON_SALE' }]);
  await wantBoth(true);
  startOn(id, 'YAHOO_FURIMA');
  expect(await claimableCounts()).toEqual({ 'LISTING_TASK YAHOO_FURIMA': 2 });
  await wantBoth(false);
  expect(await claimableCounts()).toEqual(others);

  const turnAuction = (isOn: boolean) =>
    change(id, ({ listingSettings: [setting] }) => {
      for (const one of setting?.switches ?? []) one.isOn = isOn;
    });
  turnAuction(false);
  startOn(id, 'YAHOO_FURIMA');
  expect(await claimableCounts()).toEqual({
    'PAGE_SYNC_TASK YAHOO_AUCTION': 1,
    'LISTING_TASK YAHOO_FURIMA': 2,
  });
  turnAuction(true);
  expect(await claimableCounts()).toEqual(others);

  // The auction turns out to be another thing.
  await post(`api/listing-pages/${auction?.listingPageId}/split/`, {
    seen_product_id: id,
    creating_request_id: 'split',
    is_source_stock_page_ending_confirmed: false,
  });
  expect(await claimableCounts()).toEqual({ 'LISTING_TASK YAHOO_FURIMA': 2 });
});

test('once an auction is linked to the right product, the Flea Market gets the one before, and not that one', async () => {
  const [coatId, bagId] = [putCoat({ listedOn: ['YAHOO_AUCTION', 'YAHOO_FURIMA'] }), putCoat({})];
  const [auction] = pagesOf(coatId);
  await seeOpen(auction, 1000, { code: 'YAHOO_AUCTION', isCrossListed: true });
  const [ending] = await claimPageSyncs('PROTECT', 'YAHOO_FURIMA');
  await reportSync(ending, { sent_page_operation: 'END' });
  startOn(bagId, 'YAHOO_FURIMA');
  await relinkPage(server, auction, bagId);
  expect(await claimableCounts()).toEqual({ 'LISTING_TASK YAHOO_FURIMA': 1 });

  // When the auction has gone, the Flea Market still gets the coat alone, and not the bag.
  pass(600_000);
  await seeOpen(auction, null, { code: 'YAHOO_AUCTION', kind: 'ABSENT' });
  expect(await claimListingTask('YAHOO_FURIMA')).toMatchObject({ product_id: coatId });
  expect(await claimListingTask('YAHOO_FURIMA')).toBeNull();
});
