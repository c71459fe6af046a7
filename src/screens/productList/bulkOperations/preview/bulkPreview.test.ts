import { expect, test } from 'vitest';
import {
  confirmLabelOf,
  resultPhrasingOf,
} from '#screens/catalogue/bulkOperations/bulkActionWords.ts';
import { BulkTargetDeclineReason } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';
import {
  canStartBulkOperation,
  outcomeOfStartingAnswer,
  startGuardOf,
} from '#screens/catalogue/bulkOperations/bulkStart.ts';
import {
  type BulkItemsPlan,
  confirmationOfItemsPlan,
  productToOpenOf,
  setAsideGroupsOf,
} from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import type { WithdrawalExclusionReason } from '#screens/catalogue/notices/operationResultPolicy.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

const platforms = [
  { platformCode: 'b', platformName: 'ビー', displayOrder: 2 },
  { platformCode: 'a', platformName: 'エー', displayOrder: 1 },
];

const itemOf = (
  productId: number,
  targetName: string,
  declinedReason: BulkTargetDeclineReason | null = null,
  errorNumber: string | null = null,
) => ({ productId, targetName, declinedReason, errorNumber });

const leftOut = (platformCode: string, exclusionReason: string, errorNumber = 'E-9') => ({
  listingSwitchId: 1,
  platformCode,
  exclusionReason: exclusionReason as WithdrawalExclusionReason, // or one that nobody knows yet
  errorNumber,
});

const plan: BulkItemsPlan = {
  items: [
    itemOf(1, '皿'),
    itemOf(2, '鉢', BulkTargetDeclineReason.NO_PLATFORM_TO_SELL, 'E-1'),
    itemOf(3, '椀', BulkTargetDeclineReason.PRODUCT_ON_SALE),
  ],
  productsWaitingInOtherBulkOperation: [{ productId: 4, productName: '盆' }],
  leftOutListingSwitches: [
    leftOut('x', 'PLATFORM_ACCOUNT_RELEASED'),
    leftOut('b', 'PLATFORM_ACCOUNT_RELEASED'),
    leftOut('a', 'PLATFORM_ACCOUNT_RELEASED'),
    leftOut('b', 'PLATFORM_ACCOUNT_RELEASED'),
    leftOut('a', 'SOMETHING_NEW'),
    leftOut('a', 'LISTING_IN_PROGRESS'),
  ],
  applicableItemCount: 1,
};

test('tells what is left out, by reason and marketplace', () => {
  const confirmation = confirmationOfItemsPlan(plan, platforms);
  expect(confirmation.resultSummary.exclusionReasonGroups).toEqual([
    {
      notice: { text: expect.stringMatching(/^選んだフリマの/), errorNumber: 'E-1' },
      targetNames: ['鉢'],
    },
    { notice: { text: '出品中の商品です。', errorNumber: 'なし' }, targetNames: ['椀'] },
  ]);
  const { productGroups, listingGroups } = setAsideGroupsOf(
    confirmation.leftOutSwitchGroups,
    confirmation.waitingProducts,
  );
  expect(productGroups).toMatchObject([{ notice: { errorNumber: '' }, count: 1, names: ['盆'] }]);
  expect(listingGroups.map(({ notice, count, names }) => [notice.text, count, names])).toEqual([
    [expect.stringMatching(/^操作中のもの/), 1, ['エー 1 件']],
    [expect.stringMatching(/^解除したアカウント/), 4, ['エー 1 件', 'ビー 2 件', 'フリマ 1 件']],
    ['処理しないものがあります。', 1, ['エー 1 件']],
  ]);
});

test('opens only the one product that its own settings keep from being listed', () => {
  const [group, otherGroup] = confirmationOfItemsPlan(plan, platforms).resultSummary
    .exclusionReasonGroups as [never, never];
  expect(productToOpenOf(plan.items, group)).toBe(2);
  expect(productToOpenOf(plan.items, otherGroup)).toBeNull();
  const unnumbered = [itemOf(2, '鉢', BulkTargetDeclineReason.NO_PLATFORM_TO_SELL)];
  expect(productToOpenOf(unnumbered, group)).toBeNull();
});

test('counts the waiting products among those that were chosen', () => {
  const counts = { includedCount: 3, excludedCount: 2, waitingProductCount: 1 };
  expect(resultPhrasingOf(BulkOperationChoice.SET_PRICE, counts)).toEqual({
    countSentence: '選んだ 6 件のうち 3 件の価格を変更します',
    includedNamesLabel: '価格を変える 3 件の名前を見る',
    excludedCountLabel: '価格を変えない 3 件',
  });
});

test.each([
  [12, false, '12 件の価格を変更する'],
  [0, false, '変更する'],
  [null, false, '変更する'],
  [12, true, '価格を変更しています…'],
])('the start button for %s products, sending %s: %s', (applicableCount, isSending, label) => {
  const state = { applicableCount, isSending, fallbackLabel: '変更する' };
  expect(confirmLabelOf(BulkOperationChoice.SET_PRICE, state)).toBe(label);
});

test('warns of a missing marketplace only once the seller has changed something', () => {
  const { canStart, notice } = canStartBulkOperation({
    isPlatformChoiceRequired: true,
    chosenPlatformCount: 0,
    itemsPlan: plan,
  });
  expect(canStart).toBe(false);
  const guardOf = (isInputStarted: boolean) =>
    startGuardOf({
      choice: BulkOperationChoice.WITHDRAW,
      inputNotice: notice,
      isInputStarted,
      isPreviewReading: false,
      applicableCount: null,
    });
  expect(guardOf(true)).toEqual({ quietReason: null, warningNotice: notice });
  expect(guardOf(false)).toEqual({
    quietReason: 'フリマを 1 つ以上選んでください。',
    warningNotice: null,
  });
});

test.each([
  [false, 0, '取り下げる商品がありません。'],
  [true, 0, null],
  [false, null, null],
])('preview being read %s, %s products: %s', (isPreviewReading, applicableCount, quietReason) => {
  const state = { inputNotice: null, isInputStarted: true, isPreviewReading, applicableCount };
  expect(startGuardOf({ choice: BulkOperationChoice.WITHDRAW, ...state })).toEqual({
    quietReason,
    warningNotice: null,
  });
});

test('a start is told as what it came to', () => {
  const refusal = { refusalReason: 'PRODUCT_ABSENT', errorNumber: 'E-5' };
  expect(
    outcomeOfStartingAnswer({ kind: ServerAnswerKind.REFUSED, ...refusal, itemsPlan: plan }),
  ).toMatchObject({ kind: 'REFUSED', notice: { errorNumber: 'E-5' }, itemsPlan: plan });
  expect(outcomeOfStartingAnswer({ kind: ServerAnswerKind.NOT_REACHED })).toMatchObject({
    kind: 'FAILED',
    shouldReloadProductList: false,
    canSendAgain: true,
  });
  expect(
    outcomeOfStartingAnswer({ kind: ServerAnswerKind.SERVER_MISTAKE, errorNumber: 'E-6' }),
  ).toMatchObject({ kind: 'FAILED', notice: { errorNumber: 'E-6' }, canSendAgain: false });
  expect(outcomeOfStartingAnswer({ kind: ServerAnswerKind.DONE, doneBody: null })).toMatchObject({
    kind: 'STARTED',
    notice: null,
    shouldReloadProductList: true,
  });
});
