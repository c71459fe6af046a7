import { expect, test } from 'vitest';
import { changeProductPrices } from '../bulkOperations/changeProductPrices.ts';
import { addListingSwitch } from '../listings/addListingSetting.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { productRecord } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { changeStock } from '../stock/changeStock.ts';
import { relinkPage } from '../testing/relinkPage.ts';
import {
  accountId,
  addVariation,
  type ClaimedSync,
  change,
  claimableCounts,
  claimListingTask,
  claimPageSyncs,
  get,
  openServerForEachTest,
  pagesOf,
  pass,
  post,
  putCoat,
  reportSync,
  seeOpen,
  server,
  setStock,
  startOn,
  time,
  variationIdOf,
} from './testing/mainPcAtWork.ts';

openServerForEachTest();

const unreadTitles = async () =>
  (await get('api/notifications/?offset=0&limit=50')).body.notifications.map(
    ({ title }: { title: string }) => title,
  );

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
    { next: { is_warning_accepted: false, is_claimed_first_time: true } },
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

test.each([
  ['SEND_AS_IS', [{ page_sync_to_send: { is_warning_accepted: true } }]],
  ['WITHHOLD', []],
])(
  'a warning about a page that gets another variation is asked about (%s)',
  async (choice, next) => {
    const coatId = putCoat({ size: 'S', listedOn: ['MERCARI_SHOPS'] });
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

test('a size that is yet to join a shop page takes over its price, too', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'] });
  change(coatId, ({ listingSettings: [setting], variations: [variation] }) => {
    if (variation) variation.name = 'S';
    const seen = { variationId: variation?.variationId ?? 0, changedAt: time.toISOString() };
    setting?.pages[0]?.observed.prices.push({ ...seen, price: 900 });
  });
  const addedId = await addVariation(coatId);
  await post(`api/listing-pages/${pagesOf(coatId)[0]?.listingPageId}/resolve-price-mismatch/`, {
    choice: 'COPY_PLATFORM_PRICE',
    observed_prices: [{ variation_id: variationIdOf(coatId), observed_price: 900 }],
    copy_destination: 'PLATFORM_PRICE',
    is_warned_content_sending_confirmed: false,
    is_origin_price_change_confirmed: false,
  });
  expect(await claimPageSyncs('SELL', 'MERCARI_SHOPS')).toMatchObject([
    {
      page_sync_to_send: {
        content_to_send: { variations: [{}, { variation_id: addedId, price: 900 }] },
      },
    },
  ]);
});

test('a price changed on a shop page is asked about for all sizes, also for one without an id there', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI_SHOPS'], size: 'S' });
  const variationId = await addVariation(coatId);
  change(coatId, ({ listingSettings: [setting] }) => {
    const listed = setting?.pages[0]?.listedVariations ?? [];
    for (const small of [...listed]) {
      listed.push({ ...small, variationId, externalVariantId: 'v-M' });
      small.externalVariantId = null;
    }
  });
  const shown = { code: 'MERCARI_SHOPS', variantIds: ['v-S', 'v-M'] } as const;
  await seeOpen(pagesOf(coatId)[0], 900, shown);
  const asked = pagesOf(coatId)[0]?.observed.prices.map((one) => one.variationId);
  expect(asked).toEqual([variationIdOf(coatId), variationId]);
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

test.each([
  { end: 'it sells', price: 1900 },
  { end: 'it is ended by Selvio', price: 1900 },
  { end: 'it is gone', price: 1900 },
  // The cheaper listing may have been linked by mistake, and the product be worth more.
  { end: 'it is gone', linkedPrice: 600, price: 1000 },
  { end: 'a buyer has got it for less', changedPrice: 1500, price: 1000 },
  {
    end: 'it sells after the seller has set another one for the next',
    ownPrice: 1200,
    price: 1200,
  },
])(
  'the next piece costs what a linked listing did whose price nobody has decided when $end: ¥$price',
  async ({ changedPrice, end, linkedPrice = 1900, ownPrice, price }) => {
    const [otherId, coatId] = [putCoat({ listedOn: ['MERCARI'] }), putCoat({})];
    change(otherId, ({ listingSettings: [setting] }) => {
      for (const one of setting?.pages[0]?.lastSent?.variations ?? []) one.price = linkedPrice;
    });
    const [page] = pagesOf(otherId);
    await relinkPage(server, page, coatId);
    if (ownPrice) {
      change(coatId, (coat, state) => {
        const id = coat.listingSettings[0]?.switches[0]?.listingSwitchId ?? 0;
        const prices = {
          base_price: null,
          variation_prices: {},
          platform_prices: { [id]: ownPrice },
        };
        changeProductPrices(sellerOf(state), coat, prices, time);
      });
    }
    if (changedPrice) await seeOpen(pagesOf(coatId)[0], changedPrice);
    if (end === 'it is gone') await seeOpen(pagesOf(coatId)[0], null, { kind: 'ABSENT' });
    else if (end === 'it is ended by Selvio') {
      setStock(coatId, 0);
      const [ending] = await claimPageSyncs('PROTECT');
      await reportSync(ending, { sent_page_operation: 'END' });
    } else change(coatId, (coat, state) => recordSale(state, coat, { on: 'MERCARI', at: time }));
    setStock(coatId, 1);
    startOn(coatId, 'MERCARI');
    expect(await claimListingTask()).toMatchObject({ content_to_send: { variants: [{ price }] } });
  },
);

test('a price changed on the marketplace holds the page until the seller has chosen', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  const [page] = pagesOf(coatId);
  await seeOpen(page, 900);
  change(coatId, (coat) => {
    coat.name = '紺のコート';
  });
  expect(await claimableCounts()).toEqual({});
  expect(await unreadTitles()).toEqual(['メルカリで価格が変更されました']);

  const answer = {
    choice: 'REVERT_TO_SELVIO_PRICE',
    observed_prices: [{ variation_id: variationIdOf(coatId), observed_price: 900 }],
    copy_destination: null,
    is_warned_content_sending_confirmed: false,
    is_origin_price_change_confirmed: false,
  };
  const path = `api/listing-pages/${page?.listingPageId}/resolve-price-mismatch/`;
  expect((await post(path, answer)).httpStatus).toBe(200);
  expect(await unreadTitles()).toEqual([]);
  const [sync] = await claimPageSyncs('SELL');
  expect(sync.page_sync_to_send.variations).toMatchObject([
    { last_sent_price: 900, price_to_send: 1000 },
  ]);
});

test('a price that was refused goes out once more when the seller has set it on the marketplace', async () => {
  const coatId = putCoat({ listedOn: ['MERCARI'] });
  change(coatId, (coat) => {
    coat.basePrice = 1200;
  });
  const details = { error_number: 'E-1', platform_error_code: null, platform_message: null };
  const refuse = async () => {
    const [sync] = await claimPageSyncs('SELL');
    await reportSync(sync, { content_issue: { state: 'REJECTED_BY_PLATFORM', ...details } });
  };
  const see = async (price: number) => {
    pass(3_600_000);
    await seeOpen(pagesOf(coatId)[0], price);
  };
  await refuse();
  await see(1000);
  expect(await claimPageSyncs('SELL')).toEqual([]);
  await see(1200);
  // The price stands there already, so the marketplace minds something else.
  await refuse();
  await see(1200);
  expect(await claimPageSyncs('SELL')).toEqual([]);
});

const ENDED_TEXTS = [expect.stringContaining('続けて売るときは')];

test.each([
  ['STOPPED', 'メルカリで出品が停止されました', [expect.stringContaining('再開すると')]],
  ['ABSENT', 'メルカリで出品が終わりました', ENDED_TEXTS],
  ['ENDED_PUBLIC_PAGE', 'メルカリで出品が終わりました', ENDED_TEXTS],
])(
  'a page that is %s on the marketplace is news, unless Selvio is ending it',
  async (kind, title, body_texts) => {
    const [coatId, mugId] = [
      putCoat({ listedOn: ['MERCARI'] }),
      putCoat({ listedOn: ['MERCARI'] }),
    ];
    change(mugId, (mug) => changeStock(mug, mug.variations[0]?.variationId ?? 0, 0));
    expect(await claimPageSyncs('PROTECT')).toHaveLength(1);
    for (const id of [coatId, mugId]) {
      pass(3_600_000);
      await seeOpen(pagesOf(id)[0], 1000, { kind });
    }
    const { notifications } = (await get('api/notifications/?offset=0&limit=50')).body;
    expect(notifications).toMatchObject([{ title, body_texts }]);
  },
);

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
    pass(10 * 60_000);
  }
  reprice(1100);
  await seeOpen(pagesOf(coatId)[0], 1200);
  const [sync] = await claimPageSyncs('SELL');
  // With an older one the PC would hold the price on the page for somebody else's, and send nothing.
  expect(sync.page_sync_to_send.variations).toMatchObject([
    { last_sent_price: 1200, price_to_send: 1100 },
  ]);
  await reportSync(sync, { is_content_sent: true });

  pass(60_000);
  await seeOpen(pagesOf(coatId)[0], 1200);
  reprice(1000);
  expect(await claimPageSyncs('SELL')).toEqual([]);
});
