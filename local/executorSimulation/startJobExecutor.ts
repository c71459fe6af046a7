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
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import type { RequestedReconcileList } from '#executor/jobs/reconcile/reconcileRoundJobPolicy.ts';
import {
  ExternalSaleIdSource,
  SaleDetectionRoute,
  SaleIntakeConfirmationReportKind,
  SalesWriteOutcomeKind,
} from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { ListingTaskReportKind as RealReportKind } from '#executor/jobs/shared/listingTaskRecords.ts';
import { DesiredPageAction, type PageSyncToSend } from '#executor/jobs/shared/pageSyncRecords.ts';
import { PageSyncReportKind } from '#executor/jobs/shared/pageSyncReport.ts';
import { ReconcileServerAnswerKind } from '#executor/jobs/shared/reconcileRecords.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { CandidateCountKind } from '#executor/jobs/shared/uncertainListingSearch.ts';
import {
  DEFAULT_UNIT_REST_MILLISECONDS,
  SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
} from '#executor/platformSessions/pacing/pacingSettings.ts';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { ErrorCategory, SelvioError } from '#shared/errors/numberedError.ts';
import { bulkOperationServersOf, settlementServerOf } from './bulkAndSettlementServers.ts';
import { asClaimed, claimedTaskOf, leaseRenewalOf, reportAnswerOf } from './claimsOfServer.ts';
import {
  type ExecutorPorts,
  type ExecutorStart,
  type ListingShown,
  ListingTaskReportKind,
  type PageSyncClaim,
  PageSyncSide,
} from './executorPorts.ts';
import { messageTaskServersOf } from './messageTaskServers.ts';
import { PLATFORM_ACCOUNTS } from './platformAccounts.ts';
import { simulatedAdapterOf } from './simulatedAdapter.ts';

const PLATFORM_CODES = PLATFORM_ACCOUNTS.map(({ platformCode }) => platformCode);

