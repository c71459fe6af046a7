import { expect, test } from 'vitest';
import { findRoute } from './findRoute.ts';

test('of two routes that fit, the one that names the path is meant', () => {
  const routes = { 'POST products/{product_id}/': 'slotted', 'POST products/copy/': 'named' };
  expect(findRoute(routes, 'POST', 'products/copy/')).toMatchObject({ answer: 'named', slots: {} });
  expect(findRoute(routes, 'POST', 'products/a%20b/')).toEqual({
    key: 'POST products/{product_id}/',
    answer: 'slotted',
    slots: { product_id: 'a b' },
  });
  expect(findRoute(routes, 'GET', 'products/copy/')).toBeNull();
  expect(findRoute(routes, 'POST', 'products//')).toBeNull();
});
