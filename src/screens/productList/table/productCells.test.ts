import { expect, test } from 'vitest';
import { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import { AttentionKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import { platformMarkLookOf } from '#screens/catalogue/platforms/platformMarkLook.ts';
import { accountPlatformsOf } from '#screens/catalogue/product/attentionLines.ts';
import {
  AiGenerationState,
  CrossListingDisplayState,
  ListingState,
} from '#screens/catalogue/product/listingStateEnums.ts';
import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import type {
  PlatformStateInRow,
  ProductRow,
} from '#screens/catalogue/productList/productListPage.ts';
import {
  SAMPLE_NOW,
  SAMPLE_PLATFORMS,
  SAMPLE_SETTINGS,
  samplePlatformState,
  sampleProduct,
} from '../sampleProductList.ts';
import {
  attentionPlatformCodesOf,
  loginRequiredPlatformCodesOf,
  platformMarkStateTextOf,
  productPlatformMarksOf,
} from './platformMarks.ts';
import { platformPriceLinesOf, reactionCellOf, skuCellTextOf } from './productCellTexts.ts';
import {
  productNoteKindsOf,
  productNoteTextOf,
  reservationLineOf,
  withOtherNotes,
} from './productNotes.ts';

const { MERCARI, RAKUMA } = { MERCARI: 'MERCARI', RAKUMA: 'RAKUMA' };
const ACCOUNTS = accountPlatformsOf(SAMPLE_SETTINGS.platformAccounts, SAMPLE_PLATFORMS);

function loginAttention(platformAccountId: number): Attention {
  return { kind: AttentionKind.WAITING_FOR_LOGIN, platformAccountId } as Attention; // no more is read
}

/** The words of Mercari's mark, the first in the seller's order. */
function mercariTextOf(
  platformState: Partial<PlatformStateInRow> | null,
  { attentions, needsLogin = false }: { attentions?: Attention[]; needsLogin?: boolean } = {},
): string {
  const [mark] = productPlatformMarksOf(
    platformState ? [samplePlatformState(MERCARI, platformState)] : [],
    SAMPLE_PLATFORMS,
    {
      attentionPlatformCodes: attentionPlatformCodesOf(attentions, ACCOUNTS),
      loginRequiredPlatformCodes: new Set(needsLogin ? [MERCARI] : []),
    },
  );
  if (!mark) throw new Error('There is no mark.');
  return platformMarkStateTextOf(
    mark,
    platformMarkLookOf(mark.facts),
    SAMPLE_PLATFORMS,
    SAMPLE_NOW,
  );
}

const waitingTask = { awaitingListingReasons: [], crossListingSourcePlatformCode: null };
const seenThroughRakuma = {
  state: CrossListingDisplayState.CROSS_LISTING_CONFIRMED,
  sourcePlatformCode: RAKUMA,
};

test.each<[string, Partial<PlatformStateInRow> | null, object?]>([
  ['出品先にしていない', null],
  ['出品先にしていない', null, { needsLogin: true }],
  ['出品先にしていない・要対応', null, { attentions: [loginAttention(1)] }],
  ['販売中', { listingTaskDisplays: [waitingTask], crossListingDisplay: seenThroughRakuma }],
  ['出品待ち', { listingState: null, listingTaskDisplays: [waitingTask] }],
  [
    '3/5 21:00 に出品',
    {
      listingState: ListingState.LISTING_CANDIDATE,
      reservationScheduledAt: new Date('2026-03-05T12:00:00Z'),
    },
  ],
  ['ラクマ連携で掲載中', { listingState: null, crossListingDisplay: seenThroughRakuma }],
  ['公開停止・ログインが必要', { listingState: ListingState.PAUSED }, { needsLogin: true }],
  [
    '取り下げ済み・要対応',
    { listingState: ListingState.WITHDRAWN, hasSaleAfterWithdrawal: true },
    { needsLogin: true },
  ],
])('a mark says "%s"', (text, platformState, surroundings) => {
  expect(mercariTextOf(platformState, surroundings)).toBe(text);
});

test('a login is asked for where one is awaited, and not for what is logged in by now', () => {
  const loggedIn = { accountQuestion: null, reloginRequest: null, loginStatus: null };
  const codes = (attentions: Attention[], loginStatus: LoginStatus | null) => [
    ...loginRequiredPlatformCodesOf(
      attentions,
      ACCOUNTS,
      new Map([[MERCARI, { ...loggedIn, loginStatus }]]),
    ),
  ];
  expect(codes([], null)).toEqual([]);
  expect(codes([loginAttention(1), loginAttention(2)], null)).toEqual([MERCARI, RAKUMA]);
  expect(codes([loginAttention(1)], LoginStatus.LOGGED_IN)).toEqual([]);
  expect(codes([], LoginStatus.LOGGED_OUT)).toEqual([MERCARI]);
});

function noteTextsOf(fields: Partial<ProductRow>): readonly string[] {
  const product = sampleProduct(1, fields);
  const { hiddenCount, kinds } = productNoteKindsOf(product);
  const names = { accountPlatforms: ACCOUNTS, platformsForNaming: SAMPLE_PLATFORMS };
  return kinds.map((kind, position) =>
    withOtherNotes(
      productNoteTextOf(kind, product, names),
      position === kinds.length - 1 ? hiddenCount : 0,
    ),
  );
}

test('a product tells the two most urgent things, and how many more there are', () => {
  const soldLate = samplePlatformState(RAKUMA, { hasSaleAfterWithdrawal: true });
  const left = samplePlatformState('EBAY', { isPlatformSelected: false });
  expect(noteTextsOf({})).toEqual([]);
  expect(
    noteTextsOf({ platformListingStates: [left], aiGenerationState: AiGenerationState.RUNNING }),
  ).toEqual(['利用していないフリマ: フリマ 販売中', 'AIが商品情報を生成しています']);
  expect(
    noteTextsOf({
      attentions: [loginAttention(1), loginAttention(2)],
      platformListingStates: [soldLate, left],
      aiGenerationState: AiGenerationState.FAILED,
    }),
  ).toEqual([expect.stringMatching(/ ほか 1 件$/), 'ラクマ: 取り下げ後に売れた ほか 2 件']);
});

test('scheduled listings of one minute stand together, the earliest first', () => {
  const scheduled = (platformCode: string, time: string) =>
    samplePlatformState(platformCode, { reservationScheduledAt: new Date(time) });
  const line = reservationLineOf(
    [
      scheduled('YAHOO_AUCTION', '2027-01-04T00:05:00Z'),
      scheduled(MERCARI, '2026-03-05T03:00:50Z'),
      scheduled(RAKUMA, '2026-03-05T03:00:10Z'),
      samplePlatformState('YAHOO_FURIMA'),
    ],
    SAMPLE_PLATFORMS,
    SAMPLE_NOW,
  );
  expect(line).toEqual({
    shownText: '予約 3/5(木) 12:00 メルカリ・ラクマ ほか 1 件',
    fullText: '予約 3/5(木) 12:00 メルカリ・ラクマ／2027/1/4(月) 9:05 Yahoo!オークション',
  });
  expect(
    reservationLineOf([samplePlatformState(MERCARI)], SAMPLE_PLATFORMS, SAMPLE_NOW),
  ).toBeNull();
});

test('prices of marketplaces show only when the seller wants them and the list has room', () => {
  const product = {
    platformPrices: [{ platformCode: RAKUMA, price: 1, isVaryingByVariation: false }],
  };
  const display = {
    isPlatformPriceEnabled: true,
    isPlatformPriceShown: true,
    priceColumnPlatformCode: null,
  };
  expect(platformPriceLinesOf(product, display, SAMPLE_PLATFORMS)?.[0]?.platformName).toBe(
    'ラクマ',
  );
  for (const change of [
    { isPlatformPriceEnabled: false },
    { isPlatformPriceShown: false },
    { priceColumnPlatformCode: MERCARI },
  ]) {
    expect(platformPriceLinesOf(product, { ...display, ...change }, SAMPLE_PLATFORMS)).toBeNull();
  }
});

test('texts of a product without a SKU, and of reactions that are known in part', () => {
  expect(skuCellTextOf({ firstSkuCode: null, otherVariationCount: 2 })).toBe('— ほか 2');
  expect(
    reactionCellOf({ likeCount: 1, viewCount: 2, commentCount: 3, isPartial: true })?.text,
  ).toBe('いいね 1 / 閲覧 2 / コメント 3 +');
});
