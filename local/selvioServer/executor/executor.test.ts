import { afterEach, beforeEach, expect, test } from 'vitest';
import { addListingSwitch } from '../listings/addListingSetting.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { relist } from '../listings/relist.ts';
import { reopenPage } from '../listings/reopenPage.ts';
import { startListing } from '../listings/startListing.ts';
import { type Product, productRecord } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { changeStock } from '../stock/changeStock.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { takePageAsSold } from './pageObservation.ts';

const PC = { device_id: 'PC 1' };

let time: Date;
let server: SelvioServer;
let post: ReturnType<typeof requestsTo>['post'];
let get: ReturnType<typeof requestsTo>['get'];

beforeEach(async () => {
  time = new Date('2026-02-01T03:00:00.000Z');
  server = await startSelvioServer({ now: () => time });
  ({ get, post } = requestsTo(server));
  await post('api/platform-operating-devices/', {
    ...PC,
    device_name: 'Desk',
    should_take_over: false,
  });
});

afterEach(() => server.close());

test('a listing is made, follows a change that came meanwhile, and ends when it is sold elsewhere', async () => {
  const coatId = putCoat({ listedOn: ['RAKUMA'] });
  startOn(coatId, 'MERCARI');
  expect(await claimableCounts()).toEqual({ 'LISTING_TASK MERCARI': 1 });

  const task = await claimListingTask();
  expect(task).toMatchObject({ content_to_send: { title: 'コート', variants: [{ price: 1000 }] } });
  expect(await claimableCounts()).toEqual({});
  change(coatId, (coat) => {
    coat.name = '紺のコート';
  });
  const listing = listingOf(task, 'm100');
  expect((await post('api/listing-pages/', listing)).httpStatus).toBe(200);
  expect((await post('api/listing-pages/', listing)).body).toEqual({ answer: 'SKIPPED' });

  // Both pages still show the old name.
  expect(await claimableCounts()).toEqual({
    'PAGE_SYNC_TASK MERCARI': 1,
    'PAGE_SYNC_TASK RAKUMA': 1,
  });
  const [sync] = await claimPageSyncs('SELL');
  expect(sync.page_sync_to_send).toMatchObject({
    desired_page_action: 'KEEP',
    content_to_send: { title: '紺のコート' },
  });
  await reportSync(sync, { is_content_sent: true });
  expect(await claimableCounts()).toEqual({ 'PAGE_SYNC_TASK RAKUMA': 1 });

  change(coatId, (coat, state) => recordSale(state, coat, { on: 'RAKUMA', at: time }));
  expect(await claimPageSyncs('SELL')).toEqual([]);
  const [ending] = await claimPageSyncs('PROTECT');
  expect(ending.page_sync_to_send.desired_page_action).toBe('END');
  await reportSync(ending, { sent_page_operation: 'END' });
  expect(await claimableCounts()).toEqual({});
  expect(pagesOf(coatId)).toMatchObject([
    { state: 'ENDED', stopCause: 'SOLD' },
    { state: 'ENDED', stopCause: 'STOCK_OUT' },
  ]);
});

test('a listing that is sold before its report arrives leaves the other marketplaces', async () => {
  const coatId = putCoat({ listedOn: ['RAKUMA'] });
  server.change((state) => sellOn(state, 'MERCARI_SHOPS'));
  startOn(coatId, 'MERCARI_SHOPS');
  const task = await claimListingTask('MERCARI_SHOPS');
  server.change((state) =>
    detectSale(
      { now: time, seller: sellerOf(state), state },
      {
        platformAccountId: accountId('MERCARI_SHOPS') ?? 0,
        externalItemId: 'shop-1',
        externalSaleId: 'o-1',
        urlId: null,
        detectedVia: 'SALES_LIST',
      },
    ),
  );
  await post('api/listing-pages/', listingOf(task, 'shop-1'));
  expect(await claimPageSyncs('PROTECT', 'RAKUMA')).toHaveLength(1);
});

test('a variation that is turned on while the page for all is made joins it, and is not listed later', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  change(coatId, ({ listingSettings: [setting], variations }, state) => {
    const { variationId } = variations[0] ?? {};
    const added = { name: 'M', variationId: newId(state) };
    variations.push(productRecord.shape.variations.element.parse(added));
    if (!setting || !variationId) return;
    setting.pages = [];
    setting.switches = [];
    for (const id of [variationId, added.variationId]) addListingSwitch(state, setting, id);
  });
  const switches = productOf(sellerOf(server.state), coatId).listingSettings[0]?.switches ?? [];
  for (const one of switches) {
    await post(`api/listing-switches/${one.listingSwitchId}/turn-on/`);
  }
  await post('api/listing-pages/', listingOf(await claimListingTask('MERCARI_SHOPS'), 'shop-1'));
  expect(productOf(sellerOf(server.state), coatId).listingSettings[0]?.tasks).toEqual([]);
  const [sync] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
  expect(sync.page_sync_to_send.variations).toMatchObject([{}, { is_listed_on_page: false }]);
});

test('a shop that may have a product already gets no second one, and what its page offers is known to nobody', async () => {
  const coatId = putCoat({});
  server.change((state) => sellOn(state, 'MERCARI_SHOPS'));
  startOn(coatId, 'MERCARI_SHOPS');
  const silent = await claimListingTask('MERCARI_SHOPS');
  await post(`api/products/${coatId}/variations/`, {
    name: 'M',
    stock: 1,
    sku_code: null,
    jan_code: null,
    chosen_listing_switches: [
      {
        listing_setting_id: productOf(sellerOf(server.state), coatId).listingSettings[0]
          ?.listingSettingId,
        is_on: true,
      },
    ],
    variation_price: null,
    platform_prices: [],
  });
  expect(await claimListingTask('MERCARI_SHOPS')).toBeNull();
  time = new Date(time.getTime() + 600_000);
  const again = await claimListingTask('MERCARI_SHOPS');
  expect(again.listing_task_id).toBe(silent.listing_task_id);
  // The executor has found what the first claim had listed.
  await post('api/listing-pages/', listingOf(again, 'shop-1'));
  expect(productOf(sellerOf(server.state), coatId).listingSettings[0]?.tasks).toEqual([]);
  expect(await claimPageSyncs('PROTECT', 'MERCARI_SHOPS')).toMatchObject([
    { page_sync_to_send: { variations: [{ quantity_change: 'LOWER' }, {}] } },
  ]);
});

