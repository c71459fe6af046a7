import { expect, test } from 'vitest';
import {
  PlatformListingCondition,
  ProductListSortField,
  ProductListTab,
  ProductSearchScope,
  ProductStockCondition,
} from './productListConditions.ts';
import { productListQueryIdentity, productListQueryOf } from './productListQuery.ts';

const STATE = {
  tab: ProductListTab.ALL,
  platformConditions: {},
  committedSearchWords: ' ',
  searchScope: ProductSearchScope.ALL,
  priceFilter: null,
  tagId: null,
  stockCondition: null,
  needsAttention: false,
  minimumLikeCount: null,
  sort: { sortField: ProductListSortField.CREATED_AT, isDescending: true },
};

const FACTS = { selectedPlatformCodes: ['RAKUMA', 'MERCARI'], tags: [{ tagId: 7, name: '夏' }] };

function identityOf(change: Partial<typeof STATE> | object, facts = {}): string {
  return productListQueryIdentity(
    productListQueryOf({ ...STATE, ...change }, { ...FACTS, ...facts }),
  );
}

test('an untouched list has the identity that everybody knows it by', () => {
  expect(identityOf({})).toBe(
    '["ALL",[],null,null,null,null,true,null,null,"CREATED_AT",true,null]',
  );
});

test.each<[string, object, object?]>([
  ['a scope without words', { searchScope: ProductSearchScope.MEMO }],
  [
    'a marketplace that is not selected',
    { platformConditions: { YAHOO_AUCTION: PlatformListingCondition.LISTED } },
  ],
  ['a tag that is gone', { tagId: 8 }],
])('%s doesn’t change what is read', (_, change) => {
  expect(identityOf(change)).toBe(identityOf({}));
});

test.each<[string, object, object?]>([
  ['a tag, until the tags are read', { tagId: 8 }, { tags: null }],
  ['a price from 0', { priceFilter: { lowestPrice: 0, highestPrice: null } }],
  ['what needs attention', { needsAttention: true }],
  ['a number of likes', { minimumLikeCount: 0 }],
  ['the stock', { stockCondition: ProductStockCondition.IN_STOCK }],
])('%s changes what is read', (_, change, facts) => {
  expect(identityOf(change, facts)).not.toBe(identityOf({}));
});

test('the tab for products out of stock decides the stock itself', () => {
  const tab = ProductListTab.OUT_OF_STOCK;
  expect(identityOf({ tab, stockCondition: ProductStockCondition.IN_STOCK })).toBe(
    identityOf({ tab }),
  );
});

test('the order in which marketplaces were chosen doesn’t matter', () => {
  const { LISTED, NOT_LISTED } = PlatformListingCondition;
  expect(identityOf({ platformConditions: { RAKUMA: LISTED, MERCARI: NOT_LISTED } })).toBe(
    identityOf({ platformConditions: { MERCARI: NOT_LISTED, RAKUMA: LISTED } }),
  );
});
