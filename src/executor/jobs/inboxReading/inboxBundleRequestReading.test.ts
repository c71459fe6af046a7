import { expect, test } from 'vitest';
import { InboxListKind, type InboxListPage } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { InboxBundleRequestReading, type InboxReadServer } from './inboxBundleRequestReading.ts';
import { InboxReadReportAnswerKind } from './inboxListReadingPolicy.ts';

const at = (time: string): Date => new Date(`2026-04-01T${time}:00Z`);
const arrival = (time: string, externalBundleRequestId: string | null = null) => ({
  arrivedAt: at(time),
  externalBundleRequestId,
});
const bundleRequest = (externalBundleRequestId: string) => ({
  externalBundleRequestId,
  suggestedPrice: 900,
  requestedAt: at('10:00'),
  validUntil: at('12:00'),
  requestedExternalItemIds: ['m1', 'm2'],
});

function newReading(pagesByList: Partial<Record<InboxListKind, readonly InboxListPage[]>>) {
  const reports: Parameters<InboxReadServer['reportInboxRead']>[0][] = [];
  const listReadingOf = (pages: readonly InboxListPage[] = []) => ({
    readInboxListPage: async (position: string | null) => {
      const page = pages[Number(position ?? 0)];
      return page
        ? ({ isSucceeded: true, succeededValue: page } as const)
        : ({
            isSucceeded: false,
            triage: {
              meaning: PlatformResponseMeaning.NETWORK,
              errorNumber: 'E-P',
              platformErrorCode: null,
              platformMessage: null,
            },
          } as const);
    },
  });
  const adapter: Partial<PlatformAdapter> = {
    inboxReading: {
      listPageReadings: {
        INBOX: listReadingOf(pagesByList.INBOX),
        NOTICE: listReadingOf(pagesByList.NOTICE),
      },
      bundleRequestReading: {
        readBundleRequest: async (id) => ({ isSucceeded: true, succeededValue: bundleRequest(id) }),
      },
    },
  };
  const reading = new InboxBundleRequestReading({
    clock: { now: () => at('11:00') },
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => undefined },
    inboxListDeclarations: {
      inboxListKindsToReadOf: () => [InboxListKind.INBOX, InboxListKind.NOTICE],
    },
    inboxReadServer: {
      readInboxReadPositions: async () => ({
        isRead: true,
        readPositions: [{ listKind: InboxListKind.INBOX, readUpToAt: at('10:00') }],
      }),
      reportInboxRead: async (inboxRead) => {
        reports.push(inboxRead);
        return { kind: InboxReadReportAnswerKind.ACCEPTED };
      },
    },
  });
  return { reading, reports };
}

const inboxPages = [
  { arrivals: [arrival('10:20', 'b1'), arrival('10:10')], nextPagePosition: '1' },
  { arrivals: [arrival('10:05', 'b1'), arrival('09:50', 'b0')], nextPagePosition: '2' },
];

test('each new bundle request is reported once, with where every list was read to', async () => {
  const { reading, reports } = newReading({
    INBOX: inboxPages,
    NOTICE: [{ arrivals: [], nextPagePosition: null }],
  });
  expect(await reading.readInboxOf({ platformAccountId: '3' })).toMatchObject({ kind: 'REPORTED' });
  expect(reports).toEqual([
    {
      platformAccountId: '3',
      bundleRequests: [bundleRequest('b1')],
      readPositions: [
        { listKind: 'INBOX', readUpToAt: at('10:20') },
        { listKind: 'NOTICE', readUpToAt: at('11:00') },
      ],
    },
  ]);
});

test('a list that can’t be read moves no position', async () => {
  const { reading, reports } = newReading({ INBOX: inboxPages });
  expect(await reading.readInboxOf({ platformAccountId: '3' })).toEqual({
    kind: 'LIST_PAGE_NOT_READ',
    errorNumber: 'E-P',
  });
  expect(reports).toEqual([]);
});
