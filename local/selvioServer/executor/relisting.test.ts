import { expect, test } from 'vitest';
import type { PlatformCode } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { openPage } from '../listings/openPage.ts';
import { relist } from '../listings/relist.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { forgetQuantity } from '../sales/sellFromPage.ts';
import { sellerOf } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import { takePageAsGone, takePageAsSold } from './pageObservation.ts';
import {
  accountId,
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
  reportRefused,
  reportSync,
  seeOpen,
  server,
  setStock,
  startInBulk,
  startOn,
  time,
  variationIdOf,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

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

test.each(['reported', 'missing from the list'])(
  'stock that comes back for another marketplace while a page is being ended sells on there too (%s)',
  async (end) => {
    const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
    setStock(coatId, 0);
    const [ending] = await claimPageSyncs('PROTECT');
    const { listingSettings } = productOf(sellerOf(server.state), coatId);
    await post(`api/variations/${variationIdOf(coatId)}/restore-stock-from-zero/`, {
      stock_before: 0,
      stock_after: 1,
      listing_switch_ids_to_list: [listingSettings[1]?.switches[0]?.listingSwitchId],
      device_id: null,
    });
    if (end === 'reported') await reportSync(ending, { sent_page_operation: 'END' });
    else await seeOpen(pagesOf(coatId)[0], null, { kind: 'ABSENT' });
    expect(await claimListingTask()).toMatchObject({ listing_task_id: expect.any(Number) });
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

    pass(24 * 60 * 60_000);
    const [ending] = await claimPageSyncs('PROTECT');
    await reportSync(ending, { sent_page_operation: 'END' });
    expect(await claimListingTask()).not.toBeNull();
  },
);

test('what is off sale until it is listed anew goes first, and what was ordered in bulk last', async () => {
  const [inBulk, singly, anew] = [putCoat({}), putCoat({}), putCoat({ listedOn: ['MERCARI'] })];
  // Gives it a category, too.
  startOn(inBulk, 'MERCARI');
  await post(`api/products/${inBulk}/withdraw/`, {
    platform_codes: ['MERCARI'],
    listing_switch_ids: [],
    confirmed_product_deleting_page_count: null,
  });
  await startInBulk(inBulk, 'START_LISTING', {
    platform_codes: ['MERCARI'],
    first_scheduled_at: null,
    products_per_scheduled_time: null,
    scheduling_interval_minutes: null,
  });
  pass(1000);
  startOn(singly, 'MERCARI');
  pass(1000);
  relistOn(anew);
  const [ending] = await claimPageSyncs('PROTECT');
  await reportSync(ending, { sent_page_operation: 'END' });
  const claimed = [await claimListingTask(), await claimListingTask(), await claimListingTask()];
  expect(claimed.map((task) => task?.product_id)).toEqual([anew, singly, inBulk]);

  for (const [index, task] of claimed.entries()) {
    await post('api/listing-pages/', listingOf(task, `m-${index}`));
  }
  // The bulk operation tells its own result.
  const { notifications } = (await get('api/notifications/?offset=0&limit=9')).body;
  expect(
    notifications.map((one: { product: { product_id: number } }) => one.product.product_id),
  ).toEqual([singly, anew]);
});

test('a relisting of many products takes no more than a few off sale at a time', async () => {
  const coatIds = Array.from({ length: 7 }, () => putCoat({ listedOn: ['MERCARI'] }));
  coatIds.forEach(relistOn);
  const endings = await claimPageSyncs('PROTECT');
  expect(endings).toHaveLength(5);
  expect(await claimPageSyncs('PROTECT')).toEqual([]);
  for (const ending of endings) await reportSync(ending, { sent_page_operation: 'END' });
  expect(await claimableCounts()).toEqual({ 'LISTING_TASK MERCARI': 5 });

  // Meanwhile the others follow the seller, and what is sold elsewhere waits for no turn.
  const waitingId = coatIds.find((id) => pagesOf(id)[0]?.state === 'OPEN') ?? 0;
  change(waitingId, (coat) => {
    coat.basePrice = 1200;
  });
  const [sync] = await claimPageSyncs('SELL');
  expect(sync.page_sync_to_send).toMatchObject({ desired_page_action: 'KEEP' });
  await reportSync(sync, { is_content_sent: true });
  setStock(waitingId, 0);
  expect(await claimPageSyncs('PROTECT')).toMatchObject([
    { listing_page: { product_id: waitingId } },
  ]);
  await post('api/listing-pages/', listingOf(await claimListingTask(), 'm-1'));
  expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
});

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
  pass(121_000);
  await post('api/listing-pages/', listingOf(await claimListingTask(), 'first'));
  relistOn(coatId);
  await post('api/listing-pages/', listingOf(silent, 'second'));
  for (const ending of await claimPageSyncs('PROTECT')) {
    await reportSync(ending, { sent_page_operation: 'END' });
  }
  expect(await claimListingTask()).not.toBeNull();
});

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

