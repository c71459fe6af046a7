import { expect, test } from 'vitest';
import {
  platformFailureLinesAfterFirstOf,
  rejectedContentLinesAfterFirstOf,
} from './platformFailureGuide.ts';

const inquiry = '解決しない場合は、エラー番号（E-PLATFORM-001）を添えてお問い合わせください。';

test('a number without a guide of its own gets the common lines', () => {
  expect(platformFailureLinesAfterFirstOf('E-PLATFORM-001', 'ラクマ')).toBe(
    `時間をおいてから、再度お試しください。\n${inquiry}`,
  );
  expect(rejectedContentLinesAfterFirstOf('E-PLATFORM-001', 'ラクマ')).toBe(
    `内容を確認してから、再度出品してください。\n${inquiry}`,
  );
});

test.each([
  ['メルカリ', 'メルカリに送りませんでした。'],
  [null, 'フリマに送りませんでした。'],
])("a marketplace's own guide names %s", (platformName, words) => {
  for (const linesOf of [platformFailureLinesAfterFirstOf, rejectedContentLinesAfterFirstOf]) {
    expect(linesOf('E-ADAPTER-132', platformName)).toContain(words);
  }
});
