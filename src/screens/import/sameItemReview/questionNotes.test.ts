import { expect, test } from 'vitest';
import { sampleListing } from '../sampleImportScreen.ts';
import { priceDifferenceTextOf } from './questionNotes.ts';
import { CounterpartKind } from './sameItemReviewPlan.ts';

test.each([
  ['RAKUMA', false],
  ['YAHOO_AUCTION', true],
])('whether another price on %s may be a bid is told: %s', (platformCode, mayBeBid) => {
  const other = { ...sampleListing(2, 'MERCARI', { price: 500 }), platformCode, titleMatch: null };
  const counterpart = { kind: CounterpartKind.LISTING, listing: other } as const;
  const text = priceDifferenceTextOf({ listing: sampleListing(1), counterpart }, other.price);
  expect(text).toMatch(/^価格が ¥4,300 違う/);
  expect(text.includes('入札')).toBe(mayBeBid);
});
