import { expect, test } from 'vitest';
import { addListingSetting } from '../listings/addListingSetting.ts';
import type { PlatformCode } from '../listings/listing.ts';
import { startListing } from '../listings/startListing.ts';
import type { Product } from '../products/product.ts';
import { recordSale } from '../sales/recordSale.ts';
import { sellerOf } from '../sellerState.ts';
import { putProduct, USUAL_LISTING_FIELDS } from '../startContent/putProduct.ts';
import { relinkPage } from '../testing/relinkPage.ts';
import {
  accountOn,
  failToRead,
  get,
  itemOf,
  openServerForEachTest,
  post,
  products,
  readOn,
  requestOf,
  sellUnlinked,
  server,
  show,
  start,
} from './testing/importsAtWork.ts';

openServerForEachTest();

const listOnMercari = (name: string, more: { readonly basePrice?: number } = {}) =>
  server.change((state) => {
    const surroundings = { seller: sellerOf(state), state, now: new Date() };
    // It was imported together with others of its name.
    const product = putProduct(state, { name, isToldApart: true, ...more });
    const { listingFields } = addListingSetting(surroundings, product, 'MERCARI');
    Object.assign(listingFields, USUAL_LISTING_FIELDS.MERCARI);
    const { listing_switch_outcomes } = startListing(surroundings, product, 'MERCARI', null);
    return { ...product, taskId: listing_switch_outcomes[0]?.listing_task_id ?? 0 };
  });

test.each([
  { given: 'after', title: 'Old mug', states: [] },
  { given: 'before', title: 'Mug', states: [] },
  // Another one may be there without a report.
  { given: 'before', title: 'Old mug', states: ['UNCERTAIN'] },
  // The listing can't be read.
  { given: 'after', title: null, states: [] },
])(
  'a product whose listing is linked gets no second one: asked for $given it, "$title"',
  async (one) => {
    const { productId, variations } = listOnMercari('Mug');
    const device = { device_id: 'pc', platform_account_id: accountOn('MERCARI') };
    const claimed = async () =>
      (await post('api/listing-tasks/claim/', device)).body.claimed_listing_task;
    const task = one.given === 'before' ? await claimed() : null;
    const link_variations = [
      { external_variant_id: 'm1', variation_id: variations[0]?.variationId },
    ];
    const link = { link_target_product_id: productId, link_variations };
    await start('link', itemOf([requestOf('MERCARI', 'm1', link)]));
    expect(await claimed()).toBeNull();
    if (task) {
      const path = `api/listing-tasks/${task.listing_task_id}/extend-lease/`;
      const renewed = await post(path, { claim_id: task.claim_id, device_id: 'pc' });
      expect(renewed.body).toEqual({ answer: 'SKIPPED' });
    }
    if (one.title === null) await failToRead('MERCARI');
    else await readOn('MERCARI', { title: one.title });
    const pages = one.title === null ? [] : [{ externalItemId: 'm1' }];
    const tasks = one.states.map((state) => ({ state }));
    expect(products()[0]?.listingSettings).toMatchObject([{ pages, tasks }]);
  },
);

test('a listing is linked to no bundle, and becomes a product beside one of its name', async () => {
  const { productId, variations } = server.change((state) => {
    const [component] = putProduct(state, { name: 'Cup' }).variations;
    const bundle = putProduct(state, { name: 'Mug' });
    bundle.bundleComponents = [{ variationId: component?.variationId ?? 0, quantityPerSet: 1 }];
    return bundle;
  });
  await show('MERCARI', { m1: 'Mug' });
  const link_variations = [{ external_variant_id: 'm1', variation_id: variations[0]?.variationId }];
  const link = { link_target_product_id: productId, link_variations };
  await start('link', itemOf([requestOf('MERCARI', 'm1', link)]));
  await readOn('MERCARI', {});
  expect(products()).toMatchObject([{ name: 'Cup' }, { name: 'Mug', listingSettings: [] }]);

  const { declined_items } = await start('import', itemOf([requestOf('MERCARI', 'm1')]));
  expect(declined_items).toEqual([]);
  await readOn('MERCARI', {});
  expect(products()[2]?.listingSettings).toMatchObject([{ pages: [{ externalItemId: 'm1' }] }]);
});

