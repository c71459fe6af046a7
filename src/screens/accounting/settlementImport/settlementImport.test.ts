import { expect, test } from 'vitest';
import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import {
  SettlementImportGuidance,
  type SettlementImportStatus,
  SettlementImportStatusKind,
} from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import {
  EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS,
  ExecutorRequestRelayFailure,
} from '#shared/windowBridge/executorRequestRelayPolicy.ts';
import { EMPTY_ACCOUNTING_BODY, SAMPLE_NOW } from '../sampleAccountingScreen.ts';
import { SAMPLE_PLATFORMS } from '../taxCsv/sampleTaxCsvSettings.ts';
import { describeSettlementImportColumns } from './settlementImportColumns.ts';
import { ExecutorSettlementImportScreenPort } from './settlementImportScreenPort.ts';
import {
  hasAnySettlementImportFinished,
  unavailableSettlementImportStatusesOf,
} from './settlementImportStatuses.ts';
import { describeSettlementImportSummary } from './settlementImportSummary.ts';

const { AWAITING_LOGIN_CHECK, IMPORTED, IMPORTING, NOT_IMPORTED } = SettlementImportStatusKind;
const importing: SettlementImportStatus = { kind: IMPORTING, orderedDatesLeftCount: null };
const imported: SettlementImportStatus = {
  kind: IMPORTED,
  importedUntil: new Date('2026-03-15T00:05:00Z'),
  tally: null,
  unreachableBefore: null,
};
const notImported = (
  guidance: SettlementImportGuidance,
  more: object = {},
): SettlementImportStatus => ({
  kind: NOT_IMPORTED,
  guidance,
  errorNumber: 'E-ACCOUNTING-201',
  platformMessage: null,
  importedUntil: null,
  tally: null,
  ...more,
});

const statusesOf = (status: SettlementImportStatus) => ({
  historyReadingErrorNumber: null,
  statusesByPlatform: new Map([['MERCARI', status]]),
});

const viewOf = (statuses: Parameters<typeof describeSettlementImportColumns>[1]) =>
  describeSettlementImportColumns(
    EMPTY_ACCOUNTING_BODY.settlementImportColumns.slice(0, 1),
    statuses,
    SAMPLE_PLATFORMS,
    SAMPLE_NOW,
  );

test.each([
  [null, 'imported', 'まだ取り込んでいません', null],
  [statusesOf(importing), 'importing', '明細を取り込み中…', null],
  [statusesOf({ kind: AWAITING_LOGIN_CHECK }), 'imported', 'ログインを確かめています', null],
  [statusesOf(imported), 'imported', '9時05分まで取り込み済み', null],
  [
    statusesOf({ ...imported, importedUntil: new Date('2026-03-13T16:30:00Z') }),
    'imported',
    '3月14日 1時30分まで取り込み済み',
    null,
  ],
  [
    statusesOf({ ...imported, importedUntil: new Date('2025-12-31T14:59:00Z') }),
    'imported',
    '2025年12月31日 23時59分まで取り込み済み',
    null,
  ],
  [
    statusesOf(notImported(SettlementImportGuidance.IMPORT_AGAIN)),
    'problem',
    '取り込めなかったフリマがあります',
    'メルカリ: 取り込めませんでした。',
  ],
  [
    statusesOf(
      notImported(SettlementImportGuidance.REFUSED_BY_SERVER, { errorNumber: 'E-ACCOUNTING-207' }),
    ),
    'problem',
    '取り込めなかったフリマがあります',
    'メルカリに再ログインすると取り込みます',
  ],
  [
    unavailableSettlementImportStatusesOf('E-ASSEMBLY-102'),
    'imported',
    'まだ取り込んでいません',
    expect.stringContaining('明細の取り込みはメイン PC の Selvio で行います。'),
  ],
  [
    unavailableSettlementImportStatusesOf('E-SCREEN-766'),
    'problem',
    '明細を取り込めていません',
    '明細の取り込みを始められませんでした。',
  ],
])('%j is told in one line', (statuses, kind, text, bandText) => {
  const summary = describeSettlementImportSummary(viewOf(statuses));
  expect({ ...summary, bandNotice: summary.bandNotice?.text ?? null }).toEqual({
    kind,
    text,
    bandNotice: bandText,
  });
});

test('a report that the marketplace still writes tells since when, and can be asked for anew', () => {
  const requestedAt = SAMPLE_NOW.getTime() / 1000 - 65 * 60;
  const status = notImported(SettlementImportGuidance.SOURCE_BEING_PREPARED, {
    sourcePreparationRequestedAtUnixSeconds: requestedAt,
  });
  expect(viewOf(statusesOf(status)).columns).toMatchObject([
    {
      notice: { text: expect.stringContaining('依頼してから1時間5分たちました。') },
      isImportAgainShown: true,
      isSourcePreparationRestartShown: true,
    },
  ]);
});

test('an import has finished when a marketplace that was being read no longer is', () => {
  expect(hasAnySettlementImportFinished(null, statusesOf(importing))).toBe(false);
  // An import may have ended while the page was being read.
  expect(hasAnySettlementImportFinished(null, statusesOf(imported))).toBe(true);
  expect(hasAnySettlementImportFinished(statusesOf(importing), statusesOf(importing))).toBe(false);
  expect(hasAnySettlementImportFinished(statusesOf(importing), statusesOf(imported))).toBe(true);
});

test('a refused import is told until a later one is taken', async () => {
  const sentRequests: unknown[] = [];
  let isExecutorThere = false;
  const platformStatus = { ...imported, importedUntil: '2026-03-15T00:05:00.000Z' };
  const port = new ExecutorSettlementImportScreenPort({
    sendExecutorRequest: async (request) => {
      sentRequests.push(request);
      if (!isExecutorThere) {
        return {
          isRelayed: false,
          relayFailure: ExecutorRequestRelayFailure.EXECUTOR_WINDOW_NOT_OPEN,
        };
      }
      const settlementImportStatuses = {
        historyReadingErrorNumber: null,
        platformStatuses: [{ platformCode: 'MERCARI', status: platformStatus }],
      };
      return {
        isRelayed: true,
        executorAnswer: { ...Object(request), isAnswered: true, settlementImportStatuses },
      };
    },
  });
  await port.requestSettlementImportNow(SettlementImportTrigger.ACCOUNTING_SCREEN_OPENED);
  expect(await port.readSettlementImportStatuses()).toEqual(
    unavailableSettlementImportStatusesOf(
      EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS.EXECUTOR_WINDOW_NOT_OPEN.number,
    ),
  );
  expect(sentRequests).toHaveLength(1);
  isExecutorThere = true;
  await port.requestSettlementImportNow(SettlementImportTrigger.IMPORT_AGAIN_PRESSED);
  expect(await port.readSettlementImportStatuses()).toEqual(statusesOf(imported));
});
