import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import { type PageLookupOutcome, PageLookupOutcomeKind } from '../shared/reconcileRecords.ts';

export enum PageObservationDecisionKind {
  REPORT = 'REPORT',
  WITHHOLD = 'WITHHOLD',
}

export enum ObservationWithheldReason {
  ACCOUNT_LOGGED_OUT = 'ACCOUNT_LOGGED_OUT',
  LIST_NOT_READ_TO_END = 'LIST_NOT_READ_TO_END',
  NOT_LOOKED_UP = 'NOT_LOOKED_UP',
  AUTHENTICATION_FAILED = 'AUTHENTICATION_FAILED',
  LOOKUP_UNDETERMINED = 'LOOKUP_UNDETERMINED',
}

export type PageObservationDecision = (
  | {
      readonly kind: PageObservationDecisionKind.REPORT;
      readonly observationKind: PageObservationKind;
    }
  | {
      readonly kind: PageObservationDecisionKind.WITHHOLD;
      readonly withheldReason: ObservationWithheldReason;
    }
) & { readonly isLoginFailureEvidence: boolean };

/** A page counts as gone only when the marketplace itself says so. */
export function decidePageObservationToReport(
  {
    listedObservationKind,
    lookupOutcome,
  }: {
    readonly listedObservationKind?: PageObservationKind;
    readonly lookupOutcome?: PageLookupOutcome;
  },
  {
    isAccountLoggedIn,
    isListReadToEnd,
  }: { readonly isAccountLoggedIn: boolean; readonly isListReadToEnd: boolean },
): PageObservationDecision {
  if (!isAccountLoggedIn) return withhold(ObservationWithheldReason.ACCOUNT_LOGGED_OUT, false);
  if (lookupOutcome?.kind === PageLookupOutcomeKind.STATE_READ) {
    return report(lookupOutcome.observationKind, false);
  }
  const meaning = lookupOutcome?.responseMeaning;
  const isEvidence = meaning === PlatformResponseMeaning.AUTHENTICATION;
  if (listedObservationKind) return report(listedObservationKind, isEvidence);
  if (!isListReadToEnd) {
    return withhold(ObservationWithheldReason.LIST_NOT_READ_TO_END, isEvidence);
  }
  if (meaning === undefined) return withhold(ObservationWithheldReason.NOT_LOOKED_UP, false);
  if (meaning === PlatformResponseMeaning.ALREADY_GONE) {
    return report(PageObservationKind.ABSENT, false);
  }
  return isEvidence
    ? withhold(ObservationWithheldReason.AUTHENTICATION_FAILED, true)
    : withhold(ObservationWithheldReason.LOOKUP_UNDETERMINED, false);
}

export function isLookupStoppedByAuthentication(lookupOutcome: PageLookupOutcome): boolean {
  return (
    lookupOutcome.kind === PageLookupOutcomeKind.STATE_NOT_READ &&
    lookupOutcome.responseMeaning === PlatformResponseMeaning.AUTHENTICATION
  );
}

/** For a logged-in account whose lists were read to their ends. Null is nothing to report. */
export function observationKindAfterLookup(
  lookupOutcome: PageLookupOutcome,
): PageObservationKind | null {
  const decision = decidePageObservationToReport(
    { lookupOutcome },
    { isAccountLoggedIn: true, isListReadToEnd: true },
  );
  return decision.kind === PageObservationDecisionKind.REPORT ? decision.observationKind : null;
}

function report(
  observationKind: PageObservationKind,
  isLoginFailureEvidence: boolean,
): PageObservationDecision {
  return { kind: PageObservationDecisionKind.REPORT, observationKind, isLoginFailureEvidence };
}

function withhold(
  withheldReason: ObservationWithheldReason,
  isLoginFailureEvidence: boolean,
): PageObservationDecision {
  return { kind: PageObservationDecisionKind.WITHHOLD, withheldReason, isLoginFailureEvidence };
}
