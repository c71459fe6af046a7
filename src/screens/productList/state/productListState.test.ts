import { expect, test } from 'vitest';
import {
  appliedFilterConditionsOf,
  FilterConditionKind,
} from '#screens/catalogue/productList/appliedFilterConditions.ts';
import {
  PlatformListingCondition,
  ProductListSortField,
  ProductListTab,
  ProductStockCondition,
} from '#screens/catalogue/productList/productListConditions.ts';
import {
  applyProductListScreenChange,
  INITIAL_PRODUCT_LIST_SCREEN_STATE,
  ProductListScreenChangeKind as Kind,
  type ProductListScreenChange,
  type ProductListScreenState,
} from '#screens/catalogue/productList/productListScreenState.ts';
import { commitMinimumLikeCount, commitPriceFilter } from './filterCommit.ts';
import { offsetWithinTotal, productListPageNavigationOf } from './productListPaging.ts';
import { createProductListStateMemory } from './productListStateMemory.ts';

const { LISTED, NOT_LISTED } = PlatformListingCondition;

const SEARCHED: ProductListScreenState = {
  ...INITIAL_PRODUCT_LIST_SCREEN_STATE,
  searchInput: 'coat',
  committedSearchWords: 'coat',
  platformConditions: { MERCARI: LISTED, RAKUMA: NOT_LISTED },
  lowestPriceText: '1000',
  highestPriceText: '5000',
  priceFilter: { lowestPrice: 1000, highestPrice: 5000 },
  offset: 100,
};

function changed(...changes: readonly ProductListScreenChange[]): ProductListScreenState {
  return changes.reduce(applyProductListScreenChange, SEARCHED);
}

test.each<[string, ProductListScreenChange, number]>([
  ['typing a search', { kind: Kind.SEARCH_INPUT, searchInput: 'coats' }, 100],
  ['emptying the search', { kind: Kind.SEARCH_INPUT, searchInput: ' ' }, 0],
  ['typing a price', { kind: Kind.PRICE_TEXT, lowestPriceText: '2', highestPriceText: '' }, 100],
  ['typing a number of likes', { kind: Kind.LIKE_COUNT_TEXT, minimumLikeCountText: '3' }, 100],
  ['the tab that is open already', { kind: Kind.TAB, tab: ProductListTab.ALL }, 0],
  ['another page', { kind: Kind.PAGE, offset: 50 }, 50],
])('%s leads to the offset %3$i', (_, change, offset) => {
  expect(changed(change).offset).toBe(offset);
});

test('an emptied search field ends the search, a typed one starts none', () => {
  const typed = changed({ kind: Kind.SEARCH_INPUT, searchInput: 'bag ' });
  expect(typed.committedSearchWords).toBe('coat');
  expect(applyProductListScreenChange(typed, { kind: Kind.SEARCH_COMMIT })).toMatchObject({
    committedSearchWords: 'bag ',
  });
  expect(changed({ kind: Kind.SEARCH_INPUT, searchInput: '' }).committedSearchWords).toBe('');
});

test.each([
  ['YAHOO_AUCTION', { YAHOO_AUCTION: LISTED, RAKUMA: NOT_LISTED }],
  ['RAKUMA', { RAKUMA: LISTED }],
  [null, { RAKUMA: NOT_LISTED }],
])('picking %s leaves one marketplace as listed', (platformCode, platformConditions) => {
  expect(changed({ kind: Kind.LISTED_PLATFORM_PICK, platformCode })).toMatchObject({
    platformConditions,
  });
});

test('a removed end of the price leaves the other one', () => {
  const withoutLowest: ProductListScreenChange = {
    kind: Kind.REMOVE_FILTER_CONDITION,
    condition: { kind: FilterConditionKind.LOWEST_PRICE, price: 1000 },
  };
  const withoutHighest: ProductListScreenChange = {
    kind: Kind.REMOVE_FILTER_CONDITION,
    condition: { kind: FilterConditionKind.HIGHEST_PRICE, price: 5000 },
  };
  expect(changed(withoutLowest)).toMatchObject({
    lowestPriceText: '',
    highestPriceText: '5000',
    priceFilter: { lowestPrice: null, highestPrice: 5000 },
  });
  expect(changed(withoutLowest, withoutHighest).priceFilter).toBeNull();
});

