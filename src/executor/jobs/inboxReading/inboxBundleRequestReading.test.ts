import { expect, test } from 'vitest';
import { InboxListKind, type InboxListPage } from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { InboxBundleRequestReading, type InboxReadServer } from './inboxBundleRequestReading.ts';
import { type InboxReadPosition, InboxReadReportAnswerKind } from './inboxListReadingPolicy.ts';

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

const failedAs = (meaning: PlatformResponseMeaning) => ({
  isSucceeded: false as const,
  triage: { meaning, errorNumber: 'E-P', platformErrorCode: null, platformMessage: null },
});

function newReading(
  pagesByList: Partial<Record<InboxListKind, readonly InboxListPage[]>>,
  { failures = {} }: { readonly failures?: Readonly<Record<string, PlatformResponseMeaning>> } = {},
) {
  let now = at('11:00');
  let readPositions: readonly InboxReadPosition[] = [
    { listKind: InboxListKind.INBOX, readUpToAt: at('10:00') },
  ];
  const leftOut: string[] = [];
  const reports: Parameters<InboxReadServer['reportInboxRead']>[0][] = [];
  const listReadingOf = (pages: readonly InboxListPage[] = []) => ({
    readInboxListPage: async (position: string | null) => {
      const page = pages[Number(position ?? 0)];
      return page
        ? ({ isSucceeded: true, succeededValue: page } as const)
        : failedAs(PlatformResponseMeaning.NETWORK);
    },
  });
  const adapter: Partial<PlatformAdapter> = {
    inboxReading: {
      listPageReadings: {
        INBOX: listReadingOf(pagesByList.INBOX),
        NOTICE: listReadingOf(pagesByList.NOTICE),
      },
      bundleRequestReading: {
        readBundleRequest: async (id) =>
          failures[id]
            ? failedAs(failures[id])
            : { isSucceeded: true, succeededValue: bundleRequest(id) },
      },
    },
  };
  const reading = new InboxBundleRequestReading({
    clock: { serverNow: () => now },
    jobFailures: { reportUnexpectedJobFailure: (failure) => leftOut.push(String(failure)) },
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
        readPositions,
      }),
      reportInboxRead: async (inboxRead) => {
        reports.push(inboxRead);
        ({ readPositions } = inboxRead);
        return { kind: InboxReadReportAnswerKind.ACCEPTED };
      },
    },
  });
  const letPass = (milliseconds: number) => {
    now = new Date(now.getTime() + milliseconds);
  };
  return { leftOut, letPass, reading, reports };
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
        { listKind: 'NOTICE', readUpToAt: new Date('2026-03-31T11:00:00Z') },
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

const { ALREADY_GONE, NETWORK, RESPONSE_CHANGED, UNKNOWN } = PlatformResponseMeaning;
const DAY_MILLISECONDS = 24 * 60 * 60 * 1000;

test.each([
  { meaning: UNKNOWN, holdsForADay: false },
  { meaning: ALREADY_GONE, holdsForADay: false },
  { meaning: NETWORK, holdsForADay: true },
  { meaning: RESPONSE_CHANGED, holdsForADay: true },
])('a request that fails as $meaning hides no later one for good', async (row) => {
  const { leftOut, letPass, reading, reports } = newReading(
    {
      INBOX: [
        { arrivals: [arrival('10:20', 'b2'), arrival('10:10', 'b1')], nextPagePosition: null },
      ],
      NOTICE: [{ arrivals: [], nextPagePosition: null }],
    },
    { failures: { b1: row.meaning } },
  );
  await reading.readInboxOf({ platformAccountId: '3' });
  expect(reports).toHaveLength(row.holdsForADay ? 0 : 1);
  letPass(DAY_MILLISECONDS);
  await reading.readInboxOf({ platformAccountId: '3' });
  expect(reports.map(({ bundleRequests }) => bundleRequests)).toEqual([[bundleRequest('b2')]]);
  expect(leftOut).toEqual([expect.stringContaining('E-INBOX-006')]);
});

test('a request in the very second of the newest known one is found, and each is reported once', async () => {
  const arrivals = [arrival('10:20', 'b1')];
  const { reading, reports } = newReading({
    INBOX: [{ arrivals, nextPagePosition: null }],
    NOTICE: [{ arrivals: [], nextPagePosition: null }],
  });
  await reading.readInboxOf({ platformAccountId: '3' });
  arrivals.unshift(arrival('10:20', 'b2'));
  await reading.readInboxOf({ platformAccountId: '3' });
  await reading.readInboxOf({ platformAccountId: '3' });
  expect(reports.map(({ bundleRequests }) => bundleRequests)).toEqual([
    [bundleRequest('b1')],
    [bundleRequest('b2')],
  ]);
});