test.each(['its earlier page goes on', 'its account is given up', 'the seller calls it off'])(
  'a listing that was made without a report is still looked for when %s',
  async (event) => {
    const coatId = putCoat({ listedOn: ['MERCARI'] });
    change(coatId, ({ listingSettings: [setting] }) => {
      for (const page of setting?.pages ?? []) page.state = 'ENDED';
    });
    startOn(coatId, 'MERCARI');
    const { listing_task_id } = await claimListingTask();
    time = new Date(time.getTime() + 600_000);
    if (event === 'the seller calls it off') {
      await post(`api/listing-tasks/${listing_task_id}/cancel/`);
    } else if (event === 'its account is given up') {
      const account = { platform_account_id: accountId('MERCARI') };
      const confirmed = { ...account, confirmed_unsent_purchase_greeting_count: 0 };
      await post('api/platform-accounts/remove/', confirmed);
    } else {
      change(coatId, ({ listingSettings: [setting] }) => {
        const [page] = setting?.pages ?? [];
        if (setting && page) reopenPage(setting, page, { state: 'OPEN', stopCause: 'NONE' });
      });
    }
    expect(productOf(sellerOf(server.state), coatId).listingSettings).toMatchObject([
      { tasks: [{ state: 'UNCERTAIN' }] },
    ]);
  },
);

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

test('a bulk change of stock is finished once stock is told, whatever content is sent or refused', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'MERCARI_SHOPS'] });
  const isBulkRunning = async () =>
    (await get('api/bulk-operations/running/')).body.bulk_operations.length > 0;
  const reprice = (basePrice: number) =>
    change(coatId, (coat) => {
      coat.basePrice = basePrice;
    });
  reprice(1200);
  await startInBulk(coatId, 'SET_STOCK', {
    stock_change_method: 'INCREASE_BY',
    stock_quantity: 5,
    page_ending_confirmed: true,
  });
  time = new Date(time.getTime() + 1000);
  const [unsent] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
  await reportSync(unsent, { should_send_again: true });
  expect(await isBulkRunning()).toBe(true);
  const [sync] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  const details = { error_number: 'E-1', platform_error_code: null, platform_message: null };
  await reportSync(sync, {
    content_issue: { state: 'REJECTED_BY_PLATFORM', ...details },
    sent_quantities: [{ variation_id: variationIdOf(coatId), quantity: 6 }],
  });
  reprice(1300);
  // The first has heard of nothing yet, and had no stock to hear of.
  for (const code of ['MERCARI', 'MERCARI_SHOPS'] as const) {
    expect(await claimPageSyncs('SELL', code)).toHaveLength(1);
  }
  expect(await isBulkRunning()).toBe(false);
});

test('what a marketplace does not take is told of the bulk change that it comes from, and of no other', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const shipFrom = (prefecture: string) => shipInBulk(coatId, prefecture);
  const send = async (issue?: 'AWAITING_REPLY' | 'REJECTED_BY_PLATFORM') => {
    time = new Date(time.getTime() + 1000);
    const [sync] = await claimPageSyncs('SELL');
    const details = { error_number: 'E-1', platform_error_code: null, platform_message: null };
    await reportSync(
      sync,
      issue ? { content_issue: { state: issue, ...details } } : { is_content_sent: true },
    );
    time = new Date(time.getTime() + 1000);
  };
  const taken = await shipFrom('HOKKAIDO');
  await send();
  const asked = await shipFrom('OSAKA');
  await send('AWAITING_REPLY');
  expect(await statesOf([taken, asked])).toEqual(['SUCCEEDED', 'WARNING_HELD']);
  const refused = await shipFrom('KYOTO');
  expect(await statesOf([taken, refused])).toEqual(['SUCCEEDED', 'AWAITING_RESULT']);
  await send('REJECTED_BY_PLATFORM');
  expect(await statesOf([taken, refused])).toEqual(['SUCCEEDED', 'FAILED']);
  // The page is to end now, and that says nothing about what it has refused.
  setStock(coatId, 0);
  expect(await statesOf([taken, refused])).toEqual(['SUCCEEDED', 'FAILED']);
  setStock(coatId, 1);
  const again = await shipFrom('KYOTO');
  expect(await statesOf([refused, again])).toEqual(['SUPERSEDED', 'AWAITING_RESULT']);
  await send();
  expect(await statesOf([taken, again])).toEqual(['SUCCEEDED', 'SUCCEEDED']);
  const last = await shipFrom('NARA');
  await send('REJECTED_BY_PLATFORM');
  await post('api/platform-accounts/remove/', {
    platform_account_id: accountId('MERCARI'),
    confirmed_unsent_purchase_greeting_count: 0,
  });
  expect(await statesOf([again, last])).toEqual(['SUCCEEDED', 'FAILED']);
});

test('a bulk change has not arrived where the seller has yet to answer, which holds up no other one', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
  change(coatId, ({ listingSettings: [setting] }) => {
    const seen = { variationId: Number(variationIdOf(coatId)), price: 900 };
    setting?.pages[0]?.observed.prices.push({ ...seen, changedAt: time.toISOString() });
  });
  const shipping = await shipInBulk(coatId, 'OSAKA');
  time = new Date(time.getTime() + 1000);
  const category = await startInBulk(coatId, 'SET_CATEGORY', {
    platform_code: 'RAKUMA',
    category_id: '2',
  });
  time = new Date(time.getTime() + 1000);
  const [sync] = await claimPageSyncs('SELL', 'RAKUMA');
  await reportSync(sync, { is_content_sent: true });
  expect(await statesOf([shipping, category])).toEqual(['WARNING_HELD', 'SUCCEEDED']);
});

test('content that waits for the seller is not taken with a lower quantity', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  const describe = (description: string) =>
    change(coatId, (coat) => {
      coat.description = description;
    });
  describe('');
  const shipping = await shipInBulk(coatId, 'OSAKA');
  time = new Date(time.getTime() + 1000);
  setStock(coatId, 0);
  const [lowering] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportSync(lowering, { sent_page_operation: 'END' });
  setStock(coatId, 1);
  describe('暖かい');
  expect(await statesOf([shipping])).toEqual(['AWAITING_RESULT']);
});

test('a refused price is sent when it is set in bulk again, and has failed nowhere once it is taken back', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const pricesOf = (base_price: number) => ({
    base_price,
    variation_prices: {},
    platform_prices: {},
  });
  const reprice = async (from: number, to: number) => {
    time = new Date(time.getTime() + 1000);
    const id = await startInBulk(coatId, 'SET_PRICE', {
      base_price_change: { kind: 'SET_TO', amount: to, adjustment: null },
      platform_price_changes: {},
    });
    const [item] = (await get(`api/bulk-operations/${id}/pending-items/`)).body.pending_items;
    await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
      ...PC,
      price_change: { read_prices: pricesOf(from), new_prices: pricesOf(to) },
    });
    time = new Date(time.getTime() + 1000);
    return id;
  };
  const refuse = async () => {
    const [sync] = await claimPageSyncs('SELL');
    const details = { error_number: 'E-1', platform_error_code: null, platform_message: null };
    await reportSync(sync, { content_issue: { state: 'REJECTED_BY_PLATFORM', ...details } });
  };
  const first = await reprice(1000, 900);
  await refuse();
  const again = await reprice(900, 900);
  expect(await statesOf([first, again])).toEqual(['SUPERSEDED', 'AWAITING_RESULT']);
  await refuse();
  const back = await reprice(900, 1000);
  expect(await statesOf([again, back])).toEqual(['SUPERSEDED', 'SUCCEEDED']);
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

