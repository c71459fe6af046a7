import { expect, test } from 'vitest';
import { addListingSwitch } from '../listings/addListingSetting.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { reopenPage } from '../listings/reopenPage.ts';
import { productRecord } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { sellOn } from '../startContent/putProduct.ts';
import {
  accountId,
  addVariation,
  assignedReads,
  change,
  claimableCounts,
  claimListingTask,
  claimPageSyncs,
  get,
  listingOf,
  openServerForEachTest,
  PC,
  pagesOf,
  pass,
  post,
  putCoat,
  reportSync,
  server,
  startOn,
  time,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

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

test('a listing planned for a product that has got more sizes since waits until the first one has a name', async () => {
  const coatId = putCoat({});
  startOn(coatId, 'MERCARI', new Date(time.getTime() + 60_000).toISOString());
  await addVariation(coatId);
  const needs = async () =>
    (await get(`api/products/${coatId}/`)).body.product_view.needs_settings as object[];
  expect(await needs()).toMatchObject([{ kind: 'LISTING_TASK_MISSING_REQUIRED_FIELDS' }]);
  pass(60_000);
  expect(await claimableCounts()).toEqual({ 'LISTING_TASK MERCARI': 1 });
  change(coatId, ({ variations: [first] }) => Object.assign(first ?? {}, { name: 'S' }));
  expect(await needs()).toEqual([]);
  expect(await claimableCounts()).toEqual({ 'LISTING_TASK MERCARI': 2 });
});

test('a variation that is turned on while the page for all is made joins it, and is not listed later', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  change(coatId, ({ listingSettings: [setting], variations }, state) => {
    const [first] = variations;
    const added = { name: 'M', variationId: newId(state) };
    variations.push(productRecord.shape.variations.element.parse(added));
    if (!setting || !first) return;
    first.name = 'S';
    setting.pages = [];
    setting.switches = [];
    for (const id of [first.variationId, added.variationId]) addListingSwitch(state, setting, id);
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

test('a variation that was taken off the page for all joins it again', async () => {
  const coatId = putCoat({ size: 'S', listedOn: ['MERCARI_SHOPS'] });
  let switchId = 0;
  change(coatId, ({ listingSettings: [setting], variations }, state) => {
    const variationId = newId(state);
    variations.push(productRecord.shape.variations.element.parse({ name: 'M', variationId }));
    if (!setting) return;
    switchId = addListingSwitch(state, setting, variationId).listingSwitchId;
    const removed = { listedVariationId: newId(state), variationId, externalVariantId: 'm' };
    setting.pages[0]?.listedVariations.push({ ...removed, isRemoved: true });
  });
  const { body } = await post(`api/listing-switches/${switchId}/turn-on/`);
  expect(body).toEqual({
    listing_task_id: null,
    unmet_existence_conditions: ['UNENDED_PAGE_ON_LISTING_SETTING'],
  });
  const [sync] = await claimPageSyncs('SELL', 'MERCARI_SHOPS');
  expect(sync.page_sync_to_send.variations).toMatchObject([{}, { is_listed_on_page: false }]);
});

test('a shop that may have a product already gets no second one, and what its page offers is known to nobody', async () => {
  const coatId = putCoat({ size: 'S' });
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
  pass(600_000);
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
    pass(600_000);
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

test('a listing that the seller has taken back is not tried again, whatever its PC still reports', async () => {
  startOn(putCoat({}), 'MERCARI');
  const { claim_id, listing_task_id } = await claimListingTask();
  pass(121_000);
  const taskPath = `api/listing-tasks/${listing_task_id}`;
  expect((await post(`${taskPath}/cancel/`)).httpStatus).toBe(200);
  await post(`${taskPath}/receive-report/`, {
    claim_id,
    report_kind: 'RELEASED',
    release_reason: 'TRANSIENT_FAILURE',
  });
  pass(121_000);
  expect(await claimListingTask()).toBeNull();
});

test('a product that may have been listed without a report is merged into no other one', async () => {
  const [silentId, otherId] = [putCoat({}), putCoat({})];
  startOn(silentId, 'MERCARI');
  await claimListingTask();
  pass(121_000);
  const [pair] = (await get('api/duplicate-product-pairs/')).body.duplicate_product_pairs;
  expect(pair.merge_directions).toMatchObject([
    { absorbed_product_id: otherId, merge_blockers: [] },
    { absorbed_product_id: silentId, merge_blockers: ['LISTING_IN_PROGRESS'] },
  ]);
});

test('whoever is about to list what has been sold meanwhile is stopped, and a silent one is asked about', async () => {
  const coatId = putCoat({ listedOn: ['RAKUMA'] });
  startOn(coatId, 'MERCARI');
  await claimListingTask();
  pass(121_000);
  change(coatId, (coat) => {
    coat.name = '紺のコート';
  });
  const task = await claimListingTask();
  const renewal = { ...PC, claim_id: task.claim_id };
  const path = `api/listing-tasks/${task.listing_task_id}`;
  expect((await post(`${path}/extend-lease/`, renewal)).httpStatus).toBe(200);
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'RAKUMA', at: time }));
  expect((await post(`${path}/extend-lease/`, renewal)).body).toEqual({ answer: 'SKIPPED' });

  pass(200_000);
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
  pass(121_000);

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

test('a lease that ran out frees the task, and the late report of a replaced claim is skipped', async () => {
  startOn(putCoat({}), 'MERCARI');
  const first = await claimListingTask();
  pass(121_000);
  const second = await claimListingTask();
  expect(second.listing_task_id).toBe(first.listing_task_id);
  expect([first, second].map((one) => one.is_claimed_first_time)).toEqual([true, false]);
  const path = `api/listing-tasks/${first.listing_task_id}/receive-report/`;
  const released = { report_kind: 'RELEASED', release_reason: 'TRANSIENT_FAILURE' };
  expect((await post(path, { ...released, claim_id: first.claim_id })).httpStatus).toBe(409);
  expect((await post(path, { ...released, claim_id: second.claim_id })).httpStatus).toBe(200);
  expect(await claimListingTask()).toBeNull();
  pass(60_000);
  expect(await claimListingTask()).not.toBeNull();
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

test.each([
  { report_kind: 'RELEASED', release_reason: 'TRANSIENT_FAILURE' },
  { report_kind: 'FAILED', last_failure: { error_number: 'E-JOB-1', platform_message: null } },
])(
  'what an auction shows on the Flea Market by then is tried there no more ($report_kind)',
  async (report) => {
    const coatId = putCoat({});
    startOn(coatId, 'YAHOO_AUCTION');
    startOn(coatId, 'YAHOO_FURIMA');
    const { claim_id, listing_task_id } = await claimListingTask('YAHOO_FURIMA');
    const auction = listingOf(await claimListingTask('YAHOO_AUCTION'), 'a1');
    await post('api/listing-pages/', { ...auction, cross_listing_check: 'CROSS_LISTED' });
    await post(`api/listing-tasks/${listing_task_id}/receive-report/`, { claim_id, ...report });
    pass(24 * 60 * 60_000);
    expect(await claimListingTask('YAHOO_FURIMA')).toBeNull();
    expect((await get(`api/products/${coatId}/`)).body.product_view.attentions).toEqual([]);
  },
);
