import { expect, test } from 'vitest';
import {
  ContentItem,
  type ContentItemValue,
  DesiredPageAction,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { readProductSnapshot } from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';
import { PRODUCT } from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import {
  addedVariationsOf,
  isProductUpdateReflected,
  shopsProductUpdateOf,
} from './mercariShopsPageUpdate.ts';
import {
  isAttributeSelectionOnPage,
  listingFieldsOnCategoryChange,
  shopsContentToSendOf,
} from './shopsContentToSend.ts';

const PLAN = {
  pageOperationToSend: null,
  quantitiesToSend: [],
  variationIdsToAdd: [],
  variationIdsToRemove: [],
  contentToSendOnPage: null,
};
const PAGE = { listedVariations: [{ variationId: '1', externalVariantId: 'variant-1' }] };

function productWith(...variants: readonly object[]) {
  const [variant] = PRODUCT.variants;
  const product = { ...PRODUCT, variants: variants.map((change) => ({ ...variant, ...change })) };
  const snapshot = readProductSnapshot(JSON.stringify({ data: { shopProduct: product } }));
  if (!snapshot) throw new Error('the product of the test can not be read');
  return snapshot;
}

const contentOf = (
  pageItemValues: readonly ContentItemValue[],
  variations: readonly { variationId: string; itemValues: readonly ContentItemValue[] }[] = [],
) => ({ ...PLAN, contentToSendOnPage: { pageItemValues, variations } });

const fields = (change: object): ContentItemValue => ({
  item: ContentItem.LISTING_FIELDS,
  listingFields: { category_id: 'plates', ship_method: 'METHOD_X', ...change },
});
const shippingFrom = (originPrefecture: string): ContentItemValue => ({
  item: ContentItem.SHIPPING,
  shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture },
});
const price = (variationId: string, yen: number) => ({
  variationId,
  itemValues: [{ item: ContentItem.PRICE, price: yen } as const],
});

test.each([
  ['E-ADAPTER-209', { ...PLAN, variationIdsToAdd: ['2'] }],
  ['E-ADAPTER-208', contentOf([], [price('1', 2000), price('2', 2100)])],
  ['E-ADAPTER-207', contentOf([{ item: ContentItem.CONDITION, condition: 'UNSET' }])],
  ['E-ADAPTER-207', contentOf([shippingFrom('UNDECIDED')])],
  ['E-ADAPTER-207', contentOf([fields({ ship_method: '' })])],
  ['E-ADAPTER-207', contentOf([fields({ brand: '' })])],
  ['E-ADAPTER-207', contentOf([fields({ attributes: ['red'] })])],
])('%s for content that can not be sent', (errorNumber, plan) => {
  expect(() => shopsContentToSendOf(plan)).toThrow(
    expect.objectContaining({ errorNumber: expect.stringContaining(errorNumber) }),
  );
});

test('the whole product is sent again with what changes', () => {
  const plan = contentOf([fields({ brand: null })], [price('1', 2000)]);
  const content = shopsContentToSendOf(plan);
  const snapshot = productWith({}, { id: 'variant-2', name: 'M', quantity: 7 });
  const update = shopsProductUpdateOf(
    PAGE,
    {
      ...plan,
      quantitiesToSend: [{ variationId: '1', quantity: 1, sendingSide: null }],
    },
    snapshot,
    content,
    null,
  );
  expect(update.productUpdateInput).toMatchObject({
    name: '皿',
    price: 2000,
    brandIds: [],
    categoryIds: ['plates'],
    productSnapshotId: 'snapshot-1',
    variants: [
      { id: 'variant-1', quantity: 1, stockSnapshotId: 'stock-1' },
      { id: 'variant-2', quantity: 7 },
    ],
  });
  expect(isProductUpdateReflected(update, [], snapshot)).toBe(false);
  const after = productWith({ quantity: 1 }, { id: 'variant-2', quantity: 7 });
  expect(isProductUpdateReflected(update, [], after)).toBe(true);
});

test('an ending sends every variant with nothing left, also one that Selvio does not know', () => {
  const { sentVariants } = shopsProductUpdateOf(
    PAGE,
    { ...PLAN, pageOperationToSend: DesiredPageAction.END },
    productWith({}, { id: 'variant-2' }),
    shopsContentToSendOf(PLAN),
    null,
  );
  expect(sentVariants.map(({ quantity }) => quantity)).toEqual([0, 0]);
});

test('a variation that stands on the page already is not added again', () => {
  const named = (variationId: string, variationName: string) => ({
    variationId,
    itemValues: [{ item: ContentItem.VARIATION_NAME, variationName } as const],
  });
  const plan = {
    ...contentOf([], [named('2', 'ＸＬ'), named('3', 'M'), named('4', 'M')]),
    variationIdsToAdd: ['2', '3', '4'],
    quantitiesToSend: ['2', '3', '4'].map((variationId) => ({
      variationId,
      quantity: 1,
      sendingSide: null,
    })),
  };
  const snapshot = productWith({}, { id: 'variant-2', name: 'xl', quantity: 0 });
  const update = shopsProductUpdateOf(PAGE, plan, snapshot, shopsContentToSendOf(plan), null);
  // The only piece of the variation on the page was bought meanwhile, and is not put up for sale again.
  expect(update.sentVariants[1]).toEqual({ externalVariantId: 'variant-2', quantity: 0 });
  const answered = ['variant-1', 'variant-2', 'variant-3', 'variant-4'].map((variantId) => ({
    variantId,
    variantName: 'M',
  }));
  expect(addedVariationsOf(update, answered)).toEqual([
    { variationId: '2', externalVariantId: 'variant-2' },
    { variationId: '3', externalVariantId: 'variant-3' },
    { variationId: '4', externalVariantId: 'variant-4' },
  ]);
  expect(addedVariationsOf(update, answered.slice(0, 3))).toBeNull();
});

test('a new category takes the attributes off', () => {
  const attribute = { id: 'color', title: '色', type: 'TYPE_SELECT' };
  const options = [{ id: 'red', title: '赤' }];
  const snapshot = productWith({ attributes: [{ ...attribute, options }] });
  const listingFields = { category_id: 'plates', ship_method: 'METHOD_X' };
  expect(listingFieldsOnCategoryChange(listingFields, snapshot)).toEqual(listingFields);
  const moved = listingFieldsOnCategoryChange({ ...listingFields, category_id: 'cups' }, snapshot);
  expect(moved.attributes).toEqual({});
  expect(isAttributeSelectionOnPage(moved, snapshot)).toBe(false);
  expect(isAttributeSelectionOnPage({ attributes: { color: 'red' } }, snapshot)).toBe(true);
});
