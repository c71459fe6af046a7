import { afterEach, beforeEach, expect, test } from 'vitest';
import { importRequestRecord, importRequestsOf } from '../imports/importRequests.ts';
import { putBundleProduct } from '../messages/bundleProduct.ts';
import type { Product } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { recordSale } from '../sales/recordSale.ts';
import { preferenceToChange, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, sellerOf } from '../sellerState.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { changeStock } from '../stock/changeStock.ts';
import { requestsTo } from '../testing/requestsTo.ts';
import { addListingSetting } from './addListingSetting.ts';
import { dueListingTasksOf } from './dueListingTasks.ts';
import type { ListingPage, ListingSetting, PlatformCode } from './listing.ts';
import { needsSettingReasonsOf } from './needsSettings.ts';
import { listingFieldsToSendOf, pageContentOf } from './pageContent.ts';
import { pageSyncsOf } from './pageSync.ts';
import { startListing } from './startListing.ts';

let server: SelvioServer;
let post: ReturnType<typeof requestsTo>['post'];

beforeEach(async () => {
  server = await startSelvioServer();
  ({ post } = requestsTo(server));
  server.change((state) => {
    sellOn(state, 'MERCARI');
    sellOn(state, 'MERCARI_SHOPS');
  });
});

afterEach(() => server.close());

test('a product is listed once its fields are complete, planned anew, and taken back', async () => {
  const productId = server.change((state) => putProduct(state, {}).productId);
  const { body: added } = await post('api/listing-settings/', {
    product_id: productId,
    platform_code: 'MERCARI',
  });
  const start = async () => {
    const request = { platform_codes: ['MERCARI', 'RAKUMA'], scheduled_at: null };
    return (await post(`api/products/${productId}/start-listing/`, request)).body.platform_outcomes;
  };
  expect(await start()).toMatchObject([
    {
      refusal_reason: 'NEEDS_SETTING',
      needs_setting_reasons: ['REQUIRED_LISTING_FIELD_MISSING'],
    },
    { refusal_reason: 'PLATFORM_NOT_SELECTED' },
  ]);
  const settingPath = `api/listing-settings/${added.listing_setting_id}`;
  const field_values = USUAL_LISTING_FIELDS.MERCARI;
  await post(`${settingPath}/edit-listing-fields/`, { field_values });
  const [outcome] = await start();
  const [{ listing_switch_id, listing_task_id }] = outcome.listing_switch_outcomes;
  expect(listing_task_id).toEqual(expect.any(Number));

  const scheduled_at = '2099-01-01T00:00:00.000Z';
  const taskPath = `api/listing-tasks/${listing_task_id}`;
  expect((await post(`${taskPath}/reschedule/`, { scheduled_at })).httpStatus).toBe(200);
  expect((await post(`${taskPath}/cancel/`)).httpStatus).toBe(200);
  expect((await post(`${taskPath}/cancel/`)).body.refusal_reason).toBe('LISTING_TASK_ABSENT');
  expect((await post(`${settingPath}/remove/`)).body).toMatchObject({
    refusal_reason: 'LISTING_SETTING_USED',
    listing_setting_usages: ['LISTING_SWITCH_ON'],
  });
  const turnOff = { confirmed_product_deleting_page_count: null };
  await post(`api/listing-switches/${listing_switch_id}/turn-off/`, turnOff);
  expect((await post(`${settingPath}/remove/`)).httpStatus).toBe(200);
});

test.each<
  readonly [
    string,
    PlatformCode,
    (product: Product, fields: ListingSetting['listingFields']) => void,
  ]
