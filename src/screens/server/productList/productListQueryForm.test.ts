import { expect, test } from 'vitest';
import {
  PlatformListingCondition,
  ProductListSortField,
  ProductListTab,
  ProductSearchScope,
  ProductStockCondition,
} from '#screens/catalogue/productList/productListConditions.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { queryTextOf } from '../screenServerPort.ts';
import { productListQueryBodyOf, productListQueryParametersOf } from './productListQueryForm.ts';

const { LISTED, NOT_LISTED } = PlatformListingCondition;

const everyProduct: ProductListQuery = {
  conditions: {
    tab: ProductListTab.ALL,
    platformConditions: {},
    search: null,
    priceFilter: null,
    tagId: null,
    stockCondition: null,
    minimumLikeCount: null,
  },
  sort: { sortField: ProductListSortField.NAME, isDescending: false },
};

const fewProducts: ProductListQuery = {
  conditions: {
    tab: ProductListTab.ON_SALE,
    platformConditions: { MERCARI: LISTED, RAKUMA: NOT_LISTED, YAHOO_AUCTION: LISTED },
    search: { words: 'red mug', scope: ProductSearchScope.NAME },
    priceFilter: { lowestPrice: null, highestPrice: 3000 },
    tagId: 7,
    stockCondition: ProductStockCondition.IN_STOCK,
    needsAttention: true,
    minimumLikeCount: 0,
  },
  sort: { sortField: ProductListSortField.PRICE, isDescending: true },
};

test('the address names only the conditions that are set', () => {
  const textOf = (query: ProductListQuery) => queryTextOf(productListQueryParametersOf(query));
  expect(textOf(everyProduct)).toBe('tab=ALL&sort_field=NAME&is_descending=false');
  expect(textOf(fewProducts).split('&')).toEqual([
    'tab=ON_SALE',
    'listed_platforms=MERCARI%2CYAHOO_AUCTION',
    'not_listed_platforms=RAKUMA',
    'search=red+mug',
    'search_scope=NAME',
    'highest_price=3000',
    'tag_id=7',
    'min_like_count=0',
    'stock_condition=IN_STOCK',
    'needs_attention=true',
    'sort_field=PRICE',
    'is_descending=true',
  ]);
});

test('a body tells of conditions that are not set, except for attention and reactions', () => {
  expect(productListQueryBodyOf(everyProduct)).toStrictEqual({
    tab: 'ALL',
    platform_conditions: {},
    search: null,
    price_filter: null,
    tag_id: null,
    stock_condition: null,
    sort: { sort_field: 'NAME', is_descending: false },
  });
  expect(productListQueryBodyOf(fewProducts)).toMatchObject({
    platform_conditions: { MERCARI: 'LISTED', RAKUMA: 'NOT_LISTED', YAHOO_AUCTION: 'LISTED' },
    price_filter: { lowest_price: null, highest_price: 3000 },
    needs_attention: true,
    reaction_filter: { min_like_count: 0 },
  });
});