test.each(['start-listing', 'restore-stock-from-zero'])(
  'stock that comes back while its page is being withdrawn is listed anew after that (%s)',
  async (road) => {
    const coatId = putCoat({ listedOn: ['MERCARI'] });
    const setStock = (stock: number) =>
      change(coatId, (coat) => changeStock(coat, Number(variationIdOf(coatId)), stock));
    setStock(0);
    const [ending] = await claimPageSyncs('PROTECT');
    if (road === 'start-listing') {
      setStock(1);
      const request = { platform_codes: ['MERCARI'], scheduled_at: null };
      const { body } = await post(`api/products/${coatId}/start-listing/`, request);
      expect(body.platform_outcomes[0].listing_switch_outcomes).toMatchObject([
        { listing_task_id: expect.any(Number), unmet_existence_conditions: [] },
      ]);
    } else {
      const [setting] = productOf(sellerOf(server.state), coatId).listingSettings;
      const { body } = await post(`api/variations/${variationIdOf(coatId)}/${road}/`, {
        stock_before: 0,
        stock_after: 1,
        listing_switch_ids_to_list: [setting?.switches[0]?.listingSwitchId],
        device_id: null,
      });
      expect(body).toMatchObject({ listed_listing_switches: [{}], excluded_listing_switches: [] });
    }
    expect(await claimListingTask()).toBeNull();

    // The first try comes to nothing; the page still has to go before the new one is made.
    await post(`api/page-sync-tasks/${ending.page_sync_task_id}/register-result/`, {
      claim_id: ending.claim_id,
      page_sync_report: { kind: 'RELEASED', release_reason: 'LOGGED_OUT', last_failure: null },
    });
    expect(await claimListingTask()).toBeNull();
    const [again] = await claimPageSyncs('PROTECT');
    await reportSync(again, { sent_page_operation: 'END' });
    expect(await claimListingTask()).not.toBeNull();
  },
);

test.each(['one', 'in bulk'])(
  'a page sells on, at its latest price, until the time planned for its relisting (%s)',
  async (road) => {
    const coatId = putCoat({ listedOn: ['MERCARI'] });
    const scheduled_at = new Date(time.getTime() + 24 * 60 * 60_000).toISOString();
    const taskId = relistOn(coatId);
    if (road === 'one') await post(`api/listing-tasks/${taskId}/reschedule/`, { scheduled_at });
    else await startInBulk(coatId, 'RESCHEDULE', { platform_codes: ['MERCARI'], scheduled_at });
    expect(await claimableCounts()).toEqual({});
    change(coatId, (coat) => {
      coat.basePrice = 1200;
    });
    const [sync] = await claimPageSyncs('SELL');
    expect(sync.page_sync_to_send).toMatchObject({ desired_page_action: 'KEEP' });
    await reportSync(sync, { is_content_sent: true });

    time = new Date(scheduled_at);
    const [ending] = await claimPageSyncs('PROTECT');
    await reportSync(ending, { sent_page_operation: 'END' });
    expect(await claimListingTask()).not.toBeNull();
  },
);

test('what may have been listed anew is looked for, though the page before it turns out to be sold', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  relistOn(coatId);
  const [ending] = await claimPageSyncs('PROTECT');
  await reportSync(ending, { sent_page_operation: 'END' });
  // Its report never comes.
  expect(await claimListingTask()).not.toBeNull();
  server.change((state) => {
    const surroundings = { now: time, seller: sellerOf(state), state };
    const itemId = pagesOf(coatId)[0]?.externalItemId ?? '';
    const place = findPageOfItem(surroundings.seller, accountId('MERCARI') ?? 0, itemId);
    if (place) takePageAsSold(surroundings, place, 'RECONCILE');
  });
  expect(productOf(sellerOf(server.state), coatId)).toMatchObject({
    variations: [{ stock: 0 }],
    listingSettings: [{ tasks: [{ state: 'UNCERTAIN' }] }],
  });
});

test.each<[PlatformCode, object]>([
  ['MERCARI', { kind: 'PAGE_OBSERVED', observation_kind: 'SOLD' }],
  ['MERCARI_SHOPS', { kind: 'RELEASED', release_reason: 'LOGGED_OUT', last_failure: null }],
])(
  'what was withdrawn on %s and planned anew is not on sale before, after %j',
  async (code, page_sync_report) => {
    const coatId = putCoat({ listedOn: [code] });
    setStock(coatId, 2);
    await post(`api/products/${coatId}/withdraw/`, {
      platform_codes: [code],
      listing_switch_ids: [],
      confirmed_product_deleting_page_count: code === 'MERCARI_SHOPS' ? 1 : null,
    });
    const scheduled_at = new Date(time.getTime() + 24 * 60 * 60_000).toISOString();
    await post(`api/products/${coatId}/start-listing/`, { platform_codes: [code], scheduled_at });
    const [{ claim_id, page_sync_task_id }] = await claimPageSyncs('PROTECT', code);
    const resultPath = `api/page-sync-tasks/${page_sync_task_id}/register-result/`;
    await post(resultPath, { claim_id, page_sync_report });
    expect(productOf(sellerOf(server.state), coatId).listingSettings).toMatchObject([
      { tasks: [{ scheduledAt: scheduled_at }], pages: [{ endingCause: 'WITHDRAWN' }] },
    ]);
  },
);

test('a listing that is told late ends as the second one, and leaves the relisting of the first', async () => {
  const coatId = putCoat({});
  startOn(coatId, 'MERCARI');
  const silent = await claimListingTask();
  time = new Date(time.getTime() + 121_000);
  await post('api/listing-pages/', listingOf(await claimListingTask(), 'first'));
  relistOn(coatId);
  await post('api/listing-pages/', listingOf(silent, 'second'));
  for (const ending of await claimPageSyncs('PROTECT')) {
    await reportSync(ending, { sent_page_operation: 'END' });
  }
  expect(await claimListingTask()).not.toBeNull();
});