>([
  [
    'PRICES_DIFFER_ON_SAME_PRICE_PAGE',
    'MERCARI_SHOPS',
    ({ variations: [first] }) => first && Object.assign(first, { price: 900 }),
  ],
  [
    'DESCRIPTION_EMPTY',
    'MERCARI',
    (product) => {
      product.description = '';
      Object.assign(product.variations[0] ?? {}, { descriptionOverride: 'Only of the first one' });
    },
  ],
  [
    'SHIPPING_METHOD_REQUIRED_FIELD_MISSING',
    'MERCARI',
    (_, fields) => Object.assign(fields, { ship_method: '16', ship_class: '0' }),
  ],
  [
    'SHIPPING_METHOD_REQUIRED_FIELD_MISSING',
    'YAHOO_AUCTION',
    (product, fields) => {
      product.shipping.payer = 'BUYER';
      Object.assign(fields, { ship_method: 'is_other_ship', ship_name: '定形外' });
    },
  ],
  [
    'LISTING_FIELD_VALUE_NOT_CHOOSABLE',
    'YAHOO_FURIMA',
    (_, fields) => Object.assign(fields, { ship_vendor: 'LARGE_DELIVERY_YAMATO' }),
  ],
  [
    'SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
    'MERCARI',
    ({ shipping }) => Object.assign(shipping, { payer: 'BUYER' }),
  ],
  [
    'PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER',
    'RAKUMA',
    ({ shipping }, fields) => {
      shipping.payer = 'BUYER';
      delete fields.delivery_method;
    },
  ],
])('%s keeps a product off %s', async (reason, code, spoil) => {
  const productId = server.change((state) => {
    const seller = sellerOf(state);
    sellOn(state, code);
    preferenceToChange(sellerSettingsOf(seller), 'RAKUMA').defaultListingFields = {
      delivery_method: '1',
    };
    const product = putProduct(state, { variations: [{}, { name: 'red' }] });
    const setting = addListingSetting({ seller, state }, product, code);
    setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
    spoil(product, setting.listingFields);
    return product.productId;
  });
  const request = { platform_codes: [code], scheduled_at: null };
  const { body } = await post(`api/products/${productId}/start-listing/`, request);
  expect(body.platform_outcomes[0].needs_setting_reasons).toEqual([reason]);
});

test.each([
  ['MERCARI_SHOPS', null, 'NEEDS_SETTING'],
  ['MERCARI_SHOPS', 'blue', null],
  ['MERCARI', null, 'NEEDS_SETTING'],
] as const)('on %s, a red one and one named %s: %s', async (code, name, refusal) => {
  const productId = server.change((state) => {
    const product = putProduct(state, { variations: [{ name: 'red' }, name ? { name } : {}] });
    const setting = addListingSetting(
      { seller: sellerOf(state), state },
      product,
      sellOn(state, code),
    );
    setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
    return product.productId;
  });
  const request = { platform_codes: [code], scheduled_at: null };
  const { body } = await post(`api/products/${productId}/start-listing/`, request);
  expect(body.platform_outcomes).toMatchObject([{ refusal_reason: refusal }]);
});

test('a withdrawal that deletes the product on the marketplace is asked about, with the right count', async () => {
  const productId = server.change(
    (state) =>
      putProduct(state, { variations: [{}, { name: 'red' }], listedOn: ['MERCARI_SHOPS'] })
        .productId,
  );
  const withdraw = (confirmed_product_deleting_page_count: number | null) =>
    post(`api/products/${productId}/withdraw/`, {
      platform_codes: ['MERCARI_SHOPS'],
      listing_switch_ids: [],
      confirmed_product_deleting_page_count,
    });
  expect((await withdraw(null)).body).toMatchObject({
    refusal_reason: 'PRODUCT_DELETION_NOT_CONFIRMED',
    product_deleting_page_count: 1,
  });
  expect((await withdraw(2)).body.refusal_reason).toBe('PRODUCT_DELETING_PAGE_COUNT_CHANGED');
  expect((await withdraw(1)).body).toEqual({ excluded_listing_switches: [] });
});

test('a relisting ends the page first, is started once, and leaves the page when it is taken back', async () => {
  const productId = server.change(
    (state) => putProduct(state, { listedOn: ['MERCARI'] }).productId,
  );
  const relist = (is_drawback_confirmed: boolean) =>
    post(`api/products/${productId}/start-relisting/`, {
      platform_code: 'MERCARI',
      creating_request_id: 'relist',
      is_drawback_confirmed,
    });
  expect((await relist(false)).body.refusal_reason).toBe('DRAWBACK_NOT_CONFIRMED');
  const { body } = await relist(true);
  expect(body.is_already_started).toBe(false);
  expect((await relist(true)).body).toEqual({ ...body, is_already_started: true });
  expect(settingsOf(productId)).toMatchObject([
    { tasks: [{}], pages: [{ endingCause: 'RELIST' }] },
  ]);
  const taskId = settingsOf(productId)[0]?.tasks[0]?.listingTaskId;
  expect((await post(`api/listing-tasks/${taskId}/cancel/`)).httpStatus).toBe(200);
  expect(settingsOf(productId)).toMatchObject([{ tasks: [], pages: [{ endingCause: null }] }]);

  // The page also stays when its piece is sold out for a while.
  const { variations } = productOf(sellerOf(server.state), productId);
  await post(`api/products/${productId}/start-relisting/`, {
    platform_code: 'MERCARI',
    creating_request_id: 'relist again',
    is_drawback_confirmed: true,
  });
  for (const stock of [0, 1]) {
    server.change((state) =>
      changeStock(productOf(sellerOf(state), productId), variations[0]?.variationId ?? 0, stock),
    );
  }
  expect(settingsOf(productId)).toMatchObject([{ tasks: [], pages: [{ endingCause: null }] }]);
});

