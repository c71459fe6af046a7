import { globSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { SERVER_MISTAKE_GUIDE_BY_SCREEN_OPERATION } from './guideByScreenOperation.ts';

const SCREENS = resolve(import.meta.dirname, '../..');
/** Buttons of operations that Selvio's screens don't have, and two whose words the guides shorten. */
const NOT_DRAWN = new Set([
  '商品を作る',
  '退会する',
  '登録する',
  '出品先に追加',
  'AI で短縮',
  '失敗した ◯ 件をもう一度送る',
]);

test('each button that a guide asks to press is on a screen', () => {
  const views = globSync('**/*.{ts,tsx}', { cwd: SCREENS })
    .filter((file) => !/test\.|samples\.|sample[A-Z]|^catalogue\/(guides|operations)/.test(file))
    .map((file) => readFileSync(resolve(SCREENS, file), 'utf8'))
    .join()
    .replaceAll(/\$\{[^{}]*\}/g, '◯');
  // A guide has "◯" or the name of a value where the button has the value.
  const labels = Object.values(SERVER_MISTAKE_GUIDE_BY_SCREEN_OPERATION).flatMap((guide) =>
    [...guide.replaceAll(/\{[^{}]*\}/g, '◯').matchAll(/「([^」]+)」を押/g)].map(
      ([, label = '']) => label,
    ),
  );
  const isDrawn = (label: string) => new RegExp(`['"\`>]\\s*${label}\\s*['"\`<]`).test(views);
  expect(labels).not.toEqual([]);
  expect(new Set(labels.filter((label) => !isDrawn(label)))).toEqual(NOT_DRAWN);
});
