import { expect, test } from 'vitest';
import {
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { FollowUpKind, followUpOfSameAnswer, listingsNeedingLinkReading } from './linkReadiness.ts';
import {
  afterPageDone,
  afterQuestionAnswered,
  afterQuestionSkipped,
  confirmationWhenNoQuestion,
  currentQuestionOf,
  pairPagesOf,
  previousStepOf,
  type ReviewProgress,
  ReviewStage,
  selectedPairsOfPage,
  startSameItemReview,
  withPagePairsMerged,
} from './reviewStages.ts';
import {
  answerOfQuestion,
  answerStateOf,
  type ReviewAnswer,
  SameItemAnswer,
  withAnswer,
  withDifferentFromAll,
} from './sameItemAnswers.ts';
import {
  listingIdentityTextOf,
  planSameItemReview,
  type SameItemReviewPlan,
} from './sameItemReviewPlan.ts';
import { settleSameItemReview } from './sameItemSettlement.ts';

type Random = (limit: number) => number;

/** The same numbers for the same seed. */
function randomOf(seed: number): Random {
  let state = seed;
  return (limit) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((state / 0x80000000) * limit);
  };
}

/** Up to ten listings that resemble each other and three products at random. */
function planOf(random: Random): SameItemReviewPlan {
  const ids = Array.from({ length: 2 + random(9) }, (_, index) => index + 1);
  const resembling = new Set(
    ids.flatMap((one) =>
      ids.filter((other) => other < one && random(3) === 0).map((other) => `${other} ${one}`),
    ),
  );
  const mateOf = (id: number) => (id % 2 === 0 ? id - 1 : id + 1);
  const pairedIds = new Set(
    ids.filter((id) => id % 2 === 0 && random(2) === 0).flatMap((id) => [id, id - 1]),
  );
  const targets = ids.map((id) =>
    sampleListing(id, SAMPLE_PLATFORMS[random(SAMPLE_PLATFORMS.length)]?.platformCode, {
      price: 1000 * (1 + random(2)),
      nearCertainSameItemListingSnapshotId: pairedIds.has(id) ? mateOf(id) : null,
      similarExistingProducts: [101, 102, 103]
        .filter(() => random(8) === 0)
        .map((productId) => similarProduct(productId, 'デニム')),
      similarListingSnapshots: ids
        .filter((other) => resembling.has(`${Math.min(id, other)} ${Math.max(id, other)}`))
        .map(similarListing),
    }),
  );
  return planSameItemReview({
    targets,
    shownListings: targets,
    platforms: SAMPLE_PLATFORMS,
    // With none, every marketplace shows one variation to a page.
    traits: random(2) === 0 ? SAMPLE_TRAITS : [],
  });
}

/** A seller who goes back at times, and skips and leaves out pairs unless `isDiligent`. */
function answersOfSeller(
  random: Random,
  plan: SameItemReviewPlan,
  isDiligent: boolean,
): readonly ReviewAnswer[] {
  let answers: readonly ReviewAnswer[] = [];
  let progress = startSameItemReview(plan, answers);
  const moveTo = (next: ReviewProgress) => {
    progress = confirmationWhenNoQuestion(plan, answerStateOf(plan, answers), next);
  };
  for (let step = 0; progress.stage !== ReviewStage.CONFIRMATION; step += 1) {
    expect(step, 'the questions come to an end').toBeLessThan(500);
    if (step < 60 && random(5) < 2) {
      progress = previousStepOf(progress);
    } else if (progress.stage === ReviewStage.PAIR_PAGE) {
      const pairs = pairPagesOf(plan)[progress.pageIndex] ?? [];
      const ticked = pairs.filter(() => isDiligent || random(2) === 0);
      const leftTexts = new Set(
        ticked.map(({ leftListing }) => listingIdentityTextOf(leftListing)),
      );
      answers = withPagePairsMerged(plan, answers, progress.pageIndex, leftTexts);
      expect(selectedPairsOfPage(plan, answers, progress.pageIndex)).toEqual(leftTexts);
      progress = afterPageDone(plan, answers, progress);
    } else {
      const state = answerStateOf(plan, answers);
      const question = currentQuestionOf(plan, state, progress);
      if (!question) throw new Error('Nothing is asked, and nothing confirmed.');
      const canBeSame =
        followUpOfSameAnswer(question, plan.facts.traits, state).kind !==
        FollowUpKind.NEEDS_ONE_BY_ONE;
      const choice = random(isDiligent ? 4 : 6);
      if (choice > 3) {
        moveTo(afterQuestionSkipped(progress, question));
        continue;
      }
      if (choice === 0) {
        answers = withDifferentFromAll(plan, answers, question.listing);
      } else {
        const answer =
          choice > 1 && canBeSame ? SameItemAnswer.SAME_ITEM : SameItemAnswer.DIFFERENT_ITEM;
        answers = withAnswer(plan, answers, question, answer);
        expect(answerOfQuestion({ answers }, question), 'the last answer holds').toBe(answer);
      }
      moveTo(afterQuestionAnswered(progress, question));
    }
  }
  return answers;
}

test('whatever sellers answer, each listing goes in once, and only with what may be one item', () => {
  for (let seed = 1; seed <= 1500; seed += 1) {
    const random = randomOf(seed);
    const plan = planOf(random);
    const isDiligent = seed % 2 === 0;
    const answers = answersOfSeller(random, plan, isDiligent);
    const state = answerStateOf(plan, answers);
    expect(state.answers, `seed ${seed}: all kept answers count`).toEqual(answers);

    const readyLinks = new Map(
      listingsNeedingLinkReading(state, new Map()).map(({ listing, productId }) => [
        listingIdentityTextOf(listing),
        { productId, linkVariations: [], zeroStockAnswers: [] },
      ]),
    );
    const { deferredListingIdentityTexts, importItems } = settleSameItemReview({
      reviewPlan: plan,
      answers,
      linkReadinessByListing: readyLinks,
    });
    const sentTexts = importItems.flatMap(({ importRequests }) =>
      importRequests.map(listingIdentityTextOf),
    );
    const targetTexts = plan.facts.targets.map(listingIdentityTextOf);
    expect([...sentTexts, ...deferredListingIdentityTexts].toSorted(), `seed ${seed}`).toEqual(
      targetTexts.toSorted(),
    );
    if (isDiligent) expect(deferredListingIdentityTexts, `seed ${seed}`).toEqual([]);

    const productTexts = importItems.map(({ importRequests }, position) =>
      String(importRequests[0]?.linkTargetProductId ?? `new ${position}`),
    );
    const listingsOfProduct = Map.groupBy(
      importItems.flatMap(({ importRequests }, position) =>
        importRequests.map((request) => ({ request, productText: productTexts[position] })),
      ),
      ({ productText }) => productText,
    );
    for (const listings of listingsOfProduct.values()) {
      const accountIds = listings.map(({ request }) => request.platformAccountId);
      expect(new Set(accountIds).size, `seed ${seed}: one listing a marketplace`).toBe(
        accountIds.length,
      );
    }
    for (const { answer, counterpartIdentityText, listing } of answers) {
      const groupOf = (memberText: string) => state.groupsByMember.get(memberText);
      expect(
        groupOf(`listing:${listingIdentityTextOf(listing)}`) === groupOf(counterpartIdentityText),
        `seed ${seed}: ${counterpartIdentityText} ${answer}`,
      ).toBe(answer === SameItemAnswer.SAME_ITEM);
    }
  }
});
