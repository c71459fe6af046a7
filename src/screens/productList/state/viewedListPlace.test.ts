import { expect, test } from 'vitest';
import {
  isProductScreenPathname,
  scrollTopPlacingTopProductOf,
  viewedListPlaceOf,
  viewedPlaceRestoringOf,
} from './viewedListPlace.ts';

const PAGE = { listVisitIdentity: 'visit', listQueryIdentity: 'query', offset: 50 };

// The view begins at 100; product 2 reaches 20 px above it.
const PLACE = viewedListPlaceOf({
  ...PAGE,
  scrollTop: 300,
  viewTop: 100,
  productLines: [1, 2, 3, 4].map((productId) => ({
    productId,
    top: productId * 50 - 20,
    bottom: productId * 50 + 30,
  })),
});

const restoring = (change: object = {}) =>
  viewedPlaceRestoringOf(PLACE, {
    ...PAGE,
    productIdsOnPage: [1, 2, 3, 4],
    isListMovedBySeller: false,
    ...change,
  });

test.each([
  [[1, 2, 3, 4], { kind: 'TO_TOP_PRODUCT', productId: 2, topProductDepth: -20 }],
  [[1, 3, 4], { kind: 'TO_TOP_PRODUCT', productId: 3, topProductDepth: -20 }],
  [[1, 9], { kind: 'TO_TOP_PRODUCT', productId: 1, topProductDepth: -20 }],
  [[9], { kind: 'TO_SCROLL_POSITION', scrollTop: 300 }],
])('with the products %j the list goes to %j', (productIdsOnPage, expected) => {
  expect(restoring({ productIdsOnPage })).toEqual(expected);
});

test.each([
  { listVisitIdentity: 'another visit' },
  { listQueryIdentity: 'another query' },
  { offset: 0 },
  { isListMovedBySeller: true },
])('the list stays as it is for %j', (change) => {
  expect(restoring(change)).toEqual({ kind: 'NOT_RESTORED' });
});

test('a list left at its top is not moved, and none is moved above its top', () => {
  expect(
    viewedPlaceRestoringOf(
      { ...PLACE, scrollTop: 0 },
      { ...PAGE, productIdsOnPage: [2], isListMovedBySeller: false },
    ).kind,
  ).toBe('NOT_RESTORED');
  const lengths = { scrollTop: 40, productLineTop: 500, viewTop: 100, topProductDepth: -20 };
  expect(scrollTopPlacingTopProductOf(lengths)).toBe(460);
  expect(scrollTopPlacingTopProductOf({ ...lengths, productLineTop: 0 })).toBe(0);
});

test.each([
  ['/screens/listing/12', true],
  ['/screens/listing/012', false],
  ['/screens/listing/12/photos', false],
  ['/screens/products', false],
])('%s opens a product: %s', (pathname, expected) => {
  expect(isProductScreenPathname(pathname)).toBe(expected);
});
