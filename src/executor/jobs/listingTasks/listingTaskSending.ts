import {
  PlatformOperationUnitKind,
  runInPlatformOperationUnit,
} from '#executor/jobs/adapterPorts/platformOperationUnitPort.ts';
import { keepClaimedTask } from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import { carryOutEach, takeClaim } from '#executor/jobs/claimedTasks/claimedTaskTaking.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  CrossListingCheck,
  type ListingSuccessReport,
  ReportResponseHandling,
} from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import {
  type OpenSending,
  OwnListingSearchResultKind,
  openSendingOf,
  resultOfOwnListingSearch,
} from '#executor/jobs/ownListingSearch/ownListingSearchPolicy.ts';
import {
  OwnListingSearches,
  OwnListingSearchReadingKind,
} from '#executor/jobs/ownListingSearch/ownListingSearchReading.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { isBreakdown } from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  ClaimedTaskAction,
  ClaimedTaskEnding,
  type TaskClaimAnswer,
  type TaskReportAnswer,
  TaskSendingRunEnding,
  taskSendingRunEndingOf,
} from '../shared/claimedTaskPolicy.ts';
import {
  type ClaimedListingTask,
  type CreatedListing,
  CreationRequestSendingHistoryKind,
  type ListingTaskReport,
  ListingTaskReportKind,
  ListingTaskSendingOutcomeKind,
  ReleaseReason,
} from '../shared/listingTaskRecords.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import {
  ACCOUNT_LISTING_LIMIT_STATE_AT_START,
  type AccountListingLimitState,
  isListingCreationHeld,
  stateAfterListingCreationAnswered,
} from './accountListingLimit.ts';
import {
  DelayedListingSearches,
  type DelayedListingSearchPorts,
} from './delayedListingSearches.ts';
import {
  type ListingAttempt,
  type ListingTaskInSending,
  sendCreationRequest,
} from './listingCreationRequest.ts';
import { FirstAttemptKind, sendFirstAttempt } from './listingTaskFirstAttempt.ts';
import {
  ActionAfterListingTaskSendingKind,
  decideActionAfterListingTaskSending,
  isSurelyNotCreated,
} from './listingTaskSendingPolicy.ts';
import { crossListingCheckOfMarkReading, listingSuccessReportOf } from './listingToCreate.ts';
import { withVariantsOnPlatform } from './variantsOfFoundListing.ts';

export type ListingTaskServer = {
  readonly claimListingTask: (
    platformAccountId: string,
  ) => Promise<TaskClaimAnswer<ClaimedListingTask>>;
  readonly reportListingTaskOutcome: (
    claimed: ClaimedListingTask,
    report: Exclude<ListingTaskReport, { readonly kind: ListingTaskReportKind.LISTED }>,
  ) => Promise<TaskReportAnswer>;
};

export type ListingTaskSendingPorts = DelayedListingSearchPorts & {
  readonly listingTaskServer: ListingTaskServer;
  readonly listingSuccessReports: {
    readonly queueAndSendReport: (report: ListingSuccessReport) => Promise<ReportResponseHandling>;
  };
  readonly holdMillisecondsAfterListingLimits: readonly number[];
};

/** The road of every listing from the claim to the report. It never lists a product twice. */
export class ListingTaskSending {
  readonly #ports: ListingTaskSendingPorts;
  readonly #ownListingSearches: OwnListingSearches;
  readonly #delayedSearches: DelayedListingSearches;
  readonly #limitStateByAccountId = new Map<string, AccountListingLimitState>();

