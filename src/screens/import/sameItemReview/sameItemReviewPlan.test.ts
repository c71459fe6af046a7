import { expect, test } from 'vitest';
import type { ListingSnapshot } from '#screens/server/imports/listingSnapshots.ts';
import {
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { answerStateOf, questionedCounterpartsOf } from './sameItemAnswers.ts';
import {
  allCounterpartsOf,
  counterpartIdentityTextOf,
  planSameItemReview,
} from './sameItemReviewPlan.ts';

const planOf = (targets: readonly ListingSnapshot[], shownListings = targets) =>
  planSameItemReview({
    targets,
    shownListings,
    platforms: SAMPLE_PLATFORMS,
    traits: SAMPLE_TRAITS,
  });

const knownProduct = (
  productId: number,
  facts: { stockQuantity?: number; listedPlatformCodes?: string[] },
) => ({
  ...similarProduct(productId, 'デニム'),
  price: 3000,
  coverImageUrl: null,
  titleMatch: null,
  stockQuantity: 1,
  listedPlatformCodes: [],
  ...facts,
});

test('the likeliest counterparts are asked about first; taken listings are none', () => {
  const timeOf = (hour: number) => new Date(Date.UTC(2026, 1, 1, hour));
  const target = sampleListing(1, 'MERCARI', {
    price: 3000,
    platformListedAt: timeOf(10),
    similarExistingProducts: [
      knownProduct(5, { listedPlatformCodes: ['MERCARI'] }),
      knownProduct(6, { stockQuantity: 0 }),
      knownProduct(7, {}),
    ],
    similarListingSnapshots: [2, 3, 4, 5, 6, 7, 8, 99].map(similarListing),
  });
  const shown = [
    sampleListing(2, 'RAKUMA', { price: 2800, platformListedAt: timeOf(11) }),
    sampleListing(3, 'RAKUMA', { price: 3000, platformListedAt: null }),
    sampleListing(4, 'RAKUMA', { price: 3000, platformListedAt: timeOf(16) }),
    sampleListing(5, 'RAKUMA', { isImported: true }),
    sampleListing(6, 'RAKUMA', { isImportInProgress: true }),
    sampleListing(7, 'RAKUMA', { price: 2800, platformListedAt: timeOf(9) }),
    sampleListing(8, 'RAKUMA', { price: 3000, platformListedAt: timeOf(5) }),
  ];
  const plan = planOf([target], [target, ...shown]);
  const texts = allCounterpartsOf(plan, target).map(counterpartIdentityTextOf);
  expect(texts).toEqual([
    'product:7',
    'product:6',
    'product:5',
    ...[8, 4, 3, 2, 7].map((id) => `listing:3:item-${id}`),
  ]);
  expect(questionedCounterpartsOf(answerStateOf(plan, []), target)).toHaveLength(5);
});

test('a pair is marked from both sides, of two marketplaces without variations, and like no product', () => {
  const mateOf = (nearCertainSameItemListingSnapshotId: number) => ({
    nearCertainSameItemListingSnapshotId,
  });
  const cases = [
    [sampleListing(1, 'RAKUMA', mateOf(2)), sampleListing(2, 'MERCARI', mateOf(1))],
    [sampleListing(1, 'RAKUMA', mateOf(2)), sampleListing(2, 'MERCARI', mateOf(3))],
    [sampleListing(1, 'MERCARI', mateOf(2)), sampleListing(2, 'MERCARI', mateOf(1))],
    [sampleListing(1, 'RAKUMA', mateOf(2)), sampleListing(2, 'MERCARI_SHOPS', mateOf(1))],
    [
      sampleListing(1, 'RAKUMA', mateOf(2)),
      sampleListing(2, 'MERCARI', {
        ...mateOf(1),
        similarExistingProducts: [similarProduct(7, 'デニム')],
      }),
    ],
  ];
  expect(
    cases.map((targets) =>
      planOf(targets).nearCertainPairs.map(({ leftListing }) => leftListing.platformCode),
    ),
  ).toEqual([['MERCARI'], [], [], [], []]);
});
