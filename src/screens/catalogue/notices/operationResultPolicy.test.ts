import { expect, test } from 'vitest';
import { summarizeOperationResults, unnumberedReasonCodesOf } from './operationResultPolicy.ts';

test('groups what was left out by reason and number, the largest group first', () => {
  const resultOf = (targetName: string, reasonText?: string, errorNumber = 'E-1') => ({
    targetName,
    exclusion: reasonText === undefined ? null : { reasonText, errorNumber },
  });
  expect(
    summarizeOperationResults([
      resultOf('皿', '在庫なし'),
      resultOf('鉢', '在庫なし', 'なし'),
      resultOf('椀'),
      resultOf('盆', '処理中'),
      resultOf('匙', '処理中'),
    ]),
  ).toEqual({
    includedCount: 1,
    excludedCount: 4,
    includedTargetNames: ['椀'],
    exclusionReasonGroups: [
      { notice: { text: '処理中', errorNumber: 'E-1' }, targetNames: ['盆', '匙'] },
      { notice: { text: '在庫なし', errorNumber: 'E-1' }, targetNames: ['皿'] },
      { notice: { text: '在庫なし', errorNumber: 'なし' }, targetNames: ['鉢'] },
    ],
  });
});

test('tells each reason that came without a number once', () => {
  expect(
    unnumberedReasonCodesOf([
      { reasonCode: 'B', errorNumber: null },
      { reasonCode: 'A', errorNumber: 'E-1' },
      { reasonCode: null, errorNumber: null },
      { reasonCode: 'B', errorNumber: null },
    ]),
  ).toEqual(['B']);
});
