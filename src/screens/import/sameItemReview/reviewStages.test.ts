import { expect, test } from 'vitest';
import {
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { selectedPairsOfPage, withPagePairsMerged } from './reviewStages.ts';
import {
  answerStateOf,
  isListingPending,
  SameItemAnswer,
  sameItemGroupsOf,
} from './sameItemAnswers.ts';
import {
  listingIdentityTextOf,
  listingMemberTextOf,
  planSameItemReview,
} from './sameItemReviewPlan.ts';

test('a pair goes to the product that one of its listings was said to be before', () => {
  const left = sampleListing(1, 'MERCARI', {
    nearCertainSameItemListingSnapshotId: 2,
    similarListingSnapshots: [2, 3].map(similarListing),
  });
  const right = sampleListing(2, 'RAKUMA', {
    nearCertainSameItemListingSnapshotId: 1,
    similarListingSnapshots: [1, 3].map(similarListing),
  });
  const ofProduct = sampleListing(3, 'MERCARI_SHOPS', {
    similarExistingProducts: [similarProduct(7, 'デニム')],
  });
  const targets = [left, right, ofProduct];
  const plan = planSameItemReview({
    targets,
    shownListings: targets,
    platforms: SAMPLE_PLATFORMS,
    traits: SAMPLE_TRAITS,
  });
  for (const decided of [[left], [right], [left, right]]) {
    const answers = [
      { listing: ofProduct, counterpartIdentityText: 'product:7' },
      ...decided.map((listing) => ({
        listing,
        counterpartIdentityText: listingMemberTextOf(ofProduct),
      })),
    ].map((one) => ({ ...one, answer: SameItemAnswer.SAME_ITEM }));
    const ticked = new Set([listingIdentityTextOf(left)]);
    const merged = withPagePairsMerged(plan, answers, 0, ticked);
    expect(sameItemGroupsOf(answerStateOf(plan, merged))).toMatchObject([
      { productId: 7, listings: [{}, {}, {}] },
    ]);
  }
});

test('a gathered pair waits for no other candidate, also when a third listing had joined it', () => {
  const left = sampleListing(1, 'MERCARI', {
    nearCertainSameItemListingSnapshotId: 2,
    similarListingSnapshots: [2, 3].map(similarListing),
  });
  const right = sampleListing(2, 'RAKUMA', {
    nearCertainSameItemListingSnapshotId: 1,
    similarListingSnapshots: [1, 3].map(similarListing),
  });
  const third = sampleListing(3, 'MERCARI_SHOPS', {
    similarListingSnapshots: [1, 2].map(similarListing),
  });
  const targets = [left, right, third];
  const plan = planSameItemReview({
    targets,
    shownListings: targets,
    platforms: SAMPLE_PLATFORMS,
    traits: SAMPLE_TRAITS,
  });
  const sameItems = [
    [right, third],
    [third, left],
  ] as const;
  const answers = sameItems.map(([listing, counterpart]) => ({
    listing,
    counterpartIdentityText: listingMemberTextOf(counterpart),
    answer: SameItemAnswer.SAME_ITEM,
  }));
  const ticked = new Set([listingIdentityTextOf(left)]);
  const merged = withPagePairsMerged(plan, answers, 0, ticked);
  expect(selectedPairsOfPage(plan, merged, 0)).toEqual(ticked);
  const state = answerStateOf(plan, merged);
  expect(sameItemGroupsOf(state)).toMatchObject([{ listings: [{}, {}, {}] }]);
  expect(targets.filter((target) => isListingPending(state, target))).toEqual([]);
});
