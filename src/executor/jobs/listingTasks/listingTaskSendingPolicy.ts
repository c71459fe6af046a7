import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { platformMessageWithExchangeClueOf } from '#executor/platformSessions/triage/exchangeClue.ts';
import {
  isOutOfReach,
  isTriageOfUnsentRequest,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  type CreatedListing,
  type CreationRequestSendingHistory,
  CreationRequestSendingHistoryKind,
  ListingTaskFailureKind,
  type ListingTaskReport,
  ListingTaskReportKind,
  type ListingTaskSendingOutcome,
  ListingTaskSendingOutcomeKind,
  type ReceivedWarning,
  ReleaseReason,
} from '../shared/listingTaskRecords.ts';

export enum StepBeforeCreationRequestKind {
  SEND_CREATION_REQUEST = 'SEND_CREATION_REQUEST',
  SEARCH_OWN_LISTINGS_BEFORE_SENDING = 'SEARCH_OWN_LISTINGS_BEFORE_SENDING',
  REPORT_TO_SERVER = 'REPORT_TO_SERVER',
}

export type StepBeforeCreationRequest =
  | {
      readonly kind: Exclude<
        StepBeforeCreationRequestKind,
        StepBeforeCreationRequestKind.REPORT_TO_SERVER
      >;
    }
  | {
      readonly kind: StepBeforeCreationRequestKind.REPORT_TO_SERVER;
      readonly report: ListingTaskReport;
    };

/** What may have reached the marketplace before decides whether a listing is created now. */
export function decideStepBeforeCreationRequest({
  confirmedRefusalWindowMilliseconds,
  isSubmissionTokenKeptAcrossClaims,
  listingInOutbox,
  sendingHistory,
  serverNow,
  tookOverAt,
}: {
  /** The listing that an earlier claim has made, while the server hasn't taken its report. */
  readonly listingInOutbox: CreatedListing | null;
  readonly sendingHistory: CreationRequestSendingHistory;
  /** When this PC took over from another one, within the last 24 hours. */
  readonly tookOverAt: Date | null;
  /** Null while the server's time isn't known. The PC's clock may have been set back since the first sending. */
  readonly serverNow: Date | null;
  /** Null where the marketplace refuses no second submission. */
  readonly confirmedRefusalWindowMilliseconds: number | null;
  readonly isSubmissionTokenKeptAcrossClaims: boolean;
}): StepBeforeCreationRequest {
  checkRefusalWindow(confirmedRefusalWindowMilliseconds);
  if (listingInOutbox) return reportBeforeSending(listedReportOf(listingInOutbox));
  switch (sendingHistory.kind) {
    case CreationRequestSendingHistoryKind.UNKNOWN_WHETHER_SENT:
      return reportBeforeSending({ kind: ListingTaskReportKind.UNCERTAIN });
    case CreationRequestSendingHistoryKind.NOT_SENT:
      return tookOverAt ? SEARCH : SEND;
    case CreationRequestSendingHistoryKind.SENT: {
      const { firstClaimedAt } = sendingHistory;
      const isRepetitionRefused =
        isSubmissionTokenKeptAcrossClaims &&
        confirmedRefusalWindowMilliseconds !== null &&
        firstClaimedAt !== null &&
        serverNow !== null &&
        serverNow.getTime() - firstClaimedAt.getTime() <= confirmedRefusalWindowMilliseconds;
      return isRepetitionRefused && !tookOverAt ? SEND : SEARCH;
    }
  }
}

export enum ActionAfterListingTaskSendingKind {
  RESEND_ACCEPTING_WARNING = 'RESEND_ACCEPTING_WARNING',
  RESEND_WITH_SAME_SUBMISSION_TOKEN = 'RESEND_WITH_SAME_SUBMISSION_TOKEN',
  SEARCH_OWN_LISTINGS_FOR_LISTING_REFUSED_AS_DUPLICATE = 'SEARCH_OWN_LISTINGS_FOR_LISTING_REFUSED_AS_DUPLICATE',
  /** Keeps the claim and looks for the listing until its absence is certain. */
  WAIT_IN_HAND = 'WAIT_IN_HAND',
  REPORT_TO_SERVER = 'REPORT_TO_SERVER',
}

export type ActionAfterListingTaskSending =
  | {
      readonly kind: Exclude<
        ActionAfterListingTaskSendingKind,
        ActionAfterListingTaskSendingKind.REPORT_TO_SERVER
      >;
    }
  | {
      readonly kind: ActionAfterListingTaskSendingKind.REPORT_TO_SERVER;
      readonly report: ListingTaskReport;
    };

export type ListingTaskSendingContext = {
  readonly isWarningAccepted: boolean;
  readonly isUnattendedListing: boolean;
  readonly shouldAcceptPlatformWarnings: boolean;
  readonly consentedWarningKindCode: string | null;
  readonly isLeaseLost: boolean;
  readonly hasDuplicateSubmissionRefusal: boolean;
  /** An earlier request of this task may have created the listing, and nobody knows yet. */
  readonly isEarlierSendingOpen: boolean;
  /** False when the marketplace broke down over what comes before the request: it has refused nothing. */
  readonly isContentJudged: boolean;
};

