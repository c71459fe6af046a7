import type {
  AcceptedBundleListing,
  BundleAcceptToSend,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  isBreakdown,
  isTriageOfUnsentRequest,
  PlatformResponseMeaning,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { ClaimedTask } from '../shared/claimedTaskPolicy.ts';
import { BundleAcceptJobErrorNumber } from './bundleAcceptErrorNumber.ts';

export type ClaimedBundleAccept = {
  /** Its id is that of the bundle request. */
  readonly claimedTask: ClaimedTask;
  readonly bundleAcceptToSend: BundleAcceptToSend;
};

export enum BundleAcceptResultKind {
  ACCEPTED = 'ACCEPTED',
  /** Surely not accepted: the server gives the task out again. */
  RELEASED = 'RELEASED',
  FAILED = 'FAILED',
  UNCERTAIN = 'UNCERTAIN',
}

export enum BundleAcceptReleaseReason {
  LOGGED_OUT = 'LOGGED_OUT',
  TRANSIENT_FAILURE = 'TRANSIENT_FAILURE',
}

type LastFailure = { readonly errorNumber: string; readonly platformMessage: string | null };

export type BundleAcceptReport =
  | {
      readonly kind: BundleAcceptResultKind.ACCEPTED;
      readonly acceptedBundleListing: AcceptedBundleListing;
    }
  | {
      readonly kind: BundleAcceptResultKind.RELEASED;
      readonly reason: BundleAcceptReleaseReason.LOGGED_OUT;
    }
  | {
      readonly kind: BundleAcceptResultKind.RELEASED;
      readonly reason: BundleAcceptReleaseReason.TRANSIENT_FAILURE;
      readonly lastFailure: LastFailure;
    }
  | { readonly kind: BundleAcceptResultKind.FAILED; readonly lastFailure: LastFailure }
  | { readonly kind: BundleAcceptResultKind.UNCERTAIN };

export function decideBundleAcceptReport(
  outcome: PlatformCallOutcome<AcceptedBundleListing>,
): BundleAcceptReport {
  if (outcome.isSucceeded) {
    const acceptedBundleListing = outcome.succeededValue;
    return { kind: BundleAcceptResultKind.ACCEPTED, acceptedBundleListing };
  }
  const { errorNumber, meaning, platformMessage } = outcome.triage;
  const lastFailure = { errorNumber, platformMessage: platformMessage || null };
  if (isTriageOfUnsentRequest(outcome.triage)) return releasedForNow(lastFailure);
  // A marketplace that breaks down while it answers may have taken the accept.
  if (isBreakdown(outcome.triage)) return { kind: BundleAcceptResultKind.UNCERTAIN };
  switch (meaning) {
    case PlatformResponseMeaning.NETWORK:
    case PlatformResponseMeaning.RESPONSE_CHANGED:
    // The accept was sent before, perhaps by another PC.
    case PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED:
      return { kind: BundleAcceptResultKind.UNCERTAIN };
    case PlatformResponseMeaning.AUTHENTICATION:
      return reportWhenLoggedOutBeforeAccepting();
    case PlatformResponseMeaning.RATE_LIMITED:
      return releasedForNow(lastFailure);
    default:
      return { kind: BundleAcceptResultKind.FAILED, lastFailure };
  }
}

export function reportWhenLoggedOutBeforeAccepting(): BundleAcceptReport {
  return {
    kind: BundleAcceptResultKind.RELEASED,
    reason: BundleAcceptReleaseReason.LOGGED_OUT,
  };
}

export function reportWhenBundleAcceptPortAbsent(): BundleAcceptReport {
  const { number } = BundleAcceptJobErrorNumber.BUNDLE_ACCEPT_PORT_ABSENT;
  return {
    kind: BundleAcceptResultKind.FAILED,
    lastFailure: { errorNumber: number, platformMessage: null },
  };
}

export function reportWhenAcceptNotNoted(): BundleAcceptReport {
  const { number } = BundleAcceptJobErrorNumber.BUNDLE_ACCEPT_NOT_NOTED;
  return releasedForNow({ errorNumber: number, platformMessage: null });
}

const UNANSWERED_ACCEPT_MILLISECONDS = 10 * 60 * 1000;

/**
 * Lists may lag, and the line may be down. Until the accept is given up, nothing is reported: the
 * server gives the task out again after its lease, and the accept is repeated under its token.
 */
export function isUnansweredAcceptGivenUp(firstSentAt: Date, now: Date): boolean {
  return now.getTime() - firstSentAt.getTime() >= UNANSWERED_ACCEPT_MILLISECONDS;
}

function releasedForNow(lastFailure: LastFailure): BundleAcceptReport {
  return {
    kind: BundleAcceptResultKind.RELEASED,
    reason: BundleAcceptReleaseReason.TRANSIENT_FAILURE,
    lastFailure,
  };
}
