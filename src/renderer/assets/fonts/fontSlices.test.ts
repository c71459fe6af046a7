import { readFileSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import {
  FONT_LICENSE_COPY_FILES,
  PRELOADED_FONT_SLICES_BYTE_SIZE_LIMIT,
} from '#screens/catalogue/screenTypeface.ts';
import { PRELOADED_SLICE_CHARACTERS } from './preloadScreenTypeface.ts';

const slices = [
  ...readFileSync(resolve(import.meta.dirname, 'selvioNotoSansJp.css'), 'utf8').matchAll(
    /url\("(.+?)"\).*?unicode-range:(.+?)}/g,
  ),
].map(([, file = '', range = '']) => ({
  path: createRequire(import.meta.url).resolve(file),
  range: range.split(',').map((part) => {
    const [first = '', last = first] = part.slice(2).split('-');
    return { first: Number.parseInt(first, 16), last: Number.parseInt(last, 16) };
  }),
}));

/** Where ranges overlap, the slice declared last is used. */
function sliceFileOf(character: string): string | undefined {
  const code = character.codePointAt(0) ?? 0;
  return slices.findLast(({ range }) =>
    range.some(({ first, last }) => first <= code && code <= last),
  )?.path;
}

test('the slices loaded early cover the commonest texts and stay small', () => {
  const preloaded = new Set(
    [...Object.values(PRELOADED_SLICE_CHARACTERS).join('')].map((one) => sliceFileOf(one) ?? one),
  );
  const bytes = [...preloaded].reduce((sum, path) => sum + statSync(path).size, 0);
  expect(bytes).toBeLessThanOrEqual(PRELOADED_FONT_SLICES_BYTE_SIZE_LIMIT);

  const commonText = 'この商品を出品する。取引の通知はありません 0123 ABC';
  expect([...commonText].filter((one) => !preloaded.has(sliceFileOf(one) ?? ''))).toEqual([]);
});

test('the licence goes with the typeface, the same text in every place', () => {
  const [first, ...others] = FONT_LICENSE_COPY_FILES.map((file) => readFileSync(file, 'utf8'));
  expect(first).toContain('SIL Open Font License, Version 1.1');
  for (const other of others) expect(other).toBe(first);
});
