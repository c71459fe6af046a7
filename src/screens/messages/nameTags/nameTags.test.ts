import { expect, test } from 'vitest';
import {
  type MessageThreadTarget,
  MessageThreadTargetKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  type ListingAnswer,
  ListingAnswerState,
  listingAnswersOfReadingChangedBy,
  listingAnswersWithBatchAnswerOf,
  listingOfLine,
  NO_LISTING_ANSWERS,
  NOT_READ_LISTING,
  threadPhotoBatchesOf,
  threadPhotoRequestsOf,
  WAITING_LISTING,
} from '#screens/catalogue/trades/listingAnswers.ts';
import { SoldSaleTradeState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { type TradeNameTagSource, tradeNameTagOf } from '#screens/catalogue/trades/tradeNameTag.ts';

const NOW = new Date('2026-03-10T00:00:00Z');
const PRODUCT = { productId: '12', productName: '革靴', coverImageUrl: 'https://a.example/cover' };
const PLATFORM_PHOTO = { photoUrl: 'https://b.example/photo', isWaiting: false };
const SOLD = {
  soldPrice: 12_800,
  soldAt: '2026-03-06T15:00:00Z',
  tradeState: SoldSaleTradeState.IN_PROGRESS,
  saleId: 5,
};
const OUTSIDE: ListingAnswer = {
  answerState: ListingAnswerState.READ,
  product: null,
  soldTrade: null,
};
const READ: ListingAnswer = { ...OUTSIDE, product: PRODUCT };

test.each<[string, object, object, MessageThreadTarget, object]>([
  [
    "the marketplace's own item name wins",
    { listing: READ },
    { isProductNamed: true },
    tradeOf('m1'),
    {
      itemName: 'ラクマの取引',
      photo: { photoUrl: PRODUCT.coverImageUrl },
      kindText: null,
      productId: 12,
      isSaleLinkShown: false,
      outsideNote: null,
    },
  ],
  [
    'a sale in progress shows its badge only in the head',
    { listing: { ...READ, soldTrade: SOLD } },
    { platformSoldPrice: 1 },
    tradeOf('m1'),
    {
      itemName: '革靴',
      soldPrice: { amountText: '¥12,800', isVoided: false },
      soldDateText: '3月7日に売れた',
      tradeBadge: { label: '取引中' },
      isTradeBadgeShownInLine: false,
      isSaleLinkShown: true,
    },
  ],
  [
    'a cancelled sale of last year without a price',
    {
      listing: {
        ...READ,
        soldTrade: {
          soldPrice: null,
          soldAt: '2025-12-30T00:00:00Z',
          tradeState: SoldSaleTradeState.CANCELLED,
          saleId: null,
        },
      },
    },
    {},
    tradeOf('m1'),
    {
      soldPrice: { amountText: null, isVoided: true },
      soldDateText: '2025年12月30日に売れた',
      isTradeBadgeShownInLine: true,
      isSaleLinkShown: false,
    },
  ],
  [
    'an item that is no product of Selvio',
    { listing: OUTSIDE },
    { platformSoldPrice: 900 },
    tradeOf('m1'),
    {
      photo: { photoUrl: PLATFORM_PHOTO.photoUrl },
      soldPrice: { amountText: '¥900', isVoided: false },
      soldDateText: null,
      outsideNote: { hintText: '商品名と写真はラクマの表示です。' },
    },
  ],
  [
    'such an item without a photo',
    { listing: OUTSIDE, platformPhoto: { photoUrl: null, isWaiting: false } },
    {},
    tradeOf('m1'),
    {
      photo: { shape: 'NO_PHOTO' },
      soldPrice: null,
      outsideNote: { hintText: '写真は取得できませんでした。' },
    },
  ],
  [
    'such an item whose photo is awaited',
    { listing: OUTSIDE, platformPhoto: { photoUrl: null, isWaiting: true } },
    {},
    tradeOf('m1'),
    { photo: { shape: 'LOADING' }, outsideNote: null },
  ],
  [
    "the product is awaited although the marketplace's photo is there",
    { listing: WAITING_LISTING },
    {},
    tradeOf('m1'),
    { photo: { shape: 'LOADING' } },
  ],
  [
    'a question to the shop about a product of which somebody else has bought a piece',
    { listing: { ...READ, soldTrade: SOLD } },
    {},
    inquiryOf('p1'),
    { kindText: '問い合わせ', soldDateText: null, tradeBadge: null, outsideNote: null },
  ],
  [
    'a question to the shop about nothing',
    { listing: NOT_READ_LISTING, platformPhoto: { photoUrl: null, isWaiting: false } },
    {},
    inquiryOf(null),
    { kindText: null, photo: { shape: 'INQUIRY' } },
  ],
])('%s', (_, source, thread, threadTarget, nameTag) => {
  expect(
    tradeNameTagOf(sourceOf(source, { ...thread, threadTarget }), new Set(), NOW),
  ).toMatchObject(nameTag);
});

test('a photo that does not load gives way to the next one', () => {
  const photoWithout = (...urls: string[]) =>
    tradeNameTagOf(sourceOf({ listing: READ }, {}), new Set(urls), NOW).photo;
  expect(photoWithout(PRODUCT.coverImageUrl)).toMatchObject({ photoUrl: PLATFORM_PHOTO.photoUrl });
  expect(photoWithout(PRODUCT.coverImageUrl, PLATFORM_PHOTO.photoUrl)).toEqual({
    shape: 'NO_PHOTO',
  });
});

test('each listing is asked about once, 100 at a time', () => {
  const lines = Array.from({ length: 251 }, (_, index) => lineOf(index, tradeOf(`m${index}`)));
  const requests = threadPhotoRequestsOf(lines, new Set(['line0']));
  expect(threadPhotoBatchesOf(requests).map((batch) => batch.length)).toEqual([100, 100, 50]);
  expect(threadPhotoBatchesOf([])).toEqual([]);
});

test('a line without a listing number is never waited for', () => {
  const lines = [tradeOf('m'.repeat(64)), tradeOf('m'.repeat(65)), inquiryOf(null)].map(
    (target, index) => lineOf(index, target),
  );
  expect(threadPhotoRequestsOf(lines, new Set()).map((one) => one.lineIdentity)).toEqual(['line0']);
  const answersOf = (isPortPresent: boolean) =>
    lines.map((line) => listingOfLine(NO_LISTING_ANSWERS, line, isPortPresent).answerState);
  expect(answersOf(true)).toEqual(['WAITING', 'NOT_READ', 'NOT_READ']);
  expect(answersOf(false)).toEqual(['NOT_READ', 'NOT_READ', 'NOT_READ']);
});

test('only an answer about the listing asked for counts', () => {
  const batch = threadPhotoRequestsOf(
    [lineOf(0, tradeOf('m0')), lineOf(1, tradeOf('m1'))],
    new Set(),
  );
  const answered = (listingNumber: string) => ({
    platformAccountId: 1,
    listingNumber,
    product: PRODUCT,
    soldTrade: null,
  });
  const statesOf = (listingProducts: ReturnType<typeof answered>[] | null) =>
    [...listingAnswersWithBatchAnswerOf(NO_LISTING_ANSWERS, batch, listingProducts).values()].map(
      (answer) => answer.answerState,
    );
  expect(statesOf([answered('m0'), answered('other')])).toEqual(['READ', 'NOT_READ']);
  expect(statesOf([answered('m0')])).toEqual(['READ', 'NOT_READ']);
  expect(statesOf(null)).toEqual(['NOT_READ', 'NOT_READ']);
});

test('answers of an older reading are dropped, and a newer one starts afresh', () => {
  const add = (identity: string) => (answers: ReadonlyMap<string, ListingAnswer>) =>
    new Map([...answers, [identity, READ] as const]);
  const second = { readingGeneration: 2, answers: new Map([['a', READ]]) };
  expect(listingAnswersOfReadingChangedBy(second, 1, add('b'))).toBe(second);
  const answersAfter = (generation: number) => [
    ...listingAnswersOfReadingChangedBy(second, generation, add('b')).answers.keys(),
  ];
  expect(answersAfter(2)).toEqual(['a', 'b']);
  expect(answersAfter(3)).toEqual(['b']);
});

function sourceOf(source: object, thread: object): TradeNameTagSource {
  return {
    listing: READ,
    platformPhoto: PLATFORM_PHOTO,
    ...source,
    thread: {
      platform: { platformCode: 'RAKUMA', platformName: 'ラクマ' },
      threadTarget: tradeOf('m1'),
      itemName: 'ラクマの取引',
      isProductNamed: false,
      partnerName: null,
      platformSoldPrice: null,
      ...thread,
    },
  };
}

function lineOf(index: number, threadTarget: MessageThreadTarget) {
  return { lineIdentity: `line${index}`, platformAccountId: 1, threadTarget };
}

function tradeOf(externalItemId: string): MessageThreadTarget {
  return {
    targetKind: MessageThreadTargetKind.TRADE,
    trade: { externalItemId, urlId: 'u', externalVariantId: 'v', externalSaleId: null },
  };
}

function inquiryOf(externalProductId: string | null): MessageThreadTarget {
  return {
    targetKind: MessageThreadTargetKind.SHOP_INQUIRY,
    externalInquiryId: 'i',
    externalProductId,
    externalOrderId: null,
  };
}
