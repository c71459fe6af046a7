import { expect, test } from 'vitest';
import { listingSettingRecord } from '../listings/listing.ts';
import { needsSettingsOf } from '../listings/needsSettings.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { preferenceToChange, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { sellOn } from '../startContent/putProduct.ts';
import { claimTask } from '../taskClaim.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { detectSale, saleIntakesOf } from './saleIntakes.ts';
import {
  coat,
  itemOn,
  openServerForEachTest,
  putCoat,
  readList,
  server,
} from './testing/salesAtWork.ts';

openServerForEachTest();

test('a sale of a listing that Selvio does not know waits for the seller, but not an old one', async () => {
  const platformAccountId = server.change((state) => {
    sellOn(state, 'MERCARI_SHOPS');
    return accountInUseOf(sellerOf(state), 'MERCARI_SHOPS')?.platformAccountId ?? 0;
  });
  const old = { external_item_id: 'old', id_in_sales_list: 'old' };
  await readList(platformAccountId, [old]);
  const shipped = { ...old, trade_state: 'COMPLETED' };
  await readList(platformAccountId, [{ external_item_id: 'new' }, shipped]);
  expect(saleIntakesOf(sellerOf(server.state)).intakes).toMatchObject([
    { externalItemId: 'new', state: 'UNLINKED' },
  ]);
});

test('an unknown sale is told by the title of its listing, also once the lists show that no more', async () => {
  const platformAccountId = server.change((state) => {
    sellOn(state, 'MERCARI_SHOPS');
    return accountInUseOf(sellerOf(state), 'MERCARI_SHOPS')?.platformAccountId ?? 0;
  });
  const { get, post } = requestsTo(server);
  const show = (...external_item_ids: string[]) =>
    post('api/listing-snapshots/replace/', {
      platform_account_id: platformAccountId,
      snapshot_refresh_id: 'refresh',
      listing_snapshots: external_item_ids.map((external_item_id) => ({
        external_item_id,
        title: 'コート',
        price: 1000,
        first_image_url: null,
        platform_listed_at: null,
        listing_state: 'OPEN',
      })),
    });
  await readList(platformAccountId, []);
  await show('new');
  await readList(platformAccountId, [{ external_item_id: 'new' }]);
  await show();
  const { body } = await get('api/sale-intakes/awaiting-answer/');
  expect(body.sale_intakes_awaiting_answer).toMatchObject([{ listing_title: 'コート' }]);
  expect(notificationsOf(sellerOf(server.state)).notifications).toMatchObject([
    { kind: 'SALE_UNLINKED', bodyTexts: ['コート', '出品 ID new'] },
  ]);
});

test.each(['before', 'after'])(
  'a sale that is read right %s its account was given up is left to the seller',
  async (moment) => {
    putCoat(['MERCARI', 'RAKUMA']);
    const { externalItemId, platformAccountId } = itemOn('MERCARI');
    const { get, post } = requestsTo(server);
    const read = () => readList(platformAccountId, [{ external_item_id: externalItemId }]);
    if (moment === 'before') await read();
    await post('api/platform-accounts/remove/', {
      platform_account_id: platformAccountId,
      confirmed_unsent_purchase_greeting_count: 0,
    });
    if (moment === 'after') await read();
    const { body } = await get('api/sale-intakes/awaiting-answer/');
    const [{ sale_intake_id }] = body.sale_intakes_awaiting_answer;
    await post(`api/sale-intakes/${sale_intake_id}/treat-as-sold/`, { variation_id: null });
    expect(coat()?.variations[0]?.stock).toBe(0);
  },
);

