import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { isWarningAcceptableBySellerSetting } from '#executor/jobs/listingTasks/listingTaskSendingPolicy.ts';
import { platformMessageWithExchangeClueOf } from '#executor/platformSessions/triage/exchangeClue.ts';
import {
  isBreakdown,
  isOutOfReach,
  isTriageOfUnsentRequest,
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ReceivedWarning } from '../shared/listingTaskRecords.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import {
  DesiredPageAction,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageSyncToSend,
  type QuantityToSend,
  type VariationReading,
} from '../shared/pageSyncRecords.ts';
import {
  type AddedVariation,
  type ContentIssue,
  ContentIssueState,
  type PageCheckOutcome,
  type PageRereadOutcome,
  PageSyncReleaseReason,
  type PageSyncReport,
  PageSyncReportKind,
  type PageSyncSendingOutcome,
  PageSyncTaskFailureKind,
} from '../shared/pageSyncReport.ts';
import { checkEachVariationReadOnce, hasProtectingSide } from './pageSyncSendingPolicy.ts';

export enum PageSyncNextStepKind {
  REPORT = 'REPORT',
  CHECK_WHETHER_PAGE_REMAINS = 'CHECK_WHETHER_PAGE_REMAINS',
  CONTINUE_WITH_PROTECTING_SIDE_ONLY = 'CONTINUE_WITH_PROTECTING_SIDE_ONLY',
  LEAVE_SELLING_SIDE_FOR_NEXT_ATTEMPT = 'LEAVE_SELLING_SIDE_FOR_NEXT_ATTEMPT',
  RESEND_ACCEPTING_WARNING = 'RESEND_ACCEPTING_WARNING',
  SEND_ENDING_AGAIN = 'SEND_ENDING_AGAIN',
  SEND_ENDING_UNREAD = 'SEND_ENDING_UNREAD',
}

type ReportOrCheck =
  | { readonly kind: PageSyncNextStepKind.REPORT; readonly report: PageSyncReport }
  | { readonly kind: PageSyncNextStepKind.CHECK_WHETHER_PAGE_REMAINS };

type StepAfterReadingFailure =
  ReportOrCheck | { readonly kind: PageSyncNextStepKind.SEND_ENDING_UNREAD };

type StepAfterSendingFailure =
  | ReportOrCheck
  | {
      readonly kind: PageSyncNextStepKind.CONTINUE_WITH_PROTECTING_SIDE_ONLY;
      readonly contentIssue: ContentIssue;
    }
  | {
      readonly kind: PageSyncNextStepKind.LEAVE_SELLING_SIDE_FOR_NEXT_ATTEMPT;
      readonly reportWhenNothingProtects: PageSyncReport;
    }
  | {
      readonly kind: PageSyncNextStepKind.RESEND_ACCEPTING_WARNING;
      readonly sendingPlan: PageSyncSendingPlan;
    }
  | { readonly kind: PageSyncNextStepKind.SEND_ENDING_AGAIN };

type StepAfterSending = ReportOrCheck | { readonly kind: PageSyncNextStepKind.SEND_ENDING_AGAIN };

export type PageSyncNextStep = StepAfterSendingFailure | StepAfterSending;

export type PageSyncSendingFacts = {
  /** The claim ran out while the marketplace was called. Asked only where a warning could be accepted. */
  readonly isLeaseLost: boolean;
  /** False when the marketplace broke down: it has refused nothing. */
  readonly isContentJudged: boolean;
  readonly isEndingSentAgain: boolean;
};

/** What an attempt has sent so far. */
export type SentPageSync = {
  readonly sendingPlan: PageSyncSendingPlan;
  readonly sentPageOperation: PageSyncSendingPlan['pageOperationToSend'];
  readonly sentQuantities: readonly QuantityToSend[];
  readonly isContentSent: boolean;
  readonly contentIssue: ContentIssue | null;
  readonly addedVariations: readonly AddedVariation[];
  readonly isEndingSentAgain: boolean;
};

