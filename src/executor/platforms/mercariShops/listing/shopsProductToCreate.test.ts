import { expect, test } from 'vitest';
import type { ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  productCreationRequest,
  productDraftRequest,
} from '#executor/platforms/mercariShops/requests/mercariShopsRequests.ts';
import { envelopeOf } from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import {
  MERCARI_BIZ_SHIPPING_METHOD,
  NEW_MERCARI_BIN_SETTING,
  orderIdOfExternalSaleId,
  prefectureOfShopsPrefectureId,
} from './mercariShopsCodes.ts';
import { shopsProductToCreateOf, variantAttributesToSend } from './shopsProductToCreate.ts';
import { matchListedVariations } from './shopsProductToResend.ts';

const variantAt = (price: number) => ({
  variationId: String(price),
  variationName: null,
  price,
  quantity: 1,
  skuCode: null,
  janCode: null,
});
const listing: ListingToCreate = {
  listingTaskId: '57',
  platformAccountId: '3',
  title: '皿',
  description: '白い',
  condition: 'NEW',
  shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
  listingFields: { category_id: 'plates', ship_method: MERCARI_BIZ_SHIPPING_METHOD },
  variants: [variantAt(1500)],
  sentImages: [2, 0, 1].map((displayOrder) => ({
    imageReferenceOnPlatform: `asset-${displayOrder}`,
    displayOrder,
  })),
  shouldAcceptWarnings: false,
  previouslySentTitle: null,
  claimedAt: new Date(0),
  isStillToCreate: async () => true,
};

test('a listing becomes a draft, then a product', () => {
  const product = shopsProductToCreateOf(listing);
  const references = { shopId: 'shop-1', attributesToSend: [], productDraftId: 'draft-1' };
  const draft = envelopeOf(productDraftRequest(product, 'shop-1', [], 1)).variables.input;
  const created = envelopeOf(productCreationRequest(product, references, 1)).variables.input;
  const variants = [{ name: '', quantity: 1, attributes: [], maxQuantityPerOrder: null }];
  expect(draft).toMatchObject({ price: null, shippingFromStateId: 'jp13', variants });
  expect(draft).not.toHaveProperty('mercariBinForBusinessSetting');
  expect(created).toMatchObject({
    price: 1500,
    assetIds: ['asset-0', 'asset-1', 'asset-2'],
    categoryIds: ['plates'],
    brandIds: [],
    productDraftId: 'draft-1',
    mercariBinForBusinessSetting: NEW_MERCARI_BIN_SETTING,
    variants,
  });
});

test.each([
  ['E-ADAPTER-203', { variants: [] }],
  ['E-ADAPTER-203', { variants: [variantAt(1500), variantAt(1600)] }],
  ['E-ADAPTER-204', { shipping: { ...listing.shipping, originPrefecture: 'UNDECIDED' } }],
])('%s refuses a listing that the marketplace cannot take', (number, change) => {
  expect(() => shopsProductToCreateOf({ ...listing, ...change })).toThrow(number);
});

test('only chosen options that the category offers are sent', () => {
  const attributeOf = (attributeId: string, attributeType = 'TYPE_MULTI_SELECT') => ({
    attributeId,
    attributeTitle: attributeId,
    isRequired: false,
    attributeType,
    attributeFlags: ['A'],
    attributeOptions: ['1', '2'].map((optionId) => ({ optionId, optionTitle: '', legacyId: 0 })),
  });
  const offered = [attributeOf('color'), attributeOf('size'), attributeOf('text', 'TYPE_TEXT')];
  const attributes = { color: ['2', '1', '9'], size: '9', text: '1' };
  expect(variantAttributesToSend(offered, { attributes })).toMatchObject([
    { id: 'color', type: 'TYPE_SELECT', flags: ['FLAG_A'], options: [{ id: '1' }, { id: '2' }] },
  ]);
});

test('codes of another form are not taken', () => {
  const prefectures = ['jp13', 'jp00', 'jp48', 'jp1', 'JP13'].map(prefectureOfShopsPrefectureId);
  expect(prefectures).toEqual(['TOKYO', null, null, null, null]);
  expect(['order_abc', 'order_', 'abc'].map(orderIdOfExternalSaleId)).toEqual(['abc', null, null]);
});

test('a variation without id is the one variant of its product', () => {
  const variantOf = (variantId: string) => ({
    variantId,
    variantName: '',
    quantity: 1,
    stockSnapshotId: 's',
    skuCode: null,
    janCode: null,
    optionId: null,
    optionTypeId: null,
    attributes: [],
  });
  const page = { listedVariations: [{ variationId: '1', externalVariantId: null }] };
  const one = [variantOf('a')];
  expect(matchListedVariations(page, { variants: one })).toEqual([
    { variationId: '1', variant: one[0] },
  ]);
  const two = [...one, variantOf('b')];
  expect(matchListedVariations(page, { variants: two })).toEqual([]);
  const added = { variationId: '2', externalVariantId: 'b' };
  const grown = { listedVariations: [...page.listedVariations, added] };
  expect(matchListedVariations(grown, { variants: two })).toEqual([
    { variationId: '1', variant: two[0] },
    { variationId: '2', variant: two[1] },
  ]);
});