test('the seller says which product an unknown listing was, and its trade may have ended meanwhile', async () => {
  putCoat([], 2);
  const platformAccountId = server.change((state) => {
    sellOn(state, 'YAHOO_FURIMA');
    const preference = preferenceToChange(sellerSettingsOf(sellerOf(state)), 'YAHOO_FURIMA');
    preference.initialPriceAdjustment = { kind: 'YEN', adjustmentValue: '100' };
    return accountInUseOf(sellerOf(state), 'YAHOO_FURIMA')?.platformAccountId ?? 0;
  });
  const sale = { externalItemId: 'r-1', platformAccountId, urlId: null } as const;
  const soldAt = '2026-04-30T12:00:00.000Z';
  server.change((state) =>
    detectSale(
      { seller: sellerOf(state), state, now: new Date(soldAt) },
      { ...sale, detectedVia: 'RECONCILE' },
    ),
  );
  const { get, post } = requestsTo(server);
  const [intake] = (await get('api/sale-intakes/awaiting-answer/')).body
    .sale_intakes_awaiting_answer;
  expect(intake).toMatchObject({ state: 'UNLINKED', product: null });
  const path = `api/sale-intakes/${intake.sale_intake_id}`;
  const unsold = await post(`${path}/ignore/`, { ignore_cause: 'DECLARED_UNSOLD' });
  expect(unsold.body.refusal_reason).toBe('DECLARED_UNSOLD_ON_UNLINKED_SALE_INTAKE');
  const target = {
    product_id: coat()?.productId,
    variation_id: coat()?.variations[0]?.variationId,
  };
  const listed = { external_item_id: 'r-1', sold_price: 900, trade_state: 'CANCELLED' };
  await readList(platformAccountId, [listed]);
  expect((await post(`${path}/link-to-product/`, target)).httpStatus).toBe(200);
  expect(coat()).toMatchObject({
    variations: [{ stock: 1 }],
    trades: [
      { quantity: 1, soldPrice: 900, soldAt, cancellation: { stockReturnState: 'PENDING' } },
    ],
  });
  // The sale is linked to be counted, and not to list the product there. What is listed there next begins with
  // the price that the settings say.
  const product = coat();
  expect(product?.listingSettings).toMatchObject([{ switches: [{ platformPrice: 1100 }] }]);
  expect(product && needsSettingsOf(product, sellerSettingsOf(sellerOf(server.state)))).toEqual([]);
  expect((await get('api/sale-intakes/awaiting-answer/')).body).toEqual({
    sale_intakes_awaiting_answer: [],
  });
});

test.each([
  { soldAt: '2026-04-30T11:00:00.000Z', origins: ['MANUAL'] },
  { soldAt: '2026-04-30T13:00:00.000Z', origins: ['RELIST_AFTER_SALE'] },
])('what was perhaps listed at 12:00 may have sold at $soldAt', async ({ origins, soldAt }) => {
  putCoat(['RAKUMA'], 2);
  const { platformAccountId } = itemOn('RAKUMA');
  server.change((state) => {
    const [setting] = sellerOf(state).products[0]?.listingSettings ?? [];
    if (!setting) return;
    setting.pages = [];
    const [task] = listingSettingRecord.shape.tasks.parse([
      {
        listingTaskId: newId(state),
        listingSwitchIds: setting.switches.map(({ listingSwitchId }) => listingSwitchId),
        scheduledAt: '2026-04-30T12:00:00.000Z',
        state: 'UNCERTAIN',
      },
    ]);
    if (task) claimTask(task, '1', 'pc', new Date('2026-04-30T12:00:00.000Z'));
    setting.tasks = task ? [task] : [];
    detectSale(
      { seller: sellerOf(state), state, now: new Date(soldAt) },
      { externalItemId: 'r-1', platformAccountId, urlId: null, detectedVia: 'RECONCILE' },
    );
  });
  const [intake] = saleIntakesOf(sellerOf(server.state)).intakes;
  await requestsTo(server).post(`api/sale-intakes/${intake?.saleIntakeId}/link-to-product/`, {
    product_id: coat()?.productId,
    variation_id: coat()?.variations[0]?.variationId,
  });
  expect(coat()?.listingSettings[0]?.tasks.map(({ origin }) => origin)).toEqual(origins);
});
