import { expect, test } from 'vitest';
import { decidePageFile, isReloadOfApplicationPage } from './applicationPagePolicy.ts';

test.each<[string, string | null]>([
  ['selvio://application/index.html?window=executor', 'index.html'],
  ['selvio://application/assets/index-B_x2.js', 'assets/index-B_x2.js'],
  ['selvio://application/../main.js', 'main.js'],
  ['selvio://application/..%2F..%2Fhost/main.js', null],
  ['selvio://application/..%5Chost%5Cmain.js', null],
  ['selvio://application/%E0%A4%A', null],
  ['selvio://application//etc/passwd.html', null],
  ['selvio://application/index.html.constructor', null],
  ['selvio://other/index.html', null],
])('%s is the file %s', (address, relativePath) => {
  expect(decidePageFile(address)?.relativePath ?? null).toBe(relativePath);
});

test('a window only loads its own page again', () => {
  const page = 'selvio://application/index.html';
  expect(isReloadOfApplicationPage('main', page)).toBe(true);
  expect(isReloadOfApplicationPage('main', `${page}?window=executor`)).toBe(false);
  expect(isReloadOfApplicationPage('executor', `${page}?window=executor`)).toBe(true);
  expect(isReloadOfApplicationPage('main', 'https://example.com/')).toBe(false);
});
