import { expect, test } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { DecidingStatusTone } from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { japanTimeInputTextOf } from '#screens/catalogue/fields/japanTimePolicy.ts';
import {
  CrossListingDisplayState,
  ListingTaskState,
  PageStopCause,
} from '#screens/catalogue/product/listingStateEnums.ts';
import { NeedsSettingDestinationKind } from '#screens/catalogue/product/needsSettingReasons.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  productSteppingOrderExtendedBy,
  productSteppingOrderOfCreatedProducts,
  productSteppingOrderOfListPage,
  productSteppingRouteStateOf,
} from '#screens/catalogue/product/productStepping.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import type { ListingStartAnswer } from '#screens/server/product/listingScreenServer.ts';
import { listingDestinationsOf } from '../facts/listingDestinations.ts';
import { NOTHING_CHOSEN_ON_SCREEN } from '../platforms/platformSettingSheetContents.ts';
import {
  SAMPLE_PLATFORMS,
  samplePageOf,
  samplePlatformProductOf,
  sampleTaskOf,
} from '../platforms/samplePlatformProduct.ts';
import { type ListingDecidingBandInputs, listingDecidingBandOf } from './listingDecidingBand.ts';
import { listingStartNoticesOf, nextCreatedProductIdOf } from './listingStartOutcome.ts';
import {
  defaultScheduledTimeOf,
  readScheduledListingTime,
  scheduledListingStartOfferOf,
} from './scheduledListingStart.ts';

const COMPLETE = {
  listingFields: {
    category_id: '1',
    ship_method: 'a',
    delivery_method: 'a',
    ship_vendor: 'a',
    size: '1',
  },
};
const FAILED = { listingSwitches: [{ listingTask: sampleTaskOf(ListingTaskState.FAILED) }] };
const LISTED = { listingPages: [samplePageOf()] };
const SHOWN_THROUGH_AUCTION = {
  ...COMPLETE,
  listingSwitches: [
    {
      crossListingDisplay: {
        state: CrossListingDisplayState.CROSS_LISTING_CONFIRMED,
        sourcePlatformCode: 'YAHOO_AUCTION',
      },
    },
  ],
};
const STOPPED = {
  listingPages: [samplePageOf({ state: PageState.PAUSED, stopCause: PageStopCause.EXTERNAL })],
};

function bandOf(product: ProductDetail, special: Partial<ListingDecidingBandInputs> = {}) {
  const destinations = listingDestinationsOf({
    product,
    platforms: SAMPLE_PLATFORMS,
    ...NOTHING_CHOSEN_ON_SCREEN,
  });
  return listingDecidingBandOf({
    destinations,
    product,
    canStartListing: true,
    hasTextAwaitingButton: false,
    isSending: false,
    nextCreatedProductId: null,
    hasStartedListing: false,
    ...special,
  });
}

test.each<
  [
    situation: string,
    settings: Parameters<typeof samplePlatformProductOf>[0],
    special: Partial<ListingDecidingBandInputs>,
    text: string,
    supplement: string | null,
    label: string,
    unavailableReason: string | null,
  ]
