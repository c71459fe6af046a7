import { expect, test } from 'vitest';
import {
  listBoxHeightOf,
  listBoxScrollTopCenteringProductOf,
  offscreenSelectedProductsOf,
} from './listBoxGeometry.ts';
import {
  EMPTY_PIN_SENDING,
  finishPinSending,
  pinSendingAfterListReading,
  startPinSending,
} from './pinSending.ts';

test('a pin shows as it was sent until the list has been read after its answer', () => {
  const product = { productId: 1, isPinned: false };
  const start = startPinSending(EMPTY_PIN_SENDING, product);
  if (!start) throw new Error('Nothing is sent.');
  expect(start.nextIsPinned).toBe(true);
  expect(startPinSending(start.sending, product)).toBeNull();

  const readMeanwhile = pinSendingAfterListReading(start.sending, 4);
  const answer = { isDone: true, listReadingNumberAtAnswer: 4 };
  const answered = finishPinSending(readMeanwhile, 1, answer);
  expect(pinSendingAfterListReading(answered, 4).size).toBe(1);
  expect(pinSendingAfterListReading(answered, 5).size).toBe(0);
  expect(finishPinSending(readMeanwhile, 1, { ...answer, isDone: false }).size).toBe(0);
});

test.each([
  [300, 592],
  [900, 240],
])('a list that begins at %i px is %i px high', (listBoxTop, height) => {
  expect(listBoxHeightOf({ viewportHeight: 1000, listBoxTop, belowListBoxHeight: 100 })).toBe(
    height,
  );
});

test('what is selected counts as hidden unless more than an edge of it is seen', () => {
  const viewport = { top: 100, bottom: 500 };
  const rowAt = (top: number) => ({ top, bottom: top + 44, isSelected: true });
  const rows = [rowAt(200), { ...rowAt(300), isSelected: false }, rowAt(495), rowAt(496)];
  expect(offscreenSelectedProductsOf(10, viewport, rows)).toEqual({
    count: 8,
    firstHiddenProductPosition: 3,
  });
  expect(offscreenSelectedProductsOf(1, { top: 100, bottom: 100 }, rows)).toBeNull();
});

test('a product is brought to the middle, but the list not above its top', () => {
  const viewport = { top: 100, bottom: 500 };
  const scrollTopFor = (top: number) =>
    listBoxScrollTopCenteringProductOf({
      currentScrollTop: 50,
      viewport,
      product: { top, bottom: top + 41 },
    });
  expect([scrollTopFor(600), scrollTopFor(0)]).toEqual([371, 0]);
});
