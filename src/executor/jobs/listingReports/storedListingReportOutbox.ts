import * as z from 'zod/mini';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { fits, nonEmptyText } from '#shared/relayedValues.ts';
import { listOf, type Read } from '#shared/serverClient/serverRecords.ts';
import {
  CrossListingCheck,
  EMPTY_LISTING_REPORT_OUTBOX,
  type ListingReportOutbox,
  type ListingSuccessReport,
  type SavedListingRequest,
} from './listingReportOutboxPolicy.ts';

export type UnreadableStoredPart = { readonly errorNumber: string; readonly storedPart: unknown };

const storedOutbox = z.object({
  reports: listOf(z.unknown()),
  savedListingRequests: listOf(z.unknown()),
});

const storedReport: Read<ListingSuccessReport> = z.object({
  listingTaskId: z.optional(z.string()),
  claimId: nonEmptyText,
  claimedAt: nonEmptyText,
  externalItemId: nonEmptyText,
  urlId: z.nullable(z.string()),
  listedVariations: z
    .array(z.object({ listingSwitchId: z.int(), externalVariantId: z.nullable(z.string()) }))
    .check(
      z.minLength(1),
      z.refine(
        (listed) =>
          new Set(listed.map(({ listingSwitchId }) => listingSwitchId)).size === listed.length,
      ),
    ),
  crossListingCheck: z.nullable(z.enum(CrossListingCheck)),
});

const storedRequest: Read<SavedListingRequest> = z.object({
  claimId: nonEmptyText,
  savedAtEpochMilliseconds: z.number(),
  requestContent: z.custom<object>((value) => typeof value === 'object' && value !== null),
});

/** Keeps every part that is in shape, and names the others. */
export function readListingReportOutbox(stored: unknown): {
  readonly outbox: ListingReportOutbox;
  readonly unreadableStoredParts: readonly UnreadableStoredPart[];
} {
  if (stored === undefined)
    return { outbox: EMPTY_LISTING_REPORT_OUTBOX, unreadableStoredParts: [] };
  if (!fits(storedOutbox, stored)) {
    return { outbox: EMPTY_LISTING_REPORT_OUTBOX, unreadableStoredParts: [unreadable(stored)] };
  }
  const { reports, savedListingRequests } = stored;
  return {
    outbox: {
      reports: reports.filter((one) => fits(storedReport, one)),
      savedListingRequests: savedListingRequests.filter((one) => fits(storedRequest, one)),
    },
    unreadableStoredParts: [
      ...reports.filter((one) => !fits(storedReport, one)),
      ...savedListingRequests.filter((one) => !fits(storedRequest, one)),
    ].map(unreadable),
  };
}

const unreadable = (storedPart: unknown): UnreadableStoredPart => ({
  errorNumber: JobErrorNumber.STORED_OUTBOX_PART_NOT_IN_SHAPE.number,
  storedPart,
});
