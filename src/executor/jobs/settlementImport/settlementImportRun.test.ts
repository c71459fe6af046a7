import { setImmediate as pendingSteps } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { type QueuedJob, QueuedJobEnding } from '#executor/jobs/queue/jobKinds.ts';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import { type SettlementImportHistory, SettlementImportTrigger } from './settlementImportPlan.ts';
import { SettlementImportRun } from './settlementImportRun.ts';
import { SettlementImportReportAnswerKind } from './settlementImportStatus.ts';
import { SettlementOrderedDateReportAnswerKind } from './settlementOrderedDateReading.ts';

const { ACCOUNTING_SCREEN_OPENED, IMPORT_AGAIN_PRESSED } = SettlementImportTrigger;
const now = new Date('2026-04-02T03:00:00Z');
const RATE_LIMITED: PlatformTriage = triageOfStatus(429);

const historyOf = (platformCode: string): SettlementImportHistory => ({
  platformCode,
  representativePlatformCode: 'YAHOO_FURIMA',
  hasSettlementSourceSpec: true,
  lastImport: null,
  lastCleanImport: null,
  oldestPendingSettlementDate: null,
  activeAccountActivatedAt: null,
  reachableRange: {
    isMeasured: true,
    oldestReadableDate: '2026-01-01',
    hasUnreachablePeriod: false,
  },
  externalSettlementIdsWithoutOrderedDate: [],
});

