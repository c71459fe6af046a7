import { expect, test } from 'vitest';
import { formatNumberJa, formatYen } from './japaneseNumberTexts.ts';

test.each([
  [formatNumberJa(-1234567.0005), '-1,234,567.001'],
  [formatNumberJa(-0.0001), '0'],
  [formatYen(1234), '¥1,234'],
  [formatYen('100'), ''],
  [formatYen(Number.NaN), ''],
])('writes %s', (written, expected) => {
  expect(written).toBe(expected);
});
