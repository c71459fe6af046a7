import { expect, test } from 'vitest';
import { PageState, type PageToReconcile, selectPageLookups } from './pageLookupSelection.ts';

const DAY_MILLISECONDS = 86_400_000;
const now = new Date('2026-04-10T00:00:00Z');
const daysAgo = (days: number, milliseconds = 0): Date =>
  new Date(now.getTime() - days * DAY_MILLISECONDS - milliseconds);

const page = (externalItemId: string, changes: Partial<PageToReconcile> = {}): PageToReconcile => ({
  externalItemId,
  urlId: externalItemId,
  state: PageState.OPEN,
  lastObservedAt: daysAgo(1),
  needsCrossListingCheck: false,
  needsSentShippingLookup: false,
  tradesToWatch: [],
  ...changes,
});
const sold = (latestUncancelledSoldAt: Date): Partial<PageToReconcile> => ({
  state: PageState.ENDED,
  lastObservedAt: daysAgo(9),
  latestUncancelledSoldAt,
});
const declaration = {
  maxLookupsPerReconcile: 10,
  cancellationWatchDays: 3,
  isPlatformReopenable: true,
};
const select = (
  pages: readonly PageToReconcile[],
  changes: Partial<typeof declaration> = {},
  isReadToEnd = true,
) => {
  const list = { isReadToEnd, externalItemIdsInList: new Set(['listed', 'listed again']) };
  const selection = selectPageLookups(pages, list, { ...declaration, ...changes }, now);
  return {
    reasonsByItem: selection.pageLookups.map((lookup) => [
      lookup.page.externalItemId,
      ...lookup.reasons,
    ]),
    leftover: selection.leftoverPageCount,
  };
};

const pages = [
  page('sold', sold(daysAgo(3))),
  page('sold long ago', sold(daysAgo(3, 1))),
  page('listed again', sold(daysAgo(1))),
  page('listed'),
  page('missing'),
  page('missing longer', {
    lastObservedAt: daysAgo(2),
    needsCrossListingCheck: true,
    needsSentShippingLookup: true,
  }),
];

test('open pages go first, the longest unseen before all', () => {
  expect(select(pages)).toEqual({
    reasonsByItem: [
      [
        'missing longer',
        'NOT_IN_LIST',
        'CROSS_LISTING_UNCONFIRMED',
        'SENT_SHIPPING_VALUES_UNKNOWN',
      ],
      ['missing', 'NOT_IN_LIST'],
      ['sold', 'CANCELLATION_WATCH'],
    ],
    leftover: 0,
  });
  expect(select(pages, { maxLookupsPerReconcile: 1 }).leftover).toBe(2);
  expect(select(pages, { isPlatformReopenable: false }).reasonsByItem).toHaveLength(2);
});

test('a list that was not read to its end says nothing of what it lacks', () => {
  expect(select(pages, {}, false)).toEqual({ reasonsByItem: [], leftover: 0 });
});

test('a page given twice and a broken limit are told', () => {
  expect(() => select([page('a'), page('a')])).toThrow('E-JOB-801');
  expect(() => select([], { maxLookupsPerReconcile: -1 })).toThrow('E-JOB-802');
});
