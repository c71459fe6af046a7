import { expect, test } from 'vitest';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  isOrderedDateSliceUnreachable,
  settlementSourceReadingOf,
  unreadExternalSettlementIdsToReportOf,
} from './settlementSourceReading.ts';

const sourceRead = {
  sourceBodySha256: 'a0'.repeat(32),
  readPeriod: { periodFrom: '2024-02-29', periodTo: '2024-03-01' },
  sourceSettlements: [{ 金額: 300 }],
};

test.each([
  [{}, null],
  [{ sourceBodySha256: 'A0'.repeat(32) }, 'E-SETTLEMENTIMPORT-001'],
  [{ readPeriod: { periodFrom: '2023-02-29', periodTo: '2024-03-01' } }, 'E-SETTLEMENTIMPORT-002'],
  [{ readPeriod: { periodFrom: '2024-03-02', periodTo: '2024-03-01' } }, 'E-SETTLEMENTIMPORT-002'],
  [{ sourceSettlements: [[1] as never] }, 'E-SETTLEMENTIMPORT-003'],
])('a reading with %o fails with %s', (changes, errorNumber) => {
  const succeededValue = { ...sourceRead, ...changes };
  const read = () => settlementSourceReadingOf({ isSucceeded: true, succeededValue });
  if (errorNumber) expect(read).toThrow(errorNumber);
  else expect(read()).toEqual({ isRead: true, sourceRead });
});

test('a date is given up only when it can not be read later', () => {
  const transient = triageOfStatus(429);
  const gone = { ...transient, meaning: PlatformResponseMeaning.ALREADY_GONE };
  const slice = (orderedDates: readonly string[], unreadableTriages: (typeof transient)[]) => ({
    orderedDates: orderedDates.map((externalSettlementId) => ({
      externalSettlementId,
      orderedDateSourceValue: '2024/03/01',
    })),
    externalSettlementIdsSkipped: ['s9'],
    unreadableTriages,
  });
  expect(isOrderedDateSliceUnreachable(slice([], [transient]))).toBe(true);
  expect(isOrderedDateSliceUnreachable(slice([], [transient, gone]))).toBe(false);
  expect(isOrderedDateSliceUnreachable(slice(['s1'], [transient]))).toBe(false);
  expect(unreadExternalSettlementIdsToReportOf(slice(['s1'], [transient, gone]))).toEqual([]);
  expect(unreadExternalSettlementIdsToReportOf(slice([], [gone]))).toEqual(['s9']);
});
