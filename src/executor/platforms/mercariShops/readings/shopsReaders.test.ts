import { expect, test } from 'vitest';
import { PRODUCT, pageOfNodes } from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import { RememberedOrderDetails } from './rememberedOrderDetails.ts';
import { importDetailReadingOf, listingFieldsReadFromProduct } from './shopsImportReadings.ts';
import {
  hasNewOrderOfProduct,
  quantityInOrdersNotYetAppliedOf,
  readOrdersPage,
} from './shopsOrderReaders.ts';
import { readOwnProductsPage } from './shopsProductPageReaders.ts';
import { readProductSnapshot, type ShopsProductSnapshot } from './shopsProductReaders.ts';
import { isTokenRefreshed, readOwnShop, readOwnShopPresence } from './shopsShopReaders.ts';

const bodyOf = (data: unknown): string => JSON.stringify({ data });
const productWith = (change: object): ShopsProductSnapshot | null =>
  readProductSnapshot(bodyOf({ shopProduct: { ...PRODUCT, ...change } }));
const [variant] = PRODUCT.variants;
const attribute = { id: 'color', title: '', type: 'TYPE_SELECT' };

test.each([
  ['a missing list of variants', { variants: undefined }, { variants: [] }],
  ['a way of categories', {}, { categoryIds: ['plates'] }],
  [
    'a picture without address',
    { thumbnails: [{ id: 'asset-1' }] },
    { thumbnailImageUrls: null, assetIds: ['asset-1'] },
  ],
  [
    'a bare attribute',
    {
      variants: [{ ...variant, attributes: [{ ...attribute, options: [{ id: '1', title: '' }] }] }],
    },
    { variants: [{ attributes: [{ inputValue: '', attributeOptions: [{ legacyId: 0 }] }] }] },
  ],
])('a product is read with %s', (_name, change, expected) => {
  expect(productWith(change)).toMatchObject(expected);
});

test.each([
  ['a variant without stock version', { variants: [{ ...variant, stockSnapshotId: '' }] }],
  ['an empty way of categories', { categories: [{ category: [] }] }],
  [
    'flags that are no list',
    { variants: [{ ...variant, attributes: [{ ...attribute, flags: 'A' }] }] },
  ],
  ['a broken price', { price: 10.5 }],
])('a product is not read with %s', (_name, change) => {
  expect(productWith(change)).toBeNull();
});

test.each([
  [{ hasNextPage: true, endCursor: '' }, null],
  [{ endCursor: 'next' }, null],
  [
    { hasNextPage: false, endCursor: 'next' },
    { ownProducts: [], nextCursor: null },
  ],
  [
    { hasNextPage: true, endCursor: 'next' },
    { ownProducts: [], nextCursor: 'next' },
  ],
])('a page that ends with %j', (pageInfo, expected) => {
  expect(readOwnProductsPage(bodyOf({ shopProducts: { edges: [], pageInfo } }))).toEqual(expected);
});

test.each([
  [{ ownShops: [] }, null, { ownShop: null }],
  [{}, null, { ownShop: null }],
  [null, null, null],
  [{ ownShops: [{ name: '店' }] }, null, null],
  [
    { ownShops: [{ id: '1', name: '' }] },
    { shopId: '1', shopName: '' },
    { ownShop: { shopId: '1', shopName: '' } },
  ],
])('the shop in %j', (data, ownShop, presence) => {
  expect(readOwnShop(bodyOf(data))).toEqual(ownShop);
  expect(readOwnShopPresence(bodyOf(data))).toEqual(presence);
});

test('a refreshed token is no empty text', () => {
  expect(['{"id_token":"a"}', '{"id_token":""}'].map(isTokenRefreshed)).toEqual([true, null]);
});

const line = (productId: string | null, variantId: string | null, quantity: number) => ({
  productId,
  variant: variantId && { id: variantId },
  quantity,
});
const ordersOf = (id: string, ...segments: readonly (readonly unknown[])[]) => {
  const order = { id, displayId: `order_${id}`, openedAt: 1, status: 'S', orderProducts: [] };
  const shippingSegments = segments.map((orderProducts) => ({ orderProducts }));
  const page = readOrdersPage(bodyOf({ orders: pageOfNodes([{ ...order, shippingSegments }]) }));
  if (!page) throw new Error('not read');
  return page;
};