test('only the auction that says something outdated is listed anew, and without one all are', async () => {
  const productId = server.change((state) => {
    const variations = [{ name: 'M' }, { name: 'L' }];
    return putProduct(state, { variations, listedOn: ['YAHOO_AUCTION'] }).productId;
  });
  const relisted = async (creating_request_id: string) => {
    await post(`api/products/${productId}/start-relisting/`, {
      platform_code: 'YAHOO_AUCTION',
      creating_request_id,
      is_drawback_confirmed: true,
    });
    const [setting] = settingsOf(productId);
    for (const { listingTaskId } of setting?.tasks ?? []) {
      await post(`api/listing-tasks/${listingTaskId}/cancel/`);
    }
    return setting?.pages.map(({ endingCause }) => endingCause);
  };
  expect(await relisted('all')).toEqual(['RELIST', 'RELIST']);
  const change = (changeProduct: (product: Product) => unknown) =>
    server.change((state) => changeProduct(productOf(sellerOf(state), productId)));
  change(({ listingSettings, variations }) => {
    Object.assign(variations[1] ?? {}, { name: 'XL' });
    // Its bidders make its price.
    Object.assign(listingSettings[0]?.pages[0] ?? {}, { isForBidsAlone: true });
  });
  expect(await relisted('renamed')).toEqual([null, 'RELIST']);
  const end = { state: 'ENDED', stopCause: 'EXPIRED' };
  change(({ listingSettings }) => Object.assign(listingSettings[0]?.pages[0] ?? {}, end));
  expect(await relisted('run out')).toEqual(['RELIST', 'RELIST']);
  change(({ variations }) => Object.assign(variations[0] ?? {}, { stock: 0 }));
  change(({ variations }) => Object.assign(variations[1] ?? {}, { name: 'L' }));
  expect(await relisted('sold out')).toEqual([null, 'RELIST']);
  change(({ listingSettings, variations }) => {
    Object.assign(variations[0] ?? {}, { stock: 1 });
    Object.assign(listingSettings[0]?.switches[0] ?? {}, { isLeftOut: true });
  });
  expect(await relisted('left out')).toEqual([null, 'RELIST']);
});

test('a listing that has run out can be listed anew also after that was taken back once', async () => {
  const productId = server.change((state) => {
    const product = putProduct(state, { listedOn: ['YAHOO_AUCTION'] });
    const [page] = product.listingSettings.flatMap(({ pages }) => pages);
    if (page) Object.assign(page, { state: 'ENDED', stopCause: 'EXPIRED' });
    return product.productId;
  });
  for (const creating_request_id of ['first', 'second']) {
    const { httpStatus } = await post(`api/products/${productId}/start-relisting/`, {
      platform_code: 'YAHOO_AUCTION',
      creating_request_id,
      is_drawback_confirmed: true,
    });
    expect(httpStatus).toBe(200);
    const taskId = settingsOf(productId)[0]?.tasks[0]?.listingTaskId;
    await post(`api/listing-tasks/${taskId}/cancel/`);
  }
});

test('a page that is to be listed anew sells on until the seller has filled in what that needs', async () => {
  const productId = server.change(
    (state) => putProduct(state, { listedOn: ['MERCARI'] }).productId,
  );
  await post(`api/products/${productId}/start-relisting/`, {
    platform_code: 'MERCARI',
    creating_request_id: 'relist',
    is_drawback_confirmed: true,
  });
  const fields = settingsOf(productId)[0]?.listingFields ?? {};
  const actionsWith = (listingFields: typeof fields) => {
    server.change((state) => {
      const [setting] = productOf(sellerOf(state), productId).listingSettings;
      if (setting) setting.listingFields = listingFields;
    });
    const seller = sellerOf(server.state);
    return pageSyncsOf(productOf(seller, productId), sellerSettingsOf(seller)).map(
      ({ action }) => action,
    );
  };
  expect(actionsWith({})).not.toContain('END');
  expect(actionsWith(fields)).toEqual(['END']);
});