const viewOf = async (productId: number) =>
  (await get(`api/products/${productId}/`)).body.product_view;

const setOn = (productId: number, isOn: boolean) =>
  change(productId, ({ listingSettings: [setting] }) => {
    for (const one of setting?.switches ?? []) one.isOn = isOn;
  });

test('a page that the marketplace does not end yet sells nothing meanwhile, and can be listed again', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  setOn(coatId, false);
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
  expect(await viewOf(coatId)).toMatchObject({
    attentions: [],
    platform_listing_states: expect.arrayContaining([
      expect.objectContaining({ platform_code: 'MERCARI_SHOPS', is_withdrawal_awaited: true }),
    ]),
  });
  setOn(coatId, true);
  const raised = [{ page_sync_to_send: { variations: [{ quantity_change: 'RAISE' }] } }];
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toMatchObject(raised);

  // The page also goes on when the seller lists it again while the deletion is on its way.
  setOn(coatId, false);
  pass(600_000);
  const [last] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  startOn(coatId, 'MERCARI_SHOPS');
  await reportRefused(last);
  expect(productOf(sellerOf(server.state), coatId).listingSettings[0]?.tasks).toEqual([]);
  expect(pagesOf(coatId)).toMatchObject([{ endingCause: null }]);
});

test('a withdrawal has failed once the page goes on selling, and the marketplace takes changes', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  setOn(coatId, false);
  const [deletion] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportRefused(deletion);
  expect(await viewOf(coatId)).toMatchObject({
    attentions: [],
    platform_listing_states: expect.arrayContaining([
      expect.objectContaining({ platform_code: 'MERCARI_SHOPS', is_withdrawal_awaited: true }),
    ]),
  });
  const [stop] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportRefused(stop);
  expect((await viewOf(coatId)).attentions).toMatchObject([
    { kind: 'WITHDRAWAL_FAILED', content_issue_warning: { platform_message: 'open orders' } },
  ]);
  await post('api/sales-list-read-progresses/register-failure/', {
    platform_account_id: accountId('MERCARI_SHOPS'),
    list_kind: 'ACTIVE',
    failure_kind: 'PLATFORM_ERROR',
    read_started_at: null,
  });
  expect((await viewOf(coatId)).attentions).toEqual([]);
  expect((await get('api/platform-change-suspicions/')).body).toMatchObject({
    platform_change_suspicions: [],
    closed_platforms: [{ platform_code: 'MERCARI_SHOPS' }],
  });
});

test.each([
  ['ABSENT', 'RELIST', { 'LISTING_TASK MERCARI': 1 }],
  ['missing from the list', 'RELIST', { 'LISTING_TASK MERCARI': 1 }],
  // A buyer may have got the only piece, so nothing is listed anew.
  ['SOLD', 'SOLD', {}],
])(
  'a page that was to be listed anew, and is found %s after a silent ending',
  async (observation_kind, stopCause, next) => {
    const coatId = putCoat({ listedOn: ['MERCARI'] });
    change(coatId, ({ listingSettings: [setting] }, state) => {
      if (setting) relist({ now: time, state }, setting, setting.pages);
    });
    expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
    pass(121_000);
    if (observation_kind === 'missing from the list') {
      await seeOpen(pagesOf(coatId)[0], null, { kind: 'ABSENT' });
    } else {
      const [again] = await claimPageSyncs('PROTECT');
      await post(`api/page-sync-tasks/${again.page_sync_task_id}/register-result/`, {
        claim_id: again.claim_id,
        page_sync_report: { kind: 'PAGE_OBSERVED', observation_kind },
      });
    }
    expect(pagesOf(coatId)).toMatchObject([{ state: 'ENDED', stopCause }]);
    expect(await claimableCounts()).toEqual(next);
  },
);

