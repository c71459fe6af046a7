import { expect, test } from 'vitest';
import {
  ProductScreenFocusKind,
  productScreenAnchorOrderOf,
  productScreenPathOf,
  readProductNumberOnPath,
  readProductScreenFocus,
} from './productScreenPath.ts';

test('a focus survives the way through the path', () => {
  const focus = { kind: ProductScreenFocusKind.PRICE_SECTION, platformCode: 'MERCARI' } as const;
  const path = productScreenPathOf(12, focus);
  expect(path).toBe('/screens/listing/12?focus=price&platform=MERCARI');
  expect(readProductScreenFocus(path.split('?')[1] ?? '')).toEqual(focus);
  expect(productScreenPathOf(12)).toBe('/screens/listing/12');
});

test.each([
  ['focus=attentions&platform=x', { kind: 'ATTENTIONS' }],
  ['focus=price', null],
  ['focus=price&platform=mercari', null],
  ['focus=toString', null],
])('reads the focus of %s', (query, focus) => {
  expect(readProductScreenFocus(query)).toEqual(focus);
});

test.each([
  ['12', true],
  ['012', false],
  ['-3', false],
  ['0', false],
  ['9007199254740993', false],
  [undefined, false],
])('%s names a product: %s', (text, isProductNumber) => {
  expect(readProductNumberOnPath(text).isProductNumber).toBe(isProductNumber);
});

test.each([0, 1.5])('no path leads to product %d', (productId) => {
  expect(() => productScreenPathOf(productId)).toThrow('E-SCREEN-702');
});

test.each([
  [
    ProductScreenFocusKind.CATEGORY_ATTRIBUTES_SECTION,
    'category-attributes-RAKUMA listing-fields-RAKUMA platform-section-RAKUMA product-needs-settings',
  ],
  [
    ProductScreenFocusKind.PRICE_SECTION,
    'platform-line-price-RAKUMA product-price platform-section-RAKUMA product-needs-settings',
  ],
] as const)('the screen looks for the anchors of %s in order', (kind, anchors) => {
  expect(productScreenAnchorOrderOf({ kind, platformCode: 'RAKUMA' }).join(' ')).toBe(anchors);
});
