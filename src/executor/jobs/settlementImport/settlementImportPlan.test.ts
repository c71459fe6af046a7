import { expect, test } from 'vitest';
import { LoginStatus } from '../shared/loginStatePolicy.ts';
import {
  decideSettlementImportPlan,
  type SettlementImportHistory,
  SettlementImportTrigger,
} from './settlementImportPlan.ts';

const minute = 60_000;
/** 12:00 in Japan. */
const now = new Date('2026-04-02T03:00:00Z');
const before = (milliseconds: number): Date => new Date(now.getTime() - milliseconds);
const cleanImport = (fetchedAt: Date, periodTo = '2026-04-02') => ({
  lastImport: { fetchedAt, rejectedSettlementCount: 0 },
  lastCleanImport: { fetchedAt, periodTo },
});
const neverImported: SettlementImportHistory = {
  platformCode: 'MERCARI',
  representativePlatformCode: 'MERCARI',
  hasSettlementSourceSpec: true,
  lastImport: null,
  lastCleanImport: null,
  oldestPendingSettlementDate: null,
  activeAccountActivatedAt: new Date('2025-01-01T00:00:00Z'),
  reachableRange: {
    isMeasured: true,
    oldestReadableDate: '2023-01-01',
    hasUnreachablePeriod: true,
  },
  externalSettlementIdsWithoutOrderedDate: [],
};
const planOf = (
  history: Partial<SettlementImportHistory>,
  changes: Partial<Parameters<typeof decideSettlementImportPlan>[0]> = {},
) =>
  decideSettlementImportPlan({
    trigger: SettlementImportTrigger.ACCOUNTING_SCREEN_OPENED,
    importHistoryOfSource: { ...neverImported, ...history },
    activePlatformAccountId: '3',
    sourceLoginStatus: LoginStatus.LOGGED_IN,
    now,
    ...changes,
  });

test.each([
  ['never imported', {}, '2023-01-01', '2023-01-01'],
  ['an hour ago', cleanImport(before(60 * minute)), '2026-04-01', null],
  [
    'with a settlement pending',
    { ...cleanImport(before(60 * minute)), oldestPendingSettlementDate: '2026-03-20' },
    '2026-03-20',
    null,
  ],
  [
    'by another account',
    { ...cleanImport(before(60 * minute)), activeAccountActivatedAt: before(30 * minute) },
    '2023-01-01',
    '2023-01-01',
  ],
  ['until a day still to come', cleanImport(before(60 * minute), '2026-04-05'), '2026-04-01', null],
  [
    'just after New Year',
    cleanImport(new Date('2025-12-31T15:03:00Z'), '2026-01-01'),
    '2025-12-31',
    null,
  ],
  ['years ago', cleanImport(before(60 * minute), '2022-05-05'), '2023-01-01', '2023-01-01'],
])('last import %s: read from the right day', (_name, history, periodFrom, unreachableBefore) => {
  expect(planOf(history)).toMatchObject({
    readingRequest: { period: { periodFrom, periodTo: '2026-04-02' } },
    unreachableBefore,
  });
});

test('an import rests for ten minutes, unless a new day began in Japan or the seller asks', () => {
  const justImported = cleanImport(before(minute));
  expect(planOf(justImported).kind).toBe('WITHIN_INTERVAL');
  const trigger = SettlementImportTrigger.IMPORT_AGAIN_PRESSED;
  expect(planOf(justImported, { trigger }).kind).toBe('RUN');

  const afterMidnight = { now: new Date('2026-04-01T15:03:00Z') };
  const beforeMidnight = new Date('2026-04-01T14:58:00Z');
  const yesterday = cleanImport(beforeMidnight, '2026-04-01');
  expect(planOf(yesterday, afterMidnight).kind).toBe('RUN');
  const lastImport = { fetchedAt: beforeMidnight, rejectedSettlementCount: 2 };
  const lastCleanImport = { fetchedAt: before(9000 * minute), periodTo: '2026-03-27' };
  expect(planOf({ lastImport, lastCleanImport }, afterMidnight).kind).toBe('WITHIN_INTERVAL');
});

test.each([
  [{ hasSettlementSourceSpec: false }, {}, 'E-SETTLEMENTIMPORT-006'],
  [{}, { activePlatformAccountId: null }, 'E-SETTLEMENTIMPORT-008'],
  [{}, { sourceLoginStatus: LoginStatus.LOGGED_OUT }, 'E-SETTLEMENTIMPORT-005'],
  [{ reachableRange: { isMeasured: false } as const }, {}, 'E-SETTLEMENTIMPORT-007'],
])('nothing is read with %o %o', (history, changes, errorNumber) => {
  expect(planOf(history, changes)).toMatchObject({ kind: 'NOT_RUN', errorNumber });
});
