import { expect, test } from 'vitest';
import type { ServerExchange } from '#shared/serverClient/selvioServerClient.ts';
import {
  SETTLEMENT_IMPORT_REPORT_PART_LIMITS,
  settlementImportReportPartsOf,
} from './settlementImportReportParts.ts';
import { SelvioSettlementImportServer } from './settlementImportServer.ts';

test.each([
  [[], [0]],
  [['ab', 'cd'], [2]], // ["ab","cd"] has 11 bytes
  [
    ['ab', 'cde'],
    [1, 1],
  ],
  [
    ['あ', 'い'],
    [1, 1],
  ],
  [
    ['a', 'longer than any part', 'b'],
    [1, 1, 1],
  ],
  [
    ['', '', '', ''],
    [3, 1],
  ],
])('%j is sent in parts of %j', (settlements, partLengths) => {
  const limits = { maxSettlementCount: 3, maxSettlementsBytes: 11 };
  const parts = settlementImportReportPartsOf(settlements, limits);
  expect(parts.map(({ length }) => length)).toEqual(partLengths);
  expect(parts.flat()).toEqual(settlements);
});

const REPORT = {
  platformCode: 'MERCARI',
  platformAccountId: '3',
  sourceRead: {
    sourceBodySha256: 'abc',
    readPeriod: { periodFrom: '2026-03-01', periodTo: '2026-04-01' },
    sourceSettlements: [{ id: 1 }, { id: 2 }, { id: 3 }],
    sourcePayouts: [{ id: 9 }],
  },
};

const answerOf = (httpStatus: number, answerBody: unknown): ServerExchange => ({
  isReached: true,
  httpStatus,
  answerBody,
});

function serverAnswering(exchanges: readonly ServerExchange[]) {
  const waiting = exchanges.values();
  const sentBodies: unknown[] = [];
  const send = async (_method: string, _path: string, body: unknown) => {
    sentBodies.push(body);
    const { value = { isReached: false } } = waiting.next();
    return value;
  };
  const limits = { ...SETTLEMENT_IMPORT_REPORT_PART_LIMITS, maxSettlementCount: 1 };
  return {
    server: new SelvioSettlementImportServer({ serverClient: { send } }, limits),
    sentBodies,
  };
}

test('each part carries the mark of the part before, and the last one the payouts', async () => {
  const { sentBodies, server } = serverAnswering([
    answerOf(200, { continuation_mark: 'm-1' }),
    answerOf(200, { continuation_mark: 'm-2' }),
    answerOf(200, {
      saved_settlement_count: 2,
      already_saved_settlement_count: 1,
      excluded_settlement_count: 0,
      rejected_settlement_count: 0,
      conflicting_settlement_count: 0,
      received_at: '2026-04-01T00:00:00Z',
    }),
  ]);
  expect(await server.reportSettlementImport(REPORT)).toMatchObject({
    kind: 'ACCEPTED',
    tally: { savedCount: 2, alreadySavedCount: 1 },
    fetchedAt: new Date('2026-04-01T00:00:00Z'),
  });
  expect(sentBodies).toEqual([
    expect.objectContaining({ part_number: 1, part_count: 3, continuation_mark: null }),
    expect.not.objectContaining({ source_payouts: expect.anything() }),
    expect.objectContaining({
      part_number: 3,
      continuation_mark: 'm-2',
      source_settlements: [{ id: 3 }],
      source_payouts: [{ id: 9 }],
    }),
  ]);
});

test.each([
  [answerOf(503, null), { kind: 'NOT_DELIVERED' }],
  [answerOf(413, null), { kind: 'BODY_TOO_LARGE', errorNumber: 'E-SERVERPORT-601' }],
  [
    answerOf(409, { answer: 'REFUSED', refusal_reason: 'X', error_number: 'E-X-1' }),
    { kind: 'REFUSED', errorNumber: 'E-X-1' },
  ],
])('no part follows one that was answered %j', async (exchange, expected) => {
  const { sentBodies, server } = serverAnswering([
    answerOf(200, { continuation_mark: 'm-1' }),
    exchange,
  ]);
  expect(await server.reportSettlementImport(REPORT)).toEqual(expected);
  expect(sentBodies).toHaveLength(2);
});

test.each([0, 201])('%i ordered dates are not sent', async (count) => {
  const { sentBodies, server } = serverAnswering([]);
  const report = {
    platformCode: 'MERCARI',
    platformAccountId: '3',
    orderedDates: [],
    unreadExternalSettlementIds: Array.from({ length: count }, String),
  };
  await expect(server.reportSettlementOrderedDates(report)).rejects.toThrow(
    'E-SETTLEMENTIMPORT-016',
  );
  expect(sentBodies).toEqual([]);
});

test('marketplaces with one login share its history', async () => {
  const { server } = serverAnswering([
    answerOf(200, {
      login_providers: [
        {
          representative_platform_code: 'YAHOO_AUCTION',
          has_settlement_source_spec: true,
          latest_import: {
            received_at: '2026-04-01T00:00:00Z',
            rejected_settlement_count: 1,
            oldest_awaiting_confirmation_date: '2026-03-20',
          },
          latest_successful_import: null,
          platform_account_in_use_since: null,
          lookback_range: null,
          external_settlement_ids_without_ordered_date: ['s-1'],
          platform_codes: ['YAHOO_AUCTION', 'YAHOO_FURIMA'],
        },
      ],
    }),
  ]);
  const history = {
    representativePlatformCode: 'YAHOO_AUCTION',
    hasSettlementSourceSpec: true,
    lastImport: { fetchedAt: new Date('2026-04-01T00:00:00Z'), rejectedSettlementCount: 1 },
    lastCleanImport: null,
    oldestPendingSettlementDate: '2026-03-20',
    activeAccountActivatedAt: null,
    reachableRange: { isMeasured: false },
    externalSettlementIdsWithoutOrderedDate: ['s-1'],
  };
  expect(await server.readSettlementImportHistories()).toEqual({
    isDelivered: true,
    historiesOfPlatforms: [
      { ...history, platformCode: 'YAHOO_AUCTION' },
      { ...history, platformCode: 'YAHOO_FURIMA' },
    ],
  });
});
