import { expect, test } from 'vitest';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { productFieldFocusOf } from './productSavingPlaces.ts';

test.each([
  ['variation:1:price', [{ variationId: 1 }, { variationId: 2 }], true],
  ['variation:1:price', [{ variationId: 1 }], false],
  ['variation:1:allocation', [{ variationId: 1, apparentStockQuantity: 2 }], true],
  ['variation:1:allocation', [{ variationId: 1, apparentStockQuantity: null }], false],
  ['variation:2:stock', [{ variationId: 1 }], false],
])('the field %s of %j has a place: %s', (fieldId, variations, isThere) => {
  const product = { variations, listingSettings: [] } as unknown as ProductDetail; // no more is read
  expect(productFieldFocusOf(fieldId, product) !== null).toBe(isThere);
});