export function decideActionAfterListingTaskSending(
  outcome: ListingTaskSendingOutcome,
  context: ListingTaskSendingContext,
): ActionAfterListingTaskSending {
  const action = actionOfThisSending(outcome, context);
  const isGivenUp =
    action.kind === ActionAfterListingTaskSendingKind.REPORT_TO_SERVER &&
    (action.report.kind === ListingTaskReportKind.RELEASED ||
      action.report.kind === ListingTaskReportKind.FAILED);
  return isGivenUp && context.isEarlierSendingOpen ? waitInHandUnlessLost(context) : action;
}

/** Whether the note of the sending can be taken back, so that no later claim waits for its listing. */
export function isSurelyNotCreated(outcome: ListingTaskSendingOutcome): boolean {
  switch (outcome.kind) {
    case ListingTaskSendingOutcomeKind.LISTING_CREATED:
      return false;
    case ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED: {
      const { responseTriage } = outcome;
      return (
        isUntaken(responseTriage) ||
        REFUSALS.has(responseTriage.meaning) ||
        responseTriage.meaning === PlatformResponseMeaning.WARNING ||
        responseTriage.meaning === PlatformResponseMeaning.AUTHENTICATION
      );
    }
    default:
      return true;
  }
}

/** For a task under which nothing was ever sent: the seller isn't asked whether it is listed. */
export function reportOfListingCalledOff(): ListingTaskReport {
  return releasedFor(PlatformErrorNumber.NO_LONGER_TO_SEND.number);
}

export function isWarningAcceptableBySellerSetting(
  { consentableWarningKindCode }: Pick<ReceivedWarning, 'consentableWarningKindCode'>,
  shouldAcceptPlatformWarnings: boolean,
): boolean {
  return shouldAcceptPlatformWarnings && consentableWarningKindCode !== null;
}

const SEND = { kind: StepBeforeCreationRequestKind.SEND_CREATION_REQUEST } as const;
const SEARCH = { kind: StepBeforeCreationRequestKind.SEARCH_OWN_LISTINGS_BEFORE_SENDING } as const;

function actionOfThisSending(
  outcome: ListingTaskSendingOutcome,
  context: ListingTaskSendingContext,
): ActionAfterListingTaskSending {
  switch (outcome.kind) {
    case ListingTaskSendingOutcomeKind.PRODUCT_IMAGE_NOT_FETCHED:
      return reportAfterSending(
        releasedFor(JobErrorNumber.PRODUCT_IMAGE_NOT_FETCHED_FOR_LISTING.number),
      );
    case ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST:
      return reportAfterSending(reportOfUnsent(outcome.responseTriage, context));
    case ListingTaskSendingOutcomeKind.LISTING_CREATED:
      return reportAfterSending(listedReportOf(outcome));
    case ListingTaskSendingOutcomeKind.NOT_KEPT_BEFORE_CREATION_REQUEST:
      return reportAfterSending(releasedFor(outcome.errorNumber));
    case ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED:
      return actionAfterUnsuccessfulRequest(outcome, context);
  }
}

type UnsuccessfulRequest = Extract<
  ListingTaskSendingOutcome,
  { readonly kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED }
>;

/** Answers that say surely that nothing was listed. */
const REFUSALS: ReadonlySet<PlatformResponseMeaning> = new Set([
  PlatformResponseMeaning.CONTENT_REJECTED,
  PlatformResponseMeaning.ACCOUNT_LISTING_LIMIT_REACHED,
]);

/** The request never left, or was turned away unread because of too many others. */
const isUntaken = (triage: PlatformTriage): boolean =>
  isTriageOfUnsentRequest(triage) || triage.meaning === PlatformResponseMeaning.RATE_LIMITED;

function actionAfterUnsuccessfulRequest(
  outcome: UnsuccessfulRequest,
  context: ListingTaskSendingContext,
): ActionAfterListingTaskSending {
  const { isResentWithSameSubmissionToken, receivedWarning, responseTriage } = outcome;
  const { errorNumber, meaning } = responseTriage;
  if ((meaning === PlatformResponseMeaning.WARNING) !== (receivedWarning !== null)) {
    throw new CallerMistakeError(JobErrorNumber.LISTING_WARNING_NOT_MATCHING_RESPONSE_TRIAGE, {
      meaning,
      errorNumber,
      hasReceivedWarning: receivedWarning !== null,
    });
  }
  if (receivedWarning) return actionAfterWarning(outcome, receivedWarning, context);
  if (isUntaken(responseTriage)) {
    return reportAfterSending(reportOfUnsent(responseTriage, context));
  }
  if (meaning === PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED) {
    return context.isLeaseLost
      ? reportAfterSending({ kind: ListingTaskReportKind.UNCERTAIN })
      : {
          kind: ActionAfterListingTaskSendingKind.SEARCH_OWN_LISTINGS_FOR_LISTING_REFUSED_AS_DUPLICATE,
        };
  }
  if (meaning === PlatformResponseMeaning.AUTHENTICATION) return reportAfterSending(LOGGED_OUT);
  if (REFUSALS.has(meaning)) return reportAfterSending(failedFor(responseTriage));
  if (!context.hasDuplicateSubmissionRefusal) {
    return reportAfterSending({ kind: ListingTaskReportKind.UNCERTAIN });
  }
  return isResentWithSameSubmissionToken || context.isLeaseLost
    ? waitInHandUnlessLost(context)
    : { kind: ActionAfterListingTaskSendingKind.RESEND_WITH_SAME_SUBMISSION_TOKEN };
}