type NotSent = Extract<PageSyncSendingOutcome, { readonly isSent: false }>;
type FinishedReport = Extract<PageSyncReport, { readonly kind: PageSyncReportKind.FINISHED }>;

enum PageSyncFailureHandling {
  AFTER_AUTHENTICATION = 'AFTER_AUTHENTICATION',
  OBSERVE_SOLD = 'OBSERVE_SOLD',
  CHECK_WHETHER_PAGE_REMAINS = 'CHECK_WHETHER_PAGE_REMAINS',
  SEND_AGAIN = 'SEND_AGAIN',
  RETRY_LATER = 'RETRY_LATER',
  REFUSED = 'REFUSED',
}

const HANDLING_AFTER_SENDING: Readonly<Record<PlatformResponseMeaning, PageSyncFailureHandling>> = {
  [PlatformResponseMeaning.AUTHENTICATION]: PageSyncFailureHandling.AFTER_AUTHENTICATION,
  [PlatformResponseMeaning.ALREADY_SOLD]: PageSyncFailureHandling.OBSERVE_SOLD,
  [PlatformResponseMeaning.ALREADY_GONE]: PageSyncFailureHandling.CHECK_WHETHER_PAGE_REMAINS,
  [PlatformResponseMeaning.VERSION_CHANGED]: PageSyncFailureHandling.SEND_AGAIN,
  [PlatformResponseMeaning.RATE_LIMITED]: PageSyncFailureHandling.RETRY_LATER,
  [PlatformResponseMeaning.PLATFORM_ERROR]: PageSyncFailureHandling.RETRY_LATER,
  [PlatformResponseMeaning.NETWORK]: PageSyncFailureHandling.RETRY_LATER,
  [PlatformResponseMeaning.CONTENT_REJECTED]: PageSyncFailureHandling.REFUSED,
  [PlatformResponseMeaning.ACCOUNT_LISTING_LIMIT_REACHED]: PageSyncFailureHandling.REFUSED,
  [PlatformResponseMeaning.WARNING]: PageSyncFailureHandling.REFUSED,
  [PlatformResponseMeaning.UNKNOWN]: PageSyncFailureHandling.REFUSED,
  [PlatformResponseMeaning.RESPONSE_CHANGED]: PageSyncFailureHandling.REFUSED,
  [PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED]: PageSyncFailureHandling.REFUSED,
  [PlatformResponseMeaning.LISTING_STATE_CHANGED]: PageSyncFailureHandling.REFUSED,
};

export function decideStepAfterReadingFailure(
  pageSyncToSend: PageSyncToSend,
  triage: PlatformTriage,
): StepAfterReadingFailure {
  // Buyers go on buying a page that only Selvio can't read, and an ending needs nothing of it.
  return pageSyncToSend.desiredPageAction === DesiredPageAction.END &&
    handlingAfterReading(triage) === PageSyncFailureHandling.RETRY_LATER &&
    !isOutOfReach(triage)
    ? { kind: PageSyncNextStepKind.SEND_ENDING_UNREAD }
    : stepOf(reportAfterReadingFailure(pageSyncToSend, triage));
}