/** One login that serves two marketplaces; the queue's jobs run when the test says so. */
function openRun({ idsWithoutOrderedDate = 0, failedReadings = 0, failure = RATE_LIMITED } = {}) {
  const world = {
    accountIds: { YAHOO_FURIMA: '3' } as Readonly<Record<string, string | readonly string[]>>,
    loggedIn: ['3'],
    beingChecked: ['3'],
    lastCleanImport: null as SettlementImportHistory['lastCleanImport'],
    periodsRead: [] as string[],
    /** Of reports that were asked for on earlier days. */
    lastDaysOfReports: [] as string[],
    readingsToFail: failedReadings,
    reports: 0,
    /** The server has taken the report, and the line goes down. */
    isAnswerLost: false,
    waits: 0,
    onHistories: () => {},
    onReading: () => {},
    /** Gives what it has not found yet. */
    onSearch: (_ids: readonly string[]): readonly string[] => [],
  };
  let queued: readonly QueuedJob[] = [];
  const externalSettlementIdsWithoutOrderedDate = Array.from(
    { length: idsWithoutOrderedDate },
    (_, index) => `s${index}`,
  );
  const adapter: Partial<PlatformAdapter> = {
    settlementSourceReading: {
      readSettlementSource: async ({ period }) => {
        world.periodsRead.push(period.periodFrom);
        world.onReading();
        world.readingsToFail -= 1;
        if (world.readingsToFail >= 0) return { isSucceeded: false, triage: failure };
        const sourceBodySha256 = 'a0'.repeat(32);
        const readPeriod = {
          ...period,
          periodTo: world.lastDaysOfReports.shift() ?? period.periodTo,
        };
        const succeededValue = { sourceBodySha256, readPeriod, sourceSettlements: [] };
        return { isSucceeded: true, succeededValue };
      },
    },
    settlementOrderedDateReading: {
      readOrderedDates: async ({ externalSettlementIds }) => {
        const externalSettlementIdsStillSought = world.onSearch(externalSettlementIds);
        const found = externalSettlementIds.filter(
          (id) => !externalSettlementIdsStillSought.includes(id),
        );
        const succeededValue = {
          orderedDates: found.map((externalSettlementId) => ({
            externalSettlementId,
            orderedDateSourceValue: '4/1',
          })),
          externalSettlementIdsSkipped: [],
          externalSettlementIdsStillSought,
          unreadableTriages: [],
        };
        return { isSucceeded: true, succeededValue };
      },
    },
  };
  const run = new SettlementImportRun({
    clock: { serverNow: () => now },
    settlementImportWait: {
      waitMilliseconds: async () => {
        world.waits += 1;
      },
    },
    platformAdapters: new Map([['YAHOO_FURIMA', adapter as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => {} },
    platformFailureTexts: { registerPlatformFailureText: async () => {} },
    sourceAccounts: {
      accountIdsInUseOf: (platformCode) => [world.accountIds[platformCode] ?? []].flat(),
      listLoggedInAccountIds: () => new Set(world.loggedIn),
      listLoginBeingCheckedAccountIds: () => new Set(world.beingChecked),
    },
    settlementImportQueue: {
      addQueuedJobs: (jobs) => {
        queued = [...queued, ...jobs];
      },
      isJobWaitingOrInProgress: ({ jobIdentity }) =>
        queued.some((job) => job.jobIdentity === jobIdentity),
    },
    settlementImportServer: {
      readSettlementImportHistories: async () => {
        world.onHistories();
        const { lastCleanImport } = world;
        const activeAccountActivatedAt = lastCleanImport?.fetchedAt ?? null;
        const source = {
          ...historyOf('YAHOO_FURIMA'),
          activeAccountActivatedAt,
          lastImport: lastCleanImport && { ...lastCleanImport, rejectedSettlementCount: 0 },
          lastCleanImport,
        };
        return {
          isDelivered: true,
          historiesOfPlatforms: [
            { ...source, externalSettlementIdsWithoutOrderedDate },
            historyOf('YAHOO_AUCTION'),
          ],
        };
      },
      reportSettlementImport: async () => {
        world.reports += 1;
        if (world.isAnswerLost) return { kind: SettlementImportReportAnswerKind.NOT_DELIVERED };
        const tally = {
          savedCount: 1,
          alreadySavedCount: 0,
          excludedCount: 0,
          rejectedCount: 0,
          conflictingSettlementCount: 2,
        };
        return { kind: SettlementImportReportAnswerKind.ACCEPTED, fetchedAt: now, tally };
      },
      reportSettlementOrderedDates: async () => ({
        kind: SettlementOrderedDateReportAnswerKind.REFUSED,
        errorNumber: 'refused',
      }),
    },
  });
  const runQueuedJob = async () => {
    const [job] = queued;
    if (!job) throw new Error('no job is queued');
    const ending = await run.runSettlementImportOf(job);
    if (ending === QueuedJobEnding.FINISHED) queued = [];
    return ending;
  };
  const dropJobs = () => {
    queued = [];
  };
  const statusOf = (platformCode: string) =>
    run.readSettlementImportStatuses().statusesByPlatform.get(platformCode);
  return { dropJobs, run, runQueuedJob, statusOf, world };
}

test('marketplaces that share a login share the import, and one new attempt', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun({ failedReadings: 1 });
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  await run.requestSettlementImportNow(IMPORT_AGAIN_PRESSED);
  expect(statusOf('YAHOO_AUCTION')).toEqual({ kind: 'IMPORTING', orderedDatesLeftCount: null });
  expect(await runQueuedJob()).toBe('FINISHED');
  expect(world.waits).toBe(1);
  expect(statusOf('YAHOO_AUCTION')).toMatchObject({ kind: 'IMPORTED', importedUntil: now });
});

test('an export right after an import knows what the import lacked', async () => {
  const { run, runQueuedJob, world } = openRun();
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  await runQueuedJob();
  world.lastCleanImport = { fetchedAt: new Date(now), periodTo: '2026-04-02' };
  // The seller looks into a login window meanwhile.
  world.loggedIn = [];
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  expect(run.readSettlementImportStatuses().statusesByPlatform.get('YAHOO_FURIMA')).toMatchObject({
    kind: 'AWAITING_LOGIN_CHECK',
  });
  world.loggedIn = ['3'];
  const { statusesByPlatform } = await run.importAllBeforeTaxExport();
  expect(world.reports).toBe(1);
  expect(statusesByPlatform.get('YAHOO_FURIMA')).toMatchObject({
    tally: { conflictingSettlementCount: 2 },
  });
});

test('a report that ends on an earlier day is followed by a new one', async () => {
  const { run, runQueuedJob, world } = openRun();
  world.lastDaysOfReports = ['2026-03-31'];
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  await runQueuedJob();
  expect(world.reports).toBe(2);
});

test('a report that lacks the last days is taken, though the new one has yet to be made', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun();
  world.lastDaysOfReports = ['2026-03-31'];
  world.onReading = () => {
    world.readingsToFail = world.reports;
  };
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  await runQueuedJob();
  expect(statusOf('YAHOO_FURIMA')).toMatchObject({
    kind: 'NOT_IMPORTED',
    tally: { savedCount: 1 },
  });
});