function actionAfterWarning(
  { isSentAcceptingWarning, responseTriage }: UnsuccessfulRequest,
  warning: ReceivedWarning,
  context: ListingTaskSendingContext,
): ActionAfterListingTaskSending {
  if (warning.isDuplicateListingWarning || isSentAcceptingWarning) {
    return reportAfterSending(failedFor(responseTriage));
  }
  const { consentableWarningKindCode } = warning;
  const isAcceptable =
    context.isWarningAccepted ||
    isWarningAcceptableBySellerSetting(warning, context.shouldAcceptPlatformWarnings) ||
    (context.isUnattendedListing &&
      consentableWarningKindCode !== null &&
      consentableWarningKindCode === context.consentedWarningKindCode);
  return isAcceptable && !context.isLeaseLost
    ? { kind: ActionAfterListingTaskSendingKind.RESEND_ACCEPTING_WARNING }
    : reportAfterSending({
        kind: ListingTaskReportKind.WARNING_HELD,
        warningContent: warning.content,
      });
}

function waitInHandUnlessLost({
  isLeaseLost,
}: ListingTaskSendingContext): ActionAfterListingTaskSending {
  return isLeaseLost
    ? reportAfterSending({ kind: ListingTaskReportKind.UNCERTAIN })
    : { kind: ActionAfterListingTaskSendingKind.WAIT_IN_HAND };
}

const LOGGED_OUT: ListingTaskReport = {
  kind: ListingTaskReportKind.RELEASED,
  release: { reason: ReleaseReason.LOGGED_OUT, lastFailure: null },
};

/** For a failure before the creation request: surely nothing was listed by it. */
function reportOfUnsent(
  triage: PlatformTriage,
  { isContentJudged }: ListingTaskSendingContext,
): ListingTaskReport {
  if (triage.meaning === PlatformResponseMeaning.AUTHENTICATION) return LOGGED_OUT;
  return isOutOfReach(triage) || !isContentJudged
    ? releasedFor(triage.errorNumber, platformMessageWithExchangeClueOf(triage))
    : failedFor(triage);
}

function releasedFor(
  errorNumber: string,
  platformMessage: string | null = null,
): ListingTaskReport {
  return {
    kind: ListingTaskReportKind.RELEASED,
    release: {
      reason: ReleaseReason.TRANSIENT_FAILURE,
      lastFailure: isTriageOfUnsentRequest({ errorNumber })
        ? null
        : { kind: ListingTaskFailureKind.TRANSIENT, errorNumber, platformMessage },
    },
  };
}

function failedFor(triage: PlatformTriage): ListingTaskReport {
  return {
    kind: ListingTaskReportKind.FAILED,
    lastFailure: {
      kind: ListingTaskFailureKind.TERMINAL,
      errorNumber: triage.errorNumber,
      platformMessage: platformMessageWithExchangeClueOf(triage),
    },
  };
}

function listedReportOf({
  externalItemId,
  listedVariantsOnPlatform,
  urlId,
}: CreatedListing): ListingTaskReport {
  return {
    kind: ListingTaskReportKind.LISTED,
    externalItemId,
    urlId,
    ...(listedVariantsOnPlatform && { listedVariantsOnPlatform }),
  };
}

const reportBeforeSending = (report: ListingTaskReport): StepBeforeCreationRequest => ({
  kind: StepBeforeCreationRequestKind.REPORT_TO_SERVER,
  report,
});

const reportAfterSending = (report: ListingTaskReport): ActionAfterListingTaskSending => ({
  kind: ActionAfterListingTaskSendingKind.REPORT_TO_SERVER,
  report,
});

function checkRefusalWindow(confirmedRefusalWindowMilliseconds: number | null): void {
  if (
    confirmedRefusalWindowMilliseconds === null ||
    (Number.isInteger(confirmedRefusalWindowMilliseconds) &&
      confirmedRefusalWindowMilliseconds >= 1)
  ) {
    return;
  }
  throw new CallerMistakeError(JobErrorNumber.CONFIRMED_REFUSAL_WINDOW_NOT_POSITIVE_INTEGER, {
    confirmedRefusalWindowMilliseconds,
  });
}
