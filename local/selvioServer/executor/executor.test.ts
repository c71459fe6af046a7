import { afterEach, beforeEach, expect, test } from 'vitest';
import type { PlatformCode } from '../listings/listing.ts';
import { startListing } from '../listings/startListing.ts';
import type { Product } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';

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

test('whoever is about to list what has been sold meanwhile is stopped, and a silent one is asked about', async () => {
  const coatId = putCoat({ listedOn: ['RAKUMA'] });
  startOn(coatId, 'MERCARI');
  const task = await claimListingTask();
  const renewal = { ...PC, claim_id: task.claim_id };
  const path = `api/listing-tasks/${task.listing_task_id}`;
  expect((await post(`${path}/extend-lease/`, renewal)).httpStatus).toBe(200);
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'RAKUMA', at: time }));
  expect((await post(`${path}/extend-lease/`, renewal)).body).toEqual({ answer: 'SKIPPED' });

  time = new Date(time.getTime() + 200_000);
  const { body } = await get(`api/platform-accounts/${accountId('MERCARI')}/pages-to-reconcile/`);
  expect(body.uncertain_listing_tasks).toMatchObject([{ sent_title: 'コート' }]);
  // It had been created after all: the listing gets its page, which then ends.
  await post('api/listing-pages/', listingOf(task, 'm200'));
  expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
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

test('a price changed on the marketplace holds the page until the seller has chosen', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const [page] = pagesOf(coatId);
  const list = { platform_account_id: accountId('MERCARI'), list_kind: 'SELLING' };
  const { body } = await post('api/confirmations/', { requested_reconcile_lists: [list] });
  const read = { ...list, read_started_at: body.reconcile_jobs[0].read_started_at };
  const observed = await post('api/reconcile-read-positions/register-observation/', {
    ...read,
    source_kind: 'LIST_PAGE',
    next_page_position: null,
    uncertain_listing_search_reports: [],
    page_observations: [
      {
        external_item_id: page?.externalItemId,
        page_observation_kind: 'OPEN',
        ended_public_page: null,
        observed_prices: [{ external_variant_id: '', price: 900 }],
        reaction_indicators: { like_count: 3, view_count: 20, comment_count: 0 },
        expiry_time_clue: null,
        cross_listing_mark: null,
      },
    ],
  });
  expect(observed.body).toEqual({ receipt: 'ACCEPTED' });
  expect((await post('api/reconcile-read-positions/finish-read/', read)).httpStatus).toBe(200);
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

async function claimListingTask() {
  const claim = { platform_account_id: accountId('MERCARI'), ...PC };
  return (await post('api/listing-tasks/claim/', claim)).body.claimed_listing_task;
}

async function claimPageSyncs(side: 'PROTECT' | 'SELL') {
  const { body } = await post('api/page-sync-tasks/claim/', {
    platform_account_id: accountId('MERCARI'),
    job_kind: `PAGE_SYNC_TASKS_${side}`,
    logged_in_platform_account_ids: [],
    ...PC,
  });
  return body.claimed_page_sync_tasks;
}

type ClaimedSync = { readonly page_sync_task_id: number; readonly claim_id: string };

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
