import {
  type CommentedPage,
  type PublicComment,
  type PublicCommentSendingOutcome,
  PublicCommentSendingOutcomeKind,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  isBreakdown,
  isTriageOfUnsentRequest,
  PlatformResponseMeaning,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { ClaimedTask } from '../shared/claimedTaskPolicy.ts';
import { CommentTaskJobErrorNumber } from './commentTaskErrorNumber.ts';

export enum CommentTaskPurpose {
  SEND = 'SEND',
  /** Find out whether an earlier sending reached the page. */
  CONFIRM = 'CONFIRM',
}

export type ClaimedCommentTask = {
  readonly claimedTask: ClaimedTask;
  readonly purpose: CommentTaskPurpose;
  /** For a confirmation: when the claim began under which the comment was sent. */
  readonly claimedAt: Date;
  readonly commentToSend: { readonly page: CommentedPage; readonly body: string };
};

export enum CommentTaskReportKind {
  SENT = 'SENT',
  /** The server may give the task out again. */
  FAILED_BEFORE_SENDING = 'FAILED_BEFORE_SENDING',
  RESULT_UNCERTAIN = 'RESULT_UNCERTAIN',
  COMMENT_SEEN_ON_CONFIRMATION = 'COMMENT_SEEN_ON_CONFIRMATION',
  COMMENT_NOT_SEEN_ON_CONFIRMATION = 'COMMENT_NOT_SEEN_ON_CONFIRMATION',
  BODY_REJECTED = 'BODY_REJECTED',
  FAILED = 'FAILED',
  PAGE_ENDED_ON_SENDING = 'PAGE_ENDED_ON_SENDING',
  LISTING_STATE_CHANGED = 'LISTING_STATE_CHANGED',
}

export enum CommentTaskReleaseReason {
  LOGGED_OUT = 'LOGGED_OUT',
  TRANSIENT_FAILURE = 'TRANSIENT_FAILURE',
}

type LastFailure = { readonly errorNumber: string; readonly platformMessage: string | null };

type ReportKindWithFailure =
  | CommentTaskReportKind.FAILED_BEFORE_SENDING
  | CommentTaskReportKind.BODY_REJECTED
  | CommentTaskReportKind.FAILED;

export type CommentTaskReport =
  | { readonly kind: Exclude<CommentTaskReportKind, ReportKindWithFailure> }
  | {
      readonly kind: CommentTaskReportKind.BODY_REJECTED | CommentTaskReportKind.FAILED;
      readonly lastFailure: LastFailure;
    }
  | {
      readonly kind: CommentTaskReportKind.FAILED_BEFORE_SENDING;
      readonly releaseReason: CommentTaskReleaseReason;
      readonly lastFailure: LastFailure;
    };

export enum CommentTaskStepKind {
  REPORT = 'REPORT',
  CONFIRM_BY_READING_PAGE_COMMENTS = 'CONFIRM_BY_READING_PAGE_COMMENTS',
}

export type CommentTaskStep =
  | { readonly kind: CommentTaskStepKind.REPORT; readonly report: CommentTaskReport }
  | { readonly kind: CommentTaskStepKind.CONFIRM_BY_READING_PAGE_COMMENTS };

/** Between two comment tasks of an account. */
export const COMMENT_TASK_SENDING_INTERVAL_MILLISECONDS = 3000;
/** A page may show a comment only a while after it was sent. */
const COMMENT_APPEARING_MILLISECONDS = 10 * 60 * 1000;

export function waitBeforeNextCommentTask(now: Date, lastEndedAt: Date | undefined): number {
  if (!lastEndedAt) return 0;
  const elapsed = now.getTime() - lastEndedAt.getTime();
  // Below 0 the clock went back.
  return elapsed < 0
    ? COMMENT_TASK_SENDING_INTERVAL_MILLISECONDS
    : Math.max(0, COMMENT_TASK_SENDING_INTERVAL_MILLISECONDS - elapsed);
}

export function decideStepAfterCommentSending(
  outcome: PublicCommentSendingOutcome,
): CommentTaskStep {
  if (outcome.kind === PublicCommentSendingOutcomeKind.COMMENT_SENT) {
    return reportStep({ kind: CommentTaskReportKind.SENT });
  }
  const { responseTriage } = outcome;
  const isUnsent =
    outcome.kind === PublicCommentSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_SENDING_REQUEST ||
    isTriageOfUnsentRequest(responseTriage);
  const lastFailure = {
    errorNumber: responseTriage.errorNumber,
    platformMessage: responseTriage.platformMessage || null,
  };
  const released = (releaseReason: CommentTaskReleaseReason): CommentTaskStep =>
    reportStep({ kind: CommentTaskReportKind.FAILED_BEFORE_SENDING, releaseReason, lastFailure });
  const failed = reportStep({ kind: CommentTaskReportKind.FAILED, lastFailure });
  const confirm: CommentTaskStep = { kind: CommentTaskStepKind.CONFIRM_BY_READING_PAGE_COMMENTS };
  // A marketplace that breaks down while it answers may have taken the comment.
  if (isBreakdown(responseTriage)) {
    return isUnsent ? released(CommentTaskReleaseReason.TRANSIENT_FAILURE) : confirm;
  }
  switch (responseTriage.meaning) {
    case PlatformResponseMeaning.AUTHENTICATION:
      return released(CommentTaskReleaseReason.LOGGED_OUT);
    case PlatformResponseMeaning.CONTENT_REJECTED:
      return reportStep({ kind: CommentTaskReportKind.BODY_REJECTED, lastFailure });
    case PlatformResponseMeaning.ALREADY_GONE:
      return reportStep({ kind: CommentTaskReportKind.PAGE_ENDED_ON_SENDING });
    case PlatformResponseMeaning.LISTING_STATE_CHANGED:
    case PlatformResponseMeaning.ALREADY_SOLD:
      return reportStep({ kind: CommentTaskReportKind.LISTING_STATE_CHANGED });
    case PlatformResponseMeaning.NETWORK:
      return isUnsent ? released(CommentTaskReleaseReason.TRANSIENT_FAILURE) : confirm;
    case PlatformResponseMeaning.RATE_LIMITED:
      return isUnsent ? released(CommentTaskReleaseReason.TRANSIENT_FAILURE) : failed;
    case PlatformResponseMeaning.RESPONSE_CHANGED:
      return isUnsent ? failed : confirm;
    default:
      return failed;
  }
}

type SentComment = {
  readonly body: string;
  readonly claimedAt: Date;
  readonly lastSentAt: Date;
};

/** The marketplace tells whole seconds, and the seller's own line ends may come back changed. */
export function isSentCommentSeenOnPage(
  comments: readonly PublicComment[],
  { body, claimedAt }: Pick<SentComment, 'body' | 'claimedAt'>,
): boolean {
  const claimedSecond = Math.floor(claimedAt.getTime() / 1000) * 1000;
  return comments.some(
    (comment) =>
      comment.isWrittenBySeller &&
      withPlainLineEnds(comment.body) === withPlainLineEnds(body) &&
      comment.postedAt.getTime() >= claimedSecond,
  );
}

export function decideReportAfterConfirmationReading(
  reading: PlatformCallOutcome<readonly PublicComment[]>,
  sentComment: SentComment,
  now: Date,
): CommentTaskReport {
  const notSeen = { kind: CommentTaskReportKind.COMMENT_NOT_SEEN_ON_CONFIRMATION } as const;
  if (!reading.isSucceeded) {
    return reading.triage.meaning === PlatformResponseMeaning.ALREADY_GONE
      ? notSeen
      : resultUncertainReport();
  }
  if (isSentCommentSeenOnPage(reading.succeededValue, sentComment)) {
    return { kind: CommentTaskReportKind.COMMENT_SEEN_ON_CONFIRMATION };
  }
  const isPerhapsStillToAppear =
    now.getTime() - sentComment.lastSentAt.getTime() < COMMENT_APPEARING_MILLISECONDS;
  return isPerhapsStillToAppear ? resultUncertainReport() : notSeen;
}

export function resultUncertainReport(): CommentTaskReport {
  return { kind: CommentTaskReportKind.RESULT_UNCERTAIN };
}

export function reportWhenLoggedOutBeforeCalling(purpose: CommentTaskPurpose): CommentTaskReport {
  return purpose === CommentTaskPurpose.CONFIRM
    ? resultUncertainReport()
    : {
        kind: CommentTaskReportKind.FAILED_BEFORE_SENDING,
        releaseReason: CommentTaskReleaseReason.LOGGED_OUT,
        lastFailure: ownFailure(CommentTaskJobErrorNumber.LOGGED_OUT_BEFORE_SENDING_COMMENT),
      };
}

export function reportWhenPublicCommentPortAbsent(purpose: CommentTaskPurpose): CommentTaskReport {
  return purpose === CommentTaskPurpose.CONFIRM
    ? { kind: CommentTaskReportKind.COMMENT_NOT_SEEN_ON_CONFIRMATION }
    : {
        kind: CommentTaskReportKind.FAILED,
        lastFailure: ownFailure(CommentTaskJobErrorNumber.PUBLIC_COMMENT_PORT_ABSENT),
      };
}

export function reportWhenSendingNotNoted(): CommentTaskReport {
  return {
    kind: CommentTaskReportKind.FAILED_BEFORE_SENDING,
    releaseReason: CommentTaskReleaseReason.TRANSIENT_FAILURE,
    lastFailure: ownFailure(CommentTaskJobErrorNumber.COMMENT_SENDING_NOT_NOTED),
  };
}

const reportStep = (report: CommentTaskReport): CommentTaskStep => ({
  kind: CommentTaskStepKind.REPORT,
  report,
});

const ownFailure = ({ number }: { readonly number: string }): LastFailure => ({
  errorNumber: number,
  platformMessage: null,
});

const withPlainLineEnds = (text: string): string => text.replace(/\r\n?/g, '\n');
