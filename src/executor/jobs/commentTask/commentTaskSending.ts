import {
  type PublicCommentPort,
  PublicCommentSendingOutcomeKind,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  keepClaimedTask,
  type LeaseKeepingPorts,
} from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import { takeClaim } from '#executor/jobs/claimedTasks/claimedTaskTaking.ts';
import type {
  PerhapsDoneTask,
  PerhapsDoneTasks,
} from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
  reportWritingSucceededEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  ClaimedTaskAction,
  isLeaseLongEnoughToWait,
  type TaskClaimAnswer,
  type TaskReportAnswer,
} from '../shared/claimedTaskPolicy.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import type { JobClock } from '../shared/pcClock.ts';
import { CommentTaskJobErrorNumber } from './commentTaskErrorNumber.ts';
import {
  type ClaimedCommentTask,
  COMMENT_TASK_SENDING_INTERVAL_MILLISECONDS,
  CommentTaskPurpose,
  type CommentTaskReport,
  CommentTaskReportKind,
  CommentTaskStepKind,
  decideReportAfterConfirmationReading,
  decideStepAfterCommentSending,
  reportWhenLoggedOutBeforeCalling,
  reportWhenPublicCommentPortAbsent,
  reportWhenSendingNotNoted,
  resultUncertainReport,
  waitBeforeNextCommentTask,
} from './commentTaskPolicy.ts';

export type CommentTaskServer = LeaseKeepingPorts['taskServer'] & {
  /** At most one. */
  readonly claimCommentTask: (
    platformAccountId: string,
  ) => Promise<TaskClaimAnswer<ClaimedCommentTask>>;
  readonly reportCommentTaskResult: (
    claimed: ClaimedCommentTask,
    report: CommentTaskReport,
  ) => Promise<TaskReportAnswer>;
};

type CommentTaskPorts = Pick<
  JobPorts,
  'delayTimer' | 'accounts' | 'platformAdapters' | 'loginEvidence' | 'jobFailures' | 'claimRefusals'
> & {
  readonly clock: JobClock;
  readonly commentTaskServer: CommentTaskServer;
  readonly commentTaskJobQueue: {
    readonly isJobWaitingOrInProgress: (job: QueuedJob) => boolean;
    readonly addQueuedJobs: (jobs: readonly QueuedJob[]) => void;
  };
  readonly perhapsDoneTasks: PerhapsDoneTasks;
};

/** A task whose lease is kept and whose marketplace may be called. */
type CommentTaskInHand = {
  readonly claimed: ClaimedCommentTask;
  readonly platformCode: string;
  readonly publicComment: PublicCommentPort;
};

/** Works an account's comments off one by one, and never posts one twice. */
export class CommentTaskSending {
  readonly #ports: CommentTaskPorts;
  readonly #lastEndedAtByAccountId = new Map<string, Date>();

  constructor(ports: CommentTaskPorts) {
    this.#ports = ports;
  }

  async sendCommentTaskOf(job: QueuedJob): Promise<void> {
    const { clock, commentTaskServer, jobFailures } = this.#ports;
    const { platformAccountId } = job;
    const lastEndedAt = this.#lastEndedAtByAccountId.get(platformAccountId);
    const now = lastEndedAt ? clock.nowAfter(lastEndedAt) : clock.now();
    const wait = waitBeforeNextCommentTask(now, lastEndedAt);
    if (wait > 0) {
      this.#queueAgainAfter(wait, job);
      return;
    }
    const claim = takeClaim(
      this.#ports,
      { platformAccountId, jobKind: JobKind.COMMENT_TASKS },
      await commentTaskServer.claimCommentTask(platformAccountId),
    );
    const claimed = claim?.claimedTasks[0];
    if (!claimed) return;
    try {
      await this.#carryOut(claimed);
    } catch (failure) {
      jobFailures.reportUnexpectedJobFailure(failure);
    }
    this.#lastEndedAtByAccountId.set(platformAccountId, clock.now());
    this.#queueAgainAfter(COMMENT_TASK_SENDING_INTERVAL_MILLISECONDS, job);
  }

