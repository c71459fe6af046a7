import { expect, test } from 'vitest';
import {
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import {
  answeredQuestionOf,
  answerStateOf,
  nextQuestionOfListing,
  type ReviewAnswer,
  SameItemAnswer,
  sameItemGroupsOf,
  withAnswer,
  withDifferentFromAll,
} from './sameItemAnswers.ts';
import { allCounterpartsOf, planSameItemReview } from './sameItemReviewPlan.ts';
import { settleSameItemReview } from './sameItemSettlement.ts';

const linked = sampleListing(1, 'MERCARI', {
  similarExistingProducts: [{ ...similarProduct(7, 'デニム'), ...productFacts(3000) }],
});
const bundled = sampleListing(2, 'RAKUMA', {
  price: 3200,
  similarListingSnapshots: [similarListing(3)],
});
const source = sampleListing(3, 'MERCARI', { price: 3000 });
const linkedBefore = sampleListing(4, 'MERCARI', {
  similarExistingProducts: [similarProduct(8, 'シャツ', true)],
});
const plain = sampleListing(5, 'MERCARI');
const undecided = sampleListing(6, 'MERCARI', {
  similarExistingProducts: [similarProduct(9, 'デニム')],
});

const plan = planSameItemReview({
  targets: [linked, bundled, source, linkedBefore, plain, undecided],
  shownListings: [linked, bundled, source, linkedBefore, plain, undecided],
  platforms: SAMPLE_PLATFORMS,
  traits: SAMPLE_TRAITS,
});
const answers = withDifferentFromAll(
  plan,
  [linked, bundled].flatMap((listing) =>
    allCounterpartsOf(plan, listing).map((counterpart) =>
      answeredQuestionOf({ listing, counterpart }, SameItemAnswer.SAME_ITEM),
    ),
  ),
  linkedBefore,
);
const readyLinkTo = (productId: number) =>
  new Map([
    [
      '1:item-1',
      {
        productId,
        linkVariations: [{ externalVariantId: 'item-1', variationId: 11 }],
        zeroStockAnswers: [],
      },
    ],
  ]);

test('answers become links, bundles and new products; what is undecided stays behind', () => {
  const settlement = settleSameItemReview({
    reviewPlan: plan,
    answers,
    linkReadinessByListing: readyLinkTo(7),
  });
  expect(settlement.importItems).toMatchObject([
    { isNewProductConfirmed: false, importRequests: [{ linkTargetProductId: 7 }] },
    {
      isNewProductConfirmed: true,
      sourceListing: { externalItemId: 'item-3' },
      importRequests: [{ externalItemId: 'item-2' }, { externalItemId: 'item-3' }],
    },
    { isNewProductConfirmed: true, isPreviouslyLinkedListingConfirmed: true },
    { isNewProductConfirmed: false, importRequests: [{ externalItemId: 'item-5' }] },
  ]);
  expect(settlement.deferredListingIdentityTexts).toEqual(['1:item-6']);
  expect(settlement.counts).toEqual({
    bundledGroupCount: 1,
    bundledListingCount: 2,
    linkedListingCount: 1,
    newProductListingCount: 2,
    deferredListingCount: 1,
    createdProductCount: 3,
    sentListingCount: 5,
    priceDifferingGroupCount: 2,
  });
  expect([...settlement.priceDifferingNames.values()]).toHaveLength(2);
});

test('a link that was made ready for another product is not used', () => {
  const { deferredListingIdentityTexts } = settleSameItemReview({
    reviewPlan: plan,
    answers,
    linkReadinessByListing: readyLinkTo(8),
  });
  expect(deferredListingIdentityTexts).toEqual(['1:item-1', '1:item-6']);
});

function productFacts(price: number) {
  return {
    price,
    coverImageUrl: null,
    stockQuantity: 1,
    listedPlatformCodes: [],
    titleMatch: null,
  };
}

test.each(['products', 'listings'])(
  'each of many listings of one title finds its own among as many %s',
  (counterparts) => {
    const ids = [1, 2, 3, 4, 5, 6, 7];
    const areProducts = counterparts === 'products';
    const shown = { similarExistingProducts: ids.map((id) => similarProduct(id, 'ケース')) };
    const alike = {
      similarListingSnapshots: [...ids, ...ids.map((id) => id + 7)].map(similarListing),
    };
    const onRakuma = ids.map((id) => sampleListing(id, 'RAKUMA', areProducts ? shown : alike));
    const onMercari = ids.map((id) => sampleListing(id + 7, 'MERCARI', alike));
    const targets = areProducts ? onRakuma : [...onRakuma, ...onMercari];
    const casesPlan = planSameItemReview({ ...plan.facts, shownListings: targets, targets });
    const given = targets.reduce<readonly ReviewAnswer[]>((earlier, listing) => {
      const question = nextQuestionOfListing(answerStateOf(casesPlan, earlier), listing);
      return question
        ? withAnswer(casesPlan, earlier, question, SameItemAnswer.SAME_ITEM)
        : earlier;
    }, []);
    const groups = sameItemGroupsOf(answerStateOf(casesPlan, given));
    expect(groups).toHaveLength(7);
    expect(groups.every((one) => one.productId !== null || one.listings.length === 2)).toBe(true);
  },
);
