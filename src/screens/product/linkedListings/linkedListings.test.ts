import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  ContentItem,
  PageStopCause,
  ProductState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  initialRelinkChoicesOf,
  isRelinkOffered,
  isSourceListingQuestionAsked,
  relinkChoiceNoticeOf,
  relinkingAnswerOutcomeOf,
} from '#screens/listingLinks/listingPageRelinking.ts';
import {
  sampleListedVariationOf as rowOf,
  sampleLinkedProductWith,
} from '#screens/listingLinks/sampleLinkedProduct.ts';
import { samplePageOf, samplePlatformProductOf } from '../platforms/samplePlatformProduct.ts';
import { listedTitleOf, listingPageLinkOf } from './listingPageLink.ts';
import {
  initialStockTextsOf,
  isPrefilledStockHintShown,
  isSplitOffered,
  SplittingOutcomeKind,
  shownLinesOf,
  splitConfirmationOf,
  splitStocksOf,
  splittingOutcomeOf,
} from './listingPageSplitting.ts';
import {
  noticeOfFailedRelisting,
  relistConfirmationOf,
  relistingOrderedTextOf,
  relistUnavailableNoticeOf,
} from './relisting.ts';

const REFUSED = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'SOMETHING',
  errorNumber: 'E-SERVER-001',
} as const;

test.each([
  ['MERCARI', 'https://example.test/1', 'https://example.test/1'],
  ['MERCARI', null, undefined],
  ['RAKUMA', null, expect.stringMatching(/^https:\/\/[^/]+\/draft$/)],
  ['RAKUMA', '', undefined],
])('an item on %s with the address %j is opened at %j', (platformCode, publicUrl, url) => {
  expect(listingPageLinkOf({ publicUrl, platformCode, platformName: 'フリマ' })?.url).toEqual(url);
});

test.each([
  [null, null, 'コート'],
  ['紺のコート', null, '紺のコート'],
  [null, 'M', 'コート M'],
  ['紺のコート M', 'M', '紺のコート M'],
])(
  'a listing with the own title %j that sells the size %j is called %j',
  (titleOverride, size, title) => {
    const sample = samplePlatformProductOf({ MERCARI: { titleOverride } }, [size]);
    const product = { ...sample, name: 'コート' };
    const listedVariations = [rowOf({ variationId: product.variations[0]?.variationId ?? 0 })];
    const titles = product.listingSettings.map((one) =>
      listedTitleOf(product, one, samplePageOf({ listedVariations })),
    );
    expect(titles).toEqual([title]);
  },
);

test.each([
  { canRelink: true, canSplit: true },
  { row: { isListingSwitchOn: false }, canRelink: true, canSplit: false },
  { row: { variationStock: 0 }, canRelink: true, canSplit: false },
  { row: { variationStock: 0 }, platformHasQuantity: true, canRelink: true, canSplit: true },
  { row: { variationStock: 0, isRemoved: true }, canRelink: true, canSplit: true },
  { platformHasQuantity: null, canRelink: true, canSplit: false },
  { page: { state: PageState.ENDED }, canRelink: true, canSplit: false },
  { page: { state: PageState.PAUSED }, canRelink: true, canSplit: false },
  {
    page: { state: PageState.PAUSED, stopCause: PageStopCause.EXTERNAL },
    canRelink: true,
    canSplit: true,
  },
  { page: { listedVariations: [] }, canRelink: false, canSplit: false },
  { product: { state: ProductState.TRASHED }, canRelink: false, canSplit: false },
  {
    product: { bundlePage: { platformCode: 'MERCARI', components: [] } },
    canRelink: false,
    canSplit: false,
  },
])('what can be done with a listing: %j', ({ canRelink, canSplit, ...facts }) => {
  const product = { state: ProductState.ACTIVE, bundlePage: null, ...facts.product };
  const listingSetting = { releaseCause: null };
  const page = {
    state: PageState.OPEN,
    stopCause: PageStopCause.NONE,
    listedVariations: [rowOf(facts.row)],
    ...facts.page,
  };
  const { platformHasQuantity = false } = facts;
  expect(isRelinkOffered(product, listingSetting, page, true)).toBe(canRelink);
  expect(isSplitOffered({ product, listingSetting, page, platformHasQuantity }, true)).toBe(
    canSplit,
  );
});

