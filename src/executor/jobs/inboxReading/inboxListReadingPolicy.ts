import type { InboxListKind, InboxListPage } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { InboxReadFailedError } from '#executor/jobs/errors/jobErrors.ts';
import { IntervalJobRunOutcome } from '#executor/jobs/intervalJobs/intervalJobStates.ts';
import type { InboxListDeclaration } from '#executor/jobs/intervalJobs/intervalJobs.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { InboxErrorNumber } from '../errors/inboxErrorNumber.ts';
import { isPassingFailure } from '../shared/passingFailures.ts';

export enum InboxListPageStepKind {
  READ_NEXT_PAGE = 'READ_NEXT_PAGE',
  READ_TO_POSITION = 'READ_TO_POSITION',
  PAGE_POSITION_REPEATED = 'PAGE_POSITION_REPEATED',
}

export enum InboxReadOutcomeKind {
  REPORTED = 'REPORTED',
  NOTHING_NEW = 'NOTHING_NEW',
  NO_LIST_TO_READ = 'NO_LIST_TO_READ',
  READ_POSITIONS_NOT_DELIVERED = 'READ_POSITIONS_NOT_DELIVERED',
  LIST_PAGE_NOT_READ = 'LIST_PAGE_NOT_READ',
  PAGE_POSITION_REPEATED = 'PAGE_POSITION_REPEATED',
  BUNDLE_REQUEST_NOT_READ = 'BUNDLE_REQUEST_NOT_READ',
  REPORT_REFUSED = 'REPORT_REFUSED',
  REPORT_NOT_DELIVERED = 'REPORT_NOT_DELIVERED',
}

type SuccessKind =
  | InboxReadOutcomeKind.REPORTED
  | InboxReadOutcomeKind.NOTHING_NEW
  | InboxReadOutcomeKind.NO_LIST_TO_READ;

export type InboxReadOutcome =
  | { readonly kind: SuccessKind; readonly errorNumber: null }
  | { readonly kind: Exclude<InboxReadOutcomeKind, SuccessKind>; readonly errorNumber: string };

export const PAGE_POSITION_REPEATED_OUTCOME: InboxReadOutcome = {
  kind: InboxReadOutcomeKind.PAGE_POSITION_REPEATED,
  errorNumber: InboxErrorNumber.INBOX_LIST_PAGE_POSITION_REPEATED.number,
};

