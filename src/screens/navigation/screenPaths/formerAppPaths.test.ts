import { expect, test } from 'vitest';
import { isPageOpenableInBundle } from './developmentOnlyPaths.ts';
import { screenPathOfFormerAppPath } from './formerAppPaths.ts';

test.each([
  ['/settings/', '/screens/settings'],
  ['/marketplace-inbox', '/screens/messages'],
  ['/contact', '/screens/contact'],
  ['/listing/7/', '/screens/listing/7'],
  ['/listing/0', '/screens/products'],
  ['/listing/7/edit', '/screens/products'],
  ['/', '/screens/products'],
])('the former path %s leads to %s', (formerPath, screenPath) => {
  expect(screenPathOfFormerAppPath(formerPath)).toBe(screenPath);
});

test.each([
  ['/screen-samples/basics', 'production', false],
  ['/mercari-shops-debug', undefined, false],
  ['/mercari-shops-debug', 'development', true],
  ['/screen-samples-of-mine', 'production', true],
])('%s opens in a bundle for %s: %s', (path, environmentName, isOpenable) => {
  expect(isPageOpenableInBundle(path, environmentName)).toBe(isOpenable);
});