test.each([true, false])(
  'a variation that is deleted while it joins a page leaves it again, reported or not: %s',
  async (isReported) => {
    const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
    const variation_id = await addVariation(coatId);
    let [joining] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
    await post(`api/variations/${variation_id}/delete/`, {
      confirmed_product_deleting_page_count: 0,
    });
    // The executor finds what may be there by its name. Where the content has to wait, so does that.
    for (const report of isReported ? [] : [{}, null]) {
      time = new Date(time.getTime() + 600_000);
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
    const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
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

test('a listing that is told late stays where the page before it is to make room for it', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  relistOn(coatId);
  const [ending] = await claimPageSyncs('PROTECT', 'MERCARI');
  await reportSync(ending, { sent_page_operation: 'END' });
  const silent = await claimListingTask();
  change(coatId, ({ listingSettings: [setting] }) => {
    Object.assign(setting?.pages[0] ?? {}, { state: 'PAUSED', stopCause: 'EXTERNAL' });
  });
  await post('api/listing-pages/', listingOf(silent, 'second'));
  expect(pagesOf(coatId)).toMatchObject([{ endingCause: 'RELIST' }, { endingCause: null }]);
});

test('a listing that the seller has taken back is not tried again, whatever its PC still reports', async () => {
  startOn(putCoat({}), 'MERCARI');
  const { claim_id, listing_task_id } = await claimListingTask();
  time = new Date(time.getTime() + 121_000);
  const taskPath = `api/listing-tasks/${listing_task_id}`;
  expect((await post(`${taskPath}/cancel/`)).httpStatus).toBe(200);
  await post(`${taskPath}/receive-report/`, {
    claim_id,
    report_kind: 'RELEASED',
    release_reason: 'TRANSIENT_FAILURE',
  });
  time = new Date(time.getTime() + 121_000);
  expect(await claimListingTask()).toBeNull();
});

test('a product that may have been listed without a report is merged into no other one', async () => {
  const [silentId, otherId] = [putCoat({}), putCoat({})];
  startOn(silentId, 'MERCARI');
  await claimListingTask();
  time = new Date(time.getTime() + 121_000);
  const [pair] = (await get('api/duplicate-product-pairs/')).body.duplicate_product_pairs;
  expect(pair.merge_directions).toMatchObject([
    { absorbed_product_id: otherId, merge_blockers: [] },
    { absorbed_product_id: silentId, merge_blockers: ['LISTING_IN_PROGRESS'] },
  ]);
});

test('a relisting is neither taken back nor moved while its page is being ended', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const taskPath = `api/listing-tasks/${relistOn(coatId)}`;
  await claimPageSyncs('PROTECT');
  const scheduled_at = new Date(time.getTime() + 24 * 60 * 60_000).toISOString();
  const answers = [
    await post(`${taskPath}/cancel/`),
    await post(`${taskPath}/reschedule/`, { scheduled_at }),
  ];
  expect(answers.map(({ body }) => body.refusal_reason)).toEqual([
    'LISTING_IN_PROGRESS',
    'LISTING_IN_PROGRESS',
  ]);
});

test('a page that the marketplace does not end yet sells nothing meanwhile, and can be listed again', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  const setOn = (isOn: boolean) =>
    change(coatId, ({ listingSettings: [setting] }) => {
      for (const one of setting?.switches ?? []) one.isOn = isOn;
    });
  setOn(false);
  const [deletion] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(deletion.page_sync_to_send).toMatchObject({ should_delete_product: true });
  await reportRefused(deletion);
  const [stop] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(stop.page_sync_to_send).toMatchObject({
    desired_page_action: 'END',
    should_delete_product: false,
  });
  await reportSync(stop, { sent_page_operation: 'END' });
  const [again] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(again.page_sync_to_send).toMatchObject({ should_delete_product: true });
  await reportRefused(again);
  expect(await claimPageSyncs('PROTECT', 'MERCARI_SHOPS')).toEqual([]);
  const attentions = async () =>
    (await get(`api/products/${coatId}/`)).body.product_view.attentions;
  expect(await attentions()).toMatchObject([
    { kind: 'WITHDRAWAL_FAILED', content_issue_warning: { platform_message: 'open orders' } },
  ]);
  setOn(true);
  expect(await attentions()).toEqual([]);
  const raised = [{ page_sync_to_send: { variations: [{ quantity_change: 'RAISE' }] } }];
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toMatchObject(raised);

  // Also when the seller lists it again while the deletion is on its way.
  setOn(false);
  time = new Date(time.getTime() + 600_000);
  const [last] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  startOn(coatId, 'MERCARI_SHOPS');
  await reportRefused(last);
  expect(productOf(sellerOf(server.state), coatId).listingSettings[0]?.tasks).toEqual([]);
  expect(pagesOf(coatId)).toMatchObject([{ endingCause: null }]);
});

test.each([
  ['ABSENT', 'RELIST', { 'LISTING_TASK MERCARI': 1 }],
  // Perhaps the only piece is gone with it.
  ['SOLD', 'SOLD', {}],
])(
  'a page that was to be listed anew, and is found %s after a silent ending',
  async (observation_kind, stopCause, next) => {
    const coatId = putCoat({ listedOn: ['MERCARI'] });
    change(coatId, ({ listingSettings: [setting] }, state) => {
      if (setting) relist({ now: time, state }, setting);
    });
    expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
    time = new Date(time.getTime() + 121_000);
    const [again] = await claimPageSyncs('PROTECT');
    await post(`api/page-sync-tasks/${again.page_sync_task_id}/register-result/`, {
      claim_id: again.claim_id,
      page_sync_report: { kind: 'PAGE_OBSERVED', observation_kind },
    });
    expect(pagesOf(coatId)).toMatchObject([{ state: 'ENDED', stopCause }]);
    expect(await claimableCounts()).toEqual(next);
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
  // Somebody has put pieces onto it on the marketplace.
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
  time = new Date(time.getTime() + 600_000);
  const stopped = { desired_page_action: 'END', should_delete_product: false };
  const syncs = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(syncs).toMatchObject([{ page_sync_to_send: stopped }]);

  // Also where the product can't be deleted yet.
  change(coatId, ({ listingSettings: [setting] }) => {
    for (const one of setting?.switches ?? []) one.isOn = false;
  });
  time = new Date(time.getTime() + 600_000);
  const [deletion] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(deletion.page_sync_to_send).toMatchObject({ should_delete_product: true });
  await reportRefused(deletion);
  expect(await claimPageSyncs('PROTECT', 'MERCARI_SHOPS')).toMatchObject([
    { page_sync_to_send: stopped },
  ]);
});

test('whoever is about to list what has been sold meanwhile is stopped, and a silent one is asked about', async () => {
  const coatId = putCoat({ listedOn: ['RAKUMA'] });
  startOn(coatId, 'MERCARI');
  await claimListingTask();
  time = new Date(time.getTime() + 121_000);
  change(coatId, (coat) => {
    coat.name = '紺のコート';
  });
  const task = await claimListingTask();
  const renewal = { ...PC, claim_id: task.claim_id };
  const path = `api/listing-tasks/${task.listing_task_id}`;
  expect((await post(`${path}/extend-lease/`, renewal)).httpStatus).toBe(200);
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'RAKUMA', at: time }));
  expect((await post(`${path}/extend-lease/`, renewal)).body).toEqual({ answer: 'SKIPPED' });

  time = new Date(time.getTime() + 200_000);
  const { body } = await get(`api/platform-accounts/${accountId('MERCARI')}/pages-to-reconcile/`);
  expect(body.uncertain_listing_tasks).toMatchObject([
    { sent_title: 'コート' },
    { sent_title: '紺のコート' },
  ]);
  // It had been created after all: the listing gets its page, which then ends.
  await post('api/listing-pages/', listingOf(task, 'm200'));
  expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
});

