import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

/** Whether a new listing was seen marked as listed on another marketplace too. */
export enum CrossListingCheck {
  CROSS_LISTED = 'CROSS_LISTED',
  NOT_CROSS_LISTED = 'NOT_CROSS_LISTED',
  UNKNOWN = 'UNKNOWN',
}

/** Tells the server of a listing that was created or found. One for each claim. */
export type ListingSuccessReport = {
  /** For this PC alone. Absent in what an older Selvio has stored. */
  readonly listingTaskId?: string;
  readonly claimId: string;
  /** The server's own text. */
  readonly claimedAt: string;
  readonly externalItemId: string;
  readonly urlId: string | null;
  readonly listedVariations: readonly {
    readonly listingSwitchId: number;
    readonly externalVariantId: string | null;
  }[];
  readonly crossListingCheck: CrossListingCheck | null;
};

/** Nothing saves one now; what a PC has stored is kept until its listing is reported. */
export type SavedListingRequest = {
  readonly claimId: string;
  readonly savedAtEpochMilliseconds: number;
  readonly requestContent: object;
};

/** What waits on this PC until the server has taken it. */
export type ListingReportOutbox = {
  /** Oldest first. */
  readonly reports: readonly ListingSuccessReport[];
  readonly savedListingRequests: readonly SavedListingRequest[];
};

export const EMPTY_LISTING_REPORT_OUTBOX: ListingReportOutbox = {
  reports: [],
  savedListingRequests: [],
};
export const LISTING_REPORT_OUTBOX_LIMIT = 500;

export type UndeliveredListingReport = {
  readonly errorNumber: string;
  readonly report: ListingSuccessReport;
  readonly httpStatus: number | null;
};

export type ListingReportOutboxChange = {
  readonly outbox: ListingReportOutbox;
  readonly isChanged: boolean;
  /** To be logged: their listings may stay unknown to the server. */
  readonly undeliveredReports: readonly UndeliveredListingReport[];
};

export enum ServerReportResponseKind {
  ANSWERED = 'ANSWERED',
  /** A gateway before the server has a rule against this one report. */
  TURNED_AWAY = 'TURNED_AWAY',
  NOT_REACHED = 'NOT_REACHED',
}

export type ServerReportResponse =
  | {
      readonly kind: ServerReportResponseKind.ANSWERED;
      readonly httpStatus: number;
      readonly isSkippedByServer: boolean;
    }
  | { readonly kind: ServerReportResponseKind.TURNED_AWAY; readonly httpStatus: number }
  | { readonly kind: ServerReportResponseKind.NOT_REACHED };

export enum ReportResponseHandling {
  REMOVE_AS_ACCEPTED = 'REMOVE_AS_ACCEPTED',
  REMOVE_AS_SKIPPED = 'REMOVE_AS_SKIPPED',
  KEEP_AND_SEND_NEXT = 'KEEP_AND_SEND_NEXT',
  KEEP_AND_STOP_ROUND = 'KEEP_AND_STOP_ROUND',
  DISCARD_AS_REJECTED = 'DISCARD_AS_REJECTED',
}

export function requireListingSuccessReportShape(report: ListingSuccessReport): void {
  const { claimId, claimedAt, externalItemId, listedVariations } = report;
  const switchIds = new Set(listedVariations.map(({ listingSwitchId }) => listingSwitchId));
  const malformedField =
    Object.entries({ claimId, claimedAt, externalItemId }).find(([, text]) => text === '') ??
    (switchIds.size === 0 || switchIds.size < listedVariations.length
      ? ['listedVariations', listedVariations]
      : null);
  if (!malformedField) return;
  const [fieldName, value] = malformedField;
  throw new CallerMistakeError(JobErrorNumber.LISTING_SUCCESS_REPORT_NOT_IN_REPORT_SHAPE, {
    claimId,
    fieldName,
    fieldValue: JSON.stringify(value),
  });
}

