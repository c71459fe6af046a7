import { afterEach, beforeEach, expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { shownHashOf } from '../listings/listingAttentions.ts';
import { startListing } from '../listings/startListing.ts';
import type { Product } from '../products/product.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { announce } from './announcements.ts';
import { notify } from './notify.ts';
import { notifyOfListing } from './notifyOfListing.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

test('a failure asks until it is tried again, and news go once they were read', async () => {
  const { accountId, taskId } = server.change((state) => {
    const surroundings = { now: new Date(), seller: sellerOf(state), state };
    const product = putProduct(state, { name: 'コート' });
    const setting = addListingSetting(surroundings, product, sellOn(state, 'RAKUMA'));
    setting.listingFields = { ...USUAL_LISTING_FIELDS.RAKUMA };
    startListing(surroundings, product, 'RAKUMA', null);
    const [task] = setting.tasks;
    if (!task) throw new Error('The listing was not started.');
    task.state = 'FAILED';
    task.failure = { errorNumber: 'E-PLATFORM-001', platformMessage: null };
    notify(surroundings, {
      kind: 'LISTING_FAILED',
      title: '出品できませんでした',
      productId: product.productId,
      answerSubject: { subjectKind: 'LISTING_TASK', subjectId: task.listingTaskId },
    });
    notify(surroundings, { kind: 'SOLD', title: '商品が売れました' });
    notify(surroundings, { kind: 'LISTED', title: '出品しました' });
    return { accountId: setting.platformAccountId, taskId: task.listingTaskId };
  });
  const { get, post } = requestsTo(server);
  const shown = async (list: string) =>
    (await get(`api/notifications/${list}`)).body.notifications.map(
      ({ notification_kind }: { notification_kind: string }) => notification_kind,
    );
  const unread = '?offset=0&limit=50';
  const version = async () => (await post('api/confirmations/')).body.notification_version;
  const before = await version();
  expect(await shown(unread)).toEqual(['LISTING_FAILED', 'LISTED', 'SOLD']);
  const { notifications } = (await get(`api/notifications/${unread}`)).body;
  const notification_ids = notifications.map(
    ({ notification_id }: { notification_id: number }) => notification_id,
  );
  await post('api/notifications/mark-read/', { notification_ids });
  expect(await shown(unread)).toEqual(['LISTING_FAILED']);
  expect(await shown('seen/')).toEqual(['LISTED', 'SOLD']);
  expect(await version()).not.toBe(before);

  const listed = `api/platform-accounts/${accountId}`;
  const failures = await get(
    `${listed}/retryable-failures/?operation_kind=LISTING_TASK&offset=0&limit=20`,
  );
  expect(failures.body).toMatchObject({
    retryable_failures: [{ retry_target_id: taskId, error_number: 'E-PLATFORM-001' }],
  });
  const target = { operation_kind: 'LISTING_TASK', retry_target_id: taskId };
  const retry = () => post('api/retryable-failures/retry-one/', target);
  expect((await retry()).body).toEqual({ retried_count: 1 });
  expect((await retry()).body.refusal_reason).toBe('RETRY_TARGET_NOT_IN_FAILED_STATE');
  expect(await shown(unread)).toEqual([]);
});

test('a planned listing that lacks something at its time tells the seller until that is filled in', async () => {
  const planned = (step: (product: Product) => void) =>
    server.change((state) => step(sellerOf(state).products[0] as Product)); // put there first
  server.change((state) => {
    const surroundings = { now: new Date(Date.now() - 60_000), seller: sellerOf(state), state };
    const product = putProduct(state, { name: 'コート' });
    const setting = addListingSetting(surroundings, product, sellOn(state, 'RAKUMA'));
    setting.listingFields = { ...USUAL_LISTING_FIELDS.RAKUMA };
    startListing(surroundings, product, 'RAKUMA', new Date(Date.now() - 30_000).toISOString());
  });
  const told = async () =>
    (await requestsTo(server).get('api/notifications/?offset=0&limit=9')).body.notifications;
  expect(await told()).toEqual([]);
  planned((product) => Object.assign(product, { condition: 'UNSET' }));
  expect(await told()).toMatchObject([
    { notification_kind: 'LISTING_FAILED', product: { product_name: 'コート' } },
  ]);
  planned((product) => Object.assign(product, { condition: 'NO_VISIBLE_DAMAGE' }));
  expect(await told()).toEqual([]);
});

test('changes that a marketplace has refused for several products are tried again together', async () => {
  const accountId = server.change((state) => {
    for (const name of ['コート', 'マグカップ', '皿']) {
      const product = putProduct(state, { name, listedOn: ['RAKUMA'] });
      const [setting] = product.listingSettings;
      const [page] = setting?.pages ?? [];
      if (!setting || !page) throw new Error('nothing is listed');
      page.contentIssue = {
        state: 'REJECTED_BY_PLATFORM',
        errorNumber: 'E-PLATFORM-001',
        platformErrorCode: null,
        platformMessage: null,
        contentHash: shownHashOf(product, setting, page, sellerSettingsOf(sellerOf(state))),
      };
    }
    return sellerOf(state).products[0]?.listingSettings[0]?.platformAccountId;
  });
  const { get, post } = requestsTo(server);
  const shown = async () => (await get('api/notifications/?offset=0&limit=50')).body.notifications;
  const [together] = await shown();
  expect(together).toMatchObject({
    notification_kind: 'PAGE_SYNC_FAILED',
    title: '3 件の内容を反映できていません',
    product: null,
  });
  // Nobody could try them again on an account that was given up.
  const give = (releaseCause: 'RELINQUISHED' | null) =>
    server.change((state) => {
      for (const one of platformAccountsOf(sellerOf(state)).accounts)
        one.releaseCause = releaseCause;
    });
  give('RELINQUISHED');
  expect(await shown()).toEqual([]);
  give(null);
  // What was refused is no longer wanted. The others are no news, though the seller sets one right after another.
  const askFor = (price: number, place: number) =>
    server.change((state) =>
      Object.assign(sellerOf(state).products[place] ?? {}, { basePrice: price }),
    );
  askFor(900, 0);
  expect(await shown()).toMatchObject([{ notification_id: together.notification_id }]);
  askFor(900, 1);
  expect(await shown()).toEqual([]);
  askFor(1000, 1);
  const retry = { operation_kind: 'REJECTED_CONTENT' };
  const { body } = await post(`api/platform-accounts/${accountId}/retry-failures/`, retry);
  expect(body).toEqual({ retried_count: 2 });
  expect(await shown()).toEqual([]);
});

test('news of a size name it', async () => {
  server.change((state) => {
    const stocks = [[undefined], ['S', 'M']].map((names) =>
      names.map((name) => ({ name, stock: 1 })),
    );
    for (const variations of stocks) {
      const { productId, variations: kept } = putProduct(state, { name: 'コート', variations });
      const variationId = kept.at(-1)?.variationId ?? null;
      const sold = { kind: 'SOLD', title: '商品が売れました', productId, variationId } as const;
      notify({ now: new Date(), seller: sellerOf(state), state }, sold);
    }
  });
  const { body } = await requestsTo(server).get('api/notifications/?offset=0&limit=50');
  const names = body.notifications.map(
    ({ product }: { product: { product_name: string } }) => product.product_name,
  );
  expect(names.toSorted()).toEqual(['コート', 'コート M']);
});

test('a product on several marketplaces is one piece of news', async () => {
  const list = (code: 'RAKUMA' | 'MERCARI' | 'YAHOO_FURIMA') =>
    server.change((state) => {
      const seller = sellerOf(state);
      const [coat] = seller.products;
      if (!coat) throw new Error('There is no product.');
      notifyOfListing(
        { now: new Date(), seller, state },
        {
          productId: coat.productId,
          platformCode: code,
          platformAccountId: 1,
          variationId: coat.variations[0]?.variationId ?? null,
        },
      );
    });
  server.change((state) => {
    putProduct(state, { name: 'コート' });
    notify(
      { now: new Date(), seller: sellerOf(state), state },
      { kind: 'PAGE_STOPPED_EXTERNALLY', title: '止められました' },
    );
  });
  const { get, post } = requestsTo(server);
  const shown = async () => (await get('api/notifications/?offset=0&limit=50')).body.notifications;
  const titles = async () => (await shown()).map(({ title }: { title: string }) => title);
  list('RAKUMA');
  list('MERCARI');
  expect(await titles()).toEqual(['メルカリ・ラクマに出品しました', '止められました']);
  const notification_ids = (await shown()).map(
    ({ notification_id }: { notification_id: number }) => notification_id,
  );
  await post('api/notifications/mark-read/', { notification_ids });
  list('YAHOO_FURIMA');
  expect(await titles()).toEqual(['Yahoo!フリマに出品しました']);
});

test('an announcement is shown until it was read, and also while the server is down', async () => {
  const { id } = server.change((state) =>
    announce(state, { kind: 'info', title: 'お知らせ', pages: [{ title: '', body: '本文' }] }),
  );
  const { get, post } = requestsTo(server);
  const idsIn = async (path: string) =>
    (await get(path)).body.announcements.map((one: { id: number }) => one.id);
  expect(await idsIn('api/announcements/')).toEqual([id]);
  await post('api/announcement-reads/', { announcement_id: id });
  expect(await idsIn('api/announcements/')).toEqual([]);
  server.switches.isUnderMaintenance = true;
  expect(await idsIn('static/announcements/fallback.json?t=1')).toEqual([id]);
});
