import { expect, test } from 'vitest';
import {
  AttentionKind,
  AttentionSubjectKind,
} from '#screens/catalogue/attentions/attentionKinds.ts';
import type { BundleRequestQuestion } from '#screens/catalogue/attentions/bundleRequestQuestion.ts';
import { BundleRequestQuestionKind } from '#screens/catalogue/product/productAnswerEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { bundleAnswerOutcomeOf } from './bundleAnswerOutcome.ts';
import {
  BundleRequestAnswerChoice,
  bundleComponentOffersOf,
  bundleRequestOpeningOf,
  describeBundleRequestQuestion,
} from './bundleRequestQuestions.ts';

const { REPLY_AWAITED, PAGE_CONFIRMATION_AWAITED } = BundleRequestQuestionKind;
const listing = (variationId: number | null, productName: string | null, variationName = '') => ({
  externalItemId: 'm1',
  productId: null,
  productName,
  variationId,
  variationName,
});
const SOLD_LISTING = { ...listing(2, '鞄'), saleObstacle: 'REQUESTED_LISTING_NOT_OPEN' };
const QUESTION: BundleRequestQuestion = {
  bundleRequestId: 4,
  platformAccountId: 1,
  suggestedPrice: 12800,
  requestOutcome: null,
  acceptTaskState: null,
  requestedListings: [listing(1, '靴', 'S'), listing(1, '靴', 'S'), listing(null, null)],
  candidateListings: [{ externalItemId: 'm9', price: 12800 }],
};

test.each<[BundleRequestQuestionKind, Partial<BundleRequestQuestion>, string[]]>([
  [REPLY_AWAITED, {}, ['ACCEPT', 'DECLINE']],
  [REPLY_AWAITED, { acceptTaskState: 'FAILED' }, ['DECLINE']],
  [REPLY_AWAITED, { requestedListings: [SOLD_LISTING] }, ['DECLINE']],
  [REPLY_AWAITED, { acceptTaskState: 'IN_FLIGHT' }, []],
  [REPLY_AWAITED, { requestOutcome: 'BUNDLED' }, []],
  [PAGE_CONFIRMATION_AWAITED, {}, ['CONFIRM_BUNDLE_LISTING', 'DECLINE']],
  [PAGE_CONFIRMATION_AWAITED, { candidateListings: [] }, ['DECLINE']],
])('%s with %o offers %j', (questionKind, facts, choices) => {
  const { choiceOffers } = describeBundleRequestQuestion(
    questionKind,
    { ...QUESTION, ...facts },
    'メルカリ',
  );
  expect(choiceOffers.map(({ choice }) => choice)).toEqual(choices);
});

test('a question tells what is asked for and how far the acceptance is', () => {
  const question = { ...QUESTION, acceptTaskState: 'WAITING' };
  expect(describeBundleRequestQuestion(REPLY_AWAITED, question, 'メルカリ').texts).toEqual([
    'まとめて購入したいと依頼された商品:',
    '・靴（S）',
    '・靴（S）',
    '・Selvio に取り込んでいない出品（m1）',
    '希望価格: 12,800 円',
    '承諾をフリマに送る順番を待っています。',
  ]);
  const withSold = { ...QUESTION, requestedListings: [listing(1, '靴'), SOLD_LISTING] };
  expect(describeBundleRequestQuestion(REPLY_AWAITED, withSold, 'メルカリ').texts).toEqual([
    'まとめて購入したいと依頼された商品:',
    '・靴',
    '・鞄: もう出品中ではありません（売れた・取り下げた）',
    '希望価格: 12,800 円',
    expect.stringMatching(/^このままでは、Selvio で承諾できません。/),
  ]);
  expect(bundleComponentOffersOf(question)).toEqual([{ variationId: 1, label: '靴（S）' }]);
});

test('only an attention about a bundle request opens a question', () => {
  const attention = {
    kind: AttentionKind.BUNDLE_REQUEST_REPLY_AWAITED,
    subjectKind: AttentionSubjectKind.BUNDLE_REQUEST,
    subjectId: 42,
    platformAccountId: 1,
  };
  expect(bundleRequestOpeningOf(attention)?.questionIdentity).toBe('REPLY_AWAITED:42');
  expect(
    bundleRequestOpeningOf({ ...attention, subjectKind: AttentionSubjectKind.SELLER }),
  ).toBeNull();
  expect(bundleRequestOpeningOf({ ...attention, kind: null })).toBeNull();
});

test.each([
  [
    'BUNDLE_REQUEST_ALREADY_DECLINED',
    true,
    'このまとめ依頼は、すでに「承諾しない」を選んでいます。',
  ],
  ['BUNDLE_REQUEST_EXPIRED', false, 'まとめ依頼の確認の期限を過ぎたため、承諾できません。'],
  ['PRODUCT_ABSENT', false, '商品が見つかりません。'],
])('the refusal %s settles the request: %s', (refusalReason, isAnswered, text) => {
  const outcome = bundleAnswerOutcomeOf(BundleRequestAnswerChoice.ACCEPT, {
    kind: ServerAnswerKind.REFUSED,
    refusalReason,
    errorNumber: 'E-BUNDLE-001',
  });
  expect(outcome).toEqual({
    isAnswered,
    shouldReread: isAnswered,
    notice: { text, errorNumber: 'E-BUNDLE-001' },
    resultText: null,
  });
});
