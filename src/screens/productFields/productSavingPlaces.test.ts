import { expect, test } from 'vitest';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { productFieldFocusOf } from './productSavingPlaces.ts';

test.each([
  ['variation:1:price', [{ variationId: 1 }, { variationId: 2 }], 'STOCK_AND_VARIATIONS'],
  ['variation:1:price', [{ variationId: 1 }], undefined],
  [
    'variation:1:allocation',
    [{ variationId: 1, apparentStockQuantity: 2 }],
    'STOCK_AND_VARIATIONS',
  ],
  ['variation:1:allocation', [{ variationId: 1, apparentStockQuantity: null }], undefined],
  ['variation:1:stock', [{ variationId: 1 }, { variationId: 2 }], 'STOCK_AND_VARIATIONS'],
  ['variation:1:stock', [{ variationId: 1 }], 'PRODUCT_CONTENT'],
  ['variation:2:stock', [{ variationId: 1 }], undefined],
])('the field %s of %j stands in %s', (fieldId, variations, place) => {
  const product = { variations, listingSettings: [] } as unknown as ProductDetail; // no more is read
  expect(productFieldFocusOf(fieldId, product)?.kind).toBe(place);
});
