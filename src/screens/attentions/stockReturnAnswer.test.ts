import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { PageStopCause } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  type CancellationQuestion,
  CancellationQuestionKind,
  StockReturnChoice,
  stockReturnQuestionTextOf,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import {
  samplePageOf,
  samplePlatformProductOf,
} from '#screens/product/platforms/samplePlatformProduct.ts';
import {
  EMPTY_STOCK_RETURN_INPUT,
  isAnswerableAsSeen,
  type StockReturnInput,
  stockReturnAnswerOf,
  stockReturnInputAfterComponentChoice,
  stockReturnInputAfterListingChoice,
  stockReturnInputAfterStockChoice,
  stockReturnListingOffersOf,
  stockReturnSellingNoteOf,
  stockReturnUnsendableReasonOf,
} from './stockReturnAnswer.ts';

const { RETURN_STOCK, KEEP_STOCK } = StockReturnChoice;
const variation = (variationId: number, stock = 0) => ({
  variationId,
  productName: '靴',
  variationName: `${variationId}`,
  stock,
});
const [SOLD, FIRST, SECOND] = [variation(1), variation(2), variation(3)];

/** Each variation can be listed on one marketplace, under the switch with its id. */
const QUESTION: CancellationQuestion = {
  questionKind: CancellationQuestionKind.ASK_WHETHER_TO_RETURN_STOCK,
  cancelledQuantity: 1,
  soldVariation: SOLD,
  isSoldVariationDeleted: false,
  isBundleVariation: false,
  returnDestinations: [],
  componentReturnQuestions: [],
  listingSwitchChoices: [SOLD, FIRST, SECOND].map((one) => ({
    listingSwitchId: one.variationId,
    variation: one,
    platformAccountId: 1,
    platformCode: 'RAKUMA',
  })),
};
const DELETED: CancellationQuestion = {
  ...QUESTION,
  questionKind: CancellationQuestionKind.ASK_WHERE_TO_RETURN_STOCK,
  isSoldVariationDeleted: true,
  returnDestinations: [FIRST, SECOND],
};
const BUNDLE: CancellationQuestion = {
  ...QUESTION,
  isBundleVariation: true,
  componentReturnQuestions: [
    {
      componentVariation: variation(8),
      returnDestinations: [FIRST, SECOND],
    },
    { componentVariation: variation(9), returnDestinations: [] },
  ],
};

function inputWith(
  stockReturnChoice: StockReturnChoice | null,
  others: Partial<StockReturnInput> = {},
): StockReturnInput {
  return { ...EMPTY_STOCK_RETURN_INPUT, stockReturnChoice, ...others };
}

test.each([
  { name: 'nothing chosen', question: QUESTION, input: inputWith(null), listable: [] },
  { name: 'returned', question: QUESTION, input: inputWith(RETURN_STOCK), listable: [1] },
  { name: 'kept, none left', question: QUESTION, input: inputWith(KEEP_STOCK), listable: [] },
  {
    name: 'kept, some left',
    question: { ...QUESTION, soldVariation: variation(1, 2) },
    input: inputWith(KEEP_STOCK),
    listable: [1],
  },
  {
    name: 'only asked to list again',
    question: { ...QUESTION, questionKind: CancellationQuestionKind.ASK_WHETHER_TO_RELIST },
    input: inputWith(null),
    listable: [1, 2, 3],
  },
  {
    name: 'returned to another variation',
    question: DELETED,
    input: inputWith(RETURN_STOCK, { returnDestinationVariationId: 3 }),
    listable: [3],
  },
  {
    name: 'a bundle, its component returned to another variation',
    question: BUNDLE,
    input: inputWith(RETURN_STOCK, {
      componentReturnDestinations: [{ componentVariationId: 8, returnDestinationVariationId: 2 }],
    }),
    listable: [1, 2],
  },
  { name: 'a bundle, kept', question: BUNDLE, input: inputWith(KEEP_STOCK), listable: [] },
  {
    name: 'a bundle with a deleted component, kept',
    question: { ...BUNDLE, questionKind: CancellationQuestionKind.ASK_WHERE_TO_RETURN_STOCK },
    input: inputWith(KEEP_STOCK),
    listable: [1],
  },
])('can be listed again: $name', ({ question, input, listable }) => {
  const offers = stockReturnListingOffersOf(question, input, []);
  expect(offers.map(({ listingSwitchId }) => listingSwitchId)).toEqual(listable);
});