test('a listing that is being linked keeps its product out of the trash, unless it joins another one by a merge', async () => {
  const [absorbed, kept] = server.change((state) =>
    ['Mug', 'MUG'].map((name) => putProduct(state, { name })),
  );
  const link_variations = [
    { external_variant_id: 'm1', variation_id: absorbed?.variations[0]?.variationId },
  ];
  const link = { link_target_product_id: absorbed?.productId, link_variations };
  await start('link', itemOf([requestOf('MERCARI', 'm1', link)]));
  const trash = (merge: object) =>
    post(`api/products/${absorbed?.productId}/trash/`, {
      is_page_ending_confirmed: true,
      ...merge,
    });
  expect((await trash({})).body.refusal_reason).toBe('LINK_REQUEST_PENDING');
  await trash({ merged_into_product_id: kept?.productId });
  await readOn('MERCARI', {});
  const onMercari = { platformCode: 'MERCARI', pages: [{ externalItemId: 'm1' }] };
  expect(products()).toMatchObject([{ isTrashed: true }, { listingSettings: [onMercari] }]);
});

test('a product that is being linked to a listing is merged with none that is on sale beside it', async () => {
  const [linked] = server.change((state) => [
    putProduct(state, { name: 'Mug' }),
    putProduct(state, { name: 'MUG', listedOn: ['MERCARI'] }),
  ]);
  const link = { link_target_product_id: linked?.productId };
  await start('link', itemOf([requestOf('MERCARI', 'm1', link)]));
  const blocked = { merge_blockers: ['BOTH_ON_SALE_ON_SAME_ACCOUNT'] };
  expect((await get('api/duplicate-product-pairs/')).body).toMatchObject({
    duplicate_product_pairs: [{ merge_directions: [blocked, blocked] }],
  });
});

test.each([
  { name: 'Board game', title: 'Blue cap' },
  // Buyers see the new name by now.
  { name: 'Blue cap', newName: 'Navy cap', title: 'Navy cap' },
])(
  'a listing that was linked to the wrong product takes its texts along to the right one: %j',
  async ({ name: wrongName, newName = wrongName, title }) => {
    const [wrong, right] = server.change((state) =>
      [wrongName, 'Cap'].map((name) => putProduct(state, { name })),
    );
    await start(
      'link',
      itemOf([requestOf('MERCARI', 'm1', { link_target_product_id: wrong?.productId })]),
    );
    await readOn('MERCARI', { title: 'Blue cap', description: 'Blue.', price: 1000 });
    server.change((state) => Object.assign(sellerOf(state).products[0] ?? {}, { name: newName }));
    await relinkTo(right);
    expect(products()).toMatchObject([
      { listingSettings: [{ titleOverride: null, descriptionOverride: null }] },
      { listingSettings: [{ titleOverride: title, descriptionOverride: 'Blue.' }] },
    ]);
  },
);

test('a listing that is on sale once more keeps its own title when it is linked to its product again', async () => {
  const { productId } = server.change((state) => putProduct(state, { name: 'Mug' }));
  for (const time of ['first', 'again']) {
    const request = requestOf('MERCARI', 'm1', { link_target_product_id: productId });
    await start(time, itemOf([request], { is_previously_linked_listing_confirmed: true }));
    await readOn('MERCARI', { title: 'Old mug', description: 'Chipped.' });
    expect(products()).toMatchObject([
      {
        listingSettings: [
          {
            titleOverride: 'Old mug',
            descriptionOverride: 'Chipped.',
            pages: [{ state: 'OPEN' }],
          },
        ],
      },
    ]);
    server.change((state) => {
      const [page] = sellerOf(state).products[0]?.listingSettings[0]?.pages ?? [];
      Object.assign(page ?? {}, { state: 'ENDED', stopCause: 'EXTERNAL' });
    });
  }
});

