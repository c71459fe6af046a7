import { afterEach, beforeEach, expect, test } from 'vitest';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { takeTradeState } from '../sales/takeTradeState.ts';
import type { Trade } from '../sales/trade.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { sendComment } from './commentTasks.ts';

let server: SelvioServer;
let now: Date;
const device = { device_id: 'pc-1' };

beforeEach(async () => {
  now = new Date('2026-04-01T00:00:00Z');
  server = await startSelvioServer({ now: () => now });
  const mainPc = { ...device, device_name: 'Desk', should_take_over: false };
  await requestsTo(server).post('api/platform-operating-devices/', mainPc);
});

afterEach(() => server.close());

const products = () => sellerOf(server.state).products;

function itemOf(name: string) {
  const setting = products().find((product) => product.name === name)?.listingSettings[0];
  const externalItemId = setting?.pages[0]?.externalItemId ?? '';
  return { platformAccountId: setting?.platformAccountId ?? 0, externalItemId };
}

function sell(name: string, tradeState: Trade['tradeState'] = 'IN_PROGRESS'): void {
  const sale = { ...itemOf(name), urlId: null, detectedVia: 'RECONCILE', tradeState } as const;
  server.change((state) => detectSale({ seller: sellerOf(state), state, now }, sale));
}

const acceptedReportOf = (claim_id: string) => ({
  claim_id,
  report_kind: 'ACCEPTED',
  accepted_bundle_listing: {
    external_item_id: 'm-bundle',
    title: 'まとめ売り',
    description: '2 点',
    price: 1500,
    condition: null,
    listing_fields: {},
  },
});

/** The seller has said yes to a buyer who wants two products together. */
async function acceptedBundleRequest() {
  for (const name of ['コート', 'マフラー']) {
    server.change((state) => putProduct(state, { name, listedOn: ['MERCARI'] }));
  }
  const { get, post } = requestsTo(server);
  const { platformAccountId } = itemOf('コート');
  const account = { platform_account_id: platformAccountId };
  await post('api/inbox-read-positions/accept-read/', {
    ...account,
    bundle_requests: [
      {
        external_bundle_request_id: 'b-1',
        suggested_price: 1500,
        requested_at: now.toISOString(),
        valid_until: '2026-04-02T00:00:00.000Z',
        requested_external_item_ids: ['コート', 'マフラー'].map(
          (name) => itemOf(name).externalItemId,
        ),
      },
    ],
    read_positions: [{ list_kind: 'NOTICE', read_up_to_at: now.toISOString() }],
  });
  const [notification] = (await get('api/notifications/?offset=0&limit=9')).body.notifications;
  const requestId = notification.answer_subject.subject_id;
  const answer = `api/bundle-requests/${requestId}`;
  expect((await post(`${answer}/accept/`, { chosen_shipping_values: null })).body).toEqual({});

  const claim = async () =>
    (await post('api/bundle-accept-tasks/claim/', { ...account, ...device })).body
      .claimed_bundle_accept_task;
  return { answer, claim, get, post, requestId };
}

/** The executor has the seller's yes in hand. */
async function bundleAcceptInHand() {
  const { answer, claim, get, post, requestId } = await acceptedBundleRequest();
  const task = await claim();
  expect(task).toMatchObject({ suggested_price: 1500, shipping_method: '14' });
  expect(await claim()).toBeNull();
  expect((await post(`${answer}/decline/`)).body.refusal_reason).toBe('ACCEPT_BEING_SENT');
  const result = `api/bundle-accept-tasks/${requestId}/register-result/`;
  return { answer, claim, claimId: task.claim_id, get, post, result };
}

test('two products that a buyer wants together are sold as one, and each loses its piece', async () => {
  const { answer, claimId, get, post, result } = await bundleAcceptInHand();
  const report = acceptedReportOf(claimId);
  expect((await post(result, report)).httpStatus).toBe(200);
  expect((await post(result, report)).body).toEqual({ answer: 'SKIPPED' });
  expect((await get(`${answer}/question/`)).body.request_outcome).toBe('BUNDLED');

  sell('まとめ売り');
  expect(products().map(({ variations }) => variations[0]?.stock)).toEqual([0, 0, 0]);
});

