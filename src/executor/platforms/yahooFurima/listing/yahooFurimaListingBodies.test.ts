import { expect, test } from 'vitest';
import { ContentItem } from '#executor/jobs/shared/pageSyncRecords.ts';
import { listingCreationRequest } from '#executor/platforms/yahooFurima/requests/yahooFurimaRequests.ts';
import { listingContentToSendOf, yahooFurimaContentEditOf } from './yahooFurimaContentEdit.ts';
import {
  hashtagsOfTitle,
  listingContentOfCreationRequest,
  listingEditBodyOf,
} from './yahooFurimaListingBodies.ts';

test.each([
  ['青い　服・M', ['青い']],
  ['セーター', ['セーター']],
  ['服', []],
  [Array(12).fill('白い').join('、'), Array(10).fill('白い')],
])('the hashtags of %s', (title, hashtags) => {
  expect(hashtagsOfTitle(title)).toEqual(hashtags);
});

test('the same content has the same token, whatever its UUID', () => {
  const tokenOf = (title: string, uuid: string) =>
    listingContentOfCreationRequest(listingCreationRequest({ title, uuid, lang: 'ja' }, 'crumb'));
  expect(tokenOf('皿', '1')).toBe(tokenOf('皿', '2'));
  expect(tokenOf('皿', '1')).not.toBe(tokenOf('椀', '1'));
});

const ON_PAGE = {
  title: '皿',
  description: '',
  images: ['https://images.example/1.jpg'],
  specs: [{ id: 7, specRefs: [71] }],
  productCategoryId: 10,
  shipVendor: 'YAMATO',
  timeToShip: 'ONE_TO_TWO_DAYS',
  shippingPref: 'TOKYO',
  itemStatus: 'NEW',
  price: 900,
  hashtags: [],
  catalogId: null,
  brandId: 5,
};

const editOf = (listingFields: Readonly<Record<string, unknown>>) =>
  yahooFurimaContentEditOf({
    pageItemValues: [{ item: ContentItem.LISTING_FIELDS, listingFields }],
    variations: [],
  });

test.each([
  ['keeps what is not chosen', { category_id: '10' }, { specs: ON_PAGE.specs, brandId: 5 }],
  ['drops the specs of the old category', { category_id: 11 }, { specs: [], brandId: 5 }],
  [
    'clears a brand chosen as none',
    { category_id: 10, brand: { kind: 'NONE' } },
    { specs: ON_PAGE.specs, brandId: undefined },
  ],
])('an edit %s', (_, listingFields, expected) => {
  const listing = listingContentToSendOf(
    ON_PAGE,
    editOf({ ship_vendor: 'YAMATO', ...listingFields }),
  );
  const { brandId, specs } = listing ? listingEditBodyOf(listing) : {};
  expect({ brandId, specs }).toEqual(expected);
});

test.each([
  [{ category_id: 'x', ship_vendor: 'YAMATO' }, 'category_id'],
  [{ category_id: 10 }, 'ship_vendor'],
  [{ category_id: 10, ship_vendor: 'YAMATO', specs: {} }, 'specs'],
  [{ category_id: 10, ship_vendor: 'YAMATO', brand: { brandId: 'x' } }, 'brand'],
])('%j is refused before any request', (listingFields, fieldName) => {
  expect(() => editOf(listingFields)).toThrow(
    expect.objectContaining({
      errorNumber: 'E-ADAPTER-408',
      messageValues: expect.objectContaining({ fieldName }),
    }),
  );
});