test('a corrected wrong link also takes back the photos that the listing got through it', async () => {
  const [wrong, right] = server.change((state) =>
    ['Board game', 'Cap'].map((name) => putProduct(state, { name })),
  );
  await start(
    'link',
    itemOf([requestOf('MERCARI', 'm1', { link_target_product_id: wrong?.productId })]),
  );
  await readOn('MERCARI', { title: 'Blue cap', description: 'Blue.', price: 1000 });
  const claimChange = async () => {
    const { body } = await post('api/page-sync-tasks/claim/', {
      device_id: 'pc',
      job_kind: 'PAGE_SYNC_TASKS_SELL',
      logged_in_platform_account_ids: [],
      platform_account_id: accountOn('MERCARI'),
    });
    return body.claimed_page_sync_tasks[0];
  };
  server.change((state) => {
    sellerOf(state).products[0]?.photos.push({ path: 'game', productImageId: 1 });
  });
  const change = await claimChange();
  const sent = await post(`api/page-sync-tasks/${change.page_sync_task_id}/register-result/`, {
    claim_id: change.claim_id,
    page_sync_report: {
      kind: 'FINISHED',
      should_send_again: false,
      sent_page_operation: null,
      sent_quantities: [],
      is_content_sent: true,
      content_issue: null,
      added_variations: [],
      removed_variation_ids: [],
    },
  });
  expect(sent.httpStatus).toBe(200);
  await relinkTo(right);
  // The listing still shows the photos of the wrong product.
  expect(await claimChange()).toBeDefined();
});

test('what sells while it is being linked is sold on all marketplaces before it was read', async () => {
  const { productId, variations } = server.change((state) =>
    putProduct(state, { name: 'Mug', listedOn: ['MERCARI'] }),
  );
  const link_variations = [{ external_variant_id: 'r1', variation_id: variations[0]?.variationId }];
  const link = { link_target_product_id: productId, link_variations };
  await start('link', itemOf([requestOf('RAKUMA', 'r1', link)]));
  sellUnlinked('RAKUMA', 'r1');
  expect(products()).toMatchObject([{ variations: [{ stock: 0 }], trades: [{ shortages: [] }] }]);
});

test('a listing linked to another product is found by what stands on its marketplace', async () => {
  const [mug, jacket] = server.change((state) => [
    putProduct(state, { name: 'Mug' }),
    putProduct(state, { name: 'Jacket', basePrice: 3900, listedOn: ['RAKUMA'] }),
  ]);
  const id = jacket.listingSettings[0]?.pages[0]?.externalItemId ?? '';
  const listingsFor = async (search: string) => {
    const query = `include_other_product_listings=true&search=${search}`;
    const { body } = await get(`api/products/${mug.productId}/link-candidates/?${query}`);
    return body.other_product_listings;
  };
  expect(await listingsFor('Jacket')).toMatchObject([{ title: 'Jacket', price: 3900 }]);
  await show('RAKUMA', { [id]: 'Old coat' });
  expect(await listingsFor('coat')).toMatchObject([{ title: 'Old coat', price: 1200 }]);
  server.change((state) => {
    const page = sellerOf(state).products[1]?.listingSettings[0]?.pages[0];
    if (page) page.contentTakenAt = new Date(Date.now() + 60_000).toISOString();
  });
  expect(await listingsFor('coat')).toEqual([]);
});

