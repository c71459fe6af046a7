import {
  type LeaseRenewalAnswer,
  renewClaimedTask,
} from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import type { OpenSending } from '#executor/jobs/ownListingSearch/ownListingSearchPolicy.ts';
import type {
  ListingTaskTarget,
  OwnListingSearchPorts,
} from '#executor/jobs/ownListingSearch/ownListingSearchReading.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  reportAuthenticationEvidence,
  reportWritingSucceededEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import type { FetchedImages } from '#executor/jobs/productImages/productImageFetching.ts';
import {
  type ClaimedTask,
  ClaimedTaskAction,
  decideClaimedTaskAction,
} from '../shared/claimedTaskPolicy.ts';
import {
  type ClaimedListingTask,
  type ListingCreationOutcome,
  type ListingTaskSendingOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
} from '../shared/listingTaskRecords.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import type { FirstCreationRequestTimes } from './firstCreationRequestTimes.ts';

export type ListingSendingPorts = JobPorts &
  OwnListingSearchPorts & {
    readonly clock: JobClock;
    readonly taskServer: {
      readonly renewLease: (claimedTask: ClaimedTask) => Promise<LeaseRenewalAnswer>;
    };
    readonly firstCreationRequestTimes: FirstCreationRequestTimes;
    readonly productImages: {
      readonly fetchImagesToSend: (claimed: ClaimedListingTask) => Promise<FetchedImages>;
    };
    readonly imageMarkRandom: { readonly newRandomHex: () => string };
  };

/** A claimed task on its way, with its lease as last renewed. */
export type ListingTaskInSending = {
  readonly claimed: ClaimedListingTask;
  readonly target: ListingTaskTarget;
  readonly claimedTask: ClaimedTask;
  /** An earlier request may have made the listing. */
  readonly openSending: OpenSending | null;
};

/** What came of one creation request, or of what had to come before it. */
export type ListingAttempt = ListingTaskInSending & {
  readonly outcome: ListingTaskSendingOutcome;
  /** Null for an attempt that ended before there was anything to create. */
  readonly listingToCreate: ListingToCreate | null;
  readonly sentImageReferences: readonly string[];
  /** Removes the note of a request that surely created nothing. */
  readonly takeBackNote: () => Promise<unknown>;
};

export type CreationRequest = {
  readonly listingToCreate: ListingToCreate;
  readonly sentImageReferences: readonly string[];
  readonly isSentAcceptingWarning: boolean;
  readonly isResentWithSameSubmissionToken: boolean;
};

/**
 * Null when nothing is sent: the lease could not be renewed, so another PC may have the task, or
 * Selvio ends.
 */
export async function sendCreationRequest(
  ports: ListingSendingPorts,
  task: ListingTaskInSending,
  request: CreationRequest,
): Promise<ListingAttempt | null> {
  const { adapter, platformCode } = task.target;
  if (!ports.changesUnderWay.beginChange(task.claimedTask.platformAccountId)) return null;
  // The lease is renewed however young it is: the server may have learnt of the listing a moment ago.
  const { claimedTask, isRenewed } = await renewClaimedTask(ports, task.claimedTask);
  if (!isRenewed) return null;

  const { listingToCreate, sentImageReferences } = request;
  const attempt = { ...task, claimedTask, listingToCreate, sentImageReferences };
  const note = await ports.firstCreationRequestTimes.keepCreationRequestSending({
    listingTaskId: claimedTask.taskId,
    platformAccountId: claimedTask.platformAccountId,
    sentAt: ports.clock.now(),
    sentTitle: adapter.listingCreation.isSentTitleKeptBeforeCreationRequest
      ? null
      : listingToCreate.title,
    claimedAt: listingToCreate.claimedAt,
    sentImageReferences,
  });
  if (!note.isKept) {
    const kind = ListingTaskSendingOutcomeKind.NOT_KEPT_BEFORE_CREATION_REQUEST;
    const outcome = { kind, errorNumber: note.errorNumber } as const;
    return { ...attempt, outcome, takeBackNote: async () => {} };
  }
  const outcome = await adapter.listingCreation.createListing({
    ...listingToCreate,
    shouldAcceptWarnings: request.isSentAcceptingWarning,
    // Asked when the request's turn in the pacing has come: the PC may have slept since.
    isStillToCreate: async () =>
      (await listingToCreate.isStillToCreate()) &&
      decideClaimedTaskAction(
        ports.clock.now(),
        claimedTask,
        ports.accounts.listLoggedInAccountIds(),
      ) === ClaimedTaskAction.KEEP,
  });
  reportWritingEvidence(ports, platformCode, outcome);
  return {
    ...attempt,
    outcome:
      outcome.kind === ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED
        ? {
            ...outcome,
            isSentAcceptingWarning: request.isSentAcceptingWarning,
            isResentWithSameSubmissionToken: request.isResentWithSameSubmissionToken,
          }
        : outcome,
    takeBackNote: note.takeBack,
  };
}

function reportWritingEvidence(
  { loginEvidence }: Pick<JobPorts, 'loginEvidence'>,
  platformCode: string,
  outcome: ListingCreationOutcome,
): void {
  if (outcome.kind === ListingTaskSendingOutcomeKind.LISTING_CREATED) {
    reportWritingSucceededEvidence(loginEvidence, platformCode);
  } else if ('responseTriage' in outcome) {
    reportAuthenticationEvidence(
      loginEvidence,
      platformCode,
      outcome.responseTriage,
      LoginEvidenceProcessing.WRITING,
    );
  }
}