test('lines of one variant are counted together', () => {
  const { orders } = ordersOf('1', [line('P', 'V', 1)], [line('P', 'V', 2), line('P', null, 1)]);
  expect(orders[0]?.orderLines).toEqual([
    { productId: 'P', variantId: 'V', quantity: 3 },
    { productId: 'P', variantId: null, quantity: 1 },
  ]);
});

test('orders take off the stock what they may have sold', () => {
  const orders = ordersOf('1', [
    ...[line(null, null, 1), line('P', null, 2), line('P', 'V', 3)],
    ...[line('P', 'W', 4), line('Q', 'V', 5)],
  ]);
  const appliedAs = (externalVariantId: string) => [
    { externalSaleId: 'order_1', externalVariantId },
  ];
  expect(quantityInOrdersNotYetAppliedOf(orders, 'P', 'V', [])).toBe(6);
  expect(quantityInOrdersNotYetAppliedOf(orders, 'P', 'V', appliedAs('V'))).toBe(3);
  expect(quantityInOrdersNotYetAppliedOf(orders, 'P', 'V', appliedAs('P'))).toBe(4);
});

test('an order is new when it was not there before', () => {
  const before = ordersOf('1', [line('P', 'V', 1)]);
  const ofOtherProduct = ordersOf('2', [line('Q', 'V', 1)]);
  const ofUnknownProduct = ordersOf('2', [line(null, null, 1)]);
  const areNew = [before, ofOtherProduct, ofUnknownProduct].map((after) =>
    hasNewOrderOfProduct(before, after, 'P'),
  );
  expect(areNew).toEqual([false, false, true]);
});

test('an imported listing has the regular price and even line ends', () => {
  const onSale = productWith({ price: 800, currentDualPrice: { originalPrice: 1000 } });
  if (!onSale) throw new Error('not read');
  const detail = importDetailReadingOf(onSale, { shouldReadPrice: true });
  expect(detail).toMatchObject({
    listingState: 'OPEN',
    listingDetails: {
      description: '白い\n皿',
      price: 1000,
      condition: 'NO_VISIBLE_DAMAGE',
      shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
      listingFields: {
        category_id: 'plates',
        ship_method: 'METHOD_X',
        brand: null,
        attributes: {},
      },
      variations: [{ externalVariationId: 'variant-1', variationName: null, quantity: 2 }],
    },
  });
  expect(importDetailReadingOf({ ...onSale, variants: [] }, { shouldReadPrice: true })).toBeNull();
  const deleted = { ...onSale, statusId: 'STATUS_DELETED' };
  expect(importDetailReadingOf(deleted, { shouldReadPrice: true })).toBeNull();
});

test('fields are left out that differ within a product', () => {
  const choosing = (...choices: readonly (readonly [string, string])[]) => ({
    ...variant,
    attributes: choices.map(([id, option]) => ({
      ...attribute,
      id,
      options: [{ id: option, title: '' }],
    })),
  });
  const fieldsOf = (change: object) => {
    const product = productWith(change);
    return product && listingFieldsReadFromProduct(product);
  };
  const two = [{ id: '1' }, { id: '2' }];
  const differing = [choosing(['color', 'red']), choosing(['color', 'blue'])];
  const alike = [
    choosing(['color', 'red'], ['size', 'L']),
    choosing(['size', 'L'], ['color', 'red']),
  ];
  const categories = two.map((category) => ({ category: [category] }));
  expect(fieldsOf({ brands: two, categories, variants: differing })).toEqual({
    ship_method: 'METHOD_X',
  });
  expect(fieldsOf({ variants: alike })).toMatchObject({ attributes: { color: 'red', size: 'L' } });
});

test('the order that was not used for longest is forgotten', () => {
  const details = new RememberedOrderDetails<number>(2);
  details.remember('A', 1);
  details.remember('B', 2);
  details.recall('A');
  details.remember('C', 3);
  expect(['A', 'B', 'C'].map((orderId) => details.recall(orderId))).toEqual([1, undefined, 3]);
});