test('a listing found by its title is not taken for one product while another is listed under it', async () => {
  startOn(putCoat({}), 'MERCARI');
  const { claim_id, listing_task_id } = await claimListingTask();
  const report = { claim_id, report_kind: 'UNCERTAIN' };
  await post(`api/listing-tasks/${listing_task_id}/receive-report/`, report);
  startOn(putCoat({}), 'MERCARI');
  const other = await claimListingTask();
  time = new Date(time.getTime() + 121_000);

  await reportFound(listing_task_id, 'MERCARI');
  expect((await post('api/listing-pages/', listingOf(other, 'm300'))).httpStatus).toBe(200);
});

test('a product found in a shop is linked by the seller where nobody knows which variation is which', async () => {
  const coatId = putCoat({});
  change(coatId, ({ variations }, state) => {
    for (const one of variations) one.name = 'S';
    const added = { name: 'M', variationId: newId(state) };
    variations.push(productRecord.shape.variations.element.parse(added));
  });
  server.change((state) => sellOn(state, 'MERCARI_SHOPS'));
  startOn(coatId, 'MERCARI_SHOPS');
  const { claim_id, listing_task_id } = await claimListingTask('MERCARI_SHOPS');
  await post(`api/listing-tasks/${listing_task_id}/receive-report/`, {
    claim_id,
    report_kind: 'UNCERTAIN',
  });
  await reportFound(listing_task_id, 'MERCARI_SHOPS');
  expect(pagesOf(coatId)).toEqual([]);
});

test('a page that has ended is named for two days: a PC that takes over may meet its sale', async () => {
  const coatId = putCoat({ listedOn: ['RAKUMA'] });
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'RAKUMA', at: time }));
  change(coatId, ({ trades: [trade] }) => {
    if (trade) trade.tradeState = 'CANCELLED';
  });
  const readPages = async () => {
    const path = `api/platform-accounts/${accountId('RAKUMA')}/pages-to-reconcile/`;
    return (await get(path)).body.pages_to_reconcile;
  };
  expect(await readPages()).toMatchObject([{ state: 'ENDED', latest_uncancelled_sold_at: null }]);
  time = new Date(time.getTime() + 49 * 3_600_000);
  expect(await readPages()).toEqual([]);
});

test('a lease that ran out frees the task, and the late report of a replaced claim is skipped', async () => {
  startOn(putCoat({}), 'MERCARI');
  const first = await claimListingTask();
  time = new Date(time.getTime() + 121_000);
  const second = await claimListingTask();
  expect(second.listing_task_id).toBe(first.listing_task_id);
  const path = `api/listing-tasks/${first.listing_task_id}/receive-report/`;
  const released = { report_kind: 'RELEASED', release_reason: 'TRANSIENT_FAILURE' };
  expect((await post(path, { ...released, claim_id: first.claim_id })).httpStatus).toBe(409);
  expect((await post(path, { ...released, claim_id: second.claim_id })).httpStatus).toBe(200);
  expect(await claimListingTask()).toBeNull();
  time = new Date(time.getTime() + 60_000);
  expect(await claimListingTask()).not.toBeNull();
});

test('only the main PC works, until another one takes over', async () => {
  startOn(putCoat({}), 'MERCARI');
  const other = { device_id: 'PC 2', device_name: 'Laptop' };
  const takeOver = (should_take_over: boolean) =>
    post('api/platform-operating-devices/', { ...other, should_take_over });
  expect((await takeOver(false)).body).toMatchObject({ operating_device_name: 'Desk' });
  expect((await takeOver(true)).httpStatus).toBe(200);
  const claim = { platform_account_id: accountId('MERCARI'), ...PC };
  expect((await post('api/listing-tasks/claim/', claim)).body.answer).toBe('REFUSED');
  expect((await post('api/platform-operating-devices/register-contact/', PC)).body).toMatchObject({
    answer: 'REFUSED',
    operating_device_name: 'Laptop',
  });
});

test('a lost login is asked for once, when something waits for it, and not while the PC looks for it', async () => {
  const notificationsAfter = async (
    minutes: number,
    { isLoggedIn = false }: { readonly isLoggedIn?: boolean } = {},
  ) => {
    const reported_logins = [{ platform_code: 'RAKUMA', external_account_id: 'rakuma-1' }];
    for (let minute = 0; minute < minutes; minute += 1) {
      time = new Date(time.getTime() + 60_000);
      // After a sleep the PC may ask before it has told that it is there again.
      await post('api/confirmations/');
      await post('api/platform-operating-devices/register-contact/', PC);
      if (isLoggedIn) await post('api/login-reports/', { reported_logins });
    }
    return (await get('api/notifications/?offset=0&limit=50')).body.notifications;
  };
  const coatId = putCoat({ listedOn: ['RAKUMA'] });
  const standAs = (state: 'OPEN' | 'PAUSED', stopCause: 'NONE' | 'EXTERNAL') =>
    change(coatId, ({ listingSettings: [setting] }) => {
      for (const page of setting?.pages ?? []) Object.assign(page, { state, stopCause });
    });
  standAs('PAUSED', 'EXTERNAL');
  expect(await notificationsAfter(10)).toEqual([]);
  // Nobody would see that it has sold.
  standAs('OPEN', 'NONE');
  const [asking] = await notificationsAfter(1);
  expect(asking).toMatchObject({ notification_kind: 'NOT_LOGGED_IN', is_informational: false });
  change(coatId, (coat) => changeStock(coat, coat.variations[0]?.variationId ?? 0, 0));
  startOn(putCoat({}), 'RAKUMA');
  expect(await notificationsAfter(10)).toEqual([asking]);

  // Logged in again, but the marketplace is in maintenance.
  expect(await notificationsAfter(10, { isLoggedIn: true })).toEqual([]);
  expect(await notificationsAfter(5)).toEqual([]);
  time = new Date(time.getTime() + 8 * 3_600_000);
  expect(await notificationsAfter(5)).toEqual([]);
  expect(await notificationsAfter(5)).toHaveLength(1);
});

const uncertain = (resolution_choice: string, details: object = {}) => ({
  resolution_choice,
  is_relist_confirmed: false,
  listing_to_link: null,
  ...details,
});

