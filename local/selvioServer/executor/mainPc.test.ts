import { expect, test } from 'vitest';
import type { Product } from '../products/product.ts';
import { recordSale } from '../sales/recordSale.ts';
import { changeStock } from '../stock/changeStock.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import {
  accountId,
  assignedReads,
  change,
  claimPageSyncs,
  get,
  openServerForEachTest,
  PC,
  pagesOf,
  pass,
  post,
  putCoat,
  reportRefused,
  seeOpen,
  server,
  startOn,
  time,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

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
  pass(49 * 3_600_000);
  expect(await readPages()).toEqual([]);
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
  const openProduct = () =>
    post('api/platform-operating-devices/', {
      ...PC,
      device_name: 'Desk',
      should_take_over: false,
    });
  const notificationsAfter = async (
    minutes: number,
    { isLoggedIn = false }: { readonly isLoggedIn?: boolean } = {},
  ) => {
    const reported_logins = [{ platform_code: 'RAKUMA', external_account_id: 'rakuma-1' }];
    for (let minute = 0; minute < minutes; minute += 1) {
      pass(60_000);
      // After a sleep the PC may ask before it has told that it is there again.
      await post('api/confirmations/');
      await post('api/platform-operating-devices/register-contact/', PC);
      await openProduct();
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
  // Without the login, nobody would see that the coat has sold.
  standAs('OPEN', 'NONE');
  const [asking] = await notificationsAfter(1);
  expect(asking).toMatchObject({ notification_kind: 'NOT_LOGGED_IN', is_informational: false });
  const listPath =
    'api/product-list/?tab=ALL&sort_field=CREATED_AT&is_descending=true&offset=0&limit=1';
  const lostLogins = async () => (await get(listPath)).body.seller_attentions;
  expect(await lostLogins()).toMatchObject([
    { kind: 'WAITING_FOR_LOGIN', platform_account_id: accountId('RAKUMA') },
  ]);
  const coatAttentions = async () =>
    (await get(`api/products/${coatId}/`)).body.product_view.attentions;
  const waitings: readonly ((coat: Product) => void)[] = [
    (coat) => Object.assign(coat, { basePrice: 1200 }),
    (coat) => changeStock(coat, coat.variations[0]?.variationId ?? 0, 0),
  ];
  for (const wait of waitings) {
    expect(await coatAttentions()).toEqual([]);
    change(coatId, wait);
    expect(await coatAttentions()).toMatchObject([{ kind: 'WAITING_FOR_LOGIN' }]);
    change(coatId, (coat) => Object.assign(coat, { basePrice: 1000 }));
  }
  startOn(putCoat({}), 'RAKUMA');
  expect(await notificationsAfter(10)).toEqual([asking]);

  // Logged in again, but the marketplace is in maintenance.
  expect(await notificationsAfter(10, { isLoggedIn: true })).toEqual([]);
  expect(await lostLogins()).toEqual([]);
  expect(await notificationsAfter(5)).toEqual([]);
  pass(8 * 3_600_000);
  expect(await notificationsAfter(5)).toEqual([]);
  expect(await notificationsAfter(5)).toHaveLength(1);
});

const secondsUntilNext = async () => {
  const { confirmation_received_at, next_confirmation_allowed_at } = (
    await post('api/confirmations/')
  ).body;
  return (Date.parse(next_confirmation_allowed_at) - Date.parse(confirmation_received_at)) / 1000;
};

test('the main PC asks again right when a withdrawal that has failed is tried again', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'RAKUMA', at: time }));
  const [withdrawal] = await claimPageSyncs('PROTECT');
  await reportRefused(withdrawal);
  pass(45_000);
  expect(await secondsUntilNext()).toBe(15);
  pass(15_000);
  expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
});

test('while the seller works on a phone, the main PC asks every ten seconds', async () => {
  const phone = requestsTo(server);
  const coatPath = `api/products/${putCoat({})}/`;
  await get(coatPath);
  expect(await secondsUntilNext()).toBe(60);
  await phone.get(coatPath);
  expect(await secondsUntilNext()).toBe(10);
  // The phone lies there, and its screen reads the coat again and again.
  pass(600_000);
  await phone.get(coatPath);
  expect(await secondsUntilNext()).toBe(60);
  await phone.post(`${coatPath}organize/`, { is_pinned: true });
  expect(await secondsUntilNext()).toBe(10);
});

test('a list of 60 pages is read again ten minutes later', async () => {
  await seeOpen(pagesOf(putCoat({ listedOn: ['MERCARI'] }))[0], 1000, { pageCount: 60 });
  pass(9 * 60_000);
  expect(await assignedReads('MERCARI')).toEqual([]);
  pass(60_000);
  expect(await assignedReads('MERCARI')).toHaveLength(1);
});

test('a listing that the last reading has not met is looked for at once', async () => {
  const [first, second] = [1, 2].map(() => pagesOf(putCoat({ listedOn: ['MERCARI'] }))[0]);
  await seeOpen(first, 1000);
  pass(60_000);
  await seeOpen(second, 1000, { pageCount: 60 });
  expect(await assignedReads('MERCARI')).toHaveLength(1);
});