test('clearing the conditions keeps search, tab and sort', () => {
  const sort = { sortField: ProductListSortField.NAME, isDescending: false };
  expect(changed({ kind: Kind.SORT, sort }, { kind: Kind.CLEAR_FILTER_CONDITIONS })).toEqual({
    ...INITIAL_PRODUCT_LIST_SCREEN_STATE,
    searchInput: 'coat',
    committedSearchWords: 'coat',
    sort,
  });
});

test('only what decides the products counts as applied', () => {
  const state: ProductListScreenState = {
    ...SEARCHED,
    tab: ProductListTab.OUT_OF_STOCK,
    stockCondition: ProductStockCondition.IN_STOCK,
    priceFilter: { lowestPrice: 0, highestPrice: null },
    tagId: 7,
    minimumLikeCount: 0,
  };
  expect(
    appliedFilterConditionsOf(state, { selectedPlatformCodes: ['RAKUMA'], tags: null }),
  ).toEqual([
    { kind: 'PLATFORM', platformCode: 'RAKUMA', condition: 'NOT_LISTED' },
    { kind: 'LOWEST_PRICE', price: 0 },
    { kind: 'TAG', tagId: 7, tagName: null },
    { kind: 'LIKE_COUNT', minimumLikeCount: 0 },
  ]);
});

test.each([
  ['', ' ', null],
  ['1000', '1000', { lowestPrice: 1000, highestPrice: 1000 }],
  ['１，０００', '', { lowestPrice: 1000, highestPrice: null }],
  ['5000', '1000', 'E-SCREEN-302'],
  ['cheap', '2147483648', 'E-SCREEN-301'],
  ['¥1,000', '', 'E-SCREEN-301'],
  ['', '2147483648', 'E-SCREEN-303'],
])('the prices "%s" and "%s" give %j', (lowest, highest, expected) => {
  const commit = commitPriceFilter(lowest, highest);
  expect(commit.isCommitted ? commit.priceFilter : commit.notice.errorNumber).toEqual(expected);
});

test.each([
  [' ', null],
  ['0', 0],
  ['-1', 'E-SCREEN-341'],
  ['2147483648', 'E-SCREEN-342'],
])('the likes "%s" give %j', (text, expected) => {
  const commit = commitMinimumLikeCount(text);
  expect(commit.isCommitted ? commit.minimumLikeCount : commit.notice.errorNumber).toBe(expected);
});

test('the pages of a list, and of one that got shorter', () => {
  expect(productListPageNavigationOf(0, 0)).toEqual({
    pageNumber: 1,
    pageCount: 1,
    firstPosition: 0,
    lastPosition: 0,
    previousOffset: null,
    nextOffset: null,
  });
  expect(productListPageNavigationOf(100, 120)).toEqual({
    pageNumber: 3,
    pageCount: 3,
    firstPosition: 101,
    lastPosition: 120,
    previousOffset: 50,
    nextOffset: null,
  });
  expect([
    offsetWithinTotal(150, 120),
    offsetWithinTotal(100, 100),
    offsetWithinTotal(50, 0),
  ]).toEqual([100, 50, 0]);
});

test('the products with which a list is opened are selected until it stands there, and for nobody who comes back', () => {
  const memory = createProductListStateMemory();
  const open = (visit: string) =>
    memory.openWith({ selectedProductIds: [2, 3] }, visit).checkedProductIds;
  expect([open('first'), open('first')]).toEqual([
    [2, 3],
    [2, 3],
  ]);
  memory.rememberVisit('first');
  memory.rememberVisit('second');
  expect([open('first'), open('second')]).toEqual([[], []]);
});