/** A stored report is never replaced: one claim makes one listing. */
export function addListingSuccessReport(
  outbox: ListingReportOutbox,
  report: ListingSuccessReport,
): ListingReportOutboxChange & { readonly reportToSend: ListingSuccessReport } {
  requireListingSuccessReportShape(report);
  const added = copyOf(report);
  const stored = outbox.reports.find(({ claimId }) => claimId === report.claimId);
  if (stored) {
    const isSame = JSON.stringify(copyOf(stored)) === JSON.stringify(added);
    return {
      outbox,
      isChanged: false,
      undeliveredReports: isSame
        ? []
        : [undelivered(JobErrorNumber.DIFFERENT_REPORT_FOR_SAME_CLAIM, added)],
      reportToSend: stored,
    };
  }
  const reports = [...outbox.reports, added];
  const kept = reports.slice(-LISTING_REPORT_OUTBOX_LIMIT);
  return {
    outbox: {
      reports: kept,
      savedListingRequests: outbox.savedListingRequests.filter(
        ({ claimId }) => claimId !== report.claimId,
      ),
    },
    isChanged: true,
    undeliveredReports: reports
      .slice(0, reports.length - kept.length)
      .map((dropped) => undelivered(JobErrorNumber.REPORT_DROPPED_OVER_OUTBOX_LIMIT, dropped)),
    reportToSend: added,
  };
}

export function decideReportResponseHandling(
  response: ServerReportResponse,
): ReportResponseHandling {
  if (response.kind === ServerReportResponseKind.NOT_REACHED) {
    return ReportResponseHandling.KEEP_AND_STOP_ROUND;
  }
  const { httpStatus } = response;
  // Logged out, too old, or too many requests: the next report would fare the same.
  if ([401, 426, 429].includes(httpStatus)) return ReportResponseHandling.KEEP_AND_STOP_ROUND;
  if (response.kind === ServerReportResponseKind.TURNED_AWAY) {
    return ReportResponseHandling.KEEP_AND_SEND_NEXT;
  }
  if (response.isSkippedByServer) return ReportResponseHandling.REMOVE_AS_SKIPPED;
  if (httpStatus >= 200 && httpStatus <= 299) return ReportResponseHandling.REMOVE_AS_ACCEPTED;
  return httpStatus >= 400 && httpStatus <= 499
    ? ReportResponseHandling.DISCARD_AS_REJECTED
    : ReportResponseHandling.KEEP_AND_SEND_NEXT;
}

export function applyReportResponse(
  outbox: ListingReportOutbox,
  claimId: string,
  response: ServerReportResponse,
): ListingReportOutboxChange {
  const handling = decideReportResponseHandling(response);
  const report = outbox.reports.find((one) => one.claimId === claimId);
  const isKept =
    handling === ReportResponseHandling.KEEP_AND_SEND_NEXT ||
    handling === ReportResponseHandling.KEEP_AND_STOP_ROUND;
  if (!report || isKept) return { outbox, isChanged: false, undeliveredReports: [] };
  const httpStatus = 'httpStatus' in response ? response.httpStatus : null;
  return {
    outbox: { ...outbox, reports: outbox.reports.filter((one) => one !== report) },
    isChanged: true,
    undeliveredReports:
      handling === ReportResponseHandling.DISCARD_AS_REJECTED
        ? [undelivered(JobErrorNumber.REPORT_REJECTED_BY_SERVER, report, httpStatus)]
        : [],
  };
}

const undelivered = (
  { number }: { readonly number: string },
  report: ListingSuccessReport,
  httpStatus: number | null = null,
): UndeliveredListingReport => ({ errorNumber: number, report, httpStatus });

/** With exactly its own fields, always in the same order. */
function copyOf(report: ListingSuccessReport): ListingSuccessReport {
  const { claimId, claimedAt, crossListingCheck, externalItemId, listedVariations, urlId } = report;
  const { listingTaskId } = report;
  return {
    ...(listingTaskId !== undefined && { listingTaskId }),
    claimId,
    claimedAt,
    externalItemId,
    urlId,
    listedVariations: listedVariations.map(({ externalVariantId, listingSwitchId }) => ({
      listingSwitchId,
      externalVariantId,
    })),
    crossListingCheck,
  };
}