export function decideStepAfterSendingFailure(
  pageSyncToSend: PageSyncToSend,
  sendingPlan: PageSyncSendingPlan,
  failure: NotSent,
  { isContentJudged, isEndingSentAgain, isLeaseLost }: PageSyncSendingFacts,
): StepAfterSendingFailure {
  const { failedSendingSides, receivedWarning, triage } = failure;
  const { errorNumber, meaning } = triage;
  if (failedSendingSides.length === 0) {
    throw new CallerMistakeError(JobErrorNumber.FAILED_SENDING_WITHOUT_SIDE, {
      meaning,
      errorNumber,
    });
  }
  if ((meaning === PlatformResponseMeaning.WARNING) !== (receivedWarning !== null)) {
    throw new CallerMistakeError(JobErrorNumber.PAGE_SYNC_WARNING_NOT_MATCHING_RESPONSE_TRIAGE, {
      meaning,
      errorNumber,
      hasReceivedWarning: receivedWarning !== null,
    });
  }
  if (
    receivedWarning &&
    sendingPlan.isContentSent &&
    !sendingPlan.isSentAcceptingWarning &&
    !isLeaseLost &&
    isWarningAcceptable(pageSyncToSend, receivedWarning)
  ) {
    return {
      kind: PageSyncNextStepKind.RESEND_ACCEPTING_WARNING,
      sendingPlan: {
        ...sendingPlan,
        isSentAcceptingWarning: true,
        pageOperationToSend: failure.pageOperationSentBeforeFailure
          ? null
          : sendingPlan.pageOperationToSend,
      },
    };
  }
  switch (HANDLING_AFTER_SENDING[meaning]) {
    case PageSyncFailureHandling.SEND_AGAIN:
      return report(reportToSendAgain());
    case PageSyncFailureHandling.REFUSED:
      return stepAfterRefusal(sendingPlan, failure, isContentJudged);
    case PageSyncFailureHandling.RETRY_LATER:
      if (sendingPlan.pageOperationToSend === DesiredPageAction.END && isPerhapsDone(triage)) {
        return meaning === PlatformResponseMeaning.NETWORK && !isEndingSentAgain
          ? { kind: PageSyncNextStepKind.SEND_ENDING_AGAIN }
          : stepOf(null);
      }
      // Large photos may fail each time: what protects from a second sale must not wait for them.
      return meaning !== PlatformResponseMeaning.RATE_LIMITED &&
        hasFailedOnSellingSide(sendingPlan, failure)
        ? leaveSellingSideAfter(triage)
        : report(reportOfDelayBy(triage));
    default:
      return stepOf(reportAfterReadingFailure(pageSyncToSend, triage));
  }
}

/** For a sending that succeeded, or that had nothing to send. */
export function decideStepAfterSending(
  pageSyncToSend: PageSyncToSend,
  sent: SentPageSync,
  rereading: PageRereadOutcome,
): StepAfterSending {
  checkAddedVariations(sent);
  if (!rereading.isRead) {
    const isEndingTaken = sent.sentPageOperation === DesiredPageAction.END;
    if (isEndingTaken && isPerhapsDone(rereading.triage)) return stepOf(null);
    const ended = reportAfterReadingFailure(pageSyncToSend, rereading.triage);
    if (ended || !isEndingTaken) return stepOf(ended);
    return report(finishedReportOf(sent, { shouldSendAgain: false }));
  }
  const { observationKind, variationReadings } = rereading;
  checkEachVariationReadOnce('decideStepAfterSending', '送った後の読み直し', variationReadings);
  if (observationKind === PageObservationKind.SOLD) return report(SOLD_REPORT);
  if (sent.sentPageOperation === DesiredPageAction.END) {
    if (observationKind === PageObservationKind.OPEN) {
      return sent.isEndingSentAgain
        ? report(reportWhenPageStillOpenAfterEnding())
        : { kind: PageSyncNextStepKind.SEND_ENDING_AGAIN };
    }
    // The page can't be bought, but its item goes with a bundle: the check that follows tells which one.
    if (observationKind === PageObservationKind.HELD_FOR_BUNDLE) return stepOf(null);
  }
  const shouldSendAgain = sent.sentQuantities.some(
    ({ quantity, variationId }) => quantity !== quantityReadOf(variationReadings, variationId),
  );
  return report(finishedReportOf(sent, { shouldSendAgain }));
}

