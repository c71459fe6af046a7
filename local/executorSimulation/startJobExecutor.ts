import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import { OperatingDeviceTakeover } from '#executor/jobs/claimedTasks/operatingDeviceTakeover.ts';
import { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import { JobExecutor } from '#executor/jobs/executor/jobExecutor.ts';
import { OperatingDeviceSwitchAnswerKind } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import { DeviceContactAnswerKind } from '#executor/jobs/executor/operatingDeviceSignalSending.ts';
import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import { NO_INTERVAL_SHORTENING } from '#executor/jobs/intervalJobs/intervalShortening.ts';
import { ListingReportDelivery } from '#executor/jobs/listingReports/listingReportDelivery.ts';
import { ServerReportResponseKind } from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import { FirstCreationRequestTimes } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { RequestedReconcileList } from '#executor/jobs/reconcile/reconcileRoundJobPolicy.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { ListingTaskReportKind as RealReportKind } from '#executor/jobs/shared/listingTaskRecords.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { ListingSnapshotReplacementAnswerKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import {
  DEFAULT_UNIT_REST_MILLISECONDS,
  SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
} from '#executor/platformSessions/pacing/pacingSettings.ts';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { bulkOperationServersOf, settlementServerOf } from './bulkAndSettlementServers.ts';
import { asClaimed, claimedTaskOf, reportAnswerOf } from './claimsOfServer.ts';
import { type ExecutorPorts, type ExecutorStart, ListingTaskReportKind } from './executorPorts.ts';
import { longWorkServersOf } from './longWorkServers.ts';
import { messageTaskServersOf } from './messageTaskServers.ts';
import { pageServersOf, saleServersOf } from './pageAndSaleServers.ts';
import { FIRST_ACCOUNTS, platformCodeOf } from './platformAccounts.ts';
import { simulatedAdapterOf } from './simulatedAdapter.ts';

const PLATFORM_CODES = FIRST_ACCOUNTS.map(({ platformCode }) => platformCode);
const CATEGORY_INFERENCE_DECLARATIONS = PLATFORM_CODES.map((platformCode) => ({
  platformCode,
  requiresLoginForCategoryInference: true,
}));

/** The application's own executor, in the simulated world. */
export const startJobExecutor: ExecutorStart = (ports) => {
  const executor = new JobExecutor(jobExecutorPortsOf(ports), {
    deviceId: ports.deviceId,
    deviceName: ports.deviceId,
    intervalShortening: NO_INTERVAL_SHORTENING,
    selectedPlatformCodes: PLATFORM_CODES,
    inboxListDeclarations: [],
    // A server without such products is not asked for them.
    get categoryInferenceLoginDeclarations() {
      return ports.isAskedForCategories() ? CATEGORY_INFERENCE_DECLARATIONS : [];
    },
    declaredSalesLists: PLATFORM_CODES.map((platformCode) => ({
      platformCode,
      listKind: SalesListKind.ACTIVE,
    })),
    loginDeclarations: PLATFORM_CODES.map((platformCode) => ({
      platformCode,
      tokenRefreshIntervalSeconds: null,
      tokenRefreshMeans: TokenRefreshMeans.NONE,
    })),
  });
  const start = () => void executor.start().catch(ports.reportFailure);
  return {
    start,
    takeExecutorRequest: (request) => {
      if (request.requestKind === ExecutorRequestKind.START_AS_OPERATING_DEVICE) {
        start();
      } else if (request.requestKind === ExecutorRequestKind.REQUEST_CONFIRMATION_NOW) {
        executor.requestConfirmationNow();
      } else if (request.requestKind === ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED) {
        executor.screenOperations.registerLoginOperationCompleted(request.platformCode);
      } else if (request.requestKind === ExecutorRequestKind.REPORT_LOGIN_WINDOW_OPENED) {
        executor.screenOperations.registerLoginWindowOpened(request.platformCode);
      } else if (request.requestKind === ExecutorRequestKind.REPORT_LOGOUT_FROM_PLATFORM) {
        executor.screenOperations.registerLogoutFromPlatform(request.platformCode);
      } else if (request.requestKind === ExecutorRequestKind.READ_LISTING_VARIATIONS) {
        const { externalItemId, platformAccountId } = request;
        void executor.screenOperations
          .readListingVariations(String(platformAccountId), { externalItemId, urlId: null })
          .catch(ports.reportFailure);
      } else if (request.requestKind === ExecutorRequestKind.REQUEST_SNAPSHOT_REFRESH) {
        for (const accountId of request.platformAccountIds) {
          executor.screenOperations.requestSnapshotRefresh(String(accountId));
        }
      } else if (request.requestKind === ExecutorRequestKind.REQUEST_SETTLEMENT_IMPORT) {
        executor.screenOperations
          .requestSettlementImportNow(request.trigger)
          .catch(ports.reportFailure);
      }
    },
  };
};