test('the page of a cancelled sale whose place another one has taken holds up no further listing', async () => {
  const id = putCoat({ listedOn: ['RAKUMA'] });
  setStock(id, 2);
  change(id, (product, state) => {
    recordSale(state, product, { on: 'RAKUMA', at: time });
    const [setting] = product.listingSettings;
    const listedVariations = product.variations.map(({ variationId }) => ({ variationId }));
    if (setting) openPage(state, product, setting, { externalItemId: 'next', listedVariations });
  });
  pass(11 * 60_000);
  await seeOpen(pagesOf(id)[0], null, { code: 'RAKUMA', kind: 'STOPPED' });
  expect(await claimPageSyncs('PROTECT', 'RAKUMA')).toMatchObject([
    { page_sync_to_send: { desired_page_action: 'END' } },
  ]);
});

test.each([['STOPPED', 'OPEN'], ['OPEN']])(
  'who sells the page of a cancelled sale on by hand has its piece, seen as %s',
  async (...kinds) => {
    const id = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
    change(id, (product, state) => recordSale(state, product, { on: 'MERCARI', at: time }));
    const [ending] = await claimPageSyncs('PROTECT', 'RAKUMA');
    await reportSync(ending, { sent_page_operation: 'END' });
    for (const kind of kinds) {
      pass(11 * 60_000);
      await seeOpen(pagesOf(id)[0], null, { kind });
    }
    expect(await claimableCounts()).toEqual({});
    expect(pagesOf(id)).toMatchObject([{ state: 'OPEN' }, { state: 'ENDED' }]);
    expect((await viewOf(id)).attentions).toMatchObject([
      { cancellation_question: { question: 'ASK_WHETHER_TO_RELIST' } },
    ]);
  },
);

test('a piece that the seller has counted after its sale was cancelled does not count again with its page', async () => {
  const id = putCoat({ listedOn: ['MERCARI'] });
  change(id, (product, state) => recordSale(state, product, { on: 'MERCARI', at: time }));
  pass(11 * 60_000);
  await seeOpen(pagesOf(id)[0], null, { kind: 'STOPPED' });
  await post(`api/variations/${variationIdOf(id)}/restore-stock-from-zero/`, {
    stock_before: 0,
    stock_after: 1,
    listing_switch_ids_to_list: [],
    device_id: null,
  });
  pass(60_000);
  await seeOpen(pagesOf(id)[0], null);
  expect(productOf(sellerOf(server.state), id).variations).toMatchObject([{ stock: 1 }]);
});