export enum InboxReadReportAnswerKind {
  ACCEPTED = 'ACCEPTED',
  REFUSED = 'REFUSED',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type InboxReadReportAnswer =
  | {
      readonly kind: InboxReadReportAnswerKind.ACCEPTED | InboxReadReportAnswerKind.NOT_DELIVERED;
    }
  | { readonly kind: InboxReadReportAnswerKind.REFUSED; readonly errorNumber: string };

export type AnnouncedBundleRequest = {
  readonly arrivedAt: Date;
  readonly externalBundleRequestId: string;
};

const BUNDLE_REQUEST_VALID_MILLISECONDS = 24 * 60 * 60 * 1000;

/** Arrivals up to this time have been taken into account. The server keeps one for each list. */
export type InboxReadPosition = {
  readonly listKind: InboxListKind;
  readonly readUpToAt: Date;
};

type InboxListToRead = {
  readonly listKind: InboxListKind;
  /** Null for a list that was never read. */
  readonly previousReadUpToAt: Date | null;
};

export type InboxListReading = {
  readonly listToRead: InboxListToRead;
  readonly newArrivals: InboxListPage['arrivals'];
  readonly newestArrivedAt: Date | null;
  readonly readPagePositions: readonly (string | null)[];
};

type InboxListPageStep = {
  readonly listReading: InboxListReading;
} & (
  | { readonly kind: InboxListPageStepKind.READ_NEXT_PAGE; readonly nextPagePosition: string }
  | { readonly kind: Exclude<InboxListPageStepKind, InboxListPageStepKind.READ_NEXT_PAGE> }
);

export function inboxListKindsDeclaredOf(
  declarations: readonly InboxListDeclaration[],
  platformCode: string,
): readonly InboxListKind[] {
  return (
    declarations.find((declaration) => declaration.platformCode === platformCode)
      ?.inboxListKindsToRead ?? []
  );
}

export function inboxListsToRead(
  declaredKinds: readonly InboxListKind[],
  readableKinds: readonly InboxListKind[],
  readPositions: readonly InboxReadPosition[],
): readonly InboxListToRead[] {
  return declaredKinds
    .filter((listKind) => readableKinds.includes(listKind))
    .map((listKind) => ({
      listKind,
      previousReadUpToAt:
        readPositions.find((position) => position.listKind === listKind)?.readUpToAt ?? null,
    }));
}

export function startInboxListReading(listToRead: InboxListToRead): InboxListReading {
  return { listToRead, newArrivals: [], newestArrivedAt: null, readPagePositions: [null] };
}

export function nextInboxListPageStep(
  listReading: InboxListReading,
  { arrivals, nextPagePosition }: InboxListPage,
): InboxListPageStep {
  const { listToRead, newArrivals, newestArrivedAt, readPagePositions } = listReading;
  const { previousReadUpToAt } = listToRead;
  // The first reading of a list reports no old arrivals. Marketplaces tell whole seconds, so another one
  // may have come in the second of the position.
  const newOnPage = previousReadUpToAt
    ? arrivals.filter(({ arrivedAt }) => arrivedAt >= previousReadUpToAt)
    : [];
  const reading: InboxListReading = {
    ...listReading,
    newArrivals: [...newArrivals, ...newOnPage],
    newestArrivedAt: newestArrivedAt ?? arrivals[0]?.arrivedAt ?? null,
  };
  if (!previousReadUpToAt || newOnPage.length < arrivals.length || nextPagePosition === null) {
    return { kind: InboxListPageStepKind.READ_TO_POSITION, listReading: reading };
  }
  if (readPagePositions.includes(nextPagePosition)) {
    return { kind: InboxListPageStepKind.PAGE_POSITION_REPEATED, listReading: reading };
  }
  return {
    kind: InboxListPageStepKind.READ_NEXT_PAGE,
    nextPagePosition,
    listReading: { ...reading, readPagePositions: [...readPagePositions, nextPagePosition] },
  };
}

/** Each request once, also when several lists announce it. */
export function bundleRequestsToRead(
  listReadings: readonly InboxListReading[],
): readonly AnnouncedBundleRequest[] {
  const announcedRequests = listReadings
    .flatMap(({ newArrivals }) => newArrivals)
    .flatMap(({ arrivedAt, externalBundleRequestId }) =>
      externalBundleRequestId === null ? [] : { arrivedAt, externalBundleRequestId },
    );
  return [...new Map(announcedRequests.map((one) => [one.externalBundleRequestId, one])).values()];
}

/** A request that can't be read any more is given up, or it would hide all later ones. */
export function isBundleRequestReadAgain(
  triage: PlatformTriage,
  arrivedAt: Date,
  now: Date,
): boolean {
  const isOver = now.getTime() - arrivedAt.getTime() > BUNDLE_REQUEST_VALID_MILLISECONDS;
  const mayBeRead =
    isPassingFailure(triage) || triage.meaning === PlatformResponseMeaning.RESPONSE_CHANGED;
  return mayBeRead && !isOver;
}

export function decideInboxReadReport(
  listReadings: readonly InboxListReading[],
  bundleRequestCount: number,
  now: Date,
):
  | { readonly shouldReport: false }
  | { readonly shouldReport: true; readonly readPositions: readonly InboxReadPosition[] } {
  const readPositions = listReadings.map((reading) => readPositionAfterReading(reading, now));
  const isPositionNew = listReadings.some(
    ({ listToRead }, index) =>
      listToRead.previousReadUpToAt?.getTime() !== readPositions[index]?.readUpToAt.getTime(),
  );
  return bundleRequestCount > 0 || isPositionNew
    ? { shouldReport: true, readPositions }
    : { shouldReport: false };
}

export function readPositionAfterReading(
  { listToRead, newestArrivedAt }: InboxListReading,
  now: Date,
): InboxReadPosition {
  const { listKind, previousReadUpToAt } = listToRead;
  if (!previousReadUpToAt) {
    // Whatever comes into an empty list is new, also when the PC's clock is ahead.
    const aDayAgo = new Date(now.getTime() - BUNDLE_REQUEST_VALID_MILLISECONDS);
    return { listKind, readUpToAt: newestArrivedAt ?? aDayAgo };
  }
  const isNewer = newestArrivedAt !== null && newestArrivedAt > previousReadUpToAt;
  return { listKind, readUpToAt: isNewer ? newestArrivedAt : previousReadUpToAt };
}

export function inboxReadOutcomeOf(kind: SuccessKind): InboxReadOutcome {
  return { kind, errorNumber: null };
}

export function intervalJobRunOutcomeOfInboxRead({
  errorNumber,
}: InboxReadOutcome): IntervalJobRunOutcome {
  return errorNumber === null ? IntervalJobRunOutcome.SUCCEEDED : IntervalJobRunOutcome.FAILED;
}

/** Null for a success. */
export function inboxReadFailureOf(
  platformAccountId: string,
  { errorNumber, kind }: InboxReadOutcome,
): InboxReadFailedError | null {
  return errorNumber === null
    ? null
    : new InboxReadFailedError(InboxErrorNumber.INBOX_READ_FAILED, {
        platformAccountId,
        outcomeKind: kind,
        causeErrorNumber: errorNumber,
      });
}
