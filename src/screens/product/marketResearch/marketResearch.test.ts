import { expect, test } from 'vitest';
import { estimateMarketPrice } from './marketPriceEstimate.ts';
import { marketResearchDisplayOf, soldAtTextOf } from './marketResearchDisplay.ts';

const NOW = new Date('2026-03-10T03:00:00Z');

function daysAgo(days: number): Date {
  return new Date(NOW.getTime() - days * 86_400_000);
}

function soldTodayFor(...prices: readonly number[]) {
  return prices.map((price) => ({ price, soldAt: NOW }));
}

test.each([
  ['three prices', soldTodayFor(1000, 2000, 3000), [2000, 2000, 1250, 2750, 3, 0]],
  [
    'an old sale, which counts half',
    [
      { price: 1000, soldAt: daysAgo(30) },
      { price: 2000, soldAt: NOW },
    ],
    [1667, 1667, 1167, 2000, 2, 0],
  ],
  [
    'a sale without a time, which counts as a middling one',
    [
      { price: 1000, soldAt: daysAgo(30) },
      { price: 2000, soldAt: null },
    ],
    [1500, 1500, 1000, 2000, 2, 0],
  ],
  ['an outlier', soldTodayFor(1000, 1100, 1200, 1300, 10_000), [1150, 1150, 1052, 1248, 5, 1]],
  ['equal prices', soldTodayFor(800, 800, 800, 800, 0), [800, 800, 800, 800, 4, 0]],
])('the market price of %s', (_, soldPrices, expected) => {
  const estimate = estimateMarketPrice(soldPrices, NOW);
  expect(Object.values(estimate ?? {})).toEqual(expected);
});

test.each([
  [daysAgo(-1), '今日'],
  [daysAgo(7.9), '7 日前'],
  [daysAgo(8), '03/02'],
  [null, '売れた日不明'],
])('a sale at %s reads %s', (soldAt, text) => {
  expect(soldAtTextOf(soldAt, NOW)).toBe(text);
});

test('the latest sale comes first, also one whose price does not count', () => {
  const soldListings = [
    { externalItemId: 'a', price: 0, soldAt: daysAgo(2).toISOString() },
    { externalItemId: 'b', price: 900, soldAt: null },
    { externalItemId: 'c', price: 1100, soldAt: daysAgo(1).toISOString() },
  ].map((listing) => ({ ...listing, title: '', thumbnailUrl: null, pageUrl: 'https://a.test/' }));
  expect(marketResearchDisplayOf({ isRead: true, soldListings }, NOW)).toMatchObject({
    marketPriceLines: { marketPriceText: '¥1,000', fewSoldPricesNoteText: expect.any(String) },
    soldListingCards: [{ externalItemId: 'c' }, { externalItemId: 'a' }, { externalItemId: 'b' }],
  });
  expect(
    marketResearchDisplayOf({ isRead: true, soldListings: soldListings.slice(0, 1) }, NOW).kind,
  ).toBe('NO_SOLD_LISTINGS');
});