test('a page that was to be listed anew, and was held for a buyer of several, sells on when it is free', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  change(coatId, ({ listingSettings: [setting] }, state) => {
    if (setting) relist({ now: time, state }, setting, setting.pages);
    for (const page of setting?.pages ?? []) {
      Object.assign(page, { state: 'PAUSED', stopCause: 'BUNDLE_ACCEPTED' });
    }
  });
  await seeOpen(pagesOf(coatId)[0], 1000);
  expect(productOf(sellerOf(server.state), coatId).listingSettings).toMatchObject([
    { tasks: [], pages: [{ state: 'OPEN', endingCause: null }] },
  ]);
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
    pass(60 * 60_000);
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

function relistOn(productId: number): number | undefined {
  return server.change((state) => {
    const [setting] = productOf(sellerOf(state), productId).listingSettings;
    return setting && relist({ now: time, state }, setting, setting.pages)[0]?.listingTaskId;
  });
}

const SELLING_ON = '続けて売るときは';

test.each([
  { isRelisted: true, says: ['即決の出品として自動で再出品します'] },
  { isComplete: false, says: ['自動再出品できません'] },
  // The Flea Market has shown it through the auction alone.
  { isWanted: false, says: ['Yahoo!フリマの掲載も終わりました', SELLING_ON] },
  // The seller has ordered its next listing already.
  {
    isOrdered: true,
    isRelisted: true,
    isWanted: false,
    says: ['Yahoo!フリマの掲載も終わりました'],
  },
  // It has sold elsewhere.
  { stock: 0, says: [] },
] as const)(
  'a listing that has run out is listed anew by itself, and its notification says so, or why not: %j',
  async ({
    isComplete = true,
    isOrdered = false,
    isRelisted = false,
    isWanted = true,
    says,
    stock = 1,
  }) => {
    const coatId = putCoat({ listedOn: ['YAHOO_AUCTION', 'YAHOO_FURIMA'] });
    change(coatId, (product, state) => {
      const [setting, shownThroughIt] = product.listingSettings;
      const [page] = setting?.pages ?? [];
      if (!setting || !page || !shownThroughIt) throw new Error('nothing is listed');
      page.crossListingCheck = 'CROSS_LISTED';
      shownThroughIt.pages = [];
      setting.autoRelist = isWanted ? 'ENABLED' : 'DISABLED';
      if (!isComplete) setting.listingFields = {};
      for (const one of product.variations) one.stock = stock;
      const surroundings = { now: time, seller: sellerOf(state), state };
      if (isOrdered) relist(surroundings, setting, [page]);
      takePageAsGone(surroundings, { page, product, setting }, 'EXPIRED');
    });
    const { body } = await get('api/notifications/?offset=0&limit=9');
    expect(body.notifications).toMatchObject([
      { body_texts: says.map((text) => expect.stringContaining(text)) },
    ]);
    expect((await claimListingTask('YAHOO_AUCTION')) !== null).toBe(isRelisted);
  },
);

test.each(['there', 'in bulk', 'for all products'])(
  'who turns automatic relisting off %s stops also what waits for it',
  async (place) => {
    const coatId = putCoat({ listedOn: ['YAHOO_AUCTION'] });
    const platform_code = 'YAHOO_AUCTION';
    const setDefault = (default_auto_relist: string) =>
      post('api/seller-settings/edit/', {
        seller_platform_preferences: [{ platform_code, default_auto_relist }],
      });
    await setDefault('ENABLED');
    change(coatId, (product, state) => {
      const [setting] = product.listingSettings;
      const [page] = setting?.pages ?? [];
      const surroundings = { now: time, seller: sellerOf(state), state };
      if (setting && page) takePageAsGone(surroundings, { page, product, setting }, 'EXPIRED');
    });
    const settings = () => productOf(sellerOf(server.state), coatId).listingSettings;
    expect(settings()).toMatchObject([{ tasks: [{ origin: 'AUTO_RELIST' }] }]);
    if (place === 'there') {
      const path = `api/listing-settings/${settings()[0]?.listingSettingId}/edit/`;
      await post(path, { auto_relist: 'DISABLED' });
    } else if (place === 'in bulk') {
      await startInBulk(coatId, 'SET_AUTO_RELIST', {
        platform_code,
        auto_relist_choice: 'DISABLED',
      });
    } else await setDefault('DISABLED');
    expect(settings()).toMatchObject([{ tasks: [] }]);
  },
);

test.each([
  { order: 'ran out', whatHappens: 'has not sold elsewhere', soldItems: 0, isListed: true },
  { order: 'ran out', whatHappens: 'has sold elsewhere', soldItems: 1, isListed: false },
  { order: 'ran out', whatHappens: 'stands where nobody logs in', soldItems: null, isListed: true },
  { order: 'was planned', whatHappens: 'has not sold elsewhere', soldItems: 0, isListed: true },
  { order: 'was planned', whatHappens: 'has sold elsewhere', soldItems: 1, isListed: false },
  { order: 'was ordered', whatHappens: 'has sold elsewhere', soldItems: 1, isListed: false },
])(
  'what $order while the main PC was off is not listed before its sales are read: it $whatHappens',
  async ({ isListed, order, soldItems }) => {
    const coatId = putCoat({
      listedOn: order === 'ran out' ? ['YAHOO_AUCTION', 'MERCARI'] : ['MERCARI'],
    });
    const sold = pagesOf(coatId).filter(({ externalItemId }) => externalItemId.startsWith('m'));
    await readMercariSales([]);
    await post('api/confirmations/');
    if (order === 'was planned') {
      startOn(coatId, 'YAHOO_AUCTION', new Date(time.getTime() + 24 * 60 * 60_000).toISOString());
    }
    pass(7 * 24 * 60 * 60_000);
    if (order === 'was ordered') {
      startOn(coatId, 'YAHOO_AUCTION');
      pass(60_000);
    }
    // After a sleep the PC may ask before it has told that it is there again.
    expect(await claimListingTask('YAHOO_AUCTION')).toBeNull();
    await post('api/platform-operating-devices/register-contact/', PC);
    if (order === 'ran out') {
      change(coatId, (product, state) => {
        const [setting] = product.listingSettings;
        const [page] = setting?.pages ?? [];
        if (!setting || !page) throw new Error('nothing is listed');
        setting.autoRelist = 'ENABLED';
        const surroundings = { now: time, seller: sellerOf(state), state };
        takePageAsGone(surroundings, { page, product, setting }, 'EXPIRED');
      });
    }
    expect(await claimListingTask('YAHOO_AUCTION')).toBeNull();
    if (soldItems !== null) {
      await readMercariSales(sold.slice(0, soldItems).map((page) => page.externalItemId));
    }
    for (let minute = 0; soldItems === null && minute < 10; minute += 1) {
      pass(60_000);
      await post('api/platform-operating-devices/register-contact/', PC);
    }
    expect((await claimListingTask('YAHOO_AUCTION')) !== null).toBe(isListed);
  },
);

test('what ran out, and stands among the sales, is listed anew only once it is known to be unsold', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  change(coatId, ({ listingSettings: [setting] }) => {
    if (setting) setting.autoRelist = 'ENABLED';
  });
  const [page] = pagesOf(coatId);
  await readMercariSales([page?.externalItemId ?? '']);
  pass(24 * 60 * 60_000);
  const endedAt = new Date(time.getTime() - 60 * 60_000).toISOString();
  await seeOpen(page, null, { kind: 'ENDED_PUBLIC_PAGE', endedAt });
  expect(await claimListingTask()).toBeNull();
  server.change((state) => {
    saleIntakesOf(sellerOf(state)).intakes = [];
  });
  expect(await claimListingTask()).not.toBeNull();
});