>([
  [
    'all can be listed',
    { MERCARI: COMPLETE, RAKUMA: COMPLETE },
    {},
    'メルカリ・ラクマに出品します',
    null,
    '出品する',
    null,
  ],
  [
    'one is held back',
    { MERCARI: COMPLETE, RAKUMA: {} },
    {},
    'メルカリに出品します',
    'ラクマは要設定があります',
    '出品する',
    null,
  ],
  [
    'two are held back',
    { MERCARI: COMPLETE, RAKUMA: {}, YAHOO_FURIMA: {} },
    {},
    'メルカリに出品します',
    'ほか 2 つは出品しません',
    '出品する',
    null,
  ],
  [
    'a text waits for its button',
    { MERCARI: COMPLETE, RAKUMA: {} },
    { hasTextAwaitingButton: true },
    'メルカリに出品します',
    '変更を保存すると出品できます',
    '出品する',
    '変更を保存すると出品できます',
  ],
  [
    'another marketplace shows it there by itself',
    { YAHOO_AUCTION: LISTED, YAHOO_FURIMA: SHOWN_THROUGH_AUCTION },
    {},
    '選んだ出品先は、すべて出品中か出品の予定があります',
    null,
    '出品する',
    '選んだ出品先は、すべて出品中か出品の予定があります',
  ],
  [
    'others follow',
    { MERCARI: COMPLETE },
    { nextCreatedProductId: 8 },
    'メルカリに出品します',
    null,
    '出品して次へ',
    null,
  ],
  [
    'something is missing',
    { MERCARI: {} },
    {},
    '要設定 2 件',
    'カテゴリ ほか 1 件',
    '出品する',
    '要設定が 2 件あります',
  ],
  [
    'nothing is chosen',
    {},
    {},
    '出品先を選んでください',
    null,
    '出品する',
    '出品先を選んでください',
  ],
  [
    'the seller has stopped one on the marketplace',
    { MERCARI: STOPPED, RAKUMA: LISTED },
    {},
    'メルカリで停止中の出品は、フリマの画面で再開できます',
    null,
    '出品する',
    'メルカリで停止中の出品は、フリマの画面で再開できます',
  ],
  [
    'a listing failed',
    { MERCARI: LISTED, RAKUMA: FAILED },
    {},
    '理由を見て再試行してください',
    null,
    '出品する',
    '理由を見て再試行してください',
  ],
  [
    'the start was accepted',
    { MERCARI: LISTED },
    { nextCreatedProductId: 8, hasStartedListing: true },
    '出品を受け付けました',
    'メイン PC が順に出品します',
    '次の商品へ',
    null,
  ],
  [
    'the start was accepted, and nothing follows',
    { MERCARI: LISTED },
    { hasStartedListing: true },
    '選んだ出品先は、すべて出品中か出品の予定があります',
    null,
    '出品する',
    '選んだ出品先は、すべて出品中か出品の予定があります',
  ],
])('%s', (_situation, settings, special, text, supplement, label, unavailableReason) => {
  const band = bandOf(samplePlatformProductOf(settings), special);
  expect(band).toMatchObject({
    status: { text, supplement },
    operation: { label, unavailableReason },
  });
});

test.each([
  [1, /^出品していない種類があります/],
  [0, /^選んだ出品先は、すべて出品中/],
])('a size off sale of which %i are there is told so', (stock, text) => {
  const listingSwitches = [{}, { isOn: false }];
  const setting = { listingPages: [samplePageOf()], listingSwitches };
  const product = samplePlatformProductOf({ RAKUMA: setting }, ['S', 'M']);
  const variations = product.variations.map((one) => ({
    ...one,
    stock: one.variationId === 2 ? stock : 1,
  }));
  expect(bandOf({ ...product, variations }).status.text).toMatch(text);
});

test('the status leads to what needs the seller', () => {
  expect(bandOf(samplePlatformProductOf({ RAKUMA: {} })).status).toMatchObject({
    tone: DecidingStatusTone.ATTENTION,
    needsSettingDestination: {
      kind: NeedsSettingDestinationKind.PLATFORM_LISTING_FIELDS,
      platformCode: 'RAKUMA',
    },
  });
  expect(bandOf(samplePlatformProductOf({ RAKUMA: FAILED })).status).toMatchObject({
    tone: DecidingStatusTone.DANGER,
    failedPlatformCode: 'RAKUMA',
  });
});

test('a start at a later time is offered for the same marketplaces', () => {
  const band = bandOf(samplePlatformProductOf({ MERCARI: COMPLETE, RAKUMA: {} }));
  expect(scheduledListingStartOfferOf(band)?.targetPlatformCodes).toEqual(['MERCARI']);
  expect(scheduledListingStartOfferOf(bandOf(samplePlatformProductOf({})))).toBeNull();
});

type PlatformOutcome = ListingStartAnswer['platformOutcomes'][number];
type SwitchOutcome = PlatformOutcome['listingSwitchOutcomes'][number];

const switchOutcomeOf = (special: Partial<SwitchOutcome>): SwitchOutcome => ({
  listingTaskId: null,
  refusalReason: null,
  errorNumber: null,
  unmetExistenceConditions: [],
  ...special,
});
const FAILURE_TEXT = '出品できませんでした。\n時間をおいてから、再度「出品する」を押してください。';

test.each<
  [
    situation: string,
    outcome: Partial<PlatformOutcome>,
    texts: readonly string[],
    errorNumber?: string,
  ]
