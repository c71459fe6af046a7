import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import {
  CrossListingCheck,
  EMPTY_LISTING_REPORT_OUTBOX,
  type ListingReportOutbox,
  type ListingSuccessReport,
  type SavedListingRequest,
} from './listingReportOutboxPolicy.ts';

export type UnreadableStoredPart = { readonly errorNumber: string; readonly storedPart: unknown };

/** Keeps every part that is in shape, and names the others. */
export function readListingReportOutbox(stored: unknown): {
  readonly outbox: ListingReportOutbox;
  readonly unreadableStoredParts: readonly UnreadableStoredPart[];
} {
  if (stored === undefined)
    return { outbox: EMPTY_LISTING_REPORT_OUTBOX, unreadableStoredParts: [] };
  const { reports, savedListingRequests } = fieldsOf(stored);
  if (!Array.isArray(reports) || !Array.isArray(savedListingRequests)) {
    return { outbox: EMPTY_LISTING_REPORT_OUTBOX, unreadableStoredParts: [unreadable(stored)] };
  }
  return {
    outbox: {
      reports: reports.filter(isReport),
      savedListingRequests: savedListingRequests.filter(isSavedRequest),
    },
    unreadableStoredParts: [
      ...reports.filter((report) => !isReport(report)),
      ...savedListingRequests.filter((request) => !isSavedRequest(request)),
    ].map(unreadable),
  };
}

const unreadable = (storedPart: unknown): UnreadableStoredPart => ({
  errorNumber: JobErrorNumber.STORED_OUTBOX_PART_NOT_IN_SHAPE.number,
  storedPart,
});

function isReport(value: unknown): value is ListingSuccessReport {
  const { claimId, claimedAt, crossListingCheck, externalItemId, listedVariations, urlId } =
    fieldsOf(value);
  return (
    [claimId, claimedAt, externalItemId].every(isNonEmptyText) &&
    isTextOrNull(urlId) &&
    Array.isArray(listedVariations) &&
    listedVariations.length > 0 &&
    listedVariations.every(isListedVariation) &&
    new Set(listedVariations.map((one) => fieldsOf(one).listingSwitchId)).size ===
      listedVariations.length &&
    (crossListingCheck === null ||
      Object.values<unknown>(CrossListingCheck).includes(crossListingCheck))
  );
}

function isListedVariation(value: unknown): boolean {
  const { externalVariantId, listingSwitchId } = fieldsOf(value);
  return Number.isInteger(listingSwitchId) && isTextOrNull(externalVariantId);
}

function isSavedRequest(value: unknown): value is SavedListingRequest {
  const { claimId, requestContent, savedAtEpochMilliseconds } = fieldsOf(value);
  return (
    isNonEmptyText(claimId) &&
    Number.isFinite(savedAtEpochMilliseconds) &&
    typeof requestContent === 'object' &&
    requestContent !== null
  );
}

const fieldsOf = (value: unknown): Readonly<Record<string, unknown>> => Object(value);
const isNonEmptyText = (value: unknown): boolean => typeof value === 'string' && value !== '';
const isTextOrNull = (value: unknown): boolean => value === null || typeof value === 'string';
