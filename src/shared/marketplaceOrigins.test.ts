import { expect, test } from 'vitest';
import { MARKETPLACE_ORIGINS, marketplaceOriginsOf } from './marketplaceOrigins.ts';

test('a setting replaces the origins that it names, and nothing by a bad value', () => {
  const setting = JSON.stringify({
    rakumaWeb: 'http://127.0.0.13:8080/path?query',
    ebay: 'file:///etc/passwd',
    mercariWeb: 5,
    toString: 'https://example.com',
  });
  expect(marketplaceOriginsOf(setting)).toEqual({
    ...MARKETPLACE_ORIGINS,
    rakumaWeb: 'http://127.0.0.13:8080',
  });
});

test.each([null, undefined, '', '{', '3', 'null'])('%j keeps the marketplaces', (setting) => {
  expect(marketplaceOriginsOf(setting)).toEqual(MARKETPLACE_ORIGINS);
});