test.each(['the main PC', 'the seller'])(
  'a bundle that was bought before Selvio knows it takes the pieces as soon as %s tells of it',
  async (teller) => {
    const { answer, claimId, post, result } = await bundleAcceptInHand();
    const { platformAccountId } = itemOf('コート');
    const sale = { platformAccountId, externalItemId: 'm-bundle', urlId: null } as const;
    server.change((state) =>
      detectSale({ seller: sellerOf(state), state, now }, { ...sale, detectedVia: 'RECONCILE' }),
    );
    const report = acceptedReportOf(claimId);
    if (teller === 'the main PC') await post(result, report);
    else {
      await post(result, { claim_id: claimId, report_kind: 'UNCERTAIN' });
      const { external_item_id, ...listing } = report.accepted_bundle_listing;
      await post(`${answer}/confirm-bundle-listing/`, {
        component_variation_ids: products().map(({ variations }) => variations[0]?.variationId),
        bundle_listing: {
          ...listing,
          shipping: { payer: null, duration: null, origin_prefecture: null },
        },
        external_item_id,
        url_id: null,
        observed_state: 'OPEN',
      });
    }
    expect(products().map(({ variations }) => variations[0]?.stock)).toEqual([0, 0, 0]);
  },
);

test('a bundle is no longer accepted when one of its pieces was sold', async () => {
  const { answer, claim, get, post } = await acceptedBundleRequest();
  server.change((state) =>
    Object.assign(sellerOf(state).products[0]?.variations[0] ?? {}, { name: 'M' }),
  );
  sell('コート');
  expect(await claim()).toBeNull();
  const { notifications } = (await get('api/notifications/?offset=0&limit=9')).body;
  expect(notifications[0]).toMatchObject({
    notification_kind: 'BUNDLE_REQUESTED',
    title: 'まとめ依頼を承諾できなくなりました',
    body_texts: ['「コート M」「マフラー」 希望価格 1,500 円'],
  });
  expect((await get(`${answer}/question/`)).body).toMatchObject({
    bundle_accept_task_state: null,
    requested_listings: [
      { product_name: 'コート', sale_obstacle: 'REQUESTED_LISTING_NOT_OPEN' },
      { product_name: 'マフラー', sale_obstacle: null },
    ],
  });
  const again = await post(`${answer}/accept/`, { chosen_shipping_values: null });
  expect(again.body.refusal_reason).toBe('REQUESTED_LISTING_NOT_OPEN');
});

test.each(['trash', 'stock'])(
  'a bundle ends when one of its pieces is given up (%s)',
  async (road) => {
    const { claimId, post, result } = await bundleAcceptInHand();
    await post(result, acceptedReportOf(claimId));
    const [coat] = products();
    if (road === 'trash') {
      await post(`api/products/${coat?.productId}/trash/`, { is_page_ending_confirmed: true });
    } else {
      await post(`api/variations/${coat?.variations[0]?.variationId}/change-stock/`, {
        stock_before: 1,
        stock_after: 0,
        device_id: null,
        is_page_ending_confirmed: true,
      });
    }
    expect(products().at(-1)).toMatchObject({ name: 'まとめ売り', variations: [{ stock: 0 }] });
  },
);

test('a bundle goes on when one of its pieces is counted with another product from now on', async () => {
  const { claimId, post, result } = await bundleAcceptInHand();
  await post(result, acceptedReportOf(claimId));
  const keptId = server.change((state) => putProduct(state, { name: 'コート（2）' }).productId);
  await post(`api/products/${products()[0]?.productId}/trash/`, {
    is_page_ending_confirmed: true,
    merged_into_product_id: keptId,
  });
  sell('まとめ売り');
  expect(products().find(({ productId }) => productId === keptId)).toMatchObject({
    variations: [{ stock: 0 }],
  });
});

test.each([
  ['while it is on sale', ['accepted', 'sold']],
  ['while it is accepted', ['sold', 'accepted']],
])('a bundle whose piece is sold elsewhere %s can not be bought any more', async (_, order) => {
  const { claimId, get, post, result } = await bundleAcceptInHand();
  const steps: Readonly<Record<string, () => unknown>> = {
    accepted: () => post(result, acceptedReportOf(claimId)),
    sold: () => sell('コート'),
  };
  for (const step of order) await steps[step]?.();
  const { platformAccountId } = itemOf('コート');
  const { claimed_page_sync_tasks } = (
    await post('api/page-sync-tasks/claim/', {
      ...device,
      platform_account_id: platformAccountId,
      job_kind: 'PAGE_SYNC_TASKS_PROTECT',
      logged_in_platform_account_ids: [platformAccountId],
    })
  ).body;
  expect(claimed_page_sync_tasks).toMatchObject([
    {
      listing_page: { external_item_id: 'm-bundle' },
      page_sync_to_send: { desired_page_action: 'END' },
    },
  ]);
  const { notifications } = (await get('api/notifications/?offset=0&limit=9')).body;
  expect(notifications.map((one: { notification_kind: string }) => one.notification_kind)).toEqual(
    expect.arrayContaining(['BUNDLE_CLOSED_UNSOLD', 'SOLD']),
  );
});