test.each<readonly [string, string, string, object, object]>([
  [
    'WARNING_HELD',
    'sent as it is',
    'answer-warning',
    { choice: 'SEND_AS_IS', consented_warning_kind_code: 'BRAND' },
    { next: { is_warning_accepted: true, consented_warning_kind_code: 'BRAND' } },
  ],
  ['WARNING_HELD', 'withheld', 'answer-warning', { choice: 'WITHHOLD' }, { next: null }],
  [
    'UNCERTAIN',
    'listed again unseen',
    'resolve-uncertain',
    uncertain('RELIST'),
    { refusal: 'RELIST_NOT_CONFIRMED', next: null },
  ],
  [
    'UNCERTAIN',
    'listed again',
    'resolve-uncertain',
    uncertain('RELIST', { is_relist_confirmed: true }),
    { next: { is_warning_accepted: false } },
  ],
  [
    'UNCERTAIN',
    'given up',
    'resolve-uncertain',
    uncertain('WITHDRAW'),
    { next: null, isOn: false },
  ],
])('a listing that is %s is %s', async (report_kind, _, path, answer, expected) => {
  const coatId = putCoat({});
  startOn(coatId, 'MERCARI');
  const { claim_id, listing_task_id } = await claimListingTask();
  const taskPath = `api/listing-tasks/${listing_task_id}`;
  await post(`${taskPath}/receive-report/`, { claim_id, report_kind });
  expect(await claimListingTask()).toBeNull();
  const { body } = await post(`${taskPath}/${path}/`, answer);
  const [setting] = productOf(sellerOf(server.state), coatId).listingSettings;
  expect({
    refusal: body.refusal_reason,
    next: await claimListingTask(),
    isOn: setting?.switches[0]?.isOn,
  }).toMatchObject({ refusal: undefined, isOn: true, ...expected });
});

test('a listing held for a warning is tried anew when the seller starts it again', async () => {
  const coatId = putCoat({});
  startOn(coatId, 'MERCARI');
  const { claim_id, listing_task_id } = await claimListingTask();
  const report = { claim_id, report_kind: 'WARNING_HELD' };
  await post(`api/listing-tasks/${listing_task_id}/receive-report/`, report);
  startOn(coatId, 'MERCARI');
  expect(await claimListingTask()).toMatchObject({ is_warning_accepted: false });
});

test.each([
  ['SEND_AS_IS', [{ page_sync_to_send: { is_warning_accepted: true } }]],
  ['WITHHOLD', []],
])(
  'a warning about a page that gets another variation is asked about (%s)',
  async (choice, next) => {
    const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
    change(coatId, (coat, state) => {
      const variation = productRecord.shape.variations.element.parse({
        variationId: newId(state),
        name: 'M',
      });
      coat.variations.push(variation);
      for (const one of coat.listingSettings) {
        addListingSwitch(state, one, variation.variationId).isOn = true;
      }
    });
    const [sync] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
    const content_issue = {
      state: 'AWAITING_REPLY',
      error_number: 'E-1',
      platform_error_code: null,
      platform_message: null,
    };
    await reportSync(sync, { content_issue });
    const { attentions } = (await get(`api/products/${coatId}/`)).body.product_view;
    expect(attentions).toMatchObject([{ kind: 'WARNING_REPLY_AWAITED' }]);
    const [{ subject_id, warning_content_hash: content_hash }] = attentions;
    const path = `api/listing-pages/${subject_id}/answer-content-warning/`;
    expect((await post(path, { choice, content_hash })).httpStatus).toBe(200);
    const due = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
    expect(due.filter((one: ClaimedSync) => one.page_sync_to_send.content_to_send)).toMatchObject(
      next,
    );
  },
);

test.each<readonly [PlatformCode, string, string | undefined, number]>([
  ['MERCARI', 'IMPORT_TO_SELVIO', undefined, 0],
  ['MERCARI', 'MATCH_PLATFORM_TO_SELVIO', undefined, 1],
  ['YAHOO_AUCTION', 'MATCH_PLATFORM_TO_SELVIO', 'LISTING_FIELDS_NOT_SENDABLE_TO_PAGE', 0],
])('fields changed on %s: %s', async (code, choice, refusal, syncCount) => {
  const coatId = putCoat({ listedOn: [code] });
  const observed_field_values = { category_id: '3' };
  change(coatId, ({ listingSettings: [setting] }) => {
    const [page] = setting?.pages ?? [];
    if (page) {
      page.observed.fields = { changedAt: time.toISOString(), values: observed_field_values };
    }
  });
  const path = `api/listing-pages/${pagesOf(coatId)[0]?.listingPageId}`;
  const answer = { choice, observed_field_values };
  const { body } = await post(`${path}/resolve-listing-field-mismatch/`, answer);
  expect(body.refusal_reason).toBe(refusal);
  expect(await claimPageSyncs('SELL', code)).toHaveLength(syncCount);
});

test('a price taken over from one marketplace is sent to the others, once the seller knows', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
  change(coatId, ({ listingSettings: [setting], variations: [variation] }, state) => {
    sellerSettingsOf(sellerOf(state)).isPlatformPriceEnabled = false;
    const seen = { variationId: variation?.variationId ?? 0, changedAt: time.toISOString() };
    setting?.pages[0]?.observed.prices.push({ ...seen, price: 900 });
  });
  const copy = (is_origin_price_change_confirmed: boolean) =>
    post(`api/listing-pages/${pagesOf(coatId)[0]?.listingPageId}/resolve-price-mismatch/`, {
      choice: 'COPY_PLATFORM_PRICE',
      observed_prices: [{ variation_id: variationIdOf(coatId), observed_price: 900 }],
      copy_destination: 'ORIGIN_PRICE',
      is_warned_content_sending_confirmed: false,
      is_origin_price_change_confirmed,
    });
  expect((await copy(false)).body).toMatchObject({
    refusal_reason: 'ORIGIN_PRICE_CHANGE_NOT_CONFIRMED',
    origin_price_changing_page_count: 1,
  });
  expect((await copy(true)).httpStatus).toBe(200);
  expect(await claimableCounts()).toEqual({ 'PAGE_SYNC_TASK RAKUMA': 1 });
});

test('a price is taken over from one marketplace, though another one would not take its own', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
  change(coatId, ({ listingSettings: [, onRakuma] }, state) => {
    sellerSettingsOf(sellerOf(state)).isPlatformPriceEnabled = true;
    for (const one of onRakuma?.switches ?? []) one.platformPrice = 200;
  });
  const [page] = pagesOf(coatId);
  await seeOpen(page, 900);
  const copied = await post(`api/listing-pages/${page?.listingPageId}/resolve-price-mismatch/`, {
    choice: 'COPY_PLATFORM_PRICE',
    observed_prices: [{ variation_id: variationIdOf(coatId), observed_price: 900 }],
    copy_destination: 'PLATFORM_PRICE',
    is_warned_content_sending_confirmed: false,
    is_origin_price_change_confirmed: false,
  });
  expect(copied.body).toEqual({});
});