/** `earlierTriage` led to the check. Null after an ending that the marketplace took. */
export function decideReportAfterPageCheck(
  pageSyncToSend: PageSyncToSend,
  earlierTriage: PlatformTriage | null,
  check: PageCheckOutcome,
): PageSyncReport {
  const isEndingUnanswered = earlierTriage !== null && isPerhapsDone(earlierTriage);
  // A marketplace that loses answers may lose pages for a while, too.
  const reportWhenAbsent = isEndingUnanswered ? PERHAPS_ENDED_REPORT : ABSENT_REPORT;
  if (!check.isRead) {
    const reported = reportAfterReadingFailure(pageSyncToSend, check.triage);
    if (!reported) return reportWhenAbsent;
    const isEarlierOneTelling =
      earlierTriage !== null &&
      isUnclear(earlierTriage) &&
      handlingAfterReading(check.triage) === PageSyncFailureHandling.RETRY_LATER;
    if (isEarlierOneTelling) return reportOfDelayBy(earlierTriage);
    // An outage that lasts is reported by the next attempt, which has to read the page first.
    const isEndingUnknown =
      pageSyncToSend.desiredPageAction === DesiredPageAction.END &&
      isOutOfReach(check.triage) &&
      !isTriageOfUnsentRequest(check.triage);
    return isEndingUnknown ? PERHAPS_ENDED_REPORT : reported;
  }
  switch (check.observationKind) {
    case PageObservationKind.SOLD:
      return SOLD_REPORT;
    case PageObservationKind.ABSENT:
      return reportWhenAbsent;
    case PageObservationKind.HELD_FOR_BUNDLE:
      return {
        kind: PageSyncReportKind.PAGE_OBSERVED,
        observationKind: check.observationKind,
        bundleHold: check.bundleHold,
      };
    default:
      if (isEndingUnanswered && check.observationKind !== PageObservationKind.OPEN) {
        return PERHAPS_ENDED_REPORT;
      }
      return earlierTriage ? reportOfDelayBy(earlierTriage) : reportWhenPageStillOpenAfterEnding();
  }
}

export function reportWhenImagesNotFetched(): PageSyncReport {
  return releasedFor(JobErrorNumber.PRODUCT_IMAGE_NOT_FETCHED_FOR_PAGE_SYNC.number, null);
}

export function reportWhenPageStillOpenAfterEnding(): PageSyncReport {
  return releasedFor(JobErrorNumber.PAGE_STILL_OPEN_AFTER_ENDING.number, null);
}

/** Nothing was sent, and the server issues the sync again from what is true then. */
export function reportToSendAgain(): PageSyncReport {
  return {
    kind: PageSyncReportKind.FINISHED,
    shouldSendAgain: true,
    sentPageOperation: null,
    sentQuantities: [],
    isContentSent: false,
    pricesReadBeforeSending: null,
    listingFieldsReadBeforeSending: null,
    contentIssue: null,
    addedVariations: [],
    removedVariationIds: [],
  };
}

export function reportWithSellingSideLeftForNextAttempt(sent: PageSyncReport): PageSyncReport {
  return sent.kind === PageSyncReportKind.FINISHED ? { ...sent, shouldSendAgain: true } : sent;
}

/** The marketplace took the operation, though the rest of its call failed. */
export function reportWithPageOperationSentBeforeFailure(
  sent: PageSyncReport,
  pageOperation: NotSent['pageOperationSentBeforeFailure'],
): PageSyncReport {
  return pageOperation && sent.kind !== PageSyncReportKind.PAGE_OBSERVED
    ? { ...sent, sentPageOperation: pageOperation }
    : sent;
}

const SOLD_REPORT: PageSyncReport = {
  kind: PageSyncReportKind.PAGE_OBSERVED,
  observationKind: PageObservationKind.SOLD,
};
/** Tells of no failure: the next attempt finds out whether the page has ended. */
const PERHAPS_ENDED_REPORT: PageSyncReport = {
  kind: PageSyncReportKind.RELEASED,
  releaseReason: PageSyncReleaseReason.TRANSIENT_FAILURE,
  lastFailure: null,
  sentPageOperation: null,
};
const ABSENT_REPORT: PageSyncReport = {
  kind: PageSyncReportKind.PAGE_OBSERVED,
  observationKind: PageObservationKind.ABSENT,
};

function report(ended: PageSyncReport): ReportOrCheck {
  return { kind: PageSyncNextStepKind.REPORT, report: ended };
}