test.each(['told so', 'fell silent'])(
  'where nobody knows whether a bundle was accepted, the seller is asked (%s)',
  async (end) => {
    const { answer, claim, claimId, get, post, result } = await bundleAcceptInHand();
    if (end === 'told so') {
      await post(result, { claim_id: claimId, report_kind: 'UNCERTAIN' });
    } else {
      now = new Date('2026-04-01T00:05:00Z');
      server.change((state) => {
        const [setting] = sellerOf(state).products[0]?.listingSettings ?? [];
        if (setting) setting.listingFields = { ...setting.listingFields, ship_method: '17' };
      });
      expect(await claim()).toBeNull();
    }
    const waiting = async () =>
      (await get('api/notifications/?offset=0&limit=9')).body.notifications;
    expect(await waiting()).toMatchObject([{ notification_kind: 'BUNDLE_MATCH_UNCONFIRMED' }]);
    expect((await get(`${answer}/question/`)).body.bundle_accept_task_state).toBeNull();
    await post(`${answer}/decline/`);
    expect(await waiting()).toEqual([]);
  },
);

test('nobody is asked about the bundles of an account that was given up', async () => {
  const { claimId, get, post, result } = await bundleAcceptInHand();
  await post(result, { claim_id: claimId, report_kind: 'UNCERTAIN' });
  await post('api/platform-accounts/remove/', {
    platform_account_id: itemOf('コート').platformAccountId,
    confirmed_unsent_purchase_greeting_count: 0,
  });
  expect((await get('api/notifications/?offset=0&limit=9')).body.notifications).toEqual([]);
});

test('a yes that may have reached the buyer in silence is not taken back', async () => {
  const { answer, claimId, get, post, result } = await bundleAcceptInHand();
  now = new Date('2026-04-01T00:05:00Z');
  expect((await get(`${answer}/question/`)).body.bundle_accept_task_state).toBe('UNCERTAIN');
  expect((await post(`${answer}/decline/`)).body.refusal_reason).toBe('ACCEPT_BEING_SENT');
  expect((await post(result, acceptedReportOf(claimId))).body).toEqual({});
  expect(products().at(-1)).toMatchObject({ name: 'まとめ売り' });
});

test('a comment whose sender fell silent is looked for before it is sent again', async () => {
  server.change((state) => putProduct(state, { name: 'コート', listedOn: ['MERCARI'] }));
  const { externalItemId, platformAccountId } = itemOf('コート');
  server.change((state) => {
    const place = findPageOfItem(sellerOf(state), platformAccountId, externalItemId);
    if (place) sendComment({ seller: sellerOf(state), state }, place, '値下げしました');
  });
  const { post } = requestsTo(server);
  const account = { platform_account_id: platformAccountId, ...device };
  const claim = async () => (await post('api/comment-tasks/claim/', account)).body;
  const first = (await claim()).claimed_comment_task;
  expect(first).toMatchObject({ purpose: 'SEND', body: '値下げしました' });
  now = new Date('2026-04-01T00:05:00Z');
  const second = (await claim()).claimed_comment_task;
  expect(second).toMatchObject({ purpose: 'CONFIRM', claimed_at: first.claimed_at });
  const report = (claim_id: string, report_kind: string) =>
    post(`api/comment-tasks/${first.comment_task_id}/receive-report/`, { claim_id, report_kind });
  expect((await report(first.claim_id, 'SENT')).body).toEqual({ answer: 'SKIPPED' });
  await report(second.claim_id, 'COMMENT_NOT_SEEN_ON_CONFIRMATION');
  const third = (await claim()).claimed_comment_task;
  expect(third.purpose).toBe('SEND');
  await report(third.claim_id, 'SENT');
  expect((await claim()).claimed_comment_task).toBeNull();
});

