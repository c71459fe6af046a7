import { expect, test } from 'vitest';
import {
  EventOperationPress,
  eventGroupCountTextOf,
  eventOperationPressOf,
} from './eventLinePolicy.ts';

test.each([
  [{}, EventOperationPress.START],
  [{ unavailableReason: '' }, EventOperationPress.START],
  [{ unavailableReason: '確認中です。' }, EventOperationPress.SHOW_UNAVAILABLE_REASON],
  [{ unavailableReason: '確認中です。', isSending: true }, EventOperationPress.IGNORE],
])('pressing %j: %s', (operation, press) => {
  expect(eventOperationPressOf(operation)).toBe(press);
});

test.each([
  [1234, '1234'],
  [0, '0'],
  [null, null],
  [undefined, null],
])('a group of %s shows %s', (count, text) => {
  expect(eventGroupCountTextOf(count)).toBe(text);
});
