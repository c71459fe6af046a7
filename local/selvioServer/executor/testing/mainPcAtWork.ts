import { afterEach, beforeEach, expect } from 'vitest';
import { chooseDestination } from '../../listings/addListingSetting.ts';
import type { PlatformCode } from '../../listings/listing.ts';
import { startListing } from '../../listings/startListing.ts';
import type { Product } from '../../products/product.ts';
import { productOf } from '../../products/productLookup.ts';
import { accountInUseOf } from '../../seller/platformAccounts.ts';
import { sellerOf } from '../../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../../startContent/putProduct.ts';
import { changeStock } from '../../stock/changeStock.ts';
import { requestsTo } from '../../testing/requestsTo.ts';

// For tests of what the main PC asks the server: each has a server, a clock and a PC of its own.

export const PC = { device_id: 'PC 1' };

export let time: Date;
export let server: SelvioServer;
export let post: ReturnType<typeof requestsTo>['post'];
export let get: ReturnType<typeof requestsTo>['get'];

/** For each test file to call: what begins and ends a test belongs to the file that says so. */
export function openServerForEachTest(): void {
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
}

export function pass(milliseconds: number): void {
  time = new Date(time.getTime() + milliseconds);
}

export function putCoat({
  listedOn = [],
  size,
}: {
  readonly listedOn?: readonly PlatformCode[];
  readonly size?: string;
}): number {
  return server.change((state) => {
    sellOn(state, 'MERCARI');
    return putProduct(state, { name: 'コート', listedOn, variations: [{ name: size }] }).productId;
  });
}

export function startOn(
  productId: number,
  code: PlatformCode,
  scheduledAt: string | null = null,
): void {
  server.change((state) => {
    sellOn(state, code);
    const seller = sellerOf(state);
    const product = productOf(seller, productId);
    const surroundings = { now: time, seller, state };
    chooseDestination(surroundings, product, code);
    for (const one of product.listingSettings) {
      one.listingFields = { ...USUAL_LISTING_FIELDS[one.platformCode] };
    }
    expect(startListing(surroundings, product, code, scheduledAt).refusal_reason).toBeNull();
  });
}

export function change(
  productId: number,
  step: (product: Product, state: SelvioServer['state']) => unknown,
): void {
  server.change((state) => void step(productOf(sellerOf(state), productId), state));
}

export function setStock(productId: number, stock: number): void {
  change(productId, (product) => changeStock(product, variationIdOf(productId) ?? 0, stock));
}

export async function startInBulk(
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

export const shipInBulk = (productId: number, shipping_origin_prefecture: string) =>
  startInBulk(productId, 'SET_SHIPPING', { shipping_settings: { shipping_origin_prefecture } });

/** Of bulk operations with one product. */
export const statesOf = (operationIds: readonly number[]) =>
  Promise.all(
    operationIds.map(async (id) => {
      const path = `api/bulk-operations/${id}/items/?offset=0&limit=1&only_failed=false`;
      return (await get(path)).body.bulk_operation_items[0].state;
    }),
  );

export function accountId(code: PlatformCode): number | undefined {
  return accountInUseOf(sellerOf(server.state), code)?.platformAccountId;
}

export function pagesOf(productId: number) {
  const { listingSettings } = productOf(sellerOf(server.state), productId);
  return listingSettings.flatMap(({ pages }) => pages);
}

export function variationIdOf(productId: number): number | undefined {
  return productOf(sellerOf(server.state), productId).variations[0]?.variationId;
}

/** As the executor meets the page in the marketplace's selling list. */
export async function seeOpen(
  page: ReturnType<typeof pagesOf>[number] | undefined,
  price: number | null,
  {
    code = 'MERCARI',
    endedAt = null,
    isCrossListed = null,
    kind = 'OPEN',
    pageCount = 1,
    variantIds = [''],
  }: {
    readonly code?: PlatformCode;
    /** Without a buyer. */
    readonly endedAt?: string | null;
    readonly isCrossListed?: boolean | null;
    readonly kind?: string;
    readonly pageCount?: number;
    readonly variantIds?: readonly string[];
  } = {},
): Promise<void> {
  const [{ next_page_position: _position, ...read }] = await assignedReads(code);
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
        page_observation_kind: kind,
        ended_public_page: endedAt && { ended_at: endedAt, has_bids: false, is_cancelled: false },
        observed_prices: variantIds.flatMap((external_variant_id) =>
          price === null ? [] : { external_variant_id, price },
        ),
        reaction_indicators: { like_count: 3, view_count: 20, comment_count: 0 },
        expiry_time_clue: null,
        cross_listing_mark: isCrossListed,
      },
    ],
  });
  expect(observed.body).toEqual({ receipt: 'ACCEPTED' });
  expect((await post('api/reconcile-read-positions/finish-read/', read)).httpStatus).toBe(200);
}

export async function assignedReads(code: PlatformCode) {
  const list = { platform_account_id: accountId(code), list_kind: 'SELLING' };
  return (await post('api/confirmations/', { requested_reconcile_lists: [list] })).body
    .reconcile_jobs;
}

export async function claimableCounts(): Promise<Record<string, number>> {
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

export async function claimListingTask(code: PlatformCode = 'MERCARI') {
  const claim = { platform_account_id: accountId(code), ...PC };
  return (await post('api/listing-tasks/claim/', claim)).body.claimed_listing_task;
}

export async function claimPageSyncs(side: 'PROTECT' | 'SELL', code: PlatformCode = 'MERCARI') {
  const { body } = await post('api/page-sync-tasks/claim/', {
    platform_account_id: accountId(code),
    job_kind: `PAGE_SYNC_TASKS_${side}`,
    logged_in_platform_account_ids: [],
    ...PC,
  });
  return body.claimed_page_sync_tasks;
}

export type ClaimedSync = {
  readonly page_sync_task_id: number;
  readonly claim_id: string;
  readonly page_sync_to_send: { readonly content_to_send: object | null };
  readonly listing_page: { readonly product_id: number };
};

export async function reportSync(sync: ClaimedSync, report: object): Promise<void> {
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
export async function reportRefused(sync: ClaimedSync): Promise<void> {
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

export type ClaimedListing = {
  readonly claim_id: string;
  readonly claimed_at: string;
  readonly content_to_send: {
    readonly variants: readonly { readonly listing_switch_id: number }[];
  };
};

export function listingOf(
  { claim_id, claimed_at, content_to_send }: ClaimedListing,
  itemId: string,
) {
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

/** On all marketplaces of the product. */
export async function addVariation(productId: number): Promise<number> {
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
