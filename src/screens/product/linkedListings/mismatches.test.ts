import { expect, test, vi } from 'vitest';
import { PriceMismatchResolutionChoice } from '#screens/catalogue/product/productAnswerEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  MismatchResolutionSendingEnd,
  type PriceMismatchAnswer,
  priceMismatchResolutionOf,
  requestedMismatchConfirmationOf,
  resolvePriceMismatchWithConfirmation,
} from './mismatchResolution.ts';
import { listingFieldMismatchSectionOf } from './mismatchSections.ts';

const { COPY_PLATFORM_PRICE, REVERT_TO_SELVIO_PRICE } = PriceMismatchResolutionChoice;
const DONE: PriceMismatchAnswer = { kind: ServerAnswerKind.DONE, doneBody: null };
const refusedFor = (refusalReason: string): PriceMismatchAnswer => ({
  kind: ServerAnswerKind.REFUSED,
  refusalReason,
  errorNumber: 'E-SERVER-001',
  warnedContentIssue: { error_number: 'E-MERCARI-001' },
  originPriceChangingPageCount: 3,
});
const PRICE_MISMATCH = {
  isPlatformPriceEnabled: false,
  variations: [
    {
      variationId: 1,
      variationName: null,
      selvioPrice: 4800,
      observedPrice: 4500,
    },
  ],
};

test.each([
  [COPY_PLATFORM_PRICE, true, 'PLATFORM_PRICE'],
  [COPY_PLATFORM_PRICE, false, 'ORIGIN_PRICE'],
  [REVERT_TO_SELVIO_PRICE, true, null],
])('%s with own prices %s copies to %s', (choice, isPlatformPriceEnabled, copyDestination) => {
  expect(
    priceMismatchResolutionOf({ ...PRICE_MISMATCH, isPlatformPriceEnabled }, choice),
  ).toMatchObject({ copyDestination, observedPrices: [{ variationId: 1, observedPrice: 4500 }] });
});

test.each([
  ['ORIGIN_PRICE_CHANGE_NOT_CONFIRMED', { isOriginPriceChangeConfirmed: true }],
  ['WARNED_CONTENT_SENDING_NOT_CONFIRMED', { isWarnedContentSendingConfirmed: true }],
])('%s is asked about once, and sent only when the seller agrees', async (reason, confirmed) => {
  const send = vi.fn(async () => refusedFor(reason));
  const resolve = (isAgreed: boolean) =>
    resolvePriceMismatchWithConfirmation(PRICE_MISMATCH, COPY_PLATFORM_PRICE, {
      send,
      askUser: async () => isAgreed,
      platformName: 'メルカリ',
    });
  expect((await resolve(false)).end).toBe(MismatchResolutionSendingEnd.DECLINED);
  expect(send).toHaveBeenCalledTimes(1);
  send.mockResolvedValueOnce(refusedFor(reason)).mockResolvedValueOnce(DONE);
  expect(await resolve(true)).toEqual({
    end: MismatchResolutionSendingEnd.ANSWERED,
    answer: DONE,
  });
  expect(send).toHaveBeenLastCalledWith(expect.objectContaining(confirmed));
});

test('a warning without words of the marketplace still shows its error number', () => {
  const answer = refusedFor('WARNED_CONTENT_SENDING_NOT_CONFIRMED');
  expect(requestedMismatchConfirmationOf(answer, 'メルカリ')?.content.sections).toEqual([
    {
      heading: 'メルカリの警告',
      lines: ['メルカリが出品の内容に警告を出しています。'],
      errorNumber: 'E-MERCARI-001',
    },
  ]);
});

const NAMES = {
  kind: ServerAnswerKind.DONE,
  doneBody: [
    { fieldName: 'ship_method', value: '14', name: 'らくらくメルカリ便' },
    { fieldName: 'category_id', value: '4', name: 'レディース › ジャケット' },
    { fieldName: 'size', value: '4', name: 'M' },
  ],
} as const;

test.each([
  ['ship_method', 14, NAMES, '配送方法', 'らくらくメルカリ便'],
  ['category_id', 4, NAMES, 'カテゴリ', 'レディース › ジャケット'],
  ['size', '4', NAMES, 'サイズ', 'M'],
  ['ship_method', '99', NAMES, '配送方法', '不明な配送方法（ID 99）'],
  ['ship_method', '14', null, '配送方法', '選択肢を読んでいます…'],
  [
    'ship_method',
    '14',
    { kind: ServerAnswerKind.NOT_REACHED } as const,
    '配送方法',
    '名前を読み込めませんでした',
  ],
  ['ship_method', null, NAMES, '配送方法', 'なし'],
  ['size', { kind: 'NONE' }, NAMES, 'サイズ', 'なし'],
  ['brand', { id: 1, name: 'リーバイス' }, NAMES, 'ブランド', 'リーバイス'],
  ['colour', { id: 1 }, NAMES, 'その他の出品項目', '{"id":1}'],
])('%s of %j reads as a seller would say it', (fieldName, observedValue, names, label, text) => {
  const mismatch = {
    fields: [{ fieldName, selvioValue: null, observedValue }],
  };
  const section = listingFieldMismatchSectionOf(mismatch, 'MERCARI', 'メルカリ', {
    isResolutionConnected: true,
    namesAnswer: names,
  });
  expect(section.mismatchedItems).toMatchObject([{ label, platformValue: { text } }]);
});