test('a page moves to another product, whose stock it then sells, and splits off again', async () => {
  const { bundleId, sourceId, targetId } = server.change((state) => {
    const source = putProduct(state, { name: 'Wrong', listedOn: ['MERCARI'] });
    const target = putProduct(state, { name: 'Right', variations: [{ stock: 0 }] });
    const bundle = putBundleProduct(
      { now: new Date(), seller: sellerOf(state), state },
      source.variations.map(({ variationId }) => variationId),
      {
        platformAccountId: source.listingSettings[0]?.platformAccountId ?? 0,
        externalItemId: 'bundle',
        state: 'OPEN',
        title: 'Wrong and others',
        description: '',
        price: 1000,
        condition: null,
        listing_fields: {},
      },
    );
    return {
      bundleId: bundle.product.productId,
      sourceId: source.productId,
      targetId: target.productId,
    };
  });
  const [page] = pagesOf(sourceId);
  const targetVariationId = productOf(sellerOf(server.state), targetId).variations[0]?.variationId;
  const relink = (enteredStock?: number) => relinkTo(targetId, page, { enteredStock });
  expect((await relink()).body).toMatchObject({
    refusal_reason: 'ZERO_STOCK_CHOICE_MISSING',
    zero_stock_variation_ids: [targetVariationId],
  });
  expect((await relink(2)).body).toEqual({ is_source_product_trashed: true });
  expect(pagesOf(targetId)).toMatchObject([{ externalItemId: page?.externalItemId }]);
  // Its piece is sold by the other product now.
  expect(productOf(sellerOf(server.state), bundleId).variations).toMatchObject([{ stock: 0 }]);

  const split = await post(`api/listing-pages/${page?.listingPageId}/split/`, {
    seen_product_id: targetId,
    creating_request_id: 'split',
    is_source_stock_page_ending_confirmed: false,
  });
  expect(pagesOf(split.body.product_id)).toHaveLength(1);
  expect(pagesOf(targetId)).toEqual([]);
});

test('a listing says the same with a wrong product, becomes a product of its own, and leaves nothing there', async () => {
  const [capId = 0, gameId = 0] = server.change((state) => [
    putProduct(state, {
      name: 'Cap',
      description: 'Blue.',
      basePrice: 1500,
      listedOn: ['MERCARI'],
    }).productId,
    putProduct(state, { name: 'Board game', basePrice: 9000 }).productId,
  ]);
  await relinkTo(gameId, pagesOf(capId)[0]);
  const said = () => {
    const seller = sellerOf(server.state);
    const [setting] = settingsOf(gameId);
    const game = productOf(seller, gameId);
    if (!setting) throw new Error('no setting');
    const ids = game.variations.map(({ variationId }) => variationId);
    return pageContentOf(game, setting, ids, sellerSettingsOf(seller));
  };
  expect(said()).toMatchObject({ title: 'Cap', description: 'Blue.' });

  const { body } = await splitOff(gameId, pagesOf(gameId)[0]);
  expect(productOf(sellerOf(server.state), body.product_id)).toMatchObject({
    name: 'Cap',
    description: 'Blue.',
    basePrice: 1500,
    listingSettings: [{ pages: [{ observed: { prices: [] } }] }],
  });
  expect(settingsOf(gameId)).toEqual([]);
});

test('a page that was to be listed anew sells on for the product to which it moves', async () => {
  const [sourceId = 0, targetId = 0] = server.change((state) =>
    [putProduct(state, { listedOn: ['MERCARI'] }), putProduct(state, {})].map(
      ({ productId }) => productId,
    ),
  );
  await post(`api/products/${sourceId}/start-relisting/`, {
    platform_code: 'MERCARI',
    creating_request_id: 'relist',
    is_drawback_confirmed: true,
  });
  expect(pagesOf(sourceId)).toMatchObject([{ endingCause: 'RELIST' }]);
  expect((await relinkTo(targetId, pagesOf(sourceId)[0])).httpStatus).toBe(200);
  // The source product has left the marketplace, or the seller's next start would list it there.
  expect(settingsOf(sourceId)).toEqual([]);
  expect(settingsOf(targetId)).toMatchObject([{ tasks: [], pages: [{ endingCause: null }] }]);
});