>([
  ['all planned', { listingSwitchOutcomes: [switchOutcomeOf({ listingTaskId: 5 })] }, []],
  [
    'one colour planned, the other sold out',
    {
      listingSwitchOutcomes: [
        switchOutcomeOf({ listingTaskId: 5 }),
        switchOutcomeOf({ unmetExistenceConditions: ['OUT_OF_STOCK'] }),
      ],
    },
    [],
  ],
  [
    'on a page that was to end, and sells again',
    {
      listingSwitchOutcomes: [
        switchOutcomeOf({ unmetExistenceConditions: ['UNENDED_PAGE_ON_LISTING_SETTING'] }),
      ],
    },
    [],
  ],
  [
    'settings missing, one unknown',
    { refusalReason: 'NEEDS_SETTING', needsSettingReasons: ['PRODUCT_NAME_EMPTY', 'toString'] },
    [
      '要設定のため出品していません。',
      '商品名が入っていません。商品名を入れると出品できます。',
      'このフリマで設定が要る項目があります。',
    ],
  ],
  [
    'refused for a known reason',
    { refusalReason: 'ALREADY_ON_SALE', errorNumber: 'E-1' },
    ['すでに出品中です。'],
    'E-1',
  ],
  ['refused for an unknown reason', { refusalReason: 'NEW' }, [FAILURE_TEXT]],
  [
    'variations that fail alike are told once, with the number to quote',
    {
      listingSwitchOutcomes: [
        switchOutcomeOf({ unmetExistenceConditions: ['OUT_OF_STOCK', 'NEW'] }),
        switchOutcomeOf({ unmetExistenceConditions: ['OUT_OF_STOCK'] }),
        switchOutcomeOf({ refusalReason: 'NEW', errorNumber: 'E-2' }),
      ],
    },
    [
      '在庫が 0 です。',
      '出品できない状態です。',
      `${FAILURE_TEXT}\n解決しない場合は、エラー番号（E-2）を添えてお問い合わせください。`,
    ],
    'E-2',
  ],
])('a start: %s', (_situation, outcome, texts, errorNumber) => {
  const notices = listingStartNoticesOf({
    platformOutcomes: [
      {
        platformCode: 'MERCARI',
        refusalReason: null,
        errorNumber: null,
        needsSettingReasons: [],
        listingSwitchOutcomes: [],
        ...outcome,
      },
    ],
  });
  expect(notices).toEqual(
    texts.length > 0 ? [{ platformCode: 'MERCARI', texts, errorNumber: errorNumber ?? null }] : [],
  );
});

test('only products that were made together follow each other', () => {
  const nextOf = (order: Parameters<typeof productSteppingRouteStateOf>[0], productId = 7) =>
    nextCreatedProductIdOf(productSteppingRouteStateOf(order), productId);
  expect(nextOf(productSteppingOrderOfCreatedProducts([7, 8]))).toBe(8);
  expect(nextOf(productSteppingOrderOfCreatedProducts([7, 8]), 8)).toBeNull();
  const ofList = productSteppingOrderOfListPage({
    productIds: [7, 8],
    offset: 0,
    totalCount: 3,
    query: {} as ProductListQuery, // nobody reads the list
  });
  expect(nextOf(ofList)).toBeNull();
  expect(nextOf(productSteppingOrderExtendedBy(ofList, [7, 8, 9]))).toBeNull();
  expect(nextCreatedProductIdOf(null, 7)).toBeNull();
});

test.each([
  ['10:00:00', '11:00'],
  ['10:30:00', '11:00'],
  ['10:30:01', '12:00'],
])('at %s, %s is proposed', (now, proposed) => {
  const time = defaultScheduledTimeOf(new Date(`2026-03-05T${now}+09:00`));
  expect(japanTimeInputTextOf(time)).toBe(`2026-03-05T${proposed}`);
});

test.each([
  [' ', 'E-SCREEN-547'],
  ['2026-02-30T10:00', 'E-SCREEN-548'],
  ['2026-03-05T10:00', 'E-SCREEN-549'],
])('the time "%s" is refused with %s', (text, errorNumber) => {
  const reading = readScheduledListingTime(text, new Date('2026-03-05T10:00+09:00'));
  expect(reading).toMatchObject({ isReadable: false, notice: { errorNumber } });
});