  async #carryOut(claimed: ClaimedCommentTask): Promise<void> {
    const { commentTaskServer, jobFailures, perhapsDoneTasks } = this.#ports;
    const { claimedTask, purpose } = claimed;
    const { platformAccountId, taskId } = claimedTask;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'CommentTaskSending',
    );
    const { publicComment } = adapter;
    if (!publicComment) {
      jobFailures.reportUnexpectedJobFailure(
        new CallerMistakeError(CommentTaskJobErrorNumber.PUBLIC_COMMENT_PORT_ABSENT, {
          platformCode,
          commentTaskId: taskId,
        }),
      );
      const report = reportWhenPublicCommentPortAbsent(purpose);
      await commentTaskServer.reportCommentTaskResult(claimed, report);
      return;
    }

    const note = await perhapsDoneTasks.readPerhapsDoneTask(claimedTask);
    const isSurelyUnsent =
      purpose === CommentTaskPurpose.SEND && note.isRead && !note.perhapsDoneTask;
    const { action, task } = await this.#keepLease({ claimed, platformCode, publicComment });
    if (action === ClaimedTaskAction.GIVE_BACK_AS_LOGGED_OUT) {
      const { CONFIRM, SEND } = CommentTaskPurpose;
      const report = reportWhenLoggedOutBeforeCalling(isSurelyUnsent ? SEND : CONFIRM);
      await commentTaskServer.reportCommentTaskResult(task.claimed, report);
    }
    // A task whose lease was lost before any marketplace call is given out again by the server.
    if (action !== ClaimedTaskAction.KEEP) return;

    const sending = note.isRead ? note.perhapsDoneTask : null;
    if (purpose === CommentTaskPurpose.CONFIRM) {
      await this.#settle(task, await this.#confirm(task, sending));
    } else if (!note.isRead) {
      await this.#settle(task, resultUncertainReport());
    } else if (sending) {
      await this.#sendUnlessThere(task, sending);
    } else {
      await this.#send(task);
    }
  }

  /** An earlier claim of the task ended without a report: its comment may be on the page. */
  async #sendUnlessThere(task: CommentTaskInHand, sending: PerhapsDoneTask): Promise<void> {
    const report = await this.#confirm(task, sending);
    if (report.kind === CommentTaskReportKind.COMMENT_SEEN_ON_CONFIRMATION) {
      return this.#settle(task, { kind: CommentTaskReportKind.SENT });
    }
    if (report.kind !== CommentTaskReportKind.COMMENT_NOT_SEEN_ON_CONFIRMATION) {
      return this.#settle(task, report);
    }
    const kept = await this.#keepLease(task);
    return kept.action === ClaimedTaskAction.KEEP
      ? this.#send(kept.task)
      : this.#settle(kept.task, resultUncertainReport());
  }

  async #send(task: CommentTaskInHand): Promise<void> {
    const { clock, loginEvidence, perhapsDoneTasks } = this.#ports;
    const { claimed, platformCode, publicComment } = task;
    const { claimedAt, claimedTask, commentToSend } = claimed;
    const sentAt = clock.now();
    const noted = await perhapsDoneTasks.keepPerhapsDoneTask(claimedTask, { claimedAt, sentAt });
    if (!noted.isKept) return this.#settle(task, reportWhenSendingNotNoted());
    const outcome = await publicComment.sendPublicComment({
      ...commentToSend,
      // The PC may have slept while the comment waited for its turn, and another one has sent it.
      isStillToSend: async () => isLeaseLongEnoughToWait(clock.now(), claimedTask, 0),
    });
    if (outcome.kind === PublicCommentSendingOutcomeKind.COMMENT_SENT) {
      reportWritingSucceededEvidence(loginEvidence, platformCode);
    } else {
      const { WRITING } = LoginEvidenceProcessing;
      reportAuthenticationEvidence(loginEvidence, platformCode, outcome.responseTriage, WRITING);
    }
    const step = decideStepAfterCommentSending(outcome);
    if (step.kind === CommentTaskStepKind.REPORT) return this.#settle(task, step.report);
    const kept = await this.#keepLease(task);
    const report =
      kept.action === ClaimedTaskAction.KEEP
        ? await this.#confirm(kept.task, { claimedAt, lastSentAt: sentAt })
        : resultUncertainReport();
    return this.#settle(kept.task, report);
  }

  async #confirm(
    { claimed, platformCode, publicComment }: CommentTaskInHand,
    sending: PerhapsDoneTask | null,
  ): Promise<CommentTaskReport> {
    const { clock, loginEvidence } = this.#ports;
    const { body, page } = claimed.commentToSend;
    const reading = await publicComment.readPublicComments(page);
    if (!reading.isSucceeded) {
      const { READING } = LoginEvidenceProcessing;
      reportAuthenticationEvidence(loginEvidence, platformCode, reading.triage, READING);
    }
    const lastSentAt = lastSendingTimeOf(claimed, sending, clock);
    return decideReportAfterConfirmationReading(
      reading,
      { body, claimedAt: sending?.claimedAt ?? claimed.claimedAt, lastSentAt },
      clock.nowAfter(lastSentAt),
    );
  }

  async #keepLease(
    task: CommentTaskInHand,
  ): Promise<{ readonly action: ClaimedTaskAction; readonly task: CommentTaskInHand }> {
    const { accounts, clock, commentTaskServer } = this.#ports;
    const { action, claimedTask } = await keepClaimedTask(
      { accounts, clock, taskServer: commentTaskServer },
      task.claimed.claimedTask,
    );
    const hasCalledPlatform = claimedTask.hasCalledPlatform || action === ClaimedTaskAction.KEEP;
    const claimed = { ...task.claimed, claimedTask: { ...claimedTask, hasCalledPlatform } };
    return { action, task: { ...task, claimed } };
  }

  /**
   * The note of a comment that surely isn't there is removed before the report. If the report gets lost, the
   * next claim then knows that nothing was posted.
   */
  async #settle({ claimed }: CommentTaskInHand, report: CommentTaskReport): Promise<void> {
    const { commentTaskServer, perhapsDoneTasks } = this.#ports;
    const isPerhapsThere = KINDS_OF_PERHAPS_THERE.has(report.kind);
    if (!isPerhapsThere) await perhapsDoneTasks.removePerhapsDoneTask(claimed.claimedTask);
    const answer = await commentTaskServer.reportCommentTaskResult(claimed, report);
    const isTaken = answer.isDelivered && !answer.isSkipped;
    if (isPerhapsThere && isTaken && report.kind !== CommentTaskReportKind.RESULT_UNCERTAIN) {
      await perhapsDoneTasks.removePerhapsDoneTask(claimed.claimedTask);
    }
  }

  #queueAgainAfter(milliseconds: number, job: QueuedJob): void {
    const { commentTaskJobQueue, delayTimer, jobFailures } = this.#ports;
    delayTimer.runAfter(milliseconds, () => {
      try {
        if (!commentTaskJobQueue.isJobWaitingOrInProgress(job)) {
          commentTaskJobQueue.addQueuedJobs([job]);
        }
      } catch (failure) {
        jobFailures.reportUnexpectedJobFailure(failure);
      }
    });
  }
}

const KINDS_OF_PERHAPS_THERE: ReadonlySet<CommentTaskReportKind> = new Set([
  CommentTaskReportKind.SENT,
  CommentTaskReportKind.RESULT_UNCERTAIN,
  CommentTaskReportKind.COMMENT_SEEN_ON_CONFIRMATION,
]);

/** Another PC may have sent later. Its notes aren't here, but it sends right after its claim. */
function lastSendingTimeOf(
  { claimedAt, purpose }: ClaimedCommentTask,
  sending: PerhapsDoneTask | null,
  clock: JobClock,
): Date {
  // The server's time is known to a second or so, and nothing was claimed later than now.
  const sinceClaim = Math.max(0, clock.serverNow().getTime() - claimedAt.getTime());
  const claimedAtHere = new Date(clock.now().getTime() - sinceClaim);
  if (!sending) return claimedAtHere;
  const isSentByOtherSince =
    purpose === CommentTaskPurpose.CONFIRM && claimedAtHere > sending.lastSentAt;
  return isSentByOtherSince ? claimedAtHere : sending.lastSentAt;
}