test('a price changed on the marketplace holds the page until the seller has chosen', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const [page] = pagesOf(coatId);
  await seeOpen(page, 900);
  change(coatId, (coat) => {
    coat.name = '紺のコート';
  });
  expect(await claimableCounts()).toEqual({});

  const answer = {
    choice: 'REVERT_TO_SELVIO_PRICE',
    observed_prices: [{ variation_id: variationIdOf(coatId), observed_price: 900 }],
    copy_destination: null,
    is_warned_content_sending_confirmed: false,
    is_origin_price_change_confirmed: false,
  };
  const path = `api/listing-pages/${page?.listingPageId}/resolve-price-mismatch/`;
  expect((await post(path, answer)).httpStatus).toBe(200);
  const [sync] = await claimPageSyncs('SELL');
  expect(sync.page_sync_to_send.variations).toMatchObject([
    { last_sent_price: 900, price_to_send: 1000 },
  ]);
});

test('a page that was to be listed anew, and was held for a buyer of several, sells on when it is free', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  change(coatId, ({ listingSettings: [setting] }, state) => {
    if (setting) relist({ now: time, state }, setting);
    for (const page of setting?.pages ?? []) {
      Object.assign(page, { state: 'PAUSED', stopCause: 'BUNDLE_ACCEPTED' });
    }
  });
  await seeOpen(pagesOf(coatId)[0], 1000);
  expect(productOf(sellerOf(server.state), coatId).listingSettings).toMatchObject([
    { tasks: [], pages: [{ state: 'OPEN', endingCause: null }] },
  ]);
});

test('nobody is asked about a price on an account that was given up', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  await seeOpen(pagesOf(coatId)[0], 900);
  const questions = async () =>
    (await get(`api/products/${coatId}/`)).body.product_view.attentions.length;
  expect(await questions()).toBe(1);
  await post('api/platform-accounts/remove/', {
    platform_account_id: accountId('MERCARI'),
    confirmed_unsent_purchase_greeting_count: 0,
  });
  expect(await questions()).toBe(0);
});

test('a price that Selvio has sent itself is nobody else’s, though nothing was reported', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const reprice = (basePrice: number) =>
    change(coatId, (coat) => {
      coat.basePrice = basePrice;
    });
  for (const price of [1200, 1300]) {
    reprice(price);
    expect(await claimPageSyncs('SELL')).toHaveLength(1);
    time = new Date(time.getTime() + 10 * 60_000);
  }
  reprice(1100);
  await seeOpen(pagesOf(coatId)[0], 1200);
  const [sync] = await claimPageSyncs('SELL');
  // With an older one the PC would hold the price on the page for somebody else's, and send nothing.
  expect(sync.page_sync_to_send.variations).toMatchObject([
    { last_sent_price: 1200, price_to_send: 1100 },
  ]);
  await reportSync(sync, { is_content_sent: true });

  time = new Date(time.getTime() + 60_000);
  await seeOpen(pagesOf(coatId)[0], 1200);
  reprice(1000);
  expect(await claimPageSyncs('SELL')).toEqual([]);
});

test.each([
  { isListedAnew: false, pages: [{ state: 'OPEN', endingCause: null }] },
  {
    isListedAnew: true,
    pages: [
      { state: 'OPEN', endingCause: 'DUPLICATE' },
      { state: 'OPEN', endingCause: null },
    ],
  },
])(
  'a page that goes on selling after all stays the only one: $isListedAnew',
  async ({ isListedAnew, pages }) => {
    const coatId = putCoat({ listedOn: ['MERCARI'] });
    change(coatId, (coat, state) => recordSale(state, coat, { on: 'MERCARI', at: time }));
    time = new Date(time.getTime() + 60 * 60_000);
    change(coatId, ({ variations: [variation] }) => {
      if (variation) variation.stock = 3;
    });
    const [page] = pagesOf(coatId);
    expect(page?.state).toBe('ENDED');
    startOn(coatId, 'MERCARI');
    expect(await claimableCounts()).toEqual({ 'LISTING_TASK MERCARI': 1 });
    if (isListedAnew) {
      const task = await claimListingTask();
      await post('api/listing-pages/', listingOf(task, 'new'));
    }
    await seeOpen(page, 1000);
    expect(pagesOf(coatId)).toMatchObject(pages);
    expect(productOf(sellerOf(server.state), coatId).listingSettings[0]?.tasks).toEqual([]);
  },
);

test('a list of 60 pages is read again ten minutes later', async () => {
  await seeOpen(pagesOf(putCoat({ listedOn: ['MERCARI'] }))[0], 1000, { pageCount: 60 });
  time = new Date(time.getTime() + 9 * 60_000);
  expect(await assignedReads('MERCARI')).toEqual([]);
  time = new Date(time.getTime() + 60_000);
  expect(await assignedReads('MERCARI')).toHaveLength(1);
});

test('a listing that the last reading has not met is looked for at once', async () => {
  const [first, second] = [1, 2].map(() => pagesOf(putCoat({ listedOn: ['MERCARI'] }))[0]);
  await seeOpen(first, 1000);
  time = new Date(time.getTime() + 60_000);
  await seeOpen(second, 1000, { pageCount: 60 });
  expect(await assignedReads('MERCARI')).toHaveLength(1);
});

function putCoat({ listedOn = [] }: { readonly listedOn?: readonly PlatformCode[] }): number {
  return server.change((state) => {
    sellOn(state, 'MERCARI');
    return putProduct(state, { name: 'コート', listedOn }).productId;
  });
}

function startOn(productId: number, code: PlatformCode): void {
  server.change((state) => {
    const seller = sellerOf(state);
    const product = productOf(seller, productId);
    const surroundings = { now: time, seller, state };
    startListing(surroundings, product, code, null);
    for (const one of product.listingSettings) {
      one.listingFields = { ...USUAL_LISTING_FIELDS[one.platformCode] };
    }
    expect(startListing(surroundings, product, code, null).refusal_reason).toBeNull();
  });
}

function change(
  productId: number,
  step: (product: Product, state: SelvioServer['state']) => unknown,
): void {
  server.change((state) => void step(productOf(sellerOf(state), productId), state));
}

function relistOn(productId: number): number | undefined {
  return server.change((state) => {
    const [setting] = productOf(sellerOf(state), productId).listingSettings;
    return setting && relist({ now: time, state }, setting)[0]?.listingTaskId;
  });
}

function setStock(productId: number, stock: number): void {
  change(productId, (product) => changeStock(product, variationIdOf(productId) ?? 0, stock));
}

async function startInBulk(
  productId: number,
  operation_kind: string,
  operation_parameters: object,
): Promise<number> {
  const { body } = await post('api/bulk-operations/', {
    operation_kind,
    operation_parameters,
    selected_product_ids: [productId],
    product_list_query: { tab: 'ALL' },
    creating_request_id: `order ${time.getTime()}`,
  });
  return body.bulk_operation_id;
}

