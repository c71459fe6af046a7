import { expect, test } from 'vitest';
import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import { productListQueryOf } from '#screens/catalogue/productList/productListQuery.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import {
  bulkSelectionFor,
  emptyBulkSelectionFor,
  pageCheckStateOf,
  selectAllMatchingProducts,
  togglePageCheck,
  toggleProductCheck,
} from './bulkSelection.ts';

const queryWith = (chosen: Partial<typeof INITIAL_PRODUCT_LIST_SCREEN_STATE>) =>
  productListQueryOf(
    { ...INITIAL_PRODUCT_LIST_SCREEN_STATE, ...chosen },
    { selectedPlatformCodes: ['MERCARI'], tags: null },
  );
const query = queryWith({});
const pageProductIds = [1, 2, 3, 4, 5];
const checked = (...checkedProductIds: number[]) => ({
  ...emptyBulkSelectionFor(query),
  checkedProductIds,
  rangeStartProductId: checkedProductIds.at(-1) ?? null,
});

test.each([
  ['down', checked(2), 4, [2, 3, 4]],
  ['up, over one that is ticked already', checked(3, 5), 2, [3, 5, 2, 4]],
  ['of ticked ones', checked(1, 2, 3, 4), 2, [1]],
  ['from another page', checked(99), 4, [99, 4]],
])('a range goes %s', (_way, selection, productId, expectedIds) => {
  const change = { productId, isRangeExtended: true, pageProductIds };
  expect(toggleProductCheck(selection, change).checkedProductIds).toEqual(expectedIds);
});

test('the box of the page ticks the rest first, and leaves other pages alone', () => {
  const partly = checked(99, 4);
  expect(pageCheckStateOf(partly, pageProductIds)).toBe('indeterminate');
  const wholly = togglePageCheck(partly, pageProductIds);
  expect(pageCheckStateOf(wholly, pageProductIds)).toBe(true);
  expect(togglePageCheck(wholly, pageProductIds).checkedProductIds).toEqual([99]);
  expect(pageCheckStateOf(checked(), [])).toBe(false);
});

test('only other conditions end a selection, and all matching products have no single ticks', () => {
  const all = selectAllMatchingProducts(checked(1, 2));
  const change = { productId: 1, isRangeExtended: false, pageProductIds };
  expect(toggleProductCheck(all, change)).toBe(all);
  const sort = { ...query.sort, isDescending: !query.sort.isDescending };
  expect(bulkSelectionFor(all, { ...query, sort })).toBe(all);
  const onSale = queryWith({ tab: ProductListTab.ON_SALE });
  expect(bulkSelectionFor(all, onSale)).toEqual(emptyBulkSelectionFor(onSale));
});
