import { expect, test } from 'vitest';
import type { ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  OWN_SHOPS,
  PRODUCT,
  shopsSession,
} from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import { MercariShopsListingCreation } from './mercariShopsListingCreation.ts';

const LISTING: ListingToCreate = {
  listingTaskId: '57',
  platformAccountId: '3',
  title: '皿',
  description: '白い皿',
  condition: 'NEW',
  shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
  listingFields: { category_id: 'plates', ship_method: 'METHOD_X' },
  variants: [
    { variationId: '1', variationName: 'M', price: 900, quantity: 1, skuCode: null, janCode: null },
  ],
  sentImages: [],
  shouldAcceptWarnings: false,
  previouslySentTitle: null,
  claimedAt: new Date(0),
  isStillToCreate: async () => true,
};

const WHOLE_ROAD = ['OwnShops', 'CreateProductDraft', 'CreateProduct', 'EditProductPage'];

test.each([
  ['60 seconds later', 60_000, {}, ['CreateProduct', 'EditProductPage']],
  ['too late', 120_001, {}, WHOLE_ROAD],
  ['with another text', 60_000, { description: '青い皿' }, WHOLE_ROAD],
])('an unclear listing sent again %s', async (_case, milliseconds, change, endpoints) => {
  const seeds: unknown[] = [];
  const [variant] = PRODUCT.variants;
  // Nobody can tell which of the two is the variation.
  const variants = [
    { ...variant, id: 'variant-1', name: 'M' },
    { ...variant, id: 'variant-2', name: 'M' },
  ];
  const { endpointsAsked, session } = shopsSession({
    OwnShops: () => OWN_SHOPS,
    CreateProductDraft: () => ({ createProductDraft: { id: 'draft-1' } }),
    CreateProduct: ({ idempotencyKeySeed }) => {
      seeds.push(idempotencyKeySeed);
      return { createProduct: { id: 'product-1' } };
    },
    EditProductPage: () => ({ shopProduct: { ...PRODUCT, variants } }),
  });
  let now = 0;
  const creation = new MercariShopsListingCreation(session, { now: () => new Date(now) });
  expect(await creation.createListing(LISTING)).toMatchObject({
    kind: 'CREATION_REQUEST_NOT_SUCCEEDED',
    responseTriage: { errorNumber: 'E-ADAPTER-001' },
  });
  now = milliseconds;
  await creation.createListing({ ...LISTING, ...change });
  expect(endpointsAsked).toEqual([...WHOLE_ROAD, ...endpoints]);
  expect(new Set(seeds).size).toBe(1);
});
