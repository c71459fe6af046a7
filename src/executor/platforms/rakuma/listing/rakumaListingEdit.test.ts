import { expect, test } from 'vitest';
import { ContentItem, type ContentToSendOnPage } from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  itemRequestBodyToEditOf,
  rakumaFieldsToEditOf,
  replacedImagesBodyOf,
} from './rakumaListingEdit.ts';

const masterValuesOf = () => ({ parentCategoryId: '1', sizeName: 'M' });
const FIELDS = { category_id: '12', size: '3', delivery_method: '6' };
const SHIPPING = { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' };
const PRICE = {
  variationId: '11',
  itemValues: [{ item: ContentItem.PRICE, price: 1200 }],
} as const;

const fieldsOf = (
  pageItemValues: ContentToSendOnPage['pageItemValues'],
  variations: ContentToSendOnPage['variations'] = [],
) => rakumaFieldsToEditOf({ pageItemValues, variations }, masterValuesOf);
const listingFieldsOf = (listingFields: Readonly<Record<string, unknown>>) =>
  fieldsOf([{ item: ContentItem.LISTING_FIELDS, listingFields }]);

test('changes only what the content names, and clears what has no value', () => {
  const currentFields = {
    title: '皿',
    detail: '白い',
    category: 123,
    p_category: 1,
    brand: 7,
    size: 3,
    size_name: 'M',
    status: 5,
    carriage: 1,
    delivery_method: 6,
    delivery_date: 1,
    delivery_area: 13,
    request_required: 1,
  };
  const current = { itemId: 9, sellPrice: 900, itemImageIds: ['1'], currentFields };
  expect(itemRequestBodyToEditOf(current, fieldsOf([], [PRICE]))).toEqual({
    ...currentFields,
    item_id: 9,
    sell_price: '1200',
    belonging_hash_id: null,
    belonging_type: null,
    from_ichiba: 0,
  });
  const none = { kind: 'NONE' };
  const cleared = listingFieldsOf({ ...FIELDS, brand: none, request_required: none });
  expect(itemRequestBodyToEditOf(current, cleared)).toMatchObject({
    category: '12',
    brand: null,
    request_required: '0',
  });
  expect(listingFieldsOf(FIELDS)).not.toHaveProperty('brand');
});

test.each<[string, () => unknown]>([
  ['E-ADAPTER-309', () => fieldsOf([], [PRICE, PRICE])],
  [
    'E-ADAPTER-309',
    () =>
      fieldsOf(
        [],
        [{ variationId: '11', itemValues: [{ item: ContentItem.SKU_CODE, skuCode: '' }] }],
      ),
  ],
  ['E-ADAPTER-310', () => fieldsOf([{ item: ContentItem.CONDITION, condition: 'UNSET' }])],
  [
    'E-ADAPTER-310 shipping.originPrefecture',
    () =>
      fieldsOf([
        {
          item: ContentItem.SHIPPING,
          shipping: { ...SHIPPING, payer: '', originPrefecture: 'UNSET' },
        },
      ]),
  ],
  ['E-ADAPTER-311', () => listingFieldsOf({ ...FIELDS, size: '' })],
  ['E-ADAPTER-312', () => replacedImagesBodyOf(['1', '2'], [])],
])('refuses with %s what Rakuma can not take', (message, edit) => {
  expect(edit).toThrow(message);
});