function stepOf(ended: PageSyncReport | null): ReportOrCheck {
  return ended ? report(ended) : { kind: PageSyncNextStepKind.CHECK_WHETHER_PAGE_REMAINS };
}

/** Null when the page is gone, and has to be looked for. */
function reportAfterReadingFailure(
  pageSyncToSend: PageSyncToSend,
  triage: PlatformTriage,
): PageSyncReport | null {
  switch (handlingAfterReading(triage)) {
    case PageSyncFailureHandling.CHECK_WHETHER_PAGE_REMAINS:
      return null;
    case PageSyncFailureHandling.OBSERVE_SOLD:
      return SOLD_REPORT;
    case PageSyncFailureHandling.AFTER_AUTHENTICATION:
      return hasProtectingSide(pageSyncToSend)
        ? {
            kind: PageSyncReportKind.RELEASED,
            releaseReason: PageSyncReleaseReason.AUTHENTICATION_FAILURE,
            lastFailure: {
              failureKind: PageSyncTaskFailureKind.AUTHENTICATION,
              errorNumber: triage.errorNumber,
              platformMessage: platformMessageWithExchangeClueOf(triage),
            },
            sentPageOperation: null,
          }
        : {
            kind: PageSyncReportKind.RELEASED,
            releaseReason: PageSyncReleaseReason.LOGGED_OUT,
            lastFailure: null,
            sentPageOperation: null,
          };
    default:
      return reportOfDelayBy(triage);
  }
}

function handlingAfterReading({ meaning }: PlatformTriage): PageSyncFailureHandling {
  const handling = HANDLING_AFTER_SENDING[meaning];
  return handling === PageSyncFailureHandling.SEND_AGAIN ||
    handling === PageSyncFailureHandling.REFUSED
    ? PageSyncFailureHandling.RETRY_LATER
    : handling;
}

/** False for a plan without the selling side: leaving that out again would never end. */
function hasFailedOnSellingSide(
  { sendingSides }: PageSyncSendingPlan,
  { failedSendingSides }: NotSent,
): boolean {
  const { SELLING } = PageSyncSendingSide;
  return failedSendingSides.includes(SELLING) && sendingSides.includes(SELLING);
}

function leaveSellingSideAfter(triage: PlatformTriage): StepAfterSendingFailure {
  return {
    kind: PageSyncNextStepKind.LEAVE_SELLING_SIDE_FOR_NEXT_ATTEMPT,
    reportWhenNothingProtects: reportOfDelayBy(triage),
  };
}

function stepAfterRefusal(
  sendingPlan: PageSyncSendingPlan,
  failure: NotSent,
  isContentJudged: boolean,
): StepAfterSendingFailure {
  const { receivedWarning, triage } = failure;
  if (hasFailedOnSellingSide(sendingPlan, failure)) {
    if (!isContentJudged) return leaveSellingSideAfter(triage);
    return {
      kind: PageSyncNextStepKind.CONTINUE_WITH_PROTECTING_SIDE_ONLY,
      contentIssue: contentIssueOf(
        triage,
        receivedWarning && !receivedWarning.isDuplicateListingWarning
          ? ContentIssueState.AWAITING_REPLY
          : ContentIssueState.REJECTED_BY_PLATFORM,
      ),
    };
  }
  return isUnclear(triage) ? stepOf(null) : report(reportOfDelayBy(triage));
}

function isWarningAcceptable(
  { consentedWarningKindCode, isWarningAccepted, shouldAcceptPlatformWarnings }: PageSyncToSend,
  warning: ReceivedWarning,
): boolean {
  const { consentableWarningKindCode, isDuplicateListingWarning } = warning;
  return (
    !isDuplicateListingWarning &&
    (isWarningAccepted ||
      isWarningAcceptableBySellerSetting(warning, shouldAcceptPlatformWarnings) ||
      (consentableWarningKindCode !== null &&
        consentableWarningKindCode === consentedWarningKindCode))
  );
}