function jobExecutorPortsOf(ports: ExecutorPorts): JobExecutorPorts {
  const { clock, delayTimer, deviceStorage, server } = ports;
  const pacing = new PlatformRequestPacing(
    { clock, wait: ports.wait, holdLog: { logSendingHeld: () => {} } },
    {
      defaultUnitRestMilliseconds: DEFAULT_UNIT_REST_MILLISECONDS,
      unitRestMillisecondsByPlatformCode: {},
      sendingHoldMillisecondsAfterRateLimits: SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
    },
  );
  const jobFailures = { reportUnexpectedJobFailure: ports.reportFailure };
  const repeating = { repeatEvery: repeatingOn(delayTimer) };
  const firstCreationRequestTimes = new FirstCreationRequestTimes({ deviceStorage, jobFailures });
  const listingReportDelivery = new ListingReportDelivery({
    deviceStorage,
    jobFailures,
    sendingNotes: firstCreationRequestTimes,
    reportLosses: { logUndeliveredReport: () => {}, logUnreadableStoredPart: () => {} },
    listingReportServer: {
      sendListingSuccessReport: async ({ claimId, externalItemId, listedVariations }) => {
        const [ownClaimId = '', listingTaskId = ''] = claimId.split('|');
        const report = { claimId: ownClaimId, listingTaskId, externalItemId, listedVariations };
        const taken = await server.sendListingSuccessReport(report);
        return taken
          ? {
              kind: ServerReportResponseKind.ANSWERED,
              httpStatus: taken.isSkipped ? 409 : 200,
              isSkippedByServer: taken.isSkipped,
            }
          : { kind: ServerReportResponseKind.NOT_REACHED };
      },
    },
  });

  const simulated: Partial<JobExecutorPorts> = {
    clock,
    delayTimer,
    deviceStorage,
    jobFailures,
    planningTimer: repeating,
    signalTimer: repeating,
    claimRefusals: { reportTaskClaimRefused: () => {} },
    platformAdapters: new Map(
      PLATFORM_CODES.map((platformCode) => [
        platformCode,
        simulatedAdapterOf(platformCode, { ports, pacing }),
      ]),
    ),
    platformOperationUnits: pacing,
    platformSendingHolds: pacing,
    platformCookieWriting: { writeCookiesToDisk: async () => {} },
    updateRequirement: { onUpdateRequired: () => () => {} },
    appMetricsSending: {
      beginAppSession: async () => {},
      countAppMetric: () => {},
      keepCountedAppMetrics: async () => {},
      sendCountedAppMetrics: async () => IntervalJobRunOutcome.SUCCEEDED,
    },
    appSessionActivity: { countJobRun: () => {}, observeAppActivity: () => {} },
    categoryInferenceMeasurements: {
      measureCategoryInferenceOutcome: () => {},
      measureCategoryInferenceRegistrationRefused: () => {},
    },
    persistentJobFailures: { countJobAttempt: () => {}, reportPersistentJobFailure: () => {} },
    loginNotConfirmedLogs: { logLoginConfirmedAgain: () => {}, logLoginNotConfirmed: () => {} },
    loginReports: { reportLogins: async () => ({ isDelivered: false }) },
    loginReportsForScreen: { sendLoginReportForScreen: () => {} },
    bulkOperationProgressReports: { reportBulkOperationInProgress: () => {} },
    ...bulkOperationServersOf(ports),
    ...settlementServerOf(ports),
    ...messageTaskServersOf(ports),
    ...longWorkServersOf(ports),
    platformFailureTexts: { registerPlatformFailureText: async () => {} },
    snapshotRefreshIds: { issueSnapshotRefreshId: () => `refresh ${clock.now().getTime()}` },
    listingSnapshotServer: {
      replaceListingSnapshots: async () => ({
        kind: ListingSnapshotReplacementAnswerKind.REPLACED,
      }),
    },
    uncertainListingSettlement: { isSettledByResending: () => false },
    serverReads: { startServerRead: () => true },
    imageMarkRandom: { newRandomHex: () => '0'.repeat(32) },
    operatingDeviceTakeover: new OperatingDeviceTakeover(deviceStorage),
    operatingDeviceTakeovers: { reportOperatingDeviceTakenOver: () => {} },
    firstCreationRequestTimes,
    perhapsDoneTasks: new PerhapsDoneTasks(deviceStorage),
    listingReportDelivery,
    platformOperatingDeviceServer: {
      switchPlatformOperatingDevice: async () =>
        (await server.switchOperatingDevice()) ?? OperatingDeviceSwitchAnswerKind.NOT_DELIVERED,
    },
    operatingDeviceSignalServer: {
      registerDeviceContact: async () => {
        const answer = await server.registerDeviceContact();
        if (!answer) return { kind: DeviceContactAnswerKind.NOT_DELIVERED };
        return answer.isOperatingDevice
          ? { kind: DeviceContactAnswerKind.REGISTERED }
          : { kind: DeviceContactAnswerKind.NOT_OPERATING_DEVICE, operatingDeviceName: null };
      },
    },
    confirmationServer: {
      confirm: async ({ requestedReconcileLists }) => {
        const answer = await server.confirm();
        if (!answer) return { isDelivered: false };
        const { receivedAt, waitMilliseconds } = answer;
        const now = receivedAt === null ? clock.now() : new Date(receivedAt);
        return {
          isDelivered: true,
          answer: {
            unreadNotificationCount: 0,
            claimableTaskCounts: answer.claimableTaskCounts,
            platformAccounts: answer.platformAccounts,
            ...(receivedAt !== null && {
              confirmationReceivedAt: now,
              nextConfirmationAllowedAt: new Date(receivedAt + waitMilliseconds),
            }),
            reconcileJobs: requestedReconcileLists.map((list: RequestedReconcileList) => ({
              ...list,
              readStartedAt: now.toISOString(),
            })),
          },
        };
      },
    },
    ...pageServersOf(ports),
    ...saleServersOf(ports),
    productImages: {
      fetchImagesToSend: async () => {
        await ports.fetchPhotos();
        return { isFetched: true, imagesToSend: IMAGES };
      },
      fetchImagesOfPaths: async () => ({ isFetched: true, imagesToSend: [] }),
    },
    listingTaskServer: {
      claimListingTask: async (platformAccountId) => {
        const sentAt = clock.now();
        const claim = await server.claimListingTask(platformAccountId);
        if (claim?.kind !== TaskClaimAnswerKind.CLAIMED) {
          return { kind: TaskClaimAnswerKind.NOT_DELIVERED };
        }
        return {
          kind: TaskClaimAnswerKind.CLAIMED,
          claimedTasks: claim.claimed.map((claimed) => ({
            claimedTask: claimedTaskOf(TaskKind.LISTING_TASK, platformAccountId, claimed, sentAt),
            platformCode: platformCodeOf(platformAccountId),
            claimedAt: new Date(claimed.claimedAt).toISOString(),
            isClaimedFirstTime: claimed.isClaimedFirstTime,
            productId: claimed.title,
            imagesToSend: [{ imagePath: 'p/1.jpg' }],
            contentToSend: {
              variants: claimed.variations.map((variation) => ({
                ...variation,
                variationName: variation.variationId,
                price: claimed.price,
                skuCode: null,
                janCode: null,
              })),
              title: claimed.title,
              description: claimed.title,
              imagePaths: ['p/1.jpg'],
              condition: 'NEW',
              listingFields: {},
              shippingPayer: 'SELLER',
              shippingDuration: 'WITHIN_1_2_DAYS',
              shippingOriginPrefecture: '東京都',
            },
            isWarningAccepted: false,
            isUnattendedListing: false,
            shouldAcceptPlatformWarnings: false,
            consentedWarningKindCode: null,
            platformIsCrossListingSource: false,
          })),
        };
      },
      reportListingTaskOutcome: async ({ claimedTask }, { kind }) => {
        const report =
          kind === RealReportKind.RELEASED
            ? ListingTaskReportKind.RELEASED
            : kind === RealReportKind.UNCERTAIN
              ? ListingTaskReportKind.UNCERTAIN
              : ListingTaskReportKind.FAILED;
        return reportAnswerOf(await server.reportListingTask(asClaimed(claimedTask), report));
      },
    },
  };
  return { ...SERVERS_NOT_ASKED, ...simulated } as JobExecutorPorts; // nothing asks for the rest
}

function repeatingOn(
  delayTimer: ExecutorPorts['delayTimer'],
): (milliseconds: number, run: () => void) => () => void {
  return (milliseconds, run) => {
    let cancel = () => {};
    const wait = () => {
      cancel = delayTimer.runAfter(milliseconds, () => {
        wait();
        run();
      });
    };
    wait();
    return () => cancel();
  };
}

/** Their tasks are not in the simulation. */
const SERVERS_NOT_ASKED = {
  inboxReadServer: {},
  listingAwaitingItemIdServer: {},
};

const IMAGES = [
  { fileBytes: new Uint8Array([1]), contentType: 'image/jpeg', fileName: '1.jpg', displayOrder: 0 },
];
