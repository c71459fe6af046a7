import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import {
  ExternalSaleIdSource,
  SaleDetectionRoute,
  SalesWriteOutcomeKind,
} from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import {
  DesiredPageAction,
  type PageSyncToSend,
  QuantityChange,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { ReconcileServerAnswerKind } from '#executor/jobs/shared/reconcileRecords.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { CandidateCountKind } from '#executor/jobs/shared/uncertainListingSearch.ts';
import { asClaimed, claimedTaskOf, leaseRenewalOf, reportAnswerOf } from './claimsOfServer.ts';
import { type ExecutorPorts, type PageSyncClaim, PageSyncSide } from './executorPorts.ts';
import { OddAnswer } from './simulatedLine.ts';

const LOOKUPS_PER_RECONCILE = 20;

/** Where the executor learns what to change on pages, and tells what it has seen of them. */
export function pageServersOf(
  ports: ExecutorPorts,
): Pick<JobExecutorPorts, 'reconcileServer' | 'taskServer'> {
  const { clock, server } = ports;
  return {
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
            pageSyncToSend: pageSyncToSendOf(claimed),
            listingPage: {
              externalItemId: claimed.externalItemId,
              urlId: null,
              productId: claimed.externalItemId,
              listedVariations: claimed.variations,
            },
          })),
        };
      },
      giveBackAsLoggedOut: (task) => server.giveBackPageSync(asClaimed(task)),
      reportPageSyncResult: async (task, report) =>
        reportAnswerOf(await server.reportPageSync(asClaimed(task), report)),
    },
    reconcileServer: {
      readPagesToReconcile: async (platformAccountId) => {
        const answer = await server.readPagesToReconcile(platformAccountId);
        if (!answer) return { kind: ReconcileServerAnswerKind.NOT_DELIVERED };
        const pagesOfAccount = {
          pagesToReconcile: answer.pages.map(({ externalItemId, isOpen }) => ({
            pageId: externalItemId,
            externalItemId,
            urlId: null,
            state: isOpen ? PageState.OPEN : PageState.ENDED,
            lastObservedAt: clock.now(),
            needsCrossListingCheck: false,
            needsSentShippingLookup: false,
            tradesToWatch: [],
          })),
          uncertainListingTasks: answer.uncertainListingTasks.flatMap(
            ({ claimedAt, listingTaskId, sentTitles }) =>
              sentTitles.map((sentTitle) => ({
                listingTaskId,
                claimedAt: new Date(claimedAt),
                sentTitle,
              })),
          ),
          endedListingCleanupCandidates: [],
          maxLookupsPerReconcile: LOOKUPS_PER_RECONCILE,
          awaitingListingLookupsReservedPerReconcile: 0,
          canMarkPriceSetBySeller: false,
          bundleCandidateItemIdsToLookUp: [],
          awaitingUrlIdsToLookUp: [],
        };
        return { kind: ReconcileServerAnswerKind.ANSWERED, pagesOfAccount };
      },
      sendReconcileObservations: async ({ pageObservations, uncertainListingSearchReports }) => {
        if (!(await server.reportObservations(pageObservations))) {
          return ReconcileServerAnswerKind.NOT_DELIVERED;
        }
        for (const report of uncertainListingSearchReports) {
          const { candidateCount, candidateExternalItemIds, listingTaskId } = report;
          const isLeftToSeller =
            report.shouldLeaveCandidatesToSeller || candidateCount !== CandidateCountKind.ONE;
          const taken = isLeftToSeller
            ? await server.leaveFoundListings(candidateExternalItemIds)
            : await server.reportFoundListing(listingTaskId, candidateExternalItemIds[0] ?? '');
          if (!taken) return ReconcileServerAnswerKind.NOT_DELIVERED;
        }
        return ReconcileServerAnswerKind.ANSWERED;
      },
      finishReconcileRead: async () => ReconcileServerAnswerKind.ANSWERED,
    },
  };
}

export function saleServersOf({
  server,
}: ExecutorPorts): Pick<
  JobExecutorPorts,
  'confirmationReports' | 'saleIntakeClaim' | 'salesListReadingServer'
> {
  return {
    salesListReadingServer: {
      acceptSalesListPage: async ({ pageContent, readStartedAt, salesList }) => {
        const answer = await server.acceptSalesListPage(
          salesList.platformAccountId,
          pageContent.soldListings,
          readStartedAt,
        );
        if (!answer) return { isDelivered: false };
        const { acceptance } = answer;
        return acceptance
          ? { isDelivered: true, isSkipped: false, acceptance }
          : { isDelivered: true, isSkipped: true };
      },
      finishSalesListRead: async ({ platformAccountId }, { readStartedAt }) => {
        await server.finishSalesListRead(platformAccountId, readStartedAt);
      },
      reportFailedSalesListRead: async () => {},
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
      sendConfirmationReport: async ({ claimId }, report) => {
        const taken = await server.confirmSale(claimId, report);
        if (!taken) throw new OddAnswer('no answer to a confirmed sale');
        return taken.isSkipped
          ? SalesWriteOutcomeKind.NOT_IN_REQUIRED_STATE
          : SalesWriteOutcomeKind.WRITTEN;
      },
    },
  };
}

function pageSyncToSendOf({
  isToEnd,
  knownPrice,
  price,
  takenSales,
  variations,
}: PageSyncClaim): PageSyncToSend {
  return {
    desiredPageAction: isToEnd ? DesiredPageAction.END : DesiredPageAction.KEEP,
    isLowerOnly: false,
    variations: variations.map(({ knownQuantity, quantity, variationId }) => ({
      variationId,
      isKeptOnPage: true,
      desiredQuantity: quantity,
      quantityChange: quantity === null ? null : changeOf(knownQuantity, quantity),
      isRaiseAllowed: true,
      lastSentPrice: knownPrice,
      priceToSend: price,
      isListedOnPage: true,
    })),
    contentToSend:
      isToEnd || price === knownPrice
        ? null
        : {
            title: null,
            description: null,
            condition: null,
            imagePaths: null,
            listingFields: null,
            shipping: null,
            variations: variations.map(({ variationId }) => ({
              variationId,
              variationName: null,
              price,
              skuCode: null,
              janCode: null,
            })),
            itemsSentToPlatform: [],
            itemsNotReflected: [],
            listingFieldNamesKeptFromOpenPage: [],
          },
    isWarningAccepted: false,
    shouldAcceptPlatformWarnings: false,
    consentedWarningKindCode: null,
    shouldDeleteProduct: false,
    lastSentListingFields: {},
    tradesAppliedToStock: takenSales.map(({ externalVariantId, saleId }) => ({
      externalSaleId: saleId,
      externalVariantId,
    })),
  };
}

function changeOf(from: number, to: number): QuantityChange {
  if (from === to) return QuantityChange.UNCHANGED;
  return to < from ? QuantityChange.LOWER : QuantityChange.RAISE;
}
