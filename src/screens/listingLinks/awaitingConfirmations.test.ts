import { expect, test } from 'vitest';
import { SAMPLE_PLATFORMS } from '#screens/import/sampleImportScreen.ts';
import {
  AwaitingConfirmationKind,
  type AwaitingImportConfirmation,
  LinkQuantityAnswer,
} from '#screens/server/imports/importRecords.ts';
import { ZeroStockLinkChoice } from '#screens/server/imports/zeroStockQuestions.ts';
import {
  describeAwaitingConfirmation,
  EMPTY_CONFIRMATION_INPUT,
  importConfirmationScreenOperationOf,
  settleConfirmationAnswer,
} from './awaitingConfirmations.ts';

const { KEEP_ZERO_AND_END_LISTING, RESTOCK_AND_KEEP_LISTING } = ZeroStockLinkChoice;
const IMPORT = { importRequestId: 1, targetName: 'デニム', platformCode: 'RAKUMA' };

test('a quantity that differs is told with its variations', () => {
  const textOf = (variationNames: readonly (string | null)[]) =>
    describeAwaitingConfirmation(
      {
        ...IMPORT,
        confirmationKind: AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH,
        linkQuantityMismatches: variationNames.map((variationName, variationId) => ({
          variationId,
          variationName,
          selvioStock: 3,
          platformQuantity: 5,
        })),
      },
      SAMPLE_PLATFORMS,
    ).text;
  expect([textOf([null]), textOf([]), textOf(['M', null])]).toEqual([
    '「デニム」を紐付ける商品の在庫は 3、ラクマの数量は 5 です。どちらにしますか。',
    '「デニム」を紐付ける商品の在庫とラクマの数量が違います。どちらにしますか。',
    '「デニム」を紐付ける商品の在庫とラクマの数量が違います（種類「M」: 在庫 3・数量 5 ／ 種類「名前の無い種類」: 在庫 3・数量 5）。どちらにしますか。',
  ]);
});

test('each variation without stock needs an answer', () => {
  const confirmation: AwaitingImportConfirmation = {
    ...IMPORT,
    confirmationKind: AwaitingConfirmationKind.ZERO_QUANTITY_VARIATIONS,
    zeroQuantityVariations: ['m', 'l'].map((externalVariationId) => ({
      externalVariationId,
      variationName: null,
    })),
  };
  const settle = (enteredStocks: readonly (string | null)[]) => {
    const settlement = settleConfirmationAnswer(confirmation, {
      linkQuantityAnswer: LinkQuantityAnswer.KEEP_SELVIO_STOCK,
      restockInputs: new Map(
        enteredStocks.map((enteredStock, index) => [
          index === 0 ? 'm' : 'l',
          {
            choice: enteredStock === null ? KEEP_ZERO_AND_END_LISTING : RESTOCK_AND_KEEP_LISTING,
            enteredStock: enteredStock ?? '',
          },
        ]),
      ),
    });
    return settlement.isSettled
      ? [
          importConfirmationScreenOperationOf(settlement.answer),
          ...settlement.answer.zeroQuantityAnswers.map(({ restockQuantity }) => restockQuantity),
        ]
      : settlement.notice.errorNumber;
  };
  expect([
    settle([null]),
    settle([null, '1.5']),
    settle([null, '１，０００']),
    settle([null, null]),
  ]).toEqual([
    'E-SCREEN-762',
    'E-SCREEN-760',
    ['数量 0 の種類に在庫を入れて取り込む', 0, 1000],
    ['数量 0 の種類を在庫 0 のまま取り込む', 0, 0],
  ]);
  expect(
    settleConfirmationAnswer(
      {
        ...IMPORT,
        confirmationKind: AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH,
        linkQuantityMismatches: [],
      },
      EMPTY_CONFIRMATION_INPUT,
    ),
  ).toMatchObject({ notice: { errorNumber: 'E-SCREEN-762' } });
});
