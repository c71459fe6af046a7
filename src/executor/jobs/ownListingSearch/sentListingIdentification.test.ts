import { expect, test } from 'vitest';
import { type ListingSeen, pointListedTimeOf } from '../shared/listingSearchWindow.ts';
import {
  identifySentListing,
  listingsToReadImageReferenceOf,
  type SentListingSearch,
} from './sentListingIdentification.ts';

const start = new Date('2026-04-01T12:00:00.500Z');
const seen = (
  externalItemId: string,
  secondsAfterStart: number | null,
  changes: Partial<ListingSeen> = {},
): ListingSeen => ({
  externalItemId,
  urlId: null,
  title: 'デニム　ジャケット',
  listedTimeRange:
    secondsAfterStart === null
      ? null
      : pointListedTimeOf(new Date(start.getTime() + secondsAfterStart * 1000)),
  imageReferencesOnPlatform: null,
  ...changes,
});
const searchOf = (
  listingsSeen: readonly ListingSeen[],
  changes: Partial<SentListingSearch> = {},
): SentListingSearch => ({
  sentTitle: ' デニム ジャケット ',
  sentImageReferences: [],
  searchWindow: { startsAt: start, endsAt: null, unsettledSecondsBeforeStart: 3600 },
  listingsSeen,
  recordedExternalItemIds: new Set(['known']),
  ...changes,
});
const marked = { sentImageReferences: ['mark'] };
const withMark = { imageReferencesOnPlatform: ['mark'], title: '別の題名' };
const withoutMark = { imageReferencesOnPlatform: [] };

test.each<[string, SentListingSearch, readonly string[] | string, boolean?]>([
  ['nothing read', searchOf([]), [], true],
  ['in the start’s second', searchOf([seen('a', -0.4)]), ['a'], false],
  ['within the unsettled hour', searchOf([seen('a', -3600)]), [], false],
  ['older', searchOf([seen('a', -3601)]), [], true],
  ['another title', searchOf([seen('a', 1, { title: 'デニムジャケット' })]), [], true],
  ['the same item on two pages', searchOf([seen('a', 1), seen('a', 1)]), ['a'], false],
  ['two of one title', searchOf([seen('a', 1), seen('b', 2)]), ['a', 'b'], false],
  ['known as another listing', searchOf([seen('known', 1)]), [], false],
  ['a listed time missing', searchOf([seen('a', null)]), 'LISTED_TIME_NOT_READ'],
  ['an image missing', searchOf([seen('a', 1)], marked), 'IMAGE_REFERENCE_NOT_READ'],
  ['renamed, found by its mark', searchOf([seen('a', -9000, withMark)], marked), ['a'], false],
  ['same title, other image', searchOf([seen('a', 1, withoutMark)], marked), [], false],
])('%s', (_name, search, expected, isAbsent) => {
  const identification = identifySentListing(search);
  if (!('candidates' in identification)) return expect(identification.kind).toBe(expected);
  expect(identification.candidates.map(({ externalItemId }) => externalItemId)).toEqual(expected);
  expect(identification.isAbsent).toBe(isAbsent);
});

test('image references are read for ten listings, and for none of eleven', () => {
  const listings = (count: number) =>
    Array.from({ length: count }, (_, index) => seen(`${index}`, 1));
  expect(listingsToReadImageReferenceOf(searchOf(listings(10), marked))).toHaveLength(10);
  expect(listingsToReadImageReferenceOf(searchOf(listings(11), marked))).toHaveLength(0);
});

test('a listed time range with its ends reversed is told', () => {
  const reversed = { earliestListedAt: start, latestListedAt: new Date(0) };
  const search = searchOf([seen('a', 1, { title: '別', listedTimeRange: reversed })]);
  expect(() => identifySentListing(search)).toThrow('E-JOB-805');
});
