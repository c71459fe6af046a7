import { ImportJobErrorNumber } from '#executor/jobs/importDetails/importJobErrorNumber.ts';
import {
  SellingListIncompleteReason,
  type SellingListReading,
} from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import { JobKind, type QueuedJob } from '#executor/jobs/queue/jobKinds.ts';

export enum SnapshotRefreshStatusKind {
  READING = 'READING',
  READ = 'READ',
  NOT_READ = 'NOT_READ',
  SKIPPED = 'SKIPPED',
}

export enum SnapshotRefreshNotReadReason {
  PAGE_NOT_READ = 'PAGE_NOT_READ',
  PAGE_LIMIT_REACHED = 'PAGE_LIMIT_REACHED',
  NO_NEW_LISTINGS = 'NO_NEW_LISTINGS',
  TOTAL_NOT_REACHED = 'TOTAL_NOT_REACHED',
  REPLACEMENT_REFUSED = 'REPLACEMENT_REFUSED',
  REPLACEMENT_NOT_DELIVERED = 'REPLACEMENT_NOT_DELIVERED',
  REPLACEMENT_BODY_TOO_LARGE = 'REPLACEMENT_BODY_TOO_LARGE',
}

export enum SnapshotRefreshSkippedReason {
  SELLING_LIST_READING_ABSENT = 'SELLING_LIST_READING_ABSENT',
  JOB_LEFT_QUEUE = 'JOB_LEFT_QUEUE',
}

export type SnapshotRefreshStatus =
  | { readonly kind: SnapshotRefreshStatusKind.READING | SnapshotRefreshStatusKind.READ }
  | {
      readonly kind: SnapshotRefreshStatusKind.NOT_READ;
      readonly notReadReason: SnapshotRefreshNotReadReason;
      readonly errorNumber: string;
      readonly platformMessage: string | null;
    }
  | {
      readonly kind: SnapshotRefreshStatusKind.SKIPPED;
      readonly skippedReason: SnapshotRefreshSkippedReason;
      readonly errorNumber: string;
    };

export enum ListingSnapshotReplacementAnswerKind {
  REPLACED = 'REPLACED',
  REFUSED = 'REFUSED',
  NOT_DELIVERED = 'NOT_DELIVERED',
  BODY_TOO_LARGE = 'BODY_TOO_LARGE',
}

export type ListingSnapshotReplacementAnswer =
  | { readonly kind: ListingSnapshotReplacementAnswerKind.REFUSED; readonly errorNumber: string }
  | {
      readonly kind: Exclude<
        ListingSnapshotReplacementAnswerKind,
        ListingSnapshotReplacementAnswerKind.REFUSED
      >;
    };

export const SNAPSHOT_REFRESH_READING: SnapshotRefreshStatus = {
  kind: SnapshotRefreshStatusKind.READING,
};

export const SNAPSHOT_REFRESH_SKIPPED_WITHOUT_READING: SnapshotRefreshStatus = {
  kind: SnapshotRefreshStatusKind.SKIPPED,
  skippedReason: SnapshotRefreshSkippedReason.SELLING_LIST_READING_ABSENT,
  errorNumber: ImportJobErrorNumber.SELLING_LIST_READING_ABSENT.number,
};

export function snapshotRefreshJobOf(platformAccountId: string): QueuedJob {
  const jobKind = JobKind.SNAPSHOT_REFRESH;
  return { platformAccountId, jobKind, jobIdentity: `${jobKind}:${platformAccountId}` };
}

type IncompleteReading = Extract<SellingListReading, { readonly isReadToEnd: false }>;

export function notReadStatusOf(reading: IncompleteReading): SnapshotRefreshStatus {
  switch (reading.incompleteReason) {
    case SellingListIncompleteReason.PAGE_NOT_READ: {
      const { errorNumber, platformMessage } = reading.triage;
      return notRead(SnapshotRefreshNotReadReason.PAGE_NOT_READ, errorNumber, platformMessage);
    }
    case SellingListIncompleteReason.PAGE_LIMIT_REACHED:
      return notRead(
        SnapshotRefreshNotReadReason.PAGE_LIMIT_REACHED,
        ImportJobErrorNumber.SELLING_LIST_PAGE_LIMIT_REACHED.number,
      );
    case SellingListIncompleteReason.NO_NEW_LISTINGS:
      return notRead(
        SnapshotRefreshNotReadReason.NO_NEW_LISTINGS,
        ImportJobErrorNumber.SELLING_LIST_WITHOUT_NEW_LISTINGS.number,
      );
    case SellingListIncompleteReason.TOTAL_NOT_REACHED:
      return notRead(
        SnapshotRefreshNotReadReason.TOTAL_NOT_REACHED,
        ImportJobErrorNumber.SELLING_LIST_TOTAL_NOT_REACHED.number,
      );
  }
}

export function statusAfterSnapshotReplacement(
  answer: ListingSnapshotReplacementAnswer,
): SnapshotRefreshStatus {
  switch (answer.kind) {
    case ListingSnapshotReplacementAnswerKind.REPLACED:
      return { kind: SnapshotRefreshStatusKind.READ };
    case ListingSnapshotReplacementAnswerKind.REFUSED:
      return notRead(SnapshotRefreshNotReadReason.REPLACEMENT_REFUSED, answer.errorNumber);
    case ListingSnapshotReplacementAnswerKind.BODY_TOO_LARGE:
      return notRead(
        SnapshotRefreshNotReadReason.REPLACEMENT_BODY_TOO_LARGE,
        ImportJobErrorNumber.SNAPSHOT_REPLACEMENT_BODY_TOO_LARGE.number,
      );
    case ListingSnapshotReplacementAnswerKind.NOT_DELIVERED:
      return notRead(
        SnapshotRefreshNotReadReason.REPLACEMENT_NOT_DELIVERED,
        ImportJobErrorNumber.SNAPSHOT_REPLACEMENT_NOT_DELIVERED.number,
      );
  }
}

/** A job that is gone will never finish the reading that is shown. */
export function snapshotRefreshStatusToShow(
  status: SnapshotRefreshStatus,
  isJobWaitingOrInProgress: boolean,
): SnapshotRefreshStatus {
  return status.kind === SnapshotRefreshStatusKind.READING && !isJobWaitingOrInProgress
    ? {
        kind: SnapshotRefreshStatusKind.SKIPPED,
        skippedReason: SnapshotRefreshSkippedReason.JOB_LEFT_QUEUE,
        errorNumber: ImportJobErrorNumber.SNAPSHOT_REFRESH_JOB_LEFT_QUEUE.number,
      }
    : status;
}

function notRead(
  notReadReason: SnapshotRefreshNotReadReason,
  errorNumber: string,
  platformMessage: string | null = null,
): SnapshotRefreshStatus {
  return { kind: SnapshotRefreshStatusKind.NOT_READ, notReadReason, errorNumber, platformMessage };
}
