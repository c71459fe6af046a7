import { expect, test } from 'vitest';
import { ProductListSortField, ProductListTab } from '../productList/productListConditions.ts';
import {
  productSteppingOf,
  productSteppingOrderExtendedBy,
  productSteppingOrderOfCreatedProducts,
  productSteppingOrderOfListPage,
  productSteppingRouteStateOf,
  readProductSteppingOrder,
} from './productStepping.ts';

const QUERY = {
  conditions: {
    tab: ProductListTab.ALL,
    platformConditions: {},
    search: null,
    priceFilter: null,
    tagId: null,
    stockCondition: null,
  },
  sort: { sortField: ProductListSortField.NAME, isDescending: false },
};

const LIST_PAGE = productSteppingOrderOfListPage({
  productIds: [7, 8, 7, 9],
  offset: 50,
  totalCount: 120,
  query: QUERY,
});

test('beyond the shown page of the list the whole order is read', () => {
  expect(productSteppingOf(LIST_PAGE, 9)).toEqual({
    position: 53,
    totalCount: 120,
    previousStep: { kind: 'OPEN_PRODUCT', productId: 8 },
    nextStep: { kind: 'READ_REMAINING_ORDER' },
  });
  expect(productSteppingOf(LIST_PAGE, 7)?.previousStep.kind).toBe('READ_REMAINING_ORDER');
  expect(productSteppingOf(LIST_PAGE, 1)).toBeNull();
});

test('products made in one go end with the last of them', () => {
  const order = productSteppingOrderOfCreatedProducts([1, 2]);
  expect(productSteppingOf(order, 2)?.nextStep).toEqual({ kind: 'NO_PRODUCT' });
  expect(productSteppingOf(productSteppingOrderOfCreatedProducts([1]), 1)).toBeNull();
});

test.each<[readonly number[], readonly number[]]>([
  [
    [5, 7, 6, 9, 22],
    [5, 7, 8, 9, 22],
  ],
  [
    [1, 2],
    [7, 8, 9],
  ],
])('the whole order %o keeps what the seller saw together: %o', (wholeOrderIds, productIds) => {
  expect(productSteppingOrderExtendedBy(LIST_PAGE, wholeOrderIds)).toEqual({
    productIds,
    firstPosition: 1,
    totalCount: productIds.length,
    remainingOrderQuery: null,
    isOfCreatedProducts: false,
  });
});

test.each<[string, object | null]>([
  ['ids that repeat', { productIds: [7, 7] }],
  ['an id that is none', { productIds: [0] }],
  ['a total below what is there', { totalCount: 52 }],
  ['a query without conditions', { remainingOrderQuery: { sort: {} } }],
])('a route state with %s is no order', (_, wrong) => {
  expect(readProductSteppingOrder(productSteppingRouteStateOf(LIST_PAGE))).toEqual(LIST_PAGE);
  expect(readProductSteppingOrder({ productSteppingOrder: { ...LIST_PAGE, ...wrong } })).toBeNull();
});