test('who has put the piece back by hand sees that it would count twice', () => {
  const restored = { ...QUESTION, soldVariation: variation(1, 1) };
  expect(stockReturnQuestionTextOf(restored)).toMatch(/今の在庫は 1 で、戻すと 2 になります。$/);
  const restoredBundle = { ...BUNDLE, returnDestinations: [variation(2, 1), variation(3, 0)] };
  expect(stockReturnQuestionTextOf(restoredBundle)).toMatch(/今の在庫は、\S+ .* が 1 です。$/);
  for (const question of [QUESTION, BUNDLE]) {
    expect(stockReturnQuestionTextOf(question)).not.toContain('今の在庫');
  }
});

test('an answer lists nothing that an earlier choice had opened', () => {
  let input = stockReturnInputAfterStockChoice(EMPTY_STOCK_RETURN_INPUT, RETURN_STOCK);
  expect(stockReturnUnsendableReasonOf(DELETED, input)).toBe('在庫を戻す先を選んでください。');
  input = stockReturnInputAfterListingChoice(
    { ...input, returnDestinationVariationId: 2 },
    2,
    true,
  );
  expect(stockReturnAnswerOf(DELETED, input).listingSwitchIdsToList).toEqual([2]);
  input = { ...input, returnDestinationVariationId: 3 };
  expect(stockReturnAnswerOf(DELETED, input)).toEqual({
    stockReturnChoice: RETURN_STOCK,
    returnDestinationVariationId: 3,
    componentReturnDestinations: [],
    listingSwitchIdsToList: [],
  });
  expect(stockReturnInputAfterStockChoice(input, KEEP_STOCK).listingSwitchIdsToList).toEqual([]);
});

test.each<[string, Partial<CancellationQuestion>, boolean]>([
  [
    'another size is listed',
    { listingSwitchChoices: QUESTION.listingSwitchChoices.slice(0, 2) },
    true,
  ],
  ['it is on sale there', { listingSwitchChoices: QUESTION.listingSwitchChoices.slice(1) }, false],
  ['it was put back by hand', { soldVariation: variation(1, 1) }, false],
])('whether an answer holds when %s meanwhile', (_name, changes, holds) => {
  const latest = { ...QUESTION, ...changes };
  expect(isAnswerableAsSeen(QUESTION, latest, inputWith(RETURN_STOCK))).toBe(holds);
});

test('a bundle asks for each component that has somewhere to go', () => {
  const returned = inputWith(RETURN_STOCK);
  expect(stockReturnUnsendableReasonOf(BUNDLE, returned)).not.toBeNull();
  const kept = stockReturnInputAfterComponentChoice(returned, {
    componentVariationId: 8,
    returnDestinationVariationId: null,
  });
  expect(stockReturnUnsendableReasonOf(BUNDLE, kept)).toBeNull();
  expect(stockReturnAnswerOf(BUNDLE, kept).componentReturnDestinations).toEqual([
    { componentVariationId: 8, returnDestinationVariationId: null },
    { componentVariationId: 9, returnDestinationVariationId: null },
  ]);
});

test('the seller is told where each piece that comes back is sold at once', () => {
  /** Its sold-out page is still there on Mercari Shops. */
  const productSelling = (variationId: number) =>
    samplePlatformProductOf({
      MERCARI_SHOPS: {
        listingSwitches: [{ variationId }],
        listingPages: [
          samplePageOf({
            state: PageState.PAUSED,
            stopCause: PageStopCause.STOCK_OUT,
            listedVariations: [
              {
                listedVariationId: 4,
                variationId,
                variationName: null,
                isRemoved: false,
                isListingSwitchOn: true,
                variationStock: 0,
              },
            ],
          }),
        ],
      },
      RAKUMA: { listingSwitches: [{ variationId }] },
    });
  const products = [1, 2, 3, 4].map(productSelling);
  const noteOf = (question: CancellationQuestion, input: StockReturnInput) =>
    stockReturnSellingNoteOf(question, input, products, [
      { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
    ]);
  expect(noteOf(QUESTION, inputWith(RETURN_STOCK))).toMatch(/^メルカリShops: .*販売を再開します/);
  expect(noteOf(QUESTION, inputWith(KEEP_STOCK))).toBeNull();
  const inStock = { ...QUESTION, soldVariation: variation(1, 2) };
  expect(noteOf(inStock, inputWith(RETURN_STOCK))).toBeNull();
  // One piece goes back to FIRST, one to a variation on sale already, and that of a deleted one to SECOND.
  const bundle = {
    ...BUNDLE,
    soldVariation: variation(7),
    returnDestinations: [FIRST, variation(4, 1)],
  };
  const componentReturnDestinations = [
    { componentVariationId: 8, returnDestinationVariationId: SECOND.variationId },
  ];
  expect(noteOf(bundle, inputWith(RETURN_STOCK, { componentReturnDestinations }))).toMatch(
    /^メルカリShops（靴 2）・メルカリShops（靴 3）: /,
  );
});