test('a buyer is greeted once, and not after the trade', async () => {
  server.change((state) => {
    sellerSettingsOf(sellerOf(state)).purchaseGreeting = 'ありがとうございます';
    putProduct(state, { name: 'コート', listedOn: ['RAKUMA'] });
    putProduct(state, { name: 'マフラー', listedOn: ['RAKUMA'] });
  });
  // The PC was off from the purchase until the goods had arrived.
  sell('マフラー', 'COMPLETED');
  sell('コート');
  const { get, post } = requestsTo(server);
  const account = { platform_account_id: itemOf('コート').platformAccountId, ...device };
  const claim = async () =>
    (await post('api/purchase-greeting-tasks/claim/', account)).body.claimed_purchase_greeting_task;
  const task = await claim();
  expect(task.purchase_greeting).toBe('ありがとうございます');
  const result = { claim_id: task.claim_id, sending_outcome: 'NOT_SENT' };
  const path = `api/purchase-greeting-tasks/${task.purchase_greeting_task_id}/register-result/`;
  await post(path, result);
  expect(await claim()).toBeNull();
  const told = async () =>
    (await get('api/notifications/?offset=0&limit=9')).body.notifications.map(
      (one: { notification_kind: string }) => one.notification_kind,
    );
  expect(await told()).toEqual(['PURCHASE_GREETING_NOT_SENT', 'SOLD', 'SOLD']);

  // The greeting could not be sent because the buyer had cancelled.
  server.change((state) => {
    const [product] = sellerOf(state).products;
    const [trade] = product?.trades ?? [];
    if (product && trade) {
      takeTradeState({ seller: sellerOf(state), state, now }, { product, trade }, 'CANCELLED');
    }
  });
  expect(await told()).toEqual(['SALE_CANCELLED', 'SOLD', 'SOLD']);
});

test('who has bought while the PC was off for a week is left to the seller, and not greeted late', async () => {
  server.change((state) => {
    sellerSettingsOf(sellerOf(state)).purchaseGreeting = '2〜3日で発送します';
    const [setting] = putProduct(state, { name: 'コート', listedOn: ['MERCARI'] }).listingSettings;
    Object.assign(setting?.pages[0] ?? {}, { lastOnSaleAt: now.toISOString() });
  });
  const { get, post } = requestsTo(server);
  const { platformAccountId } = itemOf('コート');
  now = new Date('2026-04-08T00:00:00Z');
  // Mercari tells only when a trade last moved: here, when the buyer asked where the coat is.
  sell('コート');
  const claimed = await post('api/purchase-greeting-tasks/claim/', {
    platform_account_id: platformAccountId,
    ...device,
  });
  expect(claimed.body).toEqual({ claimed_purchase_greeting_task: null });
  expect((await get('api/notifications/?offset=0&limit=9')).body.notifications).toMatchObject([
    { notification_kind: 'PURCHASE_GREETING_NOT_SENT' },
    { notification_kind: 'SOLD' },
  ]);
});

test('of two buyers of one piece, only who is to get it is greeted', async () => {
  server.change((state) => {
    sellerSettingsOf(sellerOf(state)).purchaseGreeting = '明日発送します';
    putProduct(state, { name: 'コート', listedOn: ['RAKUMA', 'MERCARI'] });
  });
  const { get, post } = requestsTo(server);
  const settings = products()[0]?.listingSettings ?? [];
  for (const { pages, platformAccountId } of settings) {
    const { externalItemId = '' } = pages[0] ?? {};
    const sale = {
      platformAccountId,
      externalItemId,
      urlId: null,
      detectedVia: 'RECONCILE',
    } as const;
    server.change((state) => detectSale({ seller: sellerOf(state), state, now }, sale));
  }
  const greeted = async () => {
    const claims = settings.map(({ platformAccountId: platform_account_id }) =>
      post('api/purchase-greeting-tasks/claim/', { platform_account_id, ...device }),
    );
    return (await Promise.all(claims)).map(
      ({ body }) => body.claimed_purchase_greeting_task?.purchase_greeting ?? null,
    );
  };
  expect(await greeted()).toEqual([null, null]);

  const [notification] = (await get('api/notifications/?offset=0&limit=1')).body.notifications;
  const notice = `api/notifications/${notification.notification_id}`;
  const [first] = (await get(`${notice}/competing-sales/`)).body.competing_sales;
  await post(`${notice}/choose-cancelled-trade/`, { sale_id: first.sale_id });
  expect(await greeted()).toEqual([null, '明日発送します']);
});

test('a greeting that still waits says what the seller has saved since', async () => {
  const { post } = requestsTo(server);
  const save = (purchase_greeting: string | null) =>
    post('api/seller-settings/edit/', { seller_common_settings: { purchase_greeting } });
  await save('明日発送します');
  for (const name of ['コート', 'マフラー']) {
    server.change((state) => putProduct(state, { name, listedOn: ['RAKUMA'] }));
    sell(name);
  }
  const account = { platform_account_id: itemOf('コート').platformAccountId, ...device };
  const claim = async () =>
    (await post('api/purchase-greeting-tasks/claim/', account)).body.claimed_purchase_greeting_task;
  await save('月曜日に発送します');
  const first = await claim();
  expect(first.purchase_greeting).toBe('月曜日に発送します');
  await save(null);
  expect(await claim()).toBeNull();
  // Whoever fell silent may have sent it, and it is looked for by its words.
  now = new Date('2026-04-01T00:05:00Z');
  expect((await claim()).purchase_greeting).toBe('月曜日に発送します');
});
