import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ScreenNoticeLine } from './ScreenNoticeLine.tsx';

test.each([
  ['once after a text without it', '保存できませんでした。'],
  ['once where the text names it', '保存できませんでした（E-SCREEN-102）。'],
])('tells the error number %s', (_name, text) => {
  draw(<ScreenNoticeLine notice={{ text, errorNumber: 'E-SCREEN-102' }} />);
  const shown = page.getByRole('alert').element().textContent ?? '';
  expect(shown.startsWith(text)).toBe(true);
  expect(shown.split('E-SCREEN-102')).toHaveLength(2);
});
