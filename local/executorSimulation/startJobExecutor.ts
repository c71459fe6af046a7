import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import {
  type ClaimedTask,
  TaskClaimAnswerKind,
} from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';
import { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import { TaskKind } from '#executor/jobs/claimedTasks/taskSendingJobs.ts';
import { JobExecutor } from '#executor/jobs/executor/jobExecutor.ts';
import { OperatingDeviceSwitchAnswerKind } from '#executor/jobs/executor/jobExecutorOutcomes.ts';
import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import { DeviceContactAnswerKind } from '#executor/jobs/executor/operatingDeviceSignalSending.ts';
import { OperatingDeviceTakeover } from '#executor/jobs/executor/operatingDeviceTakeover.ts';
import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import { NO_INTERVAL_SHORTENING } from '#executor/jobs/intervalJobs/intervalShortening.ts';
import { ServerReportResponseKind } from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import { FirstCreationRequestTimes } from '#executor/jobs/listingTasks/firstCreationRequestTimes.ts';
import { ListingReportDelivery } from '#executor/jobs/listingTasks/listingReportDelivery.ts';
import { ListingTaskReportKind as RealReportKind } from '#executor/jobs/listingTasks/listingTaskRecords.ts';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { CandidateCountKind } from '#executor/jobs/ownListingSearch/uncertainListingSearch.ts';
import { DesiredPageAction, type PageSyncToSend } from '#executor/jobs/pageSync/pageSyncRecords.ts';
import { PageSyncReportKind } from '#executor/jobs/pageSync/pageSyncReport.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { PageState } from '#executor/jobs/reconcile/pageSearch/pageLookupSelection.ts';
import { ReconcileServerAnswerKind } from '#executor/jobs/reconcile/reconcileRecords.ts';
import type { RequestedReconcileList } from '#executor/jobs/reconcile/reconcileRoundJobPolicy.ts';
import {
  ExternalSaleIdSource,
  SaleDetectionRoute,
  SaleIntakeConfirmationReportKind,
  SalesWriteOutcomeKind,
} from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import {
  DEFAULT_UNIT_REST_MILLISECONDS,
  SENDING_HOLD_MILLISECONDS_AFTER_RATE_LIMITS,
} from '#executor/platformSessions/pacing/pacingSettings.ts';
import { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { ErrorCategory, SelvioError } from '#shared/errors/numberedError.ts';
import {
  type ClaimOfServer,
  type ExecutorPorts,
  type ExecutorStart,
  type ListingShown,
  ListingTaskReportKind,
  type PageSyncClaim,
  PageSyncSide,
  type TakenReport,
} from './executorPorts.ts';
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
  const claimedTaskOf = (
    taskKind: TaskKind,
    platformAccountId: string,
    { claimId, leaseDurationSeconds, taskId }: ClaimOfServer,
    leaseRequestSentAt: Date,
  ): ClaimedTask => ({
    taskKind,
    taskId,
    platformAccountId,
    // A success report carries no more than this, also after a restart.
    claimId: `${claimId}|${taskId}`,
    leaseDurationSeconds,
    leaseRequestSentAt,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  });
  const asked = (task: ClaimedTask): ClaimedTask => ({
    ...task,
    claimId: task.claimId.split('|')[0] ?? '',
  });
  const renewLease = async (task: ClaimedTask) => {
    const leaseRequestSentAt = clock.now();
    const answer = await server.renewLease(asked(task));
    if (!answer) return { isDelivered: false } as const;
    const { leaseDurationSeconds } = task;
    return answer.isRenewed
      ? ({ isDelivered: true, isRenewed: true, leaseDurationSeconds, leaseRequestSentAt } as const)
      : ({ isDelivered: true, isRenewed: false } as const);
  };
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
    bulkOperationProgressServer: {
      readRunningBulkOperations: async () => ({ isRead: true, runningBulkOperations: [] }),
      readPendingBulkOperationItems: async () => ({ isRead: false }) as never,
    },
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
        return reportAnswerOf(await server.reportListingTask(asked(claimedTask), report));
      },
    },
    taskServer: {
      renewLease,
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
          claimedPageSyncs: claim.claimed.map((claimed) => ({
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
      giveBackAsLoggedOut: (task) => server.giveBackPageSync(asked(task)),
      reportPageSyncResult: async (task, report) => {
        const seen = lastSeen.get(task.taskId);
        const isSettled =
          report.kind === PageSyncReportKind.PAGE_OBSERVED ||
          (report.kind === PageSyncReportKind.FINISHED && !report.shouldSendAgain);
        return reportAnswerOf(
          isSettled && seen
            ? await server.reportPageSync(asked(task), seen)
            : await server.giveBackPageSync(asked(task)),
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

function reportAnswerOf(taken: TakenReport | null) {
  return taken
    ? ({ isDelivered: true, isSkipped: taken.isSkipped } as const)
    : ({ isDelivered: false } as const);
}

/** Their tasks are not in the simulation. */
const SERVERS_NOT_ASKED = {
  bulkOperationItemSendingServer: {},
  bundleAcceptTaskServer: {},
  categoryInferenceServer: {},
  commentTaskServer: {},
  importRequestServer: {},
  inboxReadServer: {},
  listingAwaitingItemIdServer: {},
  listingSnapshotServer: {},
  purchaseGreetingTaskServer: {},
  settlementImportServer: {},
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
