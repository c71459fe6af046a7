import { expect, test } from 'vitest';
import type { DetailPlatform, ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  noticeOfInputHoldingListing,
  savingFailureAfterLeavingNoticeOf,
} from '#screens/catalogue/saving/productInputSaving.ts';
import { SaveEnd, SaveRequest } from '#screens/catalogue/saving/savedField.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { productReadingAnswerOf } from '#screens/productFields/productReading.ts';
import { contentSavingResultOf } from './contentSavingAnswers.ts';
import { toggleSelectedImage } from './imageSelection.ts';
import { priceSavingAnswerOf } from './priceSavingAnswer.ts';
import { GuidedTextKind, productTextLimitsOf, textLengthGuideOf } from './textLengthGuide.ts';

const limits = [
  { platformName: 'ラクマ', maxLength: 40 },
  { platformName: 'メルカリ', maxLength: 1000 },
];

test.each([
  { kind: GuidedTextKind.TITLE, length: 0, ownMaximum: 130, guide: null },
  {
    kind: GuidedTextKind.TITLE,
    length: 40,
    ownMaximum: 130,
    guide: { lengthText: '40/130文字', tone: 'QUIET', guideText: null },
  },
  {
    kind: GuidedTextKind.TITLE,
    length: 41,
    ownMaximum: 130,
    guide: {
      lengthText: '41/130文字',
      tone: 'WARNING',
      guideText:
        'ラクマの上限（40文字）を超えています。出品時は、上限に収まるようタイトルを短くして出品します。',
    },
  },
  {
    kind: GuidedTextKind.DESCRIPTION,
    length: 1001,
    ownMaximum: null,
    guide: {
      lengthText: '1001文字',
      tone: 'WARNING',
      guideText:
        'ラクマ（40文字）・メルカリ（1,000文字）の上限を超えています。このままではラクマ・メルカリへの出品時にエラーになります。40文字以内にしてください。',
    },
  },
  {
    kind: GuidedTextKind.DESCRIPTION,
    length: 4001,
    ownMaximum: 4000,
    guide: {
      lengthText: '4001/4000文字',
      tone: 'REFUSAL',
      guideText: '4,000文字を超えているため保存できません。4,000文字以内にしてください。',
    },
  },
])('$length characters of $kind', ({ kind, length, ownMaximum, guide }) => {
  expect(textLengthGuideOf(kind, '👕'.repeat(length), ownMaximum, limits)).toEqual(guide);
});

test('only marketplaces that get the text of the product limit it', () => {
  const platformOf = (platformCode: string, isSelected = true) =>
    ({
      platformCode,
      platformName: platformCode,
      isSelected,
      maxTitleLength: 40,
    }) as DetailPlatform; // no more is read
  const settingOf = (platformCode: string, differences: Partial<ListingSetting> = {}) =>
    ({ platformCode, releaseCause: null, ...differences }) as ListingSetting; // no more is read
  const { titleLimits } = productTextLimitsOf({
    listingSettings: [
      settingOf('FOLLOWING'),
      settingOf('OVERRIDDEN', { titleOverride: 'own' }),
      settingOf('UNSELECTED'),
    ],
    detailPlatforms: [
      platformOf('NOT_LISTED'),
      platformOf('UNSELECTED', false),
      platformOf('OVERRIDDEN'),
      platformOf('FOLLOWING'),
    ],
  });
  expect(titleLimits).toEqual([{ platformName: 'FOLLOWING', maxLength: 40 }]);
});

test('a product that is gone is read as gone, and a failure is no reading', () => {
  const errorNumber = 'E-OTHER-001';
  expect(productReadingAnswerOf({ kind: ServerAnswerKind.ABSENT, errorNumber })).toMatchObject({
    isRead: true,
    record: { product: null, absenceNotice: { errorNumber } },
  });
  expect(productReadingAnswerOf({ kind: ServerAnswerKind.NOT_REACHED })).toMatchObject({
    isRead: false,
    notice: { errorNumber: 'E-SCREEN-101' },
  });
});

