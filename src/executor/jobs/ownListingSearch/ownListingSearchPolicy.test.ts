import { expect, test } from 'vitest';
import { type SoldListing, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { hasUnknownSaleSince } from './ownListingSearchPolicy.ts';

const SENT_AT = new Date('2026-04-01T09:00:00Z');
const sale = (externalItemId: string, listedAt: Date | null): SoldListing => ({
  idInSalesList: externalItemId,
  updateMarker: null,
  externalSaleIds: [],
  externalItemId,
  externalVariantId: externalItemId,
  quantity: 1,
  soldPrice: 900,
  tradeState: TradeState.IN_PROGRESS,
  urlId: null,
  listedAt,
});

test.each([
  ['a list that says it is empty', [], true, false],
  ['a list that shows nothing, and says nothing', [], false, true],
  ['a sale that the server knows', [sale('known', null)], false, false],
  ['a sale listed before the sending', [sale('m1', new Date('2026-03-31'))], false, false],
  ['a sale of an unknown time', [sale('m1', null)], false, true],
])('%s may be the sent listing, sold already', (_, soldListings, emptyMessageShown, expected) => {
  const page = { soldListings, emptyMessageShown };
  expect(hasUnknownSaleSince(page, new Set(['known']), SENT_AT)).toBe(expected);
});