/** The application's own executor, in the simulated world. */
export const startJobExecutor: ExecutorStart = (ports) => {
  const executor = new JobExecutor(jobExecutorPortsOf(ports), {
    deviceId: ports.deviceId,
    deviceName: ports.deviceId,
    intervalShortening: NO_INTERVAL_SHORTENING,
    selectedPlatformCodes: PLATFORM_CODES,
    inboxListDeclarations: [],
    categoryInferenceLoginDeclarations: [],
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
  return {
    start: () => void executor.start(),
    takeExecutorRequest: (request) => {
      if (request.requestKind === ExecutorRequestKind.START_AS_OPERATING_DEVICE) {
        void executor.start();
      } else if (request.requestKind === ExecutorRequestKind.REQUEST_CONFIRMATION_NOW) {
        executor.requestConfirmationNow();
      } else if (request.requestKind === ExecutorRequestKind.REPORT_LOGIN_OPERATION_COMPLETED) {
        executor.screenOperations.registerLoginOperationCompleted(request.platformCode);
      } else if (request.requestKind === ExecutorRequestKind.REQUEST_SETTLEMENT_IMPORT) {
        void executor.screenOperations.requestSettlementImportNow(request.trigger);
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
  const lastSeen = new Map<string, ListingShown>();
  const onPageSeen = (listing: ListingShown) => lastSeen.set(listing.externalItemId, listing);
  const jobFailures = {
    reportUnexpectedJobFailure: (failure: unknown) => {
      const isOfThisWorld =
        failure instanceof SelvioError && failure.category === ErrorCategory.TRANSIENT_FAILURE;
      if (!isOfThisWorld) console.error('[simulation] The executor failed by itself.', failure);
    },
  };
  const repeating = { repeatEvery: repeatingOn(delayTimer) };
  const readPagesToReconcile = async (platformAccountId: string) => {
    const pages = await server.readPagesToReconcile(platformAccountId);
    if (!pages) return { kind: ReconcileServerAnswerKind.NOT_DELIVERED } as const;
    const pagesOfAccount = {
      pagesToReconcile: pages.externalItemIds.map((externalItemId) => ({
        pageId: externalItemId,
        externalItemId,
        urlId: null,
        state: PageState.OPEN,
        lastObservedAt: clock.now(),
        needsCrossListingCheck: false,
        needsSentShippingLookup: false,
        tradesToWatch: [],
      })),
      uncertainListingTasks: pages.uncertainListingTasks.map(
        ({ claimedAt, listingTaskId, sentTitles }) => ({
          listingTaskId,
          claimedAt: new Date(claimedAt),
          sentTitle: sentTitles.at(-1) ?? null,
        }),
      ),
      endedListingCleanupCandidates: [],
      maxLookupsPerReconcile: 0,
      awaitingListingLookupsReservedPerReconcile: 0,
      canMarkPriceSetBySeller: false,
      bundleCandidateItemIdsToLookUp: [],
      awaitingUrlIdsToLookUp: [],
    };
    return { kind: ReconcileServerAnswerKind.ANSWERED, pagesOfAccount } as const;
  };
  const listingReportDelivery = new ListingReportDelivery({
    deviceStorage,
    jobFailures,
    reportLosses: { logUndeliveredReport: () => {}, logUnreadableStoredPart: () => {} },
    listingReportServer: {
      sendListingSuccessReport: async ({ claimId, externalItemId }) => {
        const [ownClaimId = '', listingTaskId = ''] = claimId.split('|');
        const report = { claimId: ownClaimId, listingTaskId, externalItemId };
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
    jobFailures,
    planningTimer: repeating,
    signalTimer: repeating,
    claimRefusals: { reportTaskClaimRefused: () => {} },
    platformAdapters: new Map(
      PLATFORM_CODES.map((platformCode) => [
        platformCode,
        simulatedAdapterOf(platformCode, { ports, pacing, onPageSeen }),
      ]),
    ),
    platformOperationUnits: pacing,
    platformSendingHolds: { isSendingHeld: (platformCode) => pacing.isSendingHeld(platformCode) },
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
    platformFailureTexts: { registerPlatformFailureText: async () => {} },
    uncertainListingSettlement: { isSettledByResending: () => false },
    serverReads: { startServerRead: () => true },
    imageMarkRandom: { newRandomHex: () => '0'.repeat(32) },
    operatingDeviceTakeover: new OperatingDeviceTakeover(deviceStorage),
    operatingDeviceTakeovers: { reportOperatingDeviceTakenOver: () => {} },
    firstCreationRequestTimes: new FirstCreationRequestTimes({ deviceStorage, jobFailures }),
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
        const now = clock.now();
        return {
          isDelivered: true,
          answer: {
            unreadNotificationCount: 0,
            claimableTaskCounts: answer.claimableTaskCounts,
            platformAccounts: PLATFORM_ACCOUNTS.map((account) => ({
              ...account,
              externalAccountId: account.platformCode,
            })),
            confirmationReceivedAt: now,
            nextConfirmationAllowedAt: new Date(now.getTime() + answer.waitMilliseconds),
            reconcileJobs: requestedReconcileLists.map((list: RequestedReconcileList) => ({
              ...list,
              readStartedAt: now.toISOString(),
            })),
          },
        };
      },
    },
    reconcileServer: {
      readPagesToReconcile,
      sendReconcileObservations: async ({ uncertainListingSearchReports }) => {
        for (const report of uncertainListingSearchReports) {
          const [externalItemId] = report.candidateExternalItemIds;
          if (report.candidateCount !== CandidateCountKind.ONE || !externalItemId) continue;
          if (!(await server.reportFoundListing(report.listingTaskId, externalItemId))) {
            return ReconcileServerAnswerKind.NOT_DELIVERED;
          }
        }
        return ReconcileServerAnswerKind.ANSWERED;
      },
      finishReconcileRead: async () => ReconcileServerAnswerKind.ANSWERED,
    },
    salesListReadingServer: {
      acceptSalesListPage: async ({ pageContent, salesList }) => {
        const soldItemIds = pageContent.soldListings.flatMap(
          ({ externalItemId }) => externalItemId ?? [],
        );
        const taken = await server.acceptSalesListPage(salesList.platformAccountId, soldItemIds);
        if (!taken) return { isDelivered: false };
        if (taken.isSkipped) return { isDelivered: true, isSkipped: true };
        const readStartedAt = clock.now().toISOString();
        const acceptance = { shouldStopReading: false, stopReason: null, readStartedAt };
        return { isDelivered: true, isSkipped: false, acceptance };
      },
      finishSalesListRead: async () => {},
      reportFailedSalesListRead: async () => {},
    },
    productImages: {
      fetchImagesToSend: async () => ({ isFetched: true, imagesToSend: IMAGES }),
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
            platformCode:
              PLATFORM_ACCOUNTS.find((one) => one.platformAccountId === platformAccountId)
                ?.platformCode ?? '',
            claimedAt: sentAt.toISOString(),
            productId: claimed.title,
            imagesToSend: [{ productImageId: '1', imagePath: 'p/1.jpg' }],
            contentToSend: {
              variants: [
                {
                  variationId: '1',
                  variationName: null,
                  price: claimed.price,
                  quantity: 1,
                  skuCode: null,
                  janCode: null,
                  listingSwitchId: Number(claimed.taskId),
                },
              ],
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
    taskServer: {
      ...leaseRenewalOf(ports),
      claimPageSyncTasks: async ({ jobKind, platformAccountId }) => {
        const isProtecting = jobKind === JobKind.PAGE_SYNC_TASKS_PROTECT;
        const sentAt = clock.now();
        const claim = await server.claimPageSyncs(
          platformAccountId,
          isProtecting ? PageSyncSide.PROTECT : PageSyncSide.SELL,
        );
        if (claim?.kind !== TaskClaimAnswerKind.CLAIMED) {
          return { kind: TaskClaimAnswerKind.NOT_DELIVERED };
        }
        return {
          kind: TaskClaimAnswerKind.CLAIMED,
          claimedTasks: claim.claimed.map((claimed) => ({
            claimedTask: claimedTaskOf(TaskKind.PAGE_SYNC_TASK, platformAccountId, claimed, sentAt),
            pageSyncToSend: isProtecting ? ENDING : priceChangeOf(claimed),
            listingPage: {
              externalItemId: claimed.externalItemId,
              urlId: null,
              productId: claimed.externalItemId,
              listedVariations: [{ variationId: '1', externalVariantId: null }],
            },
          })),
        };
      },
      giveBackAsLoggedOut: (task) => server.giveBackPageSync(asClaimed(task)),
      reportPageSyncResult: async (task, report) => {
        const seen = lastSeen.get(task.taskId);
        const isSettled =
          report.kind === PageSyncReportKind.PAGE_OBSERVED ||
          (report.kind === PageSyncReportKind.FINISHED && !report.shouldSendAgain);
        return reportAnswerOf(
          isSettled && seen
            ? await server.reportPageSync(asClaimed(task), seen)
            : await server.giveBackPageSync(asClaimed(task)),
        );
      },
    },
    saleIntakeClaim: {
      claimSaleIntakes: async (platformAccountId) => {
        const claim = await server.claimSaleIntakes(platformAccountId);
        if (claim?.kind !== TaskClaimAnswerKind.CLAIMED) {
          return { kind: TaskClaimAnswerKind.NOT_DELIVERED };
        }
        return {
          kind: TaskClaimAnswerKind.CLAIMED,
          claimed: claim.claimed.map(({ externalItemId, saleIntakeId }, index) => ({
            saleIntakeId: index + 1,
            claimId: saleIntakeId,
            platformAccountId,
            externalItemId,
            urlId: externalItemId,
            detectedVia: SaleDetectionRoute.SALES_LIST,
            platformHasVariants: false,
            platformExternalSaleIdSource: ExternalSaleIdSource.NONE,
          })),
        };
      },
    },
    confirmationReports: {
      sendConfirmationReport: async ({ claimId }, { kind }) => {
        if (kind !== SaleIntakeConfirmationReportKind.SOLD) return SalesWriteOutcomeKind.WRITTEN;
        const taken = await server.confirmSale(claimId);
        return taken && !taken.isSkipped
          ? SalesWriteOutcomeKind.WRITTEN
          : SalesWriteOutcomeKind.NOT_IN_REQUIRED_STATE;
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
  categoryInferenceServer: {},
  importRequestServer: {},
  inboxReadServer: {},
  listingAwaitingItemIdServer: {},
  listingSnapshotServer: {},
};

const IMAGES = [
  { fileBytes: new Uint8Array([1]), contentType: 'image/jpeg', fileName: '1.jpg', displayOrder: 0 },
];

const ENDING: PageSyncToSend = {
  desiredPageAction: DesiredPageAction.END,
  isLowerOnly: false,
  variations: [],
  contentToSend: null,
  isWarningAccepted: false,
  shouldAcceptPlatformWarnings: false,
  consentedWarningKindCode: null,
  shouldDeleteProduct: false,
  lastSentListingFields: {},
  tradesAppliedToStock: [],
};

function priceChangeOf({ knownPrice, price }: PageSyncClaim): PageSyncToSend {
  return {
    ...ENDING,
    desiredPageAction: DesiredPageAction.KEEP,
    variations: [
      {
        variationId: '1',
        isKeptOnPage: true,
        desiredQuantity: null,
        quantityChange: null,
        isRaiseAllowed: false,
        lastSentPrice: knownPrice,
        priceToSend: price,
        isListedOnPage: true,
      },
    ],
    contentToSend: {
      title: null,
      description: null,
      condition: null,
      imagePaths: null,
      listingFields: null,
      shipping: null,
      variations: [{ variationId: '1', variationName: null, price, skuCode: null, janCode: null }],
      itemsSentToPlatform: [],
      itemsNotReflected: [],
      listingFieldNamesKeptFromOpenPage: [],
    },
  };
}