test('the only row is linked to the only variation by itself', () => {
  const row = rowOf({ isRemoved: true });
  expect([...initialRelinkChoicesOf([row], [{ variationId: 8 }])]).toEqual([[51, 8]]);
  expect([...initialRelinkChoicesOf([row], [{ variationId: 8 }, { variationId: 9 }])]).toEqual([
    [51, null],
  ]);
});

test.each([
  { chosen: [8, null], isSecondRemoved: true, errorNumber: 'E-SCREEN-741' },
  { chosen: [8, 8], isSecondRemoved: false, errorNumber: 'E-SCREEN-742' },
  { chosen: [8, 8], isSecondRemoved: true, errorNumber: undefined },
  { chosen: [8, 9], isSecondRemoved: false, errorNumber: undefined },
])('rows linked to $chosen give $errorNumber', ({ chosen, isSecondRemoved, errorNumber }) => {
  const rows = [
    rowOf({ variationStock: 0 }),
    rowOf({ listedVariationId: 52, isRemoved: isSecondRemoved, variationStock: 0 }),
  ];
  const choices = new Map(rows.map((row, index) => [row.listedVariationId, chosen[index] ?? null]));
  expect(relinkChoiceNoticeOf(rows, choices)?.errorNumber).toBe(errorNumber);
});

test('a product that would be listed again is asked about, also for a removed row', () => {
  expect(isSourceListingQuestionAsked([rowOf({ isRemoved: true })])).toBe(true);
});

test.each([
  [[8], [{ listedVariationId: 51, variationId: 1 }], 'ZERO_STOCK_CHOICES_NEEDED'],
  [[], [{ listedVariationId: 51, variationId: 1 }], 'LINK_TARGETS_CHANGED'],
  // An earlier sending arrived.
  [[], [{ listedVariationId: 51, variationId: 8 }], 'DONE'],
  [[], [], 'FAILED'],
])('a refusal with zero stock of %j and targets %j means %s', (...refusal) => {
  const [zeroStockVariationIds, currentLinkTargets, kind] = refusal;
  const details = { zeroStockVariationIds, currentLinkTargets, mergeBlockers: [] };
  const sentTargets = [{ listedVariationId: 51, seenVariationId: 1, variationId: 8 }];
  expect(relinkingAnswerOutcomeOf({ ...REFUSED, ...details }, sentTargets).kind).toBe(kind);
});

const FACTS = {
  platformName: 'メルカリShops',
  platformHasQuantity: true,
  crossListedPlatformName: null,
  listedVariations: [
    rowOf({ splitStock: 0, hasSale: true, variationStock: 3 }),
    rowOf({ listedVariationId: 52, isRemoved: true }),
  ],
};
const SOLD_OUT = expect.objectContaining({ text: expect.stringContaining('売り切れのため') });

test('the sold-out line follows the stock that is entered', () => {
  const confirmation = splitConfirmationOf(FACTS);
  const { newProductStockFields } = confirmation;
  const prefilled = initialStockTextsOf(newProductStockFields);
  expect(shownLinesOf(confirmation, prefilled)).toContainEqual(SOLD_OUT);
  expect(isPrefilledStockHintShown(newProductStockFields, prefilled)).toBe(true);
  for (const text of ['2', 'x', '']) {
    const entered = new Map([[51, text]]);
    expect(shownLinesOf(confirmation, entered)).not.toContainEqual(SOLD_OUT);
    expect(isPrefilledStockHintShown(newProductStockFields, entered)).toBe(false);
  }
});

test('without quantity the new product has one item, and nothing is entered', () => {
  const confirmation = splitConfirmationOf({ ...FACTS, platformHasQuantity: false });
  const texts = { newProductStockTexts: new Map(), sourceProductStockTexts: new Map() };
  expect(splitStocksOf(confirmation, texts)).toEqual({
    isSettled: true,
    newProductStocks: [],
    sourceProductStocks: [],
  });
  expect(shownLinesOf(confirmation, new Map()).map(({ text }) => text)).toContainEqual(
    expect.stringContaining('在庫は 1 です。'),
  );
});

