import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';

export enum PublicCommentsNotReadReason {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  PUBLIC_COMMENT_ABSENT = 'PUBLIC_COMMENT_ABSENT',
  PLATFORM_CALL_NOT_SUCCEEDED = 'PLATFORM_CALL_NOT_SUCCEEDED',
}

export enum PublicCommentDeletionStateKind {
  WAITING = 'WAITING',
  DELETED = 'DELETED',
  NOT_DELETED = 'NOT_DELETED',
  NOT_STARTED = 'NOT_STARTED',
  RESULT_UNKNOWN = 'RESULT_UNKNOWN',
}

/** Why the marketplace wasn't asked for the comments. */
export enum PublicCommentsForScreenRefusal {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  PUBLIC_COMMENT_ABSENT = 'PUBLIC_COMMENT_ABSENT',
}

export enum PublicCommentDeletionRefusal {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  PUBLIC_COMMENT_ABSENT = 'PUBLIC_COMMENT_ABSENT',
  LOGIN_REQUIRED = 'LOGIN_REQUIRED',
}

export type PublicCommentDeletionState =
  | {
      readonly kind: PublicCommentDeletionStateKind.NOT_DELETED;
      readonly triage: PlatformTriage;
    }
  | {
      readonly kind: Exclude<
        PublicCommentDeletionStateKind,
        PublicCommentDeletionStateKind.NOT_DELETED
      >;
    };

/** Older deletions that have ended are forgotten. */
export const KEPT_DELETION_STATE_LIMIT = 100;

export function deletionStateOfOutcome(
  outcome: PlatformCallOutcome<unknown>,
): PublicCommentDeletionState {
  return outcome.isSucceeded
    ? { kind: PublicCommentDeletionStateKind.DELETED }
    : { kind: PublicCommentDeletionStateKind.NOT_DELETED, triage: outcome.triage };
}

/** The queue lets the jobs of logged-out accounts go without starting them. */
export function stateOfUndecidedDeletion(isJobQueued: boolean): PublicCommentDeletionState {
  return {
    kind: isJobQueued
      ? PublicCommentDeletionStateKind.WAITING
      : PublicCommentDeletionStateKind.NOT_STARTED,
  };
}
