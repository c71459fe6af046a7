import { expect, test } from 'vitest';
import { readSellingListToEnd } from '#executor/jobs/adapterPorts/sellingListReading.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  decideActionAfterSalesListPage,
  type SalesListPageOutcome,
  SalesListPageOutcomeKind,
  StopReason,
  salesListReadFailureKindOf,
} from './salesListPageDecision.ts';

const page = (ids: string[], nextPagePosition: string | null, totalListingCount?: number) => ({
  listingsSeen: ids.map((externalItemId) => ({ externalItemId })),
  nextPagePosition,
  totalListingCount: totalListingCount ?? null,
});

test.each([
  { pages: [page(['a'], '2'), page(['b'], null)], outcome: ['a', 'b'] },
  { pages: [page([], null)], outcome: [] },
  { pages: [page(['a'], '2'), page(['a'], '3')], outcome: 'NO_NEW_LISTINGS' },
  { pages: [page(['a'], null, 2)], outcome: 'TOTAL_NOT_REACHED' },
  { pages: [page(['a'], '2'), page(['b'], '3'), page(['c'], '4')], outcome: 'PAGE_LIMIT_REACHED' },
])('a selling list of $pages.length pages ends as $outcome', async ({ outcome, pages }) => {
  const reading = await readSellingListToEnd({
    pageLimit: 3,
    readSellingListPage: async (position) => ({
      isSucceeded: true,
      succeededValue: pages[Number(position ?? 1) - 1] ?? page([], null),
    }),
  });
  expect(
    reading.isReadToEnd
      ? reading.listingsSeen.map(({ externalItemId }) => externalItemId)
      : reading.incompleteReason,
  ).toEqual(outcome);
});

const accepted = (
  changes: Partial<
    Extract<SalesListPageOutcome, { kind: SalesListPageOutcomeKind.ACCEPTED_BY_SERVER }>
  >,
): SalesListPageOutcome => ({
  kind: SalesListPageOutcomeKind.ACCEPTED_BY_SERVER,
  shouldStopReading: false,
  stopReason: null,
  readStartedAt: 'now',
  nextPagePosition: '2',
  ...changes,
});

test.each([
  [accepted({}), 'CONTINUE_READING'],
  [accepted({ nextPagePosition: null }), 'FINISH_READING'],
  [
    accepted({ shouldStopReading: true, stopReason: StopReason.REACHED_BOUNDARY }),
    'FINISH_READING',
  ],
  [accepted({ shouldStopReading: true, readStartedAt: null }), 'END_WITHOUT_FINISHING'],
  [{ kind: SalesListPageOutcomeKind.SKIPPED_BY_SERVER } as const, 'END_WITHOUT_FINISHING'],
  [{ kind: SalesListPageOutcomeKind.NOT_DELIVERED_TO_SERVER } as const, 'REPORT_FAILURE'],
])('after a first page %o the reading does %s', (outcome, kind) => {
  expect(decideActionAfterSalesListPage(outcome, null).kind).toBe(kind);
});

test.each([
  [503, 'PLATFORM_ERROR'],
  [404, 'UNKNOWN'],
])('an answer %i that nobody foresaw is told as %s', (httpStatus, failureKind) => {
  const triage = {
    meaning: PlatformResponseMeaning.UNKNOWN,
    errorNumber: 'E-PLATFORM-001',
    platformErrorCode: null,
    platformMessage: null,
    exchangeClue: { endpoint: 'GET /sales', httpStatus },
  };
  expect(salesListReadFailureKindOf(triage)).toBe(failureKind);
});

test('a reading that goes on has a name', () => {
  expect(() => decideActionAfterSalesListPage(accepted({ readStartedAt: null }), null)).toThrow(
    'E-JOB-301',
  );
});
