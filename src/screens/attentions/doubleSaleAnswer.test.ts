import { expect, test } from 'vitest';
import {
  type CompetingSales,
  CompetingTradeState,
  describeCompetingSales,
  doubleSaleSubjectOf,
  outcomeOfDoubleSaleAcknowledgement,
} from '#screens/catalogue/notifications/doubleSaleAnswer.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

const sale = {
  saleId: 1,
  platformCode: 'MERCARI',
  platformName: ' ',
  soldAt: new Date('2026-03-06T15:05:00Z'),
  quantity: 2,
  shortage: 1,
  tradeState: CompetingTradeState.IN_PROGRESS,
};
const sales: CompetingSales = {
  isUnresolved: true,
  unresolvedShortage: 1,
  productId: 3,
  productName: '靴',
  variationName: '赤',
  competingSales: [
    sale,
    {
      ...sale,
      saleId: 2,
      shortage: 0,
      tradeState: CompetingTradeState.CANCELLED_AWAITING_STOCK_RETURN,
    },
  ],
};

test('a trade can be named as cancelled unless it was, or another one has been', () => {
  const { headline, tradeViews } = describeCompetingSales(sales);
  expect(headline).toBe('靴（赤）');
  expect(tradeViews).toMatchObject([
    {
      soldAtText: '2026/03/07 00:05',
      shortageText: '1 個が在庫不足',
      isChoosable: true,
      unchoosableGuide: null,
      cancelFirstGuide: '先にフリマで取引をキャンセルしてから選んでください。',
    },
    { shortageText: null, isChoosable: false, cancelFirstGuide: null },
  ]);
  // Once the double sale is resolved, the trade that is left has the piece.
  const resolved = describeCompetingSales({ ...sales, isUnresolved: false });
  expect(resolved.tradeViews[0]).toMatchObject({ isChoosable: false, cancelFirstGuide: null });
});

test.each([
  [{}, null, '1 個が在庫不足'],
  [{ unresolvedShortage: 0 }, /並べる取引はありません/, null],
  [{ competingSales: [] }, /並べる取引はありません/, '1 個が在庫不足'],
  [{ isUnresolved: false }, /対応済み/, null],
])('either a guide to cancel, or why there is nothing to cancel: %o', (facts, guide, detail) => {
  const { emptyGuide, unresolvedGuide } = describeCompetingSales({ ...sales, ...facts });
  expect(emptyGuide ?? '').toMatch(guide ?? /^$/);
  expect(unresolvedGuide === null).toBe(emptyGuide !== null);
  expect(doubleSaleSubjectOf({ ...sales, ...facts }).detail).toBe(detail);
});

test.each([
  [2, /ほかの取引をキャンセルする必要はありません/],
  [3, /どれか 1 つの取引をフリマの画面でキャンセル/],
])('where a cancelled trade had 2 pieces and %i are missing', (unresolvedShortage, guide) => {
  expect(describeCompetingSales({ ...sales, unresolvedShortage }).unresolvedGuide).toMatch(guide);
});

test('a sale is not to be cancelled where the seller had taken its piece out of the stock before', () => {
  const competingSales = [{ ...sale, shortage: sale.quantity }];
  expect(describeCompetingSales({ ...sales, competingSales }).unresolvedGuide).toMatch(
    /商品が手元にあれば発送できます/,
  );
});

const refusal = (refusalReason: string): ServerAnswer => ({
  kind: ServerAnswerKind.REFUSED,
  refusalReason,
  errorNumber: 'E-1',
});

test.each<[ServerAnswer, RegExp, boolean]>([
  [refusal('UNRESOLVED_SHORTAGE_CHANGED'), /^取引が変わりました。/, true],
  [refusal('SOMETHING_NEW'), /^確認できませんでした。$/, true],
  // The answer may have got lost after the notification was settled.
  [{ kind: ServerAnswerKind.NOT_REACHED }, /./, true],
  [{ kind: ServerAnswerKind.TOO_MANY_REQUESTS }, /./, false],
])('an acknowledgement that failed, case %#', (answer, text, shouldReread) => {
  expect(outcomeOfDoubleSaleAcknowledgement(answer)).toMatchObject({
    isDone: false,
    notice: { text: expect.stringMatching(text) },
    shouldReread,
  });
});
