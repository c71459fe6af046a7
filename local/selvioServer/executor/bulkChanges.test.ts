import { expect, test } from 'vitest';
import { recordSale } from '../sales/recordSale.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { sellerOf } from '../sellerState.ts';
import {
  accountId,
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
  reportSync,
  setStock,
  shipInBulk,
  startInBulk,
  statesOf,
  time,
  variationIdOf,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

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
  pass(1000);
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
  // Mercari has yet to hear of the price. Of the stock it hears nothing, as its page sells one piece.
  for (const code of ['MERCARI', 'MERCARI_SHOPS'] as const) {
    expect(await claimPageSyncs('SELL', code)).toHaveLength(1);
  }
  expect(await isBulkRunning()).toBe(false);
});

test('a bulk change of stock that was taken back before its pages heard of it does not run again with a sale', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI', 'RAKUMA'] });
  const setTo = (stock_quantity: number) => {
    pass(1000);
    const page_ending_confirmed = true;
    const parameters = { stock_change_method: 'SET_TO', stock_quantity, page_ending_confirmed };
    return startInBulk(coatId, 'SET_STOCK', parameters);
  };
  const changes = [await setTo(0), await setTo(1)];
  pass(1000);
  change(coatId, (coat, state) => recordSale(state, coat, { on: 'MERCARI', at: time }));
  expect(await statesOf(changes)).toEqual(['SUCCEEDED', 'SUCCEEDED']);
});

test('what a marketplace does not take is told of the bulk change that it comes from, and of no other', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const shipFrom = (prefecture: string) => shipInBulk(coatId, prefecture);
  const send = async (issue?: 'AWAITING_REPLY' | 'REJECTED_BY_PLATFORM') => {
    pass(1000);
    const [sync] = await claimPageSyncs('SELL');
    const details = { error_number: 'E-1', platform_error_code: null, platform_message: null };
    await reportSync(
      sync,
      issue ? { content_issue: { state: issue, ...details } } : { is_content_sent: true },
    );
    pass(1000);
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
  pass(1000);
  const category = await startInBulk(coatId, 'SET_CATEGORY', {
    platform_code: 'RAKUMA',
    category_id: '2',
  });
  pass(1000);
  const [sync] = await claimPageSyncs('SELL', 'RAKUMA');
  await reportSync(sync, { is_content_sent: true });
  expect(await statesOf([shipping, category])).toEqual(['WARNING_HELD', 'SUCCEEDED']);
});

test('a refused price is sent when it is set in bulk again, and has failed nowhere once it is taken back', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const reprice = (from: number, to: number) => repriceInBulk(coatId, from, to);
  const first = await reprice(1000, 900);
  await refuseContent();
  const again = await reprice(900, 900);
  expect(await statesOf([first, again])).toEqual(['SUPERSEDED', 'AWAITING_RESULT']);
  await refuseContent();
  const back = await reprice(900, 1000);
  expect(await statesOf([again, back])).toEqual(['SUPERSEDED', 'SUCCEEDED']);
  // A price that the seller types on the product also takes the place of a refused one.
  for (const typed of [850, 1000]) {
    const refused = await reprice(1000, 800);
    await refuseContent();
    const edit = (base_price: number) =>
      post(`api/products/${coatId}/edit-content/`, {
        base_price,
        is_code_clearing_confirmed: false,
      });
    await edit(typed);
    expect(await statesOf([refused])).toEqual(['SUPERSEDED']);
    await edit(1000);
  }
});

test('a refused bulk price is over once the seller takes over the price of another marketplace', async () => {
  const coatId = putCoat({ listedOn: ['RAKUMA', 'MERCARI'] });
  const refused = await repriceInBulk(coatId, 1000, 800);
  await refuseContent();
  const [sync] = await claimPageSyncs('SELL', 'RAKUMA');
  await reportSync(sync, { is_content_sent: true });
  const variation_id = variationIdOf(coatId) ?? 0;
  change(coatId, ({ listingSettings: [setting] }, state) => {
    sellerSettingsOf(sellerOf(state)).isPlatformPriceEnabled = false;
    const seen = { variationId: variation_id, price: 900, changedAt: time.toISOString() };
    setting?.pages[0]?.observed.prices.push(seen);
  });
  expect(await statesOf([refused])).toEqual(['FAILED']);
  await post(`api/listing-pages/${pagesOf(coatId)[0]?.listingPageId}/resolve-price-mismatch/`, {
    choice: 'COPY_PLATFORM_PRICE',
    observed_prices: [{ variation_id, observed_price: 900 }],
    copy_destination: 'ORIGIN_PRICE',
    is_warned_content_sending_confirmed: false,
    is_origin_price_change_confirmed: true,
  });
  expect(await statesOf([refused])).toEqual(['SUPERSEDED']);
});

async function repriceInBulk(productId: number, from: number, to: number): Promise<number> {
  const pricesOf = (base_price: number) => ({
    base_price,
    variation_prices: {},
    platform_prices: {},
  });
  pass(1000);
  const id = await startInBulk(productId, 'SET_PRICE', {
    base_price_change: { kind: 'SET_TO', amount: to, adjustment: null },
    platform_price_changes: {},
  });
  const [item] = (await get(`api/bulk-operations/${id}/pending-items/`)).body.pending_items;
  await post(`api/bulk-operations/items/${item.bulk_operation_item_id}/send/`, {
    ...PC,
    price_change: { read_prices: pricesOf(from), new_prices: pricesOf(to) },
  });
  pass(1000);
  return id;
}

async function refuseContent(): Promise<void> {
  const [sync] = await claimPageSyncs('SELL');
  const details = { error_number: 'E-1', platform_error_code: null, platform_message: null };
  await reportSync(sync, { content_issue: { state: 'REJECTED_BY_PLATFORM', ...details } });
}

test('what is tidied away waits for no page that sells nothing and stays until a shop’s orders are done', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  const trashing = await startInBulk(coatId, 'TRASH', { page_ending_confirmed: true });
  const [deletion] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportRefused(deletion);
  expect(await statesOf([trashing])).toEqual(['AWAITING_RESULT']);
  const [stop] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportSync(stop, { sent_page_operation: 'END' });
  const [again] = await claimPageSyncs('PROTECT', 'MERCARI_SHOPS');
  await reportRefused(again);
  expect(await statesOf([trashing])).toEqual(['SUCCEEDED']);
});