test('a refused content tells its own reason, a declined change nothing', () => {
  const refused = {
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'LAST_IMAGE',
    errorNumber: 'E-OTHER-001',
  } as const;
  expect(contentSavingResultOf(refused)).toEqual({
    end: SaveEnd.REFUSED,
    notice: { text: '最後の 1 枚の画像は削除できません。', errorNumber: 'E-OTHER-001' },
  });
  expect(contentSavingResultOf(refused, true)).toEqual({ end: SaveEnd.DECLINED, notice: null });
});

test.each([
  {
    text: 'しばらくお待ちください。',
    description: 'しばらくお待ちください。 エラー番号 E-SCREEN-101',
  },
  { text: 'エラー番号（E-SCREEN-101）', description: 'エラー番号（E-SCREEN-101）' },
])('the number of a failure is told once: $description', ({ text, description }) => {
  const failureNotice = { text, errorNumber: 'E-SCREEN-101' };
  const notice = savingFailureAfterLeavingNoticeOf({
    productId: 1,
    productName: '',
    isOperation: false,
    failureNotice,
  });
  expect(notice.description).toBe(description);
});

test('a full selection of photos takes no more until one is taken out', () => {
  expect(toggleSelectedImage([3, 1], 2, 2)).toEqual([3, 1]);
  expect(toggleSelectedImage([3, 1], 3, 2)).toEqual([1]);
  expect(toggleSelectedImage([1], 2, 2)).toEqual([1, 2]);
});

test('a saved price tells what it took away, a refused one where it does not fit', () => {
  const platforms = [
    { platformCode: 'RAKUMA', platformName: 'ラクマ', displayOrder: 1 },
    { platformCode: 'MERCARI', platformName: 'メルカリ', displayOrder: 2 },
  ];
  const removedPlatformPrices = [
    { listingSwitchId: 1, platformCode: 'MERCARI', differenceFromOriginPriceYen: -500 },
  ];
  const saved = priceSavingAnswerOf(
    { end: SaveEnd.SAVED, notice: null, doneBody: { removedPlatformPrices } },
    null,
    platforms,
  );
  expect(saved.removedNotices).toEqual([
    '選択を外したメルカリのフリマ別価格（基準より 500 円安い）は、0 円以下になるため消しました',
  ]);
  const priceOn = (platformCode: string) => ({
    listingSwitchId: 1,
    platformCode,
    finalPrice: 200,
    shortageYen: 100,
    excessYen: 0,
  });
  const refused = priceSavingAnswerOf(
    { end: SaveEnd.REFUSED, notice: { text: '再度お試しください。', errorNumber: 'E-OTHER-001' } },
    {
      kind: ServerAnswerKind.REFUSED,
      refusalReason: 'OUTSIDE_RANGE',
      errorNumber: 'E-OTHER-001',
      finalPricesOutsideRange: [priceOn('MERCARI'), priceOn('RAKUMA')],
    },
    platforms,
  );
  expect(refused.rangeProblems.map(({ platformName }) => platformName)).toEqual([
    'ラクマ',
    'メルカリ',
  ]);
  // To try the same price again later would not help.
  expect(refused.notice?.text).toBe(
    'ラクマ: ¥200 は最低価格に ¥100 足りません、メルカリ: ¥200 は最低価格に ¥100 足りません',
  );
});

test('a price that the seller gives up at its question is not listed with the old one unasked', async () => {
  const account = new SavingAccount({ tellUnsaved: () => {} });
  account.fieldOf<number>('base-price').save({
    value: 2000,
    read: { value: 1000, readingNumber: 0 },
    lane: 'content',
    textOf: String,
    request: new SaveRequest(() => SaveEnd.DECLINED),
  });
  expect(await noticeOfInputHoldingListing(account)).not.toBeNull();
  expect(await noticeOfInputHoldingListing(account)).toBeNull();
});