test('the account of either marketplace that shares the login reads the source', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun();
  world.accountIds = { YAHOO_AUCTION: '3' };
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  await runQueuedJob();
  expect(statusOf('YAHOO_AUCTION')?.kind).toBe('IMPORTED');
});

test('marketplaces with a login each are imported in turn, each from its beginning', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun();
  world.accountIds = { YAHOO_FURIMA: '3', YAHOO_AUCTION: '4' };
  world.beingChecked = [];
  world.lastCleanImport = { fetchedAt: new Date('2026-03-30T03:00:00Z'), periodTo: '2026-03-30' };
  const importAs = async (accountId: string) => {
    world.loggedIn = [accountId];
    run.settleRunsOfJobsLeftQueue();
    await runQueuedJob();
    return ['YAHOO_FURIMA', 'YAHOO_AUCTION'].map((code) => statusOf(code)?.kind);
  };
  world.loggedIn = ['4'];
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  expect(await importAs('4')).toEqual(['NOT_IMPORTED', 'IMPORTED']);
  expect(await importAs('3')).toEqual(['IMPORTED', 'NOT_IMPORTED']);
  await run.requestSettlementImportNow(IMPORT_AGAIN_PRESSED);
  await runQueuedJob();
  expect(world.periodsRead).toEqual(['2026-01-01', '2026-01-01', '2026-03-29']);

  // The latest import that the server tells of may be the other login's.
  world.isAnswerLost = true;
  await importAs('4');
  await importAs('3');
  expect(world.periodsRead.slice(3)).toEqual(['2026-01-01', '2026-01-01']);
});

test('two accounts of one marketplace are imported in turn, each from its beginning', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun();
  world.accountIds = { YAHOO_FURIMA: ['3', '4'] };
  world.beingChecked = [];
  world.lastCleanImport = { fetchedAt: new Date('2026-03-30T03:00:00Z'), periodTo: '2026-03-30' };
  for (const accountId of ['4', '3']) {
    world.loggedIn = [accountId];
    await run.requestSettlementImportNow(IMPORT_AGAIN_PRESSED);
    await runQueuedJob();
    expect(statusOf('YAHOO_FURIMA')?.kind).toBe('IMPORTED');
  }
  expect(world.periodsRead).toEqual(['2026-01-01', '2026-01-01']);
});

test('what was read while the login changed is dropped, and read again', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun();
  world.onReading = () => {
    world.loggedIn = [];
  };
  await run.requestSettlementImportNow(IMPORT_AGAIN_PRESSED);
  await runQueuedJob();
  expect(world.reports).toBe(0);
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('AWAITING_LOGIN_CHECK');
  world.onReading = () => {};
  world.loggedIn = ['3'];
  run.settleRunsOfJobsLeftQueue();
  await runQueuedJob();
  expect(world.reports).toBe(1);
});

test.each([
  ['asks for silence', RATE_LIMITED],
  ['is down', { ...triageOfStatus(503), exchangeClue: { endpoint: 'GET sales', httpStatus: 503 } }],
])('a source that %s twice is left to the seller', async (_name, failure) => {
  const { run, runQueuedJob, statusOf } = openRun({ failedReadings: 2, failure });
  const imported = run.importAllBeforeTaxExport();
  await pendingSteps();
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('IMPORTING');
  await runQueuedJob();
  const { statusesByPlatform } = await imported;
  expect(statusesByPlatform.get('YAHOO_FURIMA')).toMatchObject({ guidance: 'IMPORT_AGAIN' });
});

