import { expect, test } from 'vitest';
import { progressPercentOf, shownSecondaryOperationsOf } from './decidingBandPolicy.ts';
import { elapsedDurationTextOf, isRereadGuidedText } from './rereadAndSavedMarkPolicy.ts';
import { operationProgressBandOf } from './workProgressPolicy.ts';

test.each([
  [0, 0, 0],
  [3, 0, 0],
  [5, 4, 100],
  [-1, 4, 0],
  [1, 3, 100 / 3],
])('%i of %i is %f %%', (completedCount, totalCount, percent) => {
  expect(progressPercentOf({ completedCount, totalCount })).toBeCloseTo(percent);
});

test('a deciding band shows at most two secondary operations', () => {
  expect(shownSecondaryOperationsOf(['a', 'b', 'c'])).toEqual(['a', 'b']);
  expect(shownSecondaryOperationsOf()).toEqual([]);
});

test.each([
  [0, 0, '0 / 0', 0, false, 'メイン PC の受け取り待ち'],
  [2, 3, '2 / 3', 66, false, 'メイン PC の受け取り待ち'],
  [10, 10, '10 / 10', 100, true, null],
])('%i of %i items', (finishedCount, totalCount, countText, percent, isFinished, waitingText) => {
  expect(
    operationProgressBandOf({ finishedCount, totalCount, isAwaitingOperatingDevice: true }),
  ).toEqual({ countText, percent, isFinished, waitingText });
});

test.each([
  [-5, '0分'],
  [59 * 60 + 59, '59分'],
  [60 * 60, '1時間'],
  [119 * 60 + 59, '1時間59分'],
  [1500 * 60, '25時間'],
])('%i seconds later: %s', (seconds, text) => {
  const startedAtSeconds = 1_770_000_000;
  expect(
    elapsedDurationTextOf(startedAtSeconds, new Date((startedAtSeconds + seconds) * 1000)),
  ).toBe(text);
});

test('only the button in brackets guides to rereading', () => {
  expect(isRereadGuidedText('画面の「再読み込み」を押してください。')).toBe(true);
  expect(isRereadGuidedText('再読み込みしてください。')).toBe(false);
});
