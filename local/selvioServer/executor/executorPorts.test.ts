import { afterEach, beforeEach, expect, test } from 'vitest';
import { AppMetricKind } from '#executor/jobs/appMetrics/appMetric.ts';
import { CandidateCountKind } from '#executor/jobs/ownListingSearch/uncertainListingSearch.ts';
import { PageObservationKind } from '#executor/jobs/pageObservationKind.ts';
import {
  ExpiryTimeClueKind,
  ReconcileListKind,
  ReconcileReportSourceKind,
} from '#executor/jobs/reconcile/reconcileRecords.ts';
import { SelvioAppMetricsServer } from '#executor/server/device/appMetricsServer.ts';
import { SelvioConfirmationServer } from '#executor/server/device/confirmationServer.ts';
import { SelvioLoginReportServer } from '#executor/server/device/loginReportServer.ts';
import { SelvioOperatingDeviceSignalServer } from '#executor/server/device/operatingDeviceSignalServer.ts';
import { SelvioPlatformOperatingDeviceServer } from '#executor/server/device/platformOperatingDeviceServer.ts';
import { SelvioReconcileServer } from '#executor/server/readings/reconcileServer.ts';
import { type SelvioServer, startSelvioServer } from '../selvioServer.ts';
import { putProduct, sellOn } from '../startContent/putProduct.ts';
import { portPartsOf } from '../testing/portPartsOf.ts';

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

test('the executor learns from the server that another PC is the main PC', async () => {
  const parts = portPartsOf(server);
  const switching = new SelvioPlatformOperatingDeviceServer(parts);
  const laptop = { deviceId: 'pc-2', deviceName: 'Laptop', shouldTakeOver: false };
  await switching.switchPlatformOperatingDevice({
    ...laptop,
    deviceId: 'pc-1',
    deviceName: 'Desk',
  });
  expect(await switching.switchPlatformOperatingDevice(laptop)).toBe('OTHER_DEVICE_OPERATING');
  expect(await new SelvioOperatingDeviceSignalServer(parts).registerDeviceContact('pc-2')).toEqual({
    kind: 'NOT_OPERATING_DEVICE',
    operatingDeviceName: 'Desk',
  });
});

test('the server takes the metrics of the executor and those of the main window', async () => {
  const metrics = new SelvioAppMetricsServer(portPartsOf(server));
  const time = '2026-04-01T00:00:00.000Z';
  const ofMainWindow = {
    aggregatedFrom: time,
    aggregatedUntil: time,
    countedMetrics: [
      {
        metricKind: AppMetricKind.MAIN_WINDOW_FAILURE,
        platformCode: null,
        outcomeKind: null,
        errorNumber: null,
        occurrenceCount: 1,
      },
    ],
  };
  expect(await metrics.sendAppMetricsAggregate(ofMainWindow)).toBe('SENT');
  const start = {
    sessionId: 's-1',
    deviceId: null,
    operatingSystem: 'darwin',
    operatingSystemVersion: '25.1',
    startedAt: time,
  };
  const heartbeat = {
    sequenceNumber: 1,
    windowSeconds: 900,
    foregroundSeconds: 0,
    sleepSeconds: 0,
    jobFailureCount: 0,
    jobRuns: [{ jobKind: 'LISTING_TASKS', runCount: 1 }],
    platformActivities: [
      { platformCode: 'RAKUMA', loggedInSeconds: 900, hasFailedHealthCheck: false },
    ],
  };
  const appEvents = [{ eventId: 'e-1', name: 'login', parameters: { count: 1 }, occurredAt: time }];
  const appSession = { start, ending: null, heartbeat, appEvents };
  expect(await metrics.sendAppMetricsAggregate({ ...ofMainWindow, appSession })).toBe('SENT');
});

test('the server takes all that the executor can tell of a listing', async () => {
  const parts = portPartsOf(server);
  const externalItemId = server.change((state) => {
    sellOn(state, 'MERCARI');
    const coat = putProduct(state, { name: 'コート', listedOn: ['MERCARI'] });
    return coat.listingSettings.flatMap(({ pages }) => pages)[0]?.externalItemId ?? '';
  });
  const confirmationServer = new SelvioConfirmationServer(parts);
  const first = await confirmationServer.confirm({ requestedReconcileLists: [] });
  const [account] = first.isDelivered ? first.answer.platformAccounts : [];
  if (!account) throw new Error('The seller has no account.');
  const { externalAccountId, platformAccountId, platformCode } = account;
  const login = { platformCode, externalAccountId: externalAccountId ?? '' };
  expect(await new SelvioLoginReportServer(parts).reportLogins([login])).toMatchObject({
    answer: [{ outcomeKind: 'REGISTERED', platformAccountId }],
  });

  const selling = { platformAccountId, reconcileListKind: ReconcileListKind.SELLING };
  const second = await confirmationServer.confirm({ requestedReconcileLists: [selling] });
  const [assignment] = second.isDelivered ? second.answer.reconcileJobs : [];
  if (!assignment) throw new Error('No list was assigned.');
  const reconcileServer = new SelvioReconcileServer(parts);
  expect(
    await reconcileServer.readPagesToReconcile(platformAccountId, [ReconcileListKind.SELLING]),
  ).toMatchObject({ pagesOfAccount: { pagesToReconcile: [{ externalItemId }] } });
  const shipping = { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' };
  const report = {
    ...assignment,
    sourceKind: ReconcileReportSourceKind.PAGE_LOOKUP,
    pageObservations: [
      {
        externalItemId,
        observationKind: PageObservationKind.OPEN,
        endedPublicPage: null,
        observedPrices: [{ externalVariantId: '', price: 1000 }],
        reactionIndicators: { likeCount: 1, viewCount: null, commentCount: 0 },
        expiryTimeClue: { kind: ExpiryTimeClueKind.SECONDS_LEFT, secondsLeft: 0.5 },
        crossListingMark: true,
        observedListingFields: {},
        observedShipping: shipping,
        listedAt: new Date('2026-04-01T00:00:00Z'),
        urlId: 'u-1',
        listingDetails: { title: null, description: null, price: null, condition: null, shipping },
        observedTradeStates: [],
        bundleSourceExternalItemIds: ['m-2'],
      },
    ],
    uncertainListingSearchReports: [
      {
        listingTaskId: '1',
        candidateCount: CandidateCountKind.TWO_OR_MORE,
        candidateExternalItemIds: ['m-3', 'm-4'],
        shouldLeaveCandidatesToSeller: true,
      },
    ],
    bundleCandidateItemIdsWithUnreadableDetails: ['m-5'],
    awaitingUrlIdsLookedUp: ['u-6'],
  } as const;
  expect(await reconcileServer.sendReconcileObservations(report)).toBe('ANSWERED');
  expect(await reconcileServer.finishReconcileRead(assignment)).toBe('ANSWERED');
  expect(await reconcileServer.sendReconcileObservations(report)).toBe('SKIPPED');
});
