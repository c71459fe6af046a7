import { expect, test } from 'vitest';
import { ListingFieldSource } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  listingFieldsWithSellerDefaultsOf,
  searchedSellerDefaultPartsOf,
  sellerDefaultFieldTextOf,
} from './listingFieldSellerDefaults.ts';

test("the listing setting's own values win over the seller's defaults, also when empty", () => {
  const fieldOf = (fieldName: string, source: ListingFieldSource) => ({
    fieldName,
    effectiveValue: 'default',
    source,
  });
  expect(
    listingFieldsWithSellerDefaultsOf({
      listingFields: { size: null },
      listingFieldsToSend: [
        fieldOf('size', ListingFieldSource.SELLER_DEFAULT),
        fieldOf('brand', ListingFieldSource.SELLER_DEFAULT),
        fieldOf('color', ListingFieldSource.INDIVIDUAL),
      ],
    }),
  ).toEqual({ size: null, brand: 'default' });
  expect(listingFieldsWithSellerDefaultsOf({ listingFields: { a: 1 } })).toEqual({ a: 1 });
});

test('a default is marked as one once its name is known', () => {
  expect(sellerDefaultFieldTextOf(null)).toBe('設定済み（既定）');
  const textsOf = (chosenText: string | null, isBeingRead: boolean) =>
    searchedSellerDefaultPartsOf({ chosenText }, isBeingRead)?.map((part) => part.text);
  expect(textsOf(null, true)).toBeUndefined();
  expect(textsOf('選択肢を読んでいます…', true)).toEqual(['選択肢を読んでいます…']);
  expect(textsOf('GAP', false)).toEqual(['GAP', '（既定）']);
});
