import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/claimedTasks/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/claimedTasks/taskSendingJobs.ts';
import {
  type ListingSuccessReport,
  ReportResponseHandling,
} from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { FirstCreationRequestTimes } from './firstCreationRequestTimes.ts';
import {
  type ClaimedListingTask,
  type ListingCreationOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from './listingTaskRecords.ts';
import { ListingTaskSending, type ListingTaskSendingPorts } from './listingTaskSending.ts';

const NOW = new Date('2026-04-01T00:00:00Z');

const CLAIMED: ClaimedListingTask = {
  claimedTask: {
    taskKind: TaskKind.LISTING_TASK,
    taskId: '7',
    platformAccountId: '3',
    claimId: 'claim',
    leaseDurationSeconds: 120,
    leaseRequestSentAt: NOW,
    hasCalledPlatform: false,
    isLeaseRenewalRefused: false,
  },
  platformCode: 'MERCARI',
  claimedAt: NOW.toISOString(),
  productId: '1',
  imagesToSend: [],
  contentToSend: {
    variants: [
      {
        variationId: '1',
        variationName: null,
        price: 1000,
        quantity: 1,
        skuCode: null,
        janCode: null,
        listingSwitchId: 5,
      },
    ],
    title: 'お茶',
    description: null,
    imagePaths: [],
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
};

/** The marketplace warns until the warning is accepted. */
async function listWithWarning(claimed: ClaimedListingTask) {
  const reports: string[] = [];
  const sendings: boolean[] = [];
  const failures: unknown[] = [];
  const createListing = async ({
    shouldAcceptWarnings,
  }: ListingToCreate): Promise<ListingCreationOutcome> => {
    sendings.push(shouldAcceptWarnings);
    return shouldAcceptWarnings
      ? {
          kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
          externalItemId: 'm1',
          urlId: null,
        }
      : {
          kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
          responseTriage: {
            meaning: PlatformResponseMeaning.WARNING,
            errorNumber: 'E-TEST-001',
            platformErrorCode: null,
            platformMessage: null,
          },
          receivedWarning: {
            content: {},
            isDuplicateListingWarning: false,
            consentableWarningKindCode: '911',
          },
        };
  };
  const jobFailures = { reportUnexpectedJobFailure: (failure: unknown) => failures.push(failure) };
  const ports: Partial<ListingTaskSendingPorts> = {
    clock: { now: () => NOW },
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([
      [
        'MERCARI',
        {
          listingCreation: { createListing, isSentTitleKeptBeforeCreationRequest: false },
          requiredListingFields: [],
          duplicateSubmissionRefusal: null,
        } as Partial<PlatformAdapter> as PlatformAdapter, // what a listing without photos asks for
      ],
    ]),
    platformSendingHolds: {
      isSendingHeld: () => false,
      isSellingHeldByWritingRefusal: () => false,
    },
    platformOperationUnits: { openOperationUnit: () => {}, closeOperationUnit: () => {} },
    loginEvidence: { reportLoginEvidence: () => {} },
    jobFailures,
    taskServer: {
      renewLease: async () => ({
        isDelivered: true,
        isRenewed: true,
        leaseDurationSeconds: 120,
        leaseRequestSentAt: NOW,
      }),
    },
    firstCreationRequestTimes: new FirstCreationRequestTimes({
      deviceStorage: new LocalStorageDeviceStorage(newMemoryStorage()),
      jobFailures,
    }),
    operatingDeviceTakeover: { readTakeoverTime: async () => null },
    productImages: { fetchImagesToSend: async () => ({ isFetched: true, imagesToSend: [] }) },
    listingTaskServer: {
      claimListingTask: async () => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimedTasks: [claimed],
      }),
      reportListingTaskOutcome: async (_claimed, { kind }) => {
        reports.push(kind);
        return { isDelivered: true, isSkipped: false };
      },
    },
    listingSuccessReports: {
      readQueuedReports: async () => ({ isRead: true, queuedReports: [] }),
      queueAndSendReport: async ({ externalItemId }: ListingSuccessReport) => {
        reports.push(`LISTED ${externalItemId}`);
        return ReportResponseHandling.REMOVE_AS_ACCEPTED;
      },
    },
    holdMillisecondsAfterListingLimits: [1],
  };
  const sending = new ListingTaskSending(ports as ListingTaskSendingPorts); // no search is needed
  await sending.runListingJob({
    platformAccountId: '3',
    jobKind: JobKind.LISTING_TASKS,
    jobIdentity: 'LISTING_TASKS:3',
  });
  expect(failures).toEqual([]);
  return { reports, sendings };
}

test.each([
  ['held for the seller', {}, [false], 'WARNING_HELD'],
  ['accepted as the seller answered', { isWarningAccepted: true }, [false, true], 'LISTED m1'],
  [
    'accepted as the seller has set',
    { shouldAcceptPlatformWarnings: true },
    [false, true],
    'LISTED m1',
  ],
])('a warning of the marketplace is %s', async (_name, answers, sendings, report) => {
  expect(await listWithWarning({ ...CLAIMED, ...answers })).toEqual({
    sendings,
    reports: [report],
  });
});