test.each([
  ['KEEP_SELVIO_STOCK', 3],
  ['COPY_PLATFORM_QUANTITY', 5],
])('a linked listing with another quantity waits for the seller: %s', async (choice, stock) => {
  const { productId, variationId } = server.change((state) => {
    const product = putProduct(state, { name: 'Mug', variations: [{ stock: 3 }] });
    return { productId: product.productId, variationId: product.variations[0]?.variationId ?? 0 };
  });
  await show('MERCARI_SHOPS', { s1: 'Mug' });
  const candidates = (await get(`api/products/${productId}/link-candidates/`)).body;
  expect(candidates.link_candidates).toMatchObject([{ external_item_id: 's1', similarity: 1 }]);
  const link = {
    link_target_product_id: productId,
    link_variations: [{ external_variant_id: 'only', variation_id: variationId }],
  };
  await start('link', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
  await readOn('MERCARI_SHOPS', { quantity: 5 });
  const [question] = (await get('api/import-requests/awaiting-confirmation/')).body
    .awaiting_import_confirmations;
  expect(question.link_quantity_mismatches).toMatchObject([
    { selvio_stock: 3, platform_quantity: 5 },
  ]);
  await post(`api/import-requests/${question.import_request_id}/answer-confirmation/`, {
    link_quantity_answer: choice,
    device_id: null,
  });
  const [product] = products();
  expect(product?.variations[0]?.stock).toBe(stock);
  expect(product?.listingSettings[0]?.pages).toMatchObject([
    { externalItemId: 's1', state: 'OPEN', lastSent: { variations: [{ quantity: 5 }] } },
  ]);
});

test('what sells elsewhere while a shop’s listing is being linked leaves the shop without a question', async () => {
  const product = server.change((state) =>
    putProduct(state, { name: 'Mug', listedOn: ['MERCARI'] }),
  );
  const link_variations = [
    { external_variant_id: 'only', variation_id: product.variations[0]?.variationId },
  ];
  const link = { link_target_product_id: product.productId, link_variations };
  await start('link', itemOf([requestOf('MERCARI_SHOPS', 's1', link)]));
  server.change((state) => {
    const [mug] = sellerOf(state).products;
    if (mug) recordSale(state, mug, { on: 'MERCARI', at: new Date() });
  });
  await readOn('MERCARI_SHOPS', { quantity: 1 });
  const inShop = { platformCode: 'MERCARI_SHOPS', pages: [{}] };
  expect(products()).toMatchObject([{ variations: [{ stock: 0 }], listingSettings: [{}, inShop] }]);
});

test.each(['linked', 'read'])(
  'a piece that the seller enters for two listings is sold once, also if the first one sells when it is just %s',
  async (moment) => {
    const { productId, variationId } = server.change((state) => {
      const product = putProduct(state, { name: 'Mug', variations: [{ stock: 0 }] });
      return { productId: product.productId, variationId: product.variations[0]?.variationId ?? 0 };
    });
    const linkOf = (code: PlatformCode, id: string) =>
      itemOf(
        [
          requestOf(code, id, {
            link_target_product_id: productId,
            link_variations: [{ external_variant_id: id, variation_id: variationId }],
          }),
        ],
        {
          zero_stock_link_answers: [
            {
              variation_id: variationId,
              choice: 'RESTOCK_AND_KEEP_LISTING',
              restock_quantity: 1,
            },
          ],
        },
      );
    await show('MERCARI', { m1: 'Mug' });
    await show('RAKUMA', { r1: 'Mug' });
    await start('link', linkOf('MERCARI', 'm1'), linkOf('RAKUMA', 'r1'));
    if (moment === 'read') await readOn('MERCARI', {}, 'SOLD_OR_ENDED', 'TRADING');
    else {
      await readOn('MERCARI', {});
      server.change((state) => {
        const [product] = sellerOf(state).products;
        if (product) recordSale(state, product, { on: 'MERCARI', at: new Date() });
      });
    }
    await readOn('RAKUMA', {});
    expect(products()).toMatchObject([{ variations: [{ stock: 0 }], trades: [{ shortages: [] }] }]);
  },
);

/** The one listing that was linked. */
async function relinkTo(product: Product | undefined): Promise<void> {
  const [page] = products().flatMap(({ listingSettings }) => listingSettings[0]?.pages ?? []);
  await relinkPage(server, page, product?.productId, { isLeftOnSaleBefore: true });
}