/** Whether the marketplace did what was asked can't be told by its answer. */
function isUnclear({ meaning }: PlatformTriage): boolean {
  return (
    meaning === PlatformResponseMeaning.UNKNOWN ||
    meaning === PlatformResponseMeaning.RESPONSE_CHANGED
  );
}

/** The marketplace has not said what became of the request, and may have done what was asked. */
function isPerhapsDone(triage: PlatformTriage): boolean {
  return triage.meaning === PlatformResponseMeaning.NETWORK || isBreakdown(triage);
}

/** The server would have a variation added twice that the report leaves out. */
function checkAddedVariations({ addedVariations, sendingPlan }: SentPageSync): void {
  const returnedVariationIds = addedVariations.map(({ variationId }) => variationId);
  const plannedVariationIds = sendingPlan.variationIdsToAdd;
  if (
    returnedVariationIds.length !== plannedVariationIds.length ||
    plannedVariationIds.some((variationId) => !returnedVariationIds.includes(variationId))
  ) {
    throw new CallerMistakeError(JobErrorNumber.ADDED_VARIATIONS_NOT_MATCHING_PLAN, {
      returnedVariationIds: returnedVariationIds.join(', '),
      plannedVariationIds: plannedVariationIds.join(', '),
    });
  }
}

function quantityReadOf(
  variationReadings: readonly VariationReading[],
  variationId: string,
): number | null {
  const reading = variationReadings.find((candidate) => candidate.variationId === variationId);
  return reading ? reading.quantity : 0;
}

function finishedReportOf(
  sent: SentPageSync,
  { shouldSendAgain }: { readonly shouldSendAgain: boolean },
): FinishedReport {
  const { sendingPlan } = sent;
  return {
    kind: PageSyncReportKind.FINISHED,
    shouldSendAgain,
    sentPageOperation: sent.sentPageOperation,
    sentQuantities: sent.sentQuantities,
    isContentSent: sent.isContentSent,
    pricesReadBeforeSending: sendingPlan.priceComparison?.pricesReadBeforeSending ?? null,
    listingFieldsReadBeforeSending:
      sendingPlan.listingFieldComparison?.listingFieldsReadBeforeSending ?? null,
    contentIssue:
      sent.contentIssue ?? (sent.isContentSent ? null : contentIssueOfPlan(sendingPlan)),
    addedVariations: sent.addedVariations,
    removedVariationIds: sendingPlan.variationIdsToRemove,
  };
}

function contentIssueOfPlan({
  contentRefusal,
  keptListingFieldNamesNotObserved,
}: PageSyncSendingPlan): ContentIssue | null {
  if (contentRefusal) {
    return contentIssueOf(contentRefusal, ContentIssueState.REJECTED_BY_PLATFORM);
  }
  if (keptListingFieldNamesNotObserved.length === 0) return null;
  return {
    state: ContentIssueState.REJECTED_BY_PLATFORM,
    errorNumber: JobErrorNumber.KEPT_LISTING_FIELD_NOT_OBSERVED.number,
    platformErrorCode: null,
    platformMessage: null,
  };
}

function contentIssueOf(triage: PlatformTriage, state: ContentIssueState): ContentIssue {
  return {
    state,
    errorNumber: triage.errorNumber,
    platformErrorCode: triage.platformErrorCode,
    platformMessage: platformMessageWithExchangeClueOf(triage),
  };
}

function reportOfDelayBy(triage: PlatformTriage): PageSyncReport {
  // A request that was held back, as while the seller logs in, is no failure, and nothing to rest after.
  if (isTriageOfUnsentRequest(triage)) return reportToSendAgain();
  return releasedFor(triage.errorNumber, platformMessageWithExchangeClueOf(triage));
}

function releasedFor(errorNumber: string, platformMessage: string | null): PageSyncReport {
  return {
    kind: PageSyncReportKind.RELEASED,
    releaseReason: PageSyncReleaseReason.TRANSIENT_FAILURE,
    lastFailure: { failureKind: PageSyncTaskFailureKind.TRANSIENT, errorNumber, platformMessage },
    sentPageOperation: null,
  };
}
