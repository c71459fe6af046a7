import { expect, test } from 'vitest';
import type { ListingToCreate } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  formFieldsOfRequest,
  sessionAnswering,
} from '#executor/platforms/mercari/testing/sessionAnswering.ts';
import { MercariListingCreation } from './mercariListingCreation.ts';
import {
  fixedShippingClassMasterSource,
  mercariShippingClassMasterOf,
} from './mercariShippingClassMaster.ts';
import { MERCARI_DUPLICATE_SUBMISSION_REFUSAL } from './mercariSubmissionToken.ts';

const VARIANT = {
  variationId: '1',
  variationName: null,
  price: 1005,
  quantity: 1,
  skuCode: null,
  janCode: null,
};

const LISTING: ListingToCreate = {
  listingTaskId: '57',
  platformAccountId: '3',
  title: '白い皿',
  description: '',
  condition: 'NEW',
  shipping: { payer: 'SELLER', duration: 'WITHIN_4_7_DAYS', originPrefecture: 'OKINAWA' },
  listingFields: {
    category_id: '22',
    ship_method: '14',
    attributes: [{ id: '色', values: ['a b', '', null, 'c'] }],
  },
  variants: [VARIANT],
  sentImages: [
    { imageReferenceOnPlatform: 'second', displayOrder: 1 },
    { imageReferenceOnPlatform: 'cover', displayOrder: 0 },
  ],
  shouldAcceptWarnings: false,
  previouslySentTitle: null,
  claimedAt: new Date('2026-04-01T00:00:00Z'),
  isStillToCreate: async () => true,
};

const MASTER = mercariShippingClassMasterOf({
  classes: [
    { id: 2, shippingFee: '700' },
    { id: 3, shippingFee: -1 },
  ],
});

const ADDRESSES = {
  data: [
    { id: 1, prefecture: '東京都' },
    { id: 2, prefecture: '北海道', is_default: true },
  ],
};

function creating(listing: Partial<ListingToCreate>, created: unknown, master = MASTER) {
  const answering = sessionAnswering({
    'deliver_addresses/get_list': { body: ADDRESSES },
    'sellers/sell': { body: created },
  });
  const creation = new MercariListingCreation(
    answering.session,
    fixedShippingClassMasterSource(master),
  );
  return { ...answering, outcome: creation.createListing({ ...LISTING, ...listing }) };
}

test('a listing is sent whole, with the same token at every attempt', async () => {
  const { outcome, requests } = creating({}, { data: { item: { id: 'm1' } } });
  expect(await outcome).toMatchObject({ kind: 'LISTING_CREATED', externalItemId: 'm1' });
  const again = creating({ title: '青い皿' }, { data: { id: 123 } });
  expect(await again.outcome).toMatchObject({ responseTriage: { meaning: 'RESPONSE_CHANGED' } });

  const [request] = requests;
  expect(formFieldsOfRequest(request)).toMatchObject({
    description: '',
    item_condition: '1',
    shipping_duration: '3',
    shipping_from_area: '47',
    size: '0',
    attributes: '%E8%89%B2=a%20b&%E8%89%B2=c',
    price: '1005',
    sales_fee: '100',
    photo_1: 'cover',
    photo_2: 'second',
  });
  const tokens = [request, again.requests[0]].map(
    (one) => one && MERCARI_DUPLICATE_SUBMISSION_REFUSAL.submissionTokenOf(one),
  );
  expect(tokens[0]).toMatch(/^[0-9a-f]{32}$/);
  expect(tokens[1]).toBe(tokens[0]);
});

test('a warning comes back with the kind that the seller may have consented to', async () => {
  const link = 'https://help.test/guide/articles/911/';
  const errors = [
    { code: 'ItemCreationWarningException', message: JSON.stringify({ guide_links: [{ link }] }) },
  ];
  expect(await creating({}, { result: 'error', errors }).outcome).toMatchObject({
    kind: 'CREATION_REQUEST_NOT_SUCCEEDED',
    responseTriage: { meaning: 'WARNING' },
    receivedWarning: { content: { errors }, consentableWarningKindCode: '911' },
  });
});

const tanomeru = (ship_class: unknown, price = 1005): Partial<ListingToCreate> => ({
  listingFields: { ...LISTING.listingFields, ship_method: '16', ship_class },
  variants: [{ ...VARIANT, price }],
});

test.each([
  ['no size', tanomeru('0'), MASTER, 'E-ADAPTER-131'],
  ['a price one yen too low', tanomeru('2', 999), MASTER, 'E-ADAPTER-132'],
  ['no list of sizes', tanomeru('2'), null, 'E-ADAPTER-133'],
  ['a size without fee', tanomeru('3'), MASTER, 'E-ADAPTER-134'],
])('a collected parcel with %s is not sent', async (_name, listing, master, errorNumber) => {
  const { outcome, requests } = creating(listing, {}, master);
  expect(await outcome).toMatchObject({
    kind: 'NOT_SUCCEEDED_BEFORE_CREATION_REQUEST',
    responseTriage: { errorNumber },
  });
  expect(requests).toEqual([]);
});

test('a collected parcel goes from the default address', async () => {
  const { outcome, requests } = creating(tanomeru('2', 1000), { id: 'm1' });
  expect(await outcome).toMatchObject({ kind: 'LISTING_CREATED' });
  expect(formFieldsOfRequest(requests[1])).toMatchObject({
    shipping_class: '2',
    address_id: '2',
    shipping_from_area: '1',
    sales_fee: '30',
  });
});

test('what Mercari has no form for is refused before any request', async () => {
  const twoVariants = creating({ variants: [VARIANT, VARIANT] }, {});
  await expect(twoVariants.outcome).rejects.toThrow('E-ADAPTER-102');
  const shipping = { ...LISTING.shipping, originPrefecture: 'INHERIT' };
  const unknownOrigin = creating({ shipping }, {});
  await expect(unknownOrigin.outcome).rejects.toThrow('E-ADAPTER-105');
  expect([...twoVariants.requests, ...unknownOrigin.requests]).toEqual([]);
});
