import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type {
  ListingReportOutbox,
  ListingReportOutboxChange,
  SavedListingRequest,
} from './listingReportOutboxPolicy.ts';

/** For marketplaces that settle an unanswered request by the same request once more. */
export function saveListingRequest(
  outbox: ListingReportOutbox,
  request: SavedListingRequest,
): ListingReportOutboxChange & { readonly requestToSend: SavedListingRequest } {
  const saved = requestOfClaim(outbox, request.claimId);
  if (saved) return { outbox, isChanged: false, undeliveredReports: [], requestToSend: saved };
  const { claimId, requestContent, savedAtEpochMilliseconds } = request;
  const requestToSend = {
    claimId,
    savedAtEpochMilliseconds,
    requestContent: JSON.parse(JSON.stringify(requestContent)) as object, // an object's own text
  };
  return {
    outbox: { ...outbox, savedListingRequests: [...outbox.savedListingRequests, requestToSend] },
    isChanged: true,
    undeliveredReports: [],
    requestToSend,
  };
}

export function requireResendWindow(resendWindowMilliseconds: number): void {
  if (Number.isInteger(resendWindowMilliseconds) && resendWindowMilliseconds >= 1) return;
  throw new CallerMistakeError(JobErrorNumber.RESEND_WINDOW_NOT_POSITIVE_INTEGER, {
    resendWindowMilliseconds,
  });
}

export function findSavedListingRequest(
  outbox: ListingReportOutbox,
  claimId: string,
  now: Date,
  resendWindowMilliseconds: number,
): SavedListingRequest | null {
  requireResendWindow(resendWindowMilliseconds);
  const saved = requestOfClaim(outbox, claimId);
  if (!saved) return null;
  const age = ageOf(saved, now);
  return age >= 0 && age < resendWindowMilliseconds ? saved : null;
}

export function removeExpiredListingRequests(
  outbox: ListingReportOutbox,
  now: Date,
  resendWindowMilliseconds: number,
): ListingReportOutboxChange {
  requireResendWindow(resendWindowMilliseconds);
  const savedListingRequests = outbox.savedListingRequests.filter(
    (request) => ageOf(request, now) < resendWindowMilliseconds,
  );
  const isChanged = savedListingRequests.length < outbox.savedListingRequests.length;
  return {
    outbox: isChanged ? { ...outbox, savedListingRequests } : outbox,
    isChanged,
    undeliveredReports: [],
  };
}

const requestOfClaim = (outbox: ListingReportOutbox, claimId: string) =>
  outbox.savedListingRequests.find((request) => request.claimId === claimId);

const ageOf = ({ savedAtEpochMilliseconds }: SavedListingRequest, now: Date): number =>
  now.getTime() - savedAtEpochMilliseconds;