test.each([
  ['１，２００', '3', 1200],
  ['', '3', 'E-SCREEN-873'],
  ['2147483648', '3', 'E-SCREEN-874'],
  ['1', '三', 'E-SCREEN-875'],
  ['1', '2147483648', 'E-SCREEN-876'],
])('stocks of "%s" and "%s" give %s', (newStock, sourceStock, result) => {
  const stocks = splitStocksOf(splitConfirmationOf(FACTS), {
    newProductStockTexts: new Map([[51, newStock]]),
    sourceProductStockTexts: new Map([[1, sourceStock]]),
  });
  expect(stocks.isSettled ? stocks.newProductStocks[0]?.stock : stocks.notice.errorNumber).toBe(
    result,
  );
});

test('a refused split says what the stock of the source product was refused for', () => {
  const stockRefusal = {
    ...REFUSED,
    currentProductId: null,
    sourceStockRefusalReason: 'PRODUCT_NOT_ACTIVE',
    sourceStockErrorNumber: 'E-STOCK-001',
  };
  const notice = { text: 'ゴミ箱にある商品は操作できません。', errorNumber: 'E-STOCK-001' };
  expect(splittingOutcomeOf(stockRefusal)).toEqual({
    kind: SplittingOutcomeKind.FAILED,
    openedProductId: null,
    notice,
  });
  expect(splittingOutcomeOf({ ...stockRefusal, currentProductId: 9 })).toEqual({
    kind: SplittingOutcomeKind.MOVED_ELSEWHERE,
    openedProductId: 9,
    notice,
  });
});

test.each([
  ['LISTING_IN_PROGRESS', 'PRODUCT_ABSENT', /^出品の処理中のため/],
  [null, 'PRODUCT_WAITING_IN_OTHER_BULK_OPERATION', /^この商品はほかの一括操作の途中です/],
  [null, null, /^今は再出品できません。$/],
])('a listing declined for %s and refused for %s says why', (declined, refusalReason, text) => {
  const offer = { platformCode: 'MERCARI', isRelistable: false, errorNumber: null };
  const notice = relistUnavailableNoticeOf({ ...offer, declinedReason: declined, refusalReason });
  expect(notice).toEqual({ text: expect.stringMatching(text), errorNumber: '' });
});

test('relisting tells what it resets, what it reflects, and why it was refused', () => {
  const sectionsWith = (platformPrice: number, ...itemsOfPages: ContentItem[][]) => {
    const listingPages = itemsOfPages.map((itemsNotReflectedOnOpenPage) =>
      samplePageOf({ itemsNotReflectedOnOpenPage }),
    );
    const product = samplePlatformProductOf({
      YAHOO_AUCTION: { listingPages, listingSwitches: [{ platformPrice }] },
    });
    return product.listingSettings.flatMap(
      (setting) => relistConfirmationOf('Yahoo!オークション', setting, product).sections,
    );
  };
  expect(sectionsWith(900, [ContentItem.TITLE, ContentItem.IMAGES])).toMatchObject([
    { heading: '再出品で変わること', lines: [expect.stringContaining('0 に戻ります')] },
    { heading: '反映される項目', lines: ['商品名・画像'] },
  ]);
  for (const sections of [sectionsWith(900, [ContentItem.PRICE]), sectionsWith(0, [])]) {
    expect(sections).toMatchObject([
      { lines: [expect.anything(), expect.stringContaining('即決に変わります')] },
      { heading: '入札が付いているオークション' },
    ]);
  }
  const refusal = { ...REFUSED, refusalReason: 'NOTHING_TO_RELIST_ON_PLATFORM' };
  expect(noticeOfFailedRelisting(refusal, 'メルカリ')).toEqual({
    text: 'このフリマの出品は、今は再出品できません。',
    errorNumber: 'E-SERVER-001',
  });
});

test.each([
  ['MERCARI', /^再出品を始めました/],
  ['RAKUMA', /「配送方法」.*を入力すると、再出品が始まります/],
])('a relisting on %s is told as started only with all that it needs', (platformCode, text) => {
  const product = sampleLinkedProductWith({}, { platformCode });
  expect(relistingOrderedTextOf(product, platformCode)).toMatch(text);
});
