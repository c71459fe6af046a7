import { expect, test } from 'vitest';
import {
  fitTitleForPlatform,
  MAX_IMAGES_PER_ITEM,
  MAX_TITLE_LENGTH_PER_ITEM,
  MIN_PRICE_PER_ITEM,
  platformsOverLimit,
} from './platformLimits.ts';

test('a title is cut between its characters', () => {
  const title = '👕'.repeat(41);
  expect(fitTitleForPlatform('MERCARI', title)).toEqual({
    title: '👕'.repeat(40),
    truncated: true,
    limit: 40,
  });
  expect(fitTitleForPlatform('MERCARI_SHOPS', title)).toMatchObject({ title, truncated: false });
});

test('an item may have what one of the marketplaces in use takes', () => {
  expect([MAX_IMAGES_PER_ITEM, MAX_TITLE_LENGTH_PER_ITEM, MIN_PRICE_PER_ITEM]).toEqual([
    20, 130, 300,
  ]);
  const entries = [{ limit: 1000 }, { limit: 999 }, { limit: null }];
  expect(platformsOverLimit(1000, entries)).toEqual([{ limit: 999 }]);
});