test.each([
  { shown: 'the price that was sent', changedPrice: null, asked: [{ price: 2400 }] },
  { shown: 'one changed there since', changedPrice: 2300, asked: [{ price: 2300 }] },
  { shown: 'the price of that product', changedPrice: 2000, asked: [] },
  { shown: 'bids alone', changedPrice: null, asked: [] },
])(
  'a page that shows $shown brings its category to a product of another price, and asks which price holds',
  async ({ asked, changedPrice, shown }) => {
    const [sourceId = 0, targetId = 0] = server.change((state) => {
      const source = putProduct(state, { basePrice: 2400, listedOn: ['YAHOO_AUCTION'] });
      const [page] = source.listingSettings.flatMap(({ pages }) => pages);
      const [listed] = page?.listedVariations ?? [];
      if (!page || !listed) throw new Error('no page');
      page.isForBidsAlone = shown === 'bids alone';
      if (changedPrice !== null) {
        const { variationId } = listed;
        const changedAt = new Date().toISOString();
        page.observed.prices = [{ variationId, price: changedPrice, changedAt }];
      }
      return [source.productId, putProduct(state, { basePrice: 2000 }).productId];
    });
    const fields = settingsOf(sourceId)[0]?.listingFields;
    expect((await relinkTo(targetId, pagesOf(sourceId)[0])).httpStatus).toBe(200);
    expect(settingsOf(targetId)).toMatchObject([
      { listingFields: fields, pages: [{ observed: { prices: asked } }] },
    ]);
  },
);

test.each([
  { of: 'a name that Mercari cuts', name: 'Canvas shoes for spring and for summer', own: null },
  { of: "the marketplace's own title", name: 'Shoes', own: 'Canvas shoes for spring and for' },
])('$of still tells which size a page sells, also once no other size is left', ({ name, own }) => {
  const titles = server.change((state) => {
    const variations = [{ name: '26 cm' }, { name: '27 cm' }];
    const product = putProduct(state, { name, variations, listedOn: ['MERCARI'] });
    const [setting] = product.listingSettings;
    const [first, last] = product.variations;
    if (!setting || !first || !last) throw new Error('no listing');
    setting.titleOverride = own;
    const titleOf = ({ variationId }: typeof last) =>
      pageContentOf(product, setting, [variationId], sellerSettingsOf(sellerOf(state))).title;
    const titleBeside = titleOf(first);
    first.isDeleted = true;
    return [titleBeside, titleOf(last)];
  });
  expect(titles).toEqual([
    'Canvas shoes for spring and for 26 cm',
    'Canvas shoes for spring and for 27 cm',
  ]);
});

test("a colour's own photos stand on its page, and the marketplace's on those of the others", () => {
  const shown = server.change((state) => {
    const variations = [{ name: 'red' }, { name: 'blue' }];
    const product = putProduct(state, { variations, listedOn: ['MERCARI'] });
    const [red] = product.variations;
    const [setting] = product.listingSettings;
    if (!red || !setting) throw new Error('no listing');
    product.photos = [1, 2, 3].map((id) => ({ productImageId: id, path: `photos/${id}` }));
    red.selectedProductImageIds = [3];
    setting.selectedProductImageIds = [2, 1];
    return product.variations.map(({ variationId }) =>
      pageContentOf(product, setting, [variationId], sellerSettingsOf(sellerOf(state))).photos.map(
        ({ productImageId }) => productImageId,
      ),
    );
  });
  expect(shown).toEqual([[3], [2, 1]]);
});

test('a page gets its changes, and is listed anew, also while another size still lacks its text', async () => {
  const id = server.change((state) => {
    const variations = [{ name: 'M' }, { name: 'L' }];
    const { listingSettings, productId } = putProduct(state, { variations, listedOn: ['MERCARI'] });
    listingSettings[0]?.pages.pop();
    const changed = productOf(sellerOf(state), productId);
    changed.description = '';
    Object.assign(changed.variations[0] ?? {}, { descriptionOverride: 'Only of M' });
    return productId;
  });
  const syncs = () => {
    const seller = sellerOf(server.state);
    return pageSyncsOf(productOf(seller, id), sellerSettingsOf(seller));
  };
  expect(syncs()).toMatchObject([{ content: { description: 'Only of M' } }]);
  await post(`api/products/${id}/start-relisting/`, {
    platform_code: 'MERCARI',
    creating_request_id: 'relist',
    is_drawback_confirmed: true,
  });
  expect(syncs()).toMatchObject([{ action: 'END' }]);
  server.change((state) => {
    const [page] = productOf(sellerOf(state), id).listingSettings[0]?.pages ?? [];
    Object.assign(page ?? {}, { state: 'ENDED', stopCause: 'RELIST' });
  });
  expect(dueListingTasksOf(sellerOf(server.state), new Date())).toHaveLength(1);
});