test('the days of purchase follow the import, five at a turn, until the server refuses', async () => {
  const { run, runQueuedJob, statusOf } = openRun({ idsWithoutOrderedDate: 12 });
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  expect(await runQueuedJob()).toBe('CONTINUE');
  expect(statusOf('YAHOO_FURIMA')).toEqual({ kind: 'IMPORTING', orderedDatesLeftCount: 12 });
  expect(statusOf('YAHOO_AUCTION')).toEqual({ kind: 'IMPORTING', orderedDatesLeftCount: null });
  expect(await runQueuedJob()).toBe('FINISHED');
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('IMPORTED');
});

test('a day of purchase that takes long to find is sought again at the next turn', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun({ idsWithoutOrderedDate: 7 });
  world.onSearch = (ids) => ids;
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  await runQueuedJob();
  expect(await runQueuedJob()).toBe('CONTINUE');
  expect(statusOf('YAHOO_FURIMA')).toEqual({ kind: 'IMPORTING', orderedDatesLeftCount: 7 });
});

test('an import waits for its login, ends with it, and begins again with the next one', async () => {
  const { dropJobs, run, statusOf, world } = openRun();
  world.loggedIn = [];
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('AWAITING_LOGIN_CHECK');
  world.loggedIn = ['3'];
  run.replanSourcesAwaitingLogin();
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('IMPORTING');
  Object.assign(world, { loggedIn: [], beingChecked: [] });
  dropJobs();
  expect(statusOf('YAHOO_FURIMA')).toMatchObject({ guidance: 'LOG_IN_AGAIN' });
  world.loggedIn = ['3'];
  run.settleRunsOfJobsLeftQueue();
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('IMPORTING');
});

test('an account that is new after a login is imported by itself, and from its beginning', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun();
  Object.assign(world, { loggedIn: [], beingChecked: [] });
  world.lastCleanImport = { fetchedAt: new Date('2026-03-30T03:00:00Z'), periodTo: '2026-03-30' };
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  run.replanSourcesAwaitingLogin();
  expect(statusOf('YAHOO_FURIMA')).toMatchObject({ guidance: 'LOG_IN_AGAIN' });
  Object.assign(world, { accountIds: { YAHOO_FURIMA: '4' }, loggedIn: ['4'] });
  run.settleRunsOfJobsLeftQueue();
  await runQueuedJob();
  expect(world.periodsRead).toEqual(['2026-01-01']);
});

test('a job that a stop has left in the queue serves the next request', async () => {
  const { run, runQueuedJob, statusOf, world } = openRun();
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  run.endImportsBecauseExecutorStopped();
  expect(statusOf('YAHOO_FURIMA')).toMatchObject({ errorNumber: 'E-SETTLEMENTIMPORT-015' });
  run.resumeImportsBecauseExecutorStarted();
  await run.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED);
  await runQueuedJob();
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('IMPORTED');

  await run.requestSettlementImportNow(IMPORT_AGAIN_PRESSED);
  run.endImportsBecauseExecutorStopped();
  run.resumeImportsBecauseExecutorStarted();
  expect(await runQueuedJob()).toBe('FINISHED');
  await expect(run.runSettlementImportOf({ platformAccountId: '3' })).rejects.toThrow(
    'E-SETTLEMENTIMPORT-009',
  );

  world.onHistories = () => run.endImportsBecauseExecutorStopped();
  await run.requestSettlementImportNow(IMPORT_AGAIN_PRESSED);
  expect(run.readSettlementImportStatuses().historyReadingErrorNumber).toBe(
    'E-SETTLEMENTIMPORT-015',
  );
  expect(statusOf('YAHOO_FURIMA')?.kind).toBe('NOT_IMPORTED');
});
