import { expect, test } from 'vitest';
import {
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { withPagePairsMerged } from './reviewStages.ts';
import { answerStateOf, SameItemAnswer, sameItemGroupsOf } from './sameItemAnswers.ts';
import { listingIdentityTextOf, planSameItemReview } from './sameItemReviewPlan.ts';

test('a pair goes to the product that one of its listings was said to be before', () => {
  const similar = { similarExistingProducts: [similarProduct(7, 'デニム')] };
  const left = sampleListing(1, 'MERCARI', { ...similar, nearCertainSameItemListingSnapshotId: 2 });
  const right = sampleListing(2, 'RAKUMA', { ...similar, nearCertainSameItemListingSnapshotId: 1 });
  const plan = planSameItemReview({
    targets: [left, right],
    shownListings: [left, right],
    platforms: SAMPLE_PLATFORMS,
    traits: SAMPLE_TRAITS,
  });
  for (const decided of [[left], [right], [left, right]]) {
    const answers = decided.map((listing) => ({
      listing,
      counterpartIdentityText: 'product:7',
      answer: SameItemAnswer.SAME_ITEM,
    }));
    const ticked = new Set([listingIdentityTextOf(left)]);
    const merged = withPagePairsMerged(plan, answers, 0, ticked);
    expect(sameItemGroupsOf(answerStateOf(plan, merged))).toMatchObject([
      { productId: 7, listings: [{}, {}] },
    ]);
  }
});