test.each([
  ['a mug', '1', '1', false],
  ['a coat', '2', undefined, true],
])(
  '%s needs a size on Rakuma only where there is a choice',
  (_thing, category_id, size, isAsked) => {
    server.change((state) => {
      const product = putProduct(state, { listedOn: ['RAKUMA'] });
      const [setting] = product.listingSettings;
      if (!setting) throw new Error('no listing');
      const { size: _usual, ...fields } = USUAL_LISTING_FIELDS.RAKUMA;
      setting.listingFields = { ...fields, category_id };
      const settings = sellerSettingsOf(sellerOf(state));
      expect(listingFieldsToSendOf(setting, settings).size).toBe(size);
      expect(needsSettingReasonsOf(product, setting, settings)).toEqual(
        isAsked ? ['REQUIRED_LISTING_FIELD_MISSING'] : [],
      );
    });
  },
);

test('the page of one size moves with that size, and the other size stays on sale', async () => {
  const [sourceId = 0, targetId = 0] = server.change((state) => {
    const variations = [{ name: 'S' }, { name: 'M' }];
    const source = putProduct(state, { variations, listedOn: ['MERCARI'] });
    return [source.productId, putProduct(state, {}).productId];
  });
  await relinkTo(targetId, pagesOf(sourceId)[0]);
  expect(settingsOf(sourceId)).toMatchObject([
    { switches: [{ isOn: false }, { isOn: true }], pages: [{ endingCause: null }] },
  ]);
});

test('a page that was withdrawn does not come back with the product to which it moves', async () => {
  const [sourceId = 0, targetId = 0] = server.change((state) =>
    [putProduct(state, { listedOn: ['MERCARI'] }), putProduct(state, {})].map(
      ({ productId }) => productId,
    ),
  );
  await post(`api/products/${sourceId}/withdraw/`, {
    platform_codes: ['MERCARI'],
    listing_switch_ids: [],
    confirmed_product_deleting_page_count: null,
  });
  const relinked = await relinkTo(targetId, pagesOf(sourceId)[0], { isEndingConfirmed: false });
  expect(relinked.httpStatus).toBe(200);
  expect(settingsOf(targetId)).toMatchObject([{ switches: [{ isOn: false }], pages: [{}] }]);
});

test('a page that was withdrawn goes on where the seller enters stock to keep it on sale', async () => {
  const [sourceId = 0, targetId = 0] = server.change((state) =>
    [{ listedOn: ['MERCARI' as const] }, { variations: [{ stock: 0 }] }].map(
      (one) => putProduct(state, one).productId,
    ),
  );
  await post(`api/products/${sourceId}/withdraw/`, {
    platform_codes: ['MERCARI'],
    listing_switch_ids: [],
    confirmed_product_deleting_page_count: null,
  });
  await relinkTo(targetId, pagesOf(sourceId)[0], { enteredStock: 1 });
  expect(settingsOf(targetId)).toMatchObject([{ switches: [{ isOn: true }], pages: [{}] }]);
});

test('a page that joins one to be listed anew ends as the second one, and leaves the new listing', async () => {
  const [sourceId = 0, targetId = 0] = server.change((state) =>
    [1, 2].map(() => putProduct(state, { listedOn: ['MERCARI'] }).productId),
  );
  await post(`api/products/${targetId}/start-relisting/`, {
    platform_code: 'MERCARI',
    creating_request_id: 'relist',
    is_drawback_confirmed: true,
  });
  expect((await relinkTo(targetId, pagesOf(sourceId)[0])).httpStatus).toBe(200);
  expect(settingsOf(targetId)).toMatchObject([
    { tasks: [{}], pages: [{ endingCause: 'RELIST' }, { endingCause: 'DUPLICATE' }] },
  ]);
});

