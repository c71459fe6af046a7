import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  ContentItem,
  CrossListingDisplayState,
  ListingFieldSource,
  ListingOrigin,
  ListingTaskState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import {
  listingTaskActionOffersOf,
  noticeOfScheduleAnswerFailure,
  readScheduledAtText,
  sendToEachListingTask,
} from '#screens/catalogue/product/listingTaskSchedule.ts';
import type { ListingPage, ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { itemNamesNotReflectedOf } from '../facts/itemsNotReflected.ts';
import {
  listingSwitchOffersOf,
  listingSwitchTurnOffLabelOf,
  listingSwitchTurnOffWordingOf,
  stoppedVariationOf,
} from './listingSwitchOffers.ts';
import {
  detailedSettingNamesOf,
  initiallyOpenPlatformCodeOf,
  sheetFailureRetryTargetsOf,
  sheetRetryBlockedReasonOf,
} from './platformSettingSheetContents.ts';
import { isColumnNameBeingRead, platformSettingsSummaryOf } from './platformSettingsSummary.ts';
import { samplePageOf, samplePlatformProductOf, sampleTaskOf } from './samplePlatformProduct.ts';

const { FAILED, WAITING } = ListingTaskState;

const RED = { variationId: 1, name: '赤' };
const BLUE = { variationId: 2, name: ' 青 ' };

function rakumaOf(changes: Parameters<typeof samplePlatformProductOf>[0][string]) {
  const product = samplePlatformProductOf({ RAKUMA: changes }, ['赤', '青']);
  const [listingSetting] = product.listingSettings;
  if (!listingSetting) throw new Error('the sample has a listing setting');
  return listingSetting;
}

function pageListing(...variationIds: number[]): ListingPage {
  return samplePageOf({
    listedVariations: variationIds.map((variationId) => ({
      listedVariationId: variationId,
      variationId,
      variationName: null,
      isRemoved: false,
      isListingSwitchOn: true,
      variationStock: 1,
    })),
  });
}

test.each<{
  readonly title: string;
  readonly setting: ListingSetting;
  readonly variations?: readonly (typeof RED)[];
  readonly canTurnOn: boolean;
}>([
  { title: 'nothing listed', setting: rakumaOf({}), canTurnOn: true },
  { title: 'one variation', setting: rakumaOf({}), variations: [RED], canTurnOn: false },
  {
    title: 'none is meant to be listed',
    setting: rakumaOf({ listingSwitches: [{ isOn: false }, { isOn: false }] }),
    canTurnOn: false,
  },
  {
    title: 'a planned listing',
    setting: rakumaOf({ listingSwitches: [{ listingTask: sampleTaskOf(WAITING) }] }),
    canTurnOn: false,
  },
  {
    title: 'an open page',
    setting: rakumaOf({ listingPages: [samplePageOf()] }),
    canTurnOn: false,
  },
  {
    title: 'an ended page',
    setting: rakumaOf({ listingPages: [samplePageOf({ state: PageState.ENDED })] }),
    canTurnOn: true,
  },
])('turning a variation on: $title', ({ setting, variations = [RED, BLUE], canTurnOn }) => {
  const offers = listingSwitchOffersOf(setting, { variations, canWithdraw: true });
  expect(offers.map((offer) => offer.canTurnOn)).toEqual(variations.map(() => canTurnOn));
});

test.each([
  { title: 'is offered', page: pageListing(1), isOn: false, canTurnOn: true },
  {
    title: 'waits until it has left the page',
    page: pageListing(1, 2),
    isOn: false,
    canTurnOn: false,
  },
  { title: 'is not offered while it joins', page: pageListing(1), isOn: true, canTurnOn: false },
])('a variation beside one on sale $title', ({ page, isOn, canTurnOn }) => {
  const setting = rakumaOf({ listingPages: [page], listingSwitches: [{}, { isOn }] });
  const offers = listingSwitchOffersOf(setting, { variations: [RED, BLUE], canWithdraw: true });
  expect(offers.map((offer) => offer.canTurnOn)).toEqual([false, canTurnOn]);
});

test.each([
  { listingPages: [pageListing(1)], variation: RED, wording: 'WITHDRAW' },
  { listingPages: [pageListing(1)], variation: BLUE, wording: 'NOT_LIST_VARIATION' },
  {
    listingPages: [pageListing(1), { ...samplePageOf(), listedVariations: undefined }],
    variation: BLUE,
    wording: 'WITHDRAW',
  },
])(
  '$variation.name is turned off with the words of $wording',
  ({ variation, wording, ...setting }) => {
    const listingSwitch = { variationId: variation.variationId, isOn: true };
    const pages = setting.listingPages as readonly ListingPage[]; // one has no `listedVariations`
    expect(listingSwitchTurnOffWordingOf({ listingPages: pages }, listingSwitch, [RED, BLUE])).toBe(
      wording,
    );
  },
);

test('a stopped variation is named, with whether another one stays listed', () => {
  const listingPages = [pageListing(1, 2)];
  expect(stoppedVariationOf({ listingPages }, { variationId: 2 }, [RED, BLUE])).toEqual({
    variationName: '青',
    isOtherVariationListed: true,
  });
  expect(stoppedVariationOf({ listingPages }, { variationId: 1 }, [RED])).toBeNull();
});

test.each([
  ['  ', 'この種類は出品しない'],
  ['あいうえおかきくけこ', 'あいうえおかきくけこは出品しない'],
  ['あいうえおかきくけこさ', 'あいうえおかきくけ…は出品しない'],
  [
    '👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧',
    '👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧👨‍👩‍👧は出品しない',
  ],
])('a variation called 「%s」 is left out with 「%s」', (name, shownText) => {
  const label = listingSwitchTurnOffLabelOf(
    'NOT_LIST_VARIATION' as Parameters<typeof listingSwitchTurnOffLabelOf>[0], // the enum's value
    name,
  );
  expect(label.shownText).toBe(shownText);
  expect(label.fullText).toContain(name.trim());
});

const PRICED = { basePrice: 1000, variations: [RED] };

const CROSS_LISTED = {
  crossListingDisplay: {
    state: CrossListingDisplayState.CROSS_LISTING_CONFIRMED,
    sourcePlatformCode: 'MERCARI',
  },
};
const defaultCategory = (effectiveValue: string) => ({
  listingFieldsToSend: [
    { fieldName: 'category_id', effectiveValue, source: ListingFieldSource.SELLER_DEFAULT },
  ],
});

test.each([
  { setting: {}, category: '未設定', tone: 'attention' },
  { setting: { listingSwitches: [CROSS_LISTED] }, category: '—', tone: 'plain' },
  { setting: { listingFields: { category_id: '1' } }, category: 'B > C > D', tone: 'attention' },
  { setting: { listingFields: { category_id: '9' } }, category: '設定済み', tone: 'attention' },
  { setting: defaultCategory('1'), category: 'B > C > D（既定）', tone: 'attention' },
  { setting: defaultCategory('9'), category: '設定済み（既定）', tone: 'attention' },
])('a closed line shows the category as $category', ({ setting, category, tone }) => {
  const summary = platformSettingsSummaryOf(rakumaOf(setting), PRICED, {
    categories: [{ categoryId: '1', categoryPath: ['A', 'B', 'C', 'D'] }],
    shippingMethods: null,
  });
  expect(summary).toMatchObject({ categoryText: category, tone, priceText: '¥1,000' });
});

test('a closed line shows its own price, and waits for names that are being read', () => {
  const listingSwitches = [{ variationId: 1, platformPrice: 1200 }];
  const setting = rakumaOf({ listingSwitches, isPriceAwaited: true });
  expect(
    platformSettingsSummaryOf(setting, PRICED, { categories: null, shippingMethods: null }),
  ).toMatchObject({ priceText: '¥1,200', priceNote: '未反映・別価格' });
  expect(isColumnNameBeingRead(true, '設定済み')).toBe(true);
  expect(isColumnNameBeingRead(true, '設定済み（既定）')).toBe(false);
});

test.each([
  ['to be listed', 0, [], '未設定', '即決'],
  ['that Selvio has listed', 1000, [samplePageOf()], '¥1,000', '即決'],
  ['for bids', 0, [samplePageOf()], '入札で決定', null],
  [
    'for bids, with a price that it does not take',
    1000,
    [samplePageOf({ itemsNotReflectedOnOpenPage: [ContentItem.PRICE] })],
    '入札で決定',
    null,
  ],
])(
  'the price of an auction %s is told as what it is',
  (_, basePrice, listingPages, priceText, priceNote) => {
    const { listingSettings } = samplePlatformProductOf({ YAHOO_AUCTION: { listingPages } }, [
      '赤',
    ]);
    const product = { ...PRICED, basePrice };
    const summaries = listingSettings.map((setting) =>
      platformSettingsSummaryOf(setting, product, { categories: null, shippingMethods: null }),
    );
    expect(summaries).toMatchObject([{ priceText, priceNote }]);
  },
);

test.each([
  ['RAKUMA', ['商品名', '価格']],
  // The price of an auction is told as left to its bidders.
  ['YAHOO_AUCTION', ['商品名']],
])('what %s refuses to change is named', (platformCode, names) => {
  const refused = [ContentItem.TITLE, ContentItem.PRICE];
  const listingPages = [samplePageOf({ itemsNotReflectedOnOpenPage: refused })];
  expect(itemNamesNotReflectedOf({ listingPages, platformCode })).toEqual(names);
});

const COMPLETE = { listingFields: { category_id: '1', ship_method: 'easy' } };

test.each<{
  readonly opened: string | null;
  readonly settings: Parameters<typeof samplePlatformProductOf>[0];
}>([
  { opened: null, settings: {} },
  { opened: 'MERCARI', settings: { MERCARI: {}, RAKUMA: {} } },
  { opened: 'RAKUMA', settings: { MERCARI: COMPLETE, RAKUMA: {} } },
  {
    opened: 'YAHOO_AUCTION',
    settings: {
      MERCARI: COMPLETE,
      RAKUMA: {},
      YAHOO_AUCTION: { listingSwitches: [{ listingTask: sampleTaskOf(FAILED) }] },
    },
  },
])('$opened needs the seller most', ({ settings, opened }) => {
  const placements = ['MERCARI', 'RAKUMA', 'YAHOO_AUCTION'].map((platformCode) => ({
    platformCode,
  }));
  expect(initiallyOpenPlatformCodeOf(placements, samplePlatformProductOf(settings))).toBe(opened);
});

test('only failed listings of the marketplace are tried again, once its fields are set', () => {
  const setting = rakumaOf({ listingSwitches: [{ listingTask: sampleTaskOf(FAILED) }] });
  const attentions = [5, 6].map((subjectId) => ({
    kind: AttentionKind.LISTING_FAILED,
    serverKindText: '',
    subjectKind: AttentionSubjectKind.LISTING_TASK,
    subjectId,
    platformAccountId: 1,
    warningContentHash: null,
    isFailureRetryable: true,
  }));
  expect(sheetFailureRetryTargetsOf(attentions, setting)).toMatchObject([{ retryTargetId: 5 }]);
  expect(sheetRetryBlockedReasonOf('RAKUMA', { ...setting, ...defaultCategory('1') })).toBe(
    'サイズ・配送方法を選ぶと押せます',
  );
  expect(sheetRetryBlockedReasonOf('MERCARI', COMPLETE)).toBeNull();
});

test('the fold names the brand first, then what only this marketplace has', () => {
  const contents = { canEditOverrides: true, canChooseImages: false, canChooseAutoRelist: true };
  expect(
    detailedSettingNamesOf({ platformCode: 'RAKUMA', hasShippingSettings: true, ...contents }),
  ).toEqual(['ブランド', '購入申請', '配送', 'タイトルと説明', '自動再出品']);
});

test('what is planned for one time is moved together, and cancelled where the seller planned it', () => {
  const now = new Date('2026-03-04T00:00:00Z');
  const taskOf = (listingTaskId: number, changes: Parameters<typeof sampleTaskOf>[1] = {}) => ({
    listingTask: sampleTaskOf(WAITING, { listingTaskId, ...changes }),
  });
  const { listingSettings } = samplePlatformProductOf(
    {
      // Both variations stand on one page.
      MERCARI: { listingSwitches: [taskOf(5), taskOf(5)] },
      RAKUMA: { listingSwitches: [taskOf(6, { listingOrigin: ListingOrigin.AUTO_RELIST })] },
      YAHOO_FURIMA: { listingSwitches: [taskOf(7, { scheduledAt: now })] },
      YAHOO_AUCTION: {
        listingSwitches: [{ listingTask: sampleTaskOf(FAILED, { listingTaskId: 8 }) }],
      },
    },
    ['赤', '青'],
  );
  expect(listingTaskActionOffersOf(listingSettings, now)).toEqual([
    {
      platformCodes: ['YAHOO_FURIMA', 'YAHOO_AUCTION'],
      cancelableListingTaskIds: [7, 8],
      reschedulableListingTaskIds: [],
      plannedAt: null,
    },
    {
      platformCodes: ['MERCARI', 'RAKUMA'],
      cancelableListingTaskIds: [5],
      reschedulableListingTaskIds: [5, 6],
      plannedAt: new Date('2026-03-05T00:00:00Z'),
    },
  ]);
});

test.each([
  [' ', 'E-SCREEN-545'],
  ['2026-02-30T10:00', 'E-SCREEN-546'],
  ['2026-03-05T09:00', 'E-SCREEN-567'],
])('the time 「%s」 is refused with %s', (text, errorNumber) => {
  const now = new Date('2026-03-05T00:00:00Z'); // 9:00 in Japan
  expect(readScheduledAtText(text, now)).toMatchObject({ notice: { errorNumber } });
});

test('cancelling stops at the first listing that is being sent, and says so', async () => {
  const refusal = {
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'LISTING_IN_PROGRESS',
    errorNumber: 'E-TASK-1',
  } as const;
  const { doneCount, failure } = await sendToEachListingTask([1, 2, 3], async (id) =>
    id === 2 ? refusal : { kind: ServerAnswerKind.DONE, doneBody: null },
  );
  expect(doneCount).toBe(1);
  expect(failure && noticeOfScheduleAnswerFailure(failure, 'ラクマ')).toEqual({
    text: '出品の処理中です。処理が終わってから操作してください。',
    errorNumber: 'E-TASK-1',
    isAboutListingInProgress: true,
  });
});
