import { expect, test } from 'vitest';
import { ZeroStockLinkChoice } from '#screens/server/imports/zeroStockQuestions.ts';
import {
  done,
  NOT_REACHED,
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleImportPorts,
  sampleListing,
  similarListing,
  similarProduct,
} from '../sampleImportScreen.ts';
import { readReviewConfirmation } from './reviewConfirmation.ts';
import { answeredQuestionOf, SameItemAnswer } from './sameItemAnswers.ts';
import { allCounterpartsOf, planSameItemReview } from './sameItemReviewPlan.ts';

const linked = sampleListing(1, 'MERCARI', {
  similarExistingProducts: [similarProduct(7, 'デニム')],
});
const joined = sampleListing(2, 'RAKUMA', { similarListingSnapshots: [similarListing(1)] });
const listings = [linked, joined];
const plan = planSameItemReview({
  targets: listings,
  shownListings: listings,
  platforms: SAMPLE_PLATFORMS,
  traits: SAMPLE_TRAITS,
});
const zeroStockAnswers = [
  {
    variationId: 11,
    choice: ZeroStockLinkChoice.RESTOCK_AND_KEEP_LISTING,
    restockQuantity: 3,
  },
];
const decisions = {
  answers: listings.flatMap((listing) =>
    allCounterpartsOf(plan, listing).map((counterpart) =>
      answeredQuestionOf({ listing, counterpart }, SameItemAnswer.SAME_ITEM),
    ),
  ),
  readinessByListing: new Map([
    [
      '1:item-1',
      {
        productId: 7,
        linkVariations: [{ externalVariantId: 'item-1', variationId: 11 }],
        zeroStockAnswers,
      },
    ],
  ]),
};

test('a listing follows another one to its product, with the same answer about its stock', async () => {
  const { serverPort } = sampleImportPorts(listings, {
    readLinkTargetProduct: (productId) =>
      done({ productId, name: 'デニム', variations: [{ variationId: 11, name: null, stock: 0 }] }),
  });
  const { confirmation } = await readReviewConfirmation({ serverPort }, plan, decisions);
  expect(confirmation.settlement.importItems).toMatchObject([
    {
      zeroStockLinkAnswers: zeroStockAnswers,
      importRequests: [{ externalItemId: 'item-2', linkTargetProductId: 7 }],
    },
    { zeroStockLinkAnswers: zeroStockAnswers, importRequests: [{ externalItemId: 'item-1' }] },
  ]);
});

test('a listing whose product could not be read is asked about again', async () => {
  const { serverPort } = sampleImportPorts(listings, {
    readLinkTargetProduct: async () => NOT_REACHED,
  });
  const reading = await readReviewConfirmation({ serverPort }, plan, decisions);
  expect(reading.confirmation).toMatchObject({
    newlyPendingCount: 1,
    settlement: {
      importItems: [{ importRequests: [{ externalItemId: 'item-1' }] }],
      deferredListingIdentityTexts: ['3:item-2'],
    },
  });
  expect(reading.decisions.answers).toHaveLength(1);
});