test('a page that comes back while the second one is still to end sells on', async () => {
  const [sourceId = 0, targetId = 0] = server.change((state) =>
    [1, 2].map(() => putProduct(state, { listedOn: ['MERCARI'] }).productId),
  );
  const [own] = pagesOf(targetId);
  await relinkTo(targetId, pagesOf(sourceId)[0]);
  const split = await splitOff(targetId, own);
  await relinkTo(targetId, pagesOf(split.body.product_id)[0]);
  expect(pagesOf(targetId)).toMatchObject([{ endingCause: 'DUPLICATE' }, { endingCause: null }]);
});

test('a second page that is split off leaves the first one on sale', async () => {
  const [sourceId = 0, targetId = 0] = server.change((state) =>
    [1, 2].map(() => putProduct(state, { listedOn: ['MERCARI'] }).productId),
  );
  await relinkTo(targetId, pagesOf(sourceId)[0]);
  await splitOff(targetId, pagesOf(targetId)[1]);
  expect(productOf(sellerOf(server.state), targetId)).toMatchObject({
    listingSettings: [{ switches: [{ isOn: true }] }],
  });
});

test('sizes of a page that is split off go on following the price of their product', async () => {
  const productId = server.change((state) => {
    const product = putProduct(state, {
      basePrice: 2000,
      variations: [{ name: 'S' }, { name: 'M' }],
      listedOn: ['MERCARI_SHOPS'],
    });
    return product.productId;
  });
  const { body } = await splitOff(productId, pagesOf(productId)[0]);
  expect(productOf(sellerOf(server.state), body.product_id)).toMatchObject({
    basePrice: 2000,
    variations: [{ price: null }, { price: null }],
  });
});

test('the listing of a colour that is split off goes on showing the photos of that colour alone', async () => {
  const productId = server.change((state) => {
    const product = putProduct(state, { variations: [{ name: '茶' }], listedOn: ['RAKUMA'] });
    const own = { productImageId: newId(state), path: 'photos/brown' };
    product.photos.push(own);
    for (const one of product.variations) one.selectedProductImageIds = [own.productImageId];
    return product.productId;
  });
  const { body } = await splitOff(productId, pagesOf(productId)[0]);
  expect(productOf(sellerOf(server.state), body.product_id).photos).toMatchObject([
    { path: 'photos/brown' },
  ]);
});

test('what had yet to join a page that is split off is not for sale there any more', async () => {
  const productId = server.change((state) => {
    const { listingSettings, productId: id } = putProduct(state, {
      variations: [{ name: 'S' }, { name: 'M' }],
      listedOn: ['MERCARI_SHOPS'],
    });
    listingSettings[0]?.pages[0]?.listedVariations.pop();
    return id;
  });
  await splitOff(productId, pagesOf(productId)[0]);
  // The product has left the marketplace, or the seller's next start would list it there.
  expect(settingsOf(productId)).toEqual([]);
});

test('a shop goes on with a page that had to stop as the second one, once it is the only one', () => {
  const id = server.change((state) => {
    const { listingSettings, productId } = putProduct(state, { listedOn: ['MERCARI_SHOPS'] });
    const [page] = listingSettings[0]?.pages ?? [];
    Object.assign(page ?? {}, { state: 'PAUSED', stopCause: 'DUPLICATE' });
    for (const one of page?.lastSent?.variations ?? []) one.quantity = 0;
    return productId;
  });
  const seller = sellerOf(server.state);
  expect(pageSyncsOf(productOf(seller, id), sellerSettingsOf(seller))).toMatchObject([
    { action: 'KEEP', variations: [{ change: 'RAISE' }] },
  ]);
});

test('a page that sold while the seller chose neither brings stock to the product it moves to nor lists it', async () => {
  const { sourceId, targetId } = server.change((state) => {
    const preference = preferenceToChange(sellerSettingsOf(sellerOf(state)), 'MERCARI');
    preference.initialPriceAdjustment = { kind: 'YEN', adjustmentValue: '100' };
    const source = putProduct(state, { listedOn: ['MERCARI'] });
    recordSale(state, source, { on: 'MERCARI', at: new Date() });
    const target = putProduct(state, { variations: [{ stock: 0 }] });
    return { sourceId: source.productId, targetId: target.productId };
  });
  expect((await relinkTo(targetId, pagesOf(sourceId)[0], { enteredStock: 1 })).httpStatus).toBe(
    200,
  );
  expect(productOf(sellerOf(server.state), targetId)).toMatchObject({
    variations: [{ stock: 0 }],
    // What is listed there next begins with the price that the settings say.
    listingSettings: [{ switches: [{ isOn: false, platformPrice: 1100 }] }],
  });
});