  constructor(ports: ListingTaskSendingPorts) {
    this.#ports = ports;
    this.#ownListingSearches = new OwnListingSearches(ports);
    this.#delayedSearches = new DelayedListingSearches(
      ports,
      this.#ownListingSearches,
      (task, report) => this.#sendReport(task, report),
    );
  }

  async runListingJob(job: QueuedJob): Promise<TaskSendingRunEnding> {
    const { WAIT_FOR_NEXT_CONFIRMATION } = TaskSendingRunEnding;
    if (await this.#delayedSearches.runJob(job)) return WAIT_FOR_NEXT_CONFIRMATION;
    const { platformAccountId } = job;
    if (this.#isSendingHeld(platformAccountId)) return WAIT_FOR_NEXT_CONFIRMATION;

    const claim = takeClaim(
      this.#ports,
      { platformAccountId, jobKind: JobKind.LISTING_TASKS },
      await this.#ports.listingTaskServer.claimListingTask(platformAccountId),
    );
    const endings = await carryOutEach(this.#ports, claim?.claimedTasks ?? [], (claimed) =>
      this.#sendClaimed(claimed),
    );
    return taskSendingRunEndingOf(endings);
  }

  #isSendingHeld(platformAccountId: string): boolean {
    const { accounts, clock, platformSendingHolds } = this.#ports;
    const platformCode = accounts.platformCodeOf(platformAccountId);
    return (
      isListingCreationHeld(this.#limitStateOf(platformAccountId), clock.now()) ||
      (platformCode !== undefined &&
        (platformSendingHolds.isSendingHeld(platformCode) ||
          platformSendingHolds.isSellingHeldByWritingRefusal(platformCode)))
    );
  }

  async #sendClaimed(claimed: ClaimedListingTask): Promise<ClaimedTaskEnding> {
    const { action, claimedTask } = await keepClaimedTask(this.#ports, claimed.claimedTask);
    const { platformAccountId } = claimedTask;
    if (action === ClaimedTaskAction.GIVE_BACK_AS_LOGGED_OUT) {
      await this.#ports.listingTaskServer.reportListingTaskOutcome(claimed, {
        kind: ListingTaskReportKind.RELEASED,
        release: { reason: ReleaseReason.LOGGED_OUT, lastFailure: null },
      });
    }
    // A task whose lease was lost before any marketplace call is given out again by the server.
    if (action !== ClaimedTaskAction.KEEP) return ClaimedTaskEnding.NOT_DONE;
    const target = adapterOfAccount(this.#ports, platformAccountId, 'ListingTaskSending');
    return runInPlatformOperationUnit(
      this.#ports.platformOperationUnits,
      { platformCode: target.platformCode, unitKind: PlatformOperationUnitKind.LISTING },
      () =>
        this.#send({ claimed, target, claimedTask: { ...claimedTask, hasCalledPlatform: true } }),
    );
  }

  async #send(task: Omit<ListingTaskInSending, 'openSending'>): Promise<ClaimedTaskEnding> {
    const first = await sendFirstAttempt(this.#ports, this.#ownListingSearches, task);
    switch (first.kind) {
      case FirstAttemptKind.TO_REPORT:
        return this.#sendReport({ ...task, openSending: null }, first.report);
      case FirstAttemptKind.TO_WAIT_IN_HAND:
        return this.#waitInHand({ ...task, openSending: null }, first.openSending);
      case FirstAttemptKind.LEASE_NOT_RENEWED:
        return ClaimedTaskEnding.NOT_DONE;
      case FirstAttemptKind.ATTEMPTED:
        return this.#settle(first.attempt);
    }
  }

  async #settle(attempt: ListingAttempt): Promise<ClaimedTaskEnding> {
    const { clock, holdMillisecondsAfterListingLimits } = this.#ports;
    const { claimed, openSending, outcome, target } = attempt;
    const { platformAccountId, taskId } = attempt.claimedTask;
    this.#limitStateByAccountId.set(
      platformAccountId,
      stateAfterListingCreationAnswered(
        this.#limitStateOf(platformAccountId),
        outcome,
        clock.now(),
        holdMillisecondsAfterListingLimits,
      ),
    );
    if (isSurelyNotCreated(outcome)) await attempt.takeBackNote();

    const { action: leaseAction, claimedTask } = await keepClaimedTask(
      this.#ports,
      attempt.claimedTask,
    );
    const task: ListingTaskInSending = { claimed, target, claimedTask, openSending };
    const action = decideActionAfterListingTaskSending(outcome, {
      isWarningAccepted: claimed.isWarningAccepted,
      isUnattendedListing: claimed.isUnattendedListing,
      shouldAcceptPlatformWarnings: claimed.shouldAcceptPlatformWarnings,
      consentedWarningKindCode: claimed.consentedWarningKindCode,
      isLeaseLost: leaseAction === ClaimedTaskAction.STOP_CALLING_AND_REPORT,
      hasDuplicateSubmissionRefusal: target.adapter.duplicateSubmissionRefusal !== null,
      isEarlierSendingOpen: openSending !== null,
      isContentJudged: await this.#isContentJudged(attempt),
    });
    if (action.kind === ActionAfterListingTaskSendingKind.REPORT_TO_SERVER) {
      return this.#sendReport(task, action.report);
    }
    // A warning says that nothing was listed, so there is no note of this request any more.
    if (action.kind === ActionAfterListingTaskSendingKind.RESEND_ACCEPTING_WARNING) {
      return this.#resend(attempt, task, { isAcceptingWarning: true });
    }

    const nowOpen = await this.#openSendingAfter(taskId, openSending);
    if (!nowOpen) return this.#sendReport(task, { kind: ListingTaskReportKind.UNCERTAIN });
    switch (action.kind) {
      case ActionAfterListingTaskSendingKind.WAIT_IN_HAND:
        return this.#waitInHand(task, nowOpen);
      case ActionAfterListingTaskSendingKind.SEARCH_OWN_LISTINGS_FOR_LISTING_REFUSED_AS_DUPLICATE:
        return this.#searchAfterRefusal(task, nowOpen);
      case ActionAfterListingTaskSendingKind.RESEND_WITH_SAME_SUBMISSION_TOKEN:
        return this.#resend(
          attempt,
          { ...task, openSending: nowOpen },
          { isAcceptingWarning: false },
        );
    }
  }

  async #isContentJudged({
    claimed,
    claimedTask,
    outcome,
    target,
  }: ListingAttempt): Promise<boolean> {
    const { breakdownsOverContent, clock } = this.#ports;
    const { platformCode } = target;
    const name = `listing ${claimedTask.taskId}`;
    const sent = { platformCode, name, content: claimed.contentToSend };
    if (outcome.kind === ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST) {
      return breakdownsOverContent.isJudgement(sent, outcome.responseTriage, clock.now());
    }
    await breakdownsOverContent.forget(sent);
    return true;
  }

  async #resend(
    { listingToCreate, outcome, sentImageReferences }: ListingAttempt,
    task: ListingTaskInSending,
    { isAcceptingWarning }: { readonly isAcceptingWarning: boolean },
  ): Promise<ClaimedTaskEnding> {
    const { taskId } = task.claimedTask;
    if (!listingToCreate) {
      throw new CallerMistakeError(JobErrorNumber.LISTING_RESENT_BEFORE_CREATION_REQUEST, {
        listingTaskId: taskId,
        resendKind: isAcceptingWarning
          ? ActionAfterListingTaskSendingKind.RESEND_ACCEPTING_WARNING
          : ActionAfterListingTaskSendingKind.RESEND_WITH_SAME_SUBMISSION_TOKEN,
      });
    }
    const history = await this.#ports.firstCreationRequestTimes.readSendingHistory(taskId);
    const previouslySentTitle =
      history.kind === CreationRequestSendingHistoryKind.SENT
        ? history.sentTitle
        : listingToCreate.previouslySentTitle;
    const wasAcceptingWarning =
      'isSentAcceptingWarning' in outcome && outcome.isSentAcceptingWarning;
    const attempt = await sendCreationRequest(this.#ports, task, {
      listingToCreate: { ...listingToCreate, previouslySentTitle },
      sentImageReferences,
      isSentAcceptingWarning: isAcceptingWarning || wasAcceptingWarning,
      isResentWithSameSubmissionToken: !isAcceptingWarning,
    });
    // Without a renewed lease nothing is sent: the next claim finds the note of what was sent.
    return attempt ? this.#settle(attempt) : ClaimedTaskEnding.NOT_DONE;
  }

  /** The marketplace knows the listing already, so it is there or soon to be seen. */
  async #searchAfterRefusal(
    task: ListingTaskInSending,
    openSending: OpenSending,
  ): Promise<ClaimedTaskEnding> {
    const { clock, firstCreationRequestTimes } = this.#ports;
    const { claimedTask, target } = task;
    if (target.adapter.duplicateSubmissionRefusal?.isRefusedOnlyForOwnSubmission) {
      await firstCreationRequestTimes.keepRefusalAsOwnSubmission(claimedTask.taskId, clock.now());
    }
    const reading = await this.#ownListingSearches.searchAnew(task, openSending);
    const result =
      reading.kind === OwnListingSearchReadingKind.READ
        ? resultOfOwnListingSearch(reading.ownListingSearch)
        : null;
    if (result?.kind === OwnListingSearchResultKind.FOUND) {
      return this.#sendReport(task, { kind: ListingTaskReportKind.LISTED, ...result.listing });
    }
    const ending = await this.#sendReport(task, { kind: ListingTaskReportKind.UNCERTAIN });
    if (reading.kind !== OwnListingSearchReadingKind.NOT_SEARCHABLE) {
      await this.#delayedSearches.startAfterRefusal(task, openSending, reading);
    }
    return ending;
  }

  #waitInHand(task: ListingTaskInSending, openSending: OpenSending): ClaimedTaskEnding {
    this.#delayedSearches.takeInHand(task, openSending);
    return ClaimedTaskEnding.NOT_DONE;
  }

  /** The note tells the title that really went out. */
  async #openSendingAfter(
    listingTaskId: string,
    earlier: OpenSending | null,
  ): Promise<OpenSending | null> {
    const history = await this.#ports.firstCreationRequestTimes.readSendingHistory(listingTaskId);
    const noted = openSendingOf(history, null);
    if (!noted || !earlier) return noted ?? earlier;
    return {
      ...noted,
      firstSentAt: new Date(Math.min(earlier.firstSentAt.getTime(), noted.firstSentAt.getTime())),
      firstClaimedAt: earlier.firstClaimedAt ?? noted.firstClaimedAt,
      sentTitles: [...new Set([...earlier.sentTitles, ...noted.sentTitles])],
    };
  }

  async #sendReport(
    task: ListingTaskInSending,
    report: ListingTaskReport,
  ): Promise<ClaimedTaskEnding> {
    if (report.kind === ListingTaskReportKind.LISTED) return this.#reportListed(task, report);
    const answer = await this.#ports.listingTaskServer.reportListingTaskOutcome(
      { ...task.claimed, claimedTask: task.claimedTask },
      report,
    );
    const isDone =
      report.kind === ListingTaskReportKind.FAILED && answer.isDelivered && !answer.isSkipped;
    return isDone ? ClaimedTaskEnding.DONE : ClaimedTaskEnding.NOT_DONE;
  }

  async #reportListed(
    task: ListingTaskInSending,
    listed: CreatedListing,
  ): Promise<ClaimedTaskEnding> {
    const reading = await withVariantsOnPlatform(task, listed);
    if (!reading.isSucceeded) {
      const { triage } = reading;
      const { platformCode } = task.target;
      const processing = LoginEvidenceProcessing.READING;
      reportAuthenticationEvidence(this.#ports.loginEvidence, platformCode, triage, processing);
      const name = `variations of ${listed.externalItemId}`;
      const asked = { platformCode, name, content: null };
      const { breakdownsOverContent, clock } = this.#ports;
      const isNeverRead =
        isBreakdown(triage) &&
        (await breakdownsOverContent.isJudgement(asked, triage, clock.now()));
      // Otherwise the note of the sending stays: the next claim finds the listing again.
      return isNeverRead
        ? this.#sendReport(task, { kind: ListingTaskReportKind.UNCERTAIN })
        : ClaimedTaskEnding.NOT_DONE;
    }
    const listing = reading.succeededValue;
    if (!listing) return this.#sendReport(task, { kind: ListingTaskReportKind.UNCERTAIN });
    const crossListingCheck = await this.#checkCrossListing(task, listing);
    const handling = await this.#ports.listingSuccessReports.queueAndSendReport(
      listingSuccessReportOf(task.claimed, listing, crossListingCheck),
    );
    return handling === ReportResponseHandling.REMOVE_AS_ACCEPTED
      ? ClaimedTaskEnding.DONE
      : ClaimedTaskEnding.NOT_DONE;
  }

  /**
   * Null unless another marketplace may show this listing too, and the product's own listing there has to
   * wait until that is known.
   */
  async #checkCrossListing(
    { claimed, claimedTask, target }: ListingTaskInSending,
    { externalItemId }: CreatedListing,
  ): Promise<CrossListingCheck | null> {
    if (!claimed.platformIsCrossListingSource) return null;
    const { jobFailures, loginEvidence } = this.#ports;
    const { adapter, platformCode } = target;
    try {
      if (!adapter.crossListingMarkReading) {
        throw new CallerMistakeError(JobErrorNumber.CROSS_LISTING_SOURCE_WITHOUT_MARK_READING, {
          listingTaskId: claimedTask.taskId,
          platformCode,
        });
      }
      const { action } = await keepClaimedTask(this.#ports, claimedTask);
      if (action !== ClaimedTaskAction.KEEP) return CrossListingCheck.UNKNOWN;
      const reading = await adapter.crossListingMarkReading.readCrossListingMark(externalItemId);
      if (!reading.isSucceeded) {
        const processing = LoginEvidenceProcessing.READING;
        reportAuthenticationEvidence(loginEvidence, platformCode, reading.triage, processing);
      }
      return crossListingCheckOfMarkReading(reading);
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
      return CrossListingCheck.UNKNOWN;
    }
  }

  #limitStateOf(platformAccountId: string): AccountListingLimitState {
    return (
      this.#limitStateByAccountId.get(platformAccountId) ?? ACCOUNT_LISTING_LIMIT_STATE_AT_START
    );
  }
}