const shipInBulk = (productId: number, shipping_origin_prefecture: string) =>
  startInBulk(productId, 'SET_SHIPPING', { shipping_settings: { shipping_origin_prefecture } });

/** Of bulk operations with one product. */
const statesOf = (operationIds: readonly number[]) =>
  Promise.all(
    operationIds.map(async (id) => {
      const path = `api/bulk-operations/${id}/items/?offset=0&limit=1&only_failed=false`;
      return (await get(path)).body.bulk_operation_items[0].state;
    }),
  );

function accountId(code: PlatformCode): number | undefined {
  return accountInUseOf(sellerOf(server.state), code)?.platformAccountId;
}

function pagesOf(productId: number) {
  const { listingSettings } = productOf(sellerOf(server.state), productId);
  return listingSettings.flatMap(({ pages }) => pages);
}

function variationIdOf(productId: number): number | undefined {
  return productOf(sellerOf(server.state), productId).variations[0]?.variationId;
}

/** On all marketplaces of the product. */
async function addVariation(productId: number): Promise<number> {
  const { listingSettings } = productOf(sellerOf(server.state), productId);
  const { body } = await post(`api/products/${productId}/variations/`, {
    name: 'M',
    stock: 1,
    sku_code: null,
    jan_code: null,
    chosen_listing_switches: listingSettings.map(({ listingSettingId }) => ({
      listing_setting_id: listingSettingId,
      is_on: true,
    })),
    variation_price: null,
    platform_prices: [],
  });
  return body.variation_id;
}

/** As the executor meets the page in the marketplace's selling list. */
async function seeOpen(
  page: ReturnType<typeof pagesOf>[number] | undefined,
  price: number,
  { pageCount = 1 }: { readonly pageCount?: number } = {},
): Promise<void> {
  const [{ next_page_position: _position, ...read }] = await assignedReads('MERCARI');
  const listPage = {
    ...read,
    source_kind: 'LIST_PAGE',
    next_page_position: null,
    uncertain_listing_search_reports: [],
    page_observations: [],
  };
  for (let number = 1; number < pageCount; number += 1) {
    await post('api/reconcile-read-positions/register-observation/', listPage);
  }
  const observed = await post('api/reconcile-read-positions/register-observation/', {
    ...listPage,
    page_observations: [
      {
        external_item_id: page?.externalItemId,
        page_observation_kind: 'OPEN',
        ended_public_page: null,
        observed_prices: [{ external_variant_id: '', price }],
        reaction_indicators: { like_count: 3, view_count: 20, comment_count: 0 },
        expiry_time_clue: null,
        cross_listing_mark: null,
      },
    ],
  });
  expect(observed.body).toEqual({ receipt: 'ACCEPTED' });
  expect((await post('api/reconcile-read-positions/finish-read/', read)).httpStatus).toBe(200);
}

/** The search for an uncertain listing has come upon "m300". */
async function reportFound(listing_task_id: number, code: PlatformCode): Promise<void> {
  const [{ next_page_position: _position, ...read }] = await assignedReads(code);
  const observed = await post('api/reconcile-read-positions/register-observation/', {
    ...read,
    source_kind: 'PAGE_LOOKUP',
    next_page_position: null,
    page_observations: [],
    uncertain_listing_search_reports: [
      {
        listing_task_id,
        candidate_count: 'ONE',
        candidate_listings: [{ external_item_id: 'm300', url_id: null }],
        is_read_to_search_boundary: true,
        is_left_to_seller: false,
      },
    ],
  });
  expect(observed.body).toEqual({ receipt: 'ACCEPTED' });
}

async function assignedReads(code: PlatformCode) {
  const list = { platform_account_id: accountId(code), list_kind: 'SELLING' };
  return (await post('api/confirmations/', { requested_reconcile_lists: [list] })).body
    .reconcile_jobs;
}

async function claimableCounts(): Promise<Record<string, number>> {
  const { body } = await post('api/confirmations/');
  const codes = new Map<number, string>();
  for (const one of body.platform_accounts) codes.set(one.platform_account_id, one.platform_code);
  return Object.fromEntries(
    body.claimable_task_counts.map(
      (one: { task_kind: string; platform_account_id: number; claimable_count: number }) => [
        `${one.task_kind} ${codes.get(one.platform_account_id)}`,
        one.claimable_count,
      ],
    ),
  );
}

async function claimListingTask(code: PlatformCode = 'MERCARI') {
  const claim = { platform_account_id: accountId(code), ...PC };
  return (await post('api/listing-tasks/claim/', claim)).body.claimed_listing_task;
}

async function claimPageSyncs(side: 'PROTECT' | 'SELL', code: PlatformCode = 'MERCARI') {
  const { body } = await post('api/page-sync-tasks/claim/', {
    platform_account_id: accountId(code),
    job_kind: `PAGE_SYNC_TASKS_${side}`,
    logged_in_platform_account_ids: [],
    ...PC,
  });
  return body.claimed_page_sync_tasks;
}

type ClaimedSync = {
  readonly page_sync_task_id: number;
  readonly claim_id: string;
  readonly page_sync_to_send: { readonly content_to_send: object | null };
};

async function reportSync(sync: ClaimedSync, report: object): Promise<void> {
  const { httpStatus } = await post(
    `api/page-sync-tasks/${sync.page_sync_task_id}/register-result/`,
    {
      claim_id: sync.claim_id,
      page_sync_report: {
        kind: 'FINISHED',
        should_send_again: false,
        sent_page_operation: null,
        sent_quantities: [],
        is_content_sent: false,
        content_issue: null,
        added_variations: [],
        removed_variation_ids: [],
        ...report,
      },
    },
  );
  expect(httpStatus).toBe(200);
}

/** A shop deletes no product with open orders. */
async function reportRefused(sync: ClaimedSync): Promise<void> {
  await post(`api/page-sync-tasks/${sync.page_sync_task_id}/register-result/`, {
    claim_id: sync.claim_id,
    page_sync_report: {
      kind: 'RELEASED',
      release_reason: 'TRANSIENT_FAILURE',
      last_failure: {
        failure_kind: 'TRANSIENT',
        error_number: 'E-JOB-1',
        platform_message: 'open orders',
      },
    },
  });
}

type ClaimedListing = {
  readonly claim_id: string;
  readonly claimed_at: string;
  readonly content_to_send: {
    readonly variants: readonly { readonly listing_switch_id: number }[];
  };
};

function listingOf({ claim_id, claimed_at, content_to_send }: ClaimedListing, itemId: string) {
  return {
    claim_id,
    claimed_at,
    external_item_id: itemId,
    url_id: null,
    listed_variations: content_to_send.variants.map(({ listing_switch_id }) => ({
      listing_switch_id,
      external_variant_id: null,
    })),
    cross_listing_check: 'UNKNOWN',
  };
}