test.each([
  { stock: 1, shortages: [] },
  { stock: 0, shortages: [{ quantity: 1 }] },
])(
  'a sold page takes its sale along to a product with $stock in stock',
  async ({ shortages, stock }) => {
    const { sourceId, targetId } = server.change((state) => {
      const source = putProduct(state, { listedOn: ['MERCARI'] });
      recordSale(state, source, { on: 'MERCARI', at: new Date() });
      const target = putProduct(state, { variations: [{ stock }], listedOn: ['RAKUMA'] });
      return { sourceId: source.productId, targetId: target.productId };
    });
    const [page] = pagesOf(sourceId);
    if (stock > 0) {
      const { body } = await relinkTo(targetId, page, { isEndingConfirmed: false });
      expect(body).toMatchObject({ ending_pages: [{ platform_code: 'RAKUMA' }] });
    }
    expect((await relinkTo(targetId, page)).body).toEqual({ is_source_product_trashed: false });
    expect(productOf(sellerOf(server.state), sourceId)).toMatchObject({
      variations: [{ stock: 1 }],
      trades: [],
    });
    expect(productOf(sellerOf(server.state), targetId)).toMatchObject({
      variations: [{ stock: 0 }],
      trades: [{ shortages }],
    });
  },
);

test.each([
  'is to be listed there itself',
  'is to be listed elsewhere',
  'gets another listing right now',
])('a product whose only listing moves away stays when it %s', async (reason) => {
  const [sourceId, targetId] = server.change((state) => {
    const source = putProduct(state, { listedOn: ['MERCARI'] });
    if (reason === 'gets another listing right now') {
      const request = importRequestRecord.parse({
        importRequestId: newId(state),
        platformAccountId: source.listingSettings[0]?.platformAccountId,
        externalItemId: 'm1',
        linkTargetProductId: source.productId,
      });
      importRequestsOf(sellerOf(state)).requests.push(request);
    }
    if (reason === 'is to be listed elsewhere') {
      const surroundings = { now: new Date(), seller: sellerOf(state), state };
      const setting = addListingSetting(surroundings, source, sellOn(state, 'RAKUMA'));
      setting.listingFields = USUAL_LISTING_FIELDS.RAKUMA;
      startListing(surroundings, source, 'RAKUMA', null);
    }
    return [source.productId, putProduct(state, {}).productId];
  });
  const { body } = await relinkTo(targetId, pagesOf(sourceId)[0], {
    isSourceListed: reason === 'is to be listed there itself',
  });
  expect(body).toEqual({ is_source_product_trashed: false });
});

function splitOff(productId: number, page: ListingPage | undefined) {
  return post(`api/listing-pages/${page?.listingPageId}/split/`, {
    seen_product_id: productId,
    creating_request_id: 'split',
    is_source_stock_page_ending_confirmed: true,
  });
}

/** With the stock that the seller enters where the product has none. */
function relinkTo(
  targetId: number,
  page: ListingPage | undefined,
  {
    enteredStock,
    isEndingConfirmed = true,
    isSourceListed = false,
  }: { enteredStock?: number; isEndingConfirmed?: boolean; isSourceListed?: boolean } = {},
) {
  const [listed] = page?.listedVariations ?? [];
  const variation_id = productOf(sellerOf(server.state), targetId).variations[0]?.variationId;
  return post(`api/listing-pages/${page?.listingPageId}/relink/`, {
    link_target_product_id: targetId,
    link_targets: [
      {
        listed_variation_id: listed?.listedVariationId,
        seen_variation_id: listed?.variationId,
        variation_id,
      },
    ],
    zero_stock_choices: enteredStock
      ? [{ variation_id, choice: 'CONTINUE_WITH_STOCK', entered_stock: enteredStock }]
      : [],
    is_page_ending_confirmed: isEndingConfirmed,
    should_turn_off_source_listing_switches: !isSourceListed,
    is_duplicate_product_merge: false,
    should_trash_emptied_source_product: true,
    device_id: null,
  });
}

function settingsOf(productId: number) {
  return productOf(sellerOf(server.state), productId).listingSettings;
}

function pagesOf(productId: number) {
  return settingsOf(productId).flatMap(({ pages }) => pages);
}
