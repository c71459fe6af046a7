import { expect, test } from 'vitest';
import { mercariImageSearchRequestBody, readMercariSoldListings } from './mercariImageSearch.ts';
import { readMercariSuggestedCategoryIds } from './mercariSuggestedCategories.ts';

const SOLD = { id: 'm1', status: 'ITEM_STATUS_TRADING', price: '900', updated: 'abc' };

test.each([
  ['no items', {}, []],
  ['items on sale', { items: [{ status: 'ITEM_STATUS_ON_SALE' }] }, []],
  [
    'a sold item without name and time',
    { items: [SOLD] },
    [{ externalItemId: 'm1', title: '', price: 900, soldAt: null, thumbnailUrl: null }],
  ],
  ['a price in another form', { items: [{ ...SOLD, price: 900 }] }, null],
  ['a page that is no JSON', undefined, null],
])('sold things are found in %s', (_, body, expected) => {
  const read = readMercariSoldListings(body);
  if (expected) expect(read).toMatchObject(expected);
  else expect(read).toBeNull();
});

test.each([
  ['NO_VISIBLE_DAMAGE', [3]],
  [null, []],
])('a search for condition %s', (condition, itemConditionId) => {
  expect(mercariImageSearchRequestBody('', condition, '')).toMatchObject({
    imageSearchCondition: { searchCondition: { itemConditionId } },
  });
});

test.each([
  [
    ['12', 12, '34'],
    ['12', '34'],
  ],
  [[], []],
  [['12', '012'], null],
  [[0], null],
])('categories %j are suggested as %j', (values, expected) => {
  const body = { suggestionOutput: { categoryId: { values } } };
  expect(readMercariSuggestedCategoryIds(body)).toEqual(expected);
});