test('a shop’s page that is off sale goes on after a pause only once the sales elsewhere are known', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS', 'MERCARI'] });
  await readMercariSales([]);
  await post('api/confirmations/');
  pass(7 * 24 * 60 * 60_000);
  await post('api/platform-operating-devices/register-contact/', PC);
  // An order that was cancelled in that week has left the page without its piece, perhaps.
  change(coatId, ({ listingSettings }) => {
    const [shopsPage] = listingSettings[0]?.pages ?? [];
    if (shopsPage) forgetQuantity(shopsPage, variationIdOf(coatId) ?? 0);
  });
  const [telling] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  expect(telling.page_sync_to_send).toMatchObject({ is_lower_only: true });
  await reportSync(telling, {
    sent_quantities: [{ variation_id: variationIdOf(coatId), quantity: 0 }],
  });
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toEqual([]);
  await readMercariSales([]);
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toMatchObject([
    { page_sync_to_send: { is_lower_only: false, variations: [{ quantity_change: 'RAISE' }] } },
  ]);
});

async function readMercariSales(itemIds: readonly string[]): Promise<void> {
  const list = { platform_account_id: accountId('MERCARI'), list_kind: 'ACTIVE' };
  const { body } = await post('api/sales-list-read-progresses/accept-page/', {
    ...list,
    read_started_at: null,
    next_page_position: null,
    sold_listings: itemIds.map((id) => ({
      id_in_sales_list: id,
      update_marker: null,
      external_sale_ids: [],
      external_item_id: id,
      external_variant_id: id,
      quantity: 1,
      sold_price: 1000,
      trade_state: 'IN_PROGRESS',
      url_id: null,
      listed_at: null,
    })),
    empty_message_shown: false,
  });
  const end = { ...list, read_started_at: body.read_started_at, stop_reason: null };
  expect((await post('api/sales-list-read-progresses/finish-read/', end)).httpStatus).toBe(200);
}
