import type {
  ImportDetail,
  ImportedListingDetails,
  ImportedListingState,
  ListingToImport,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { type ClaimedTask, ClaimedTaskEnding } from '../shared/claimedTaskPolicy.ts';
import { ImportJobErrorNumber } from './importJobErrorNumber.ts';

export type ClaimedImportRequest = {
  readonly claimedTask: ClaimedTask;
  readonly listingToRead: ListingToImport;
};

export enum ImportDetailsReportKind {
  DETAILS = 'DETAILS',
  TRANSIENT_FAILURE = 'TRANSIENT_FAILURE',
  LISTING_ABSENT = 'LISTING_ABSENT',
  SOLD_OR_ENDED = 'SOLD_OR_ENDED',
  UNAUTHENTICATED = 'UNAUTHENTICATED',
}

export type ImportedImage = { readonly fileBytes: Uint8Array; readonly contentType: string };

export type ImportDetailsReport =
  | (Extract<ImportDetail, { readonly listingDetails: unknown }> & {
      readonly kind: ImportDetailsReportKind.DETAILS;
      readonly images: readonly ImportedImage[];
    })
  | {
      readonly kind: ImportDetailsReportKind.SOLD_OR_ENDED;
      readonly listingState: ImportedListingState;
    }
  | { readonly kind: ImportDetailsReportKind.UNAUTHENTICATED }
  | {
      readonly kind:
        | ImportDetailsReportKind.LISTING_ABSENT
        | ImportDetailsReportKind.TRANSIENT_FAILURE;
      readonly lastFailure: {
        readonly errorNumber: string;
        readonly platformMessage: string | null;
      };
    };

export const IMPORTED_IMAGE_LIMIT = 20;

/** No product is made with an image missing. */
export const IMAGE_NOT_READ_REPORT = transientFailureReportOf(
  ImportJobErrorNumber.IMPORTED_IMAGE_NOT_READ,
);

export const LEASE_LOST_BEFORE_IMAGE_READING_REPORT = transientFailureReportOf(
  ImportJobErrorNumber.IMPORT_REQUEST_LEASE_LOST_BEFORE_IMAGE_READING,
);

export function failureReportOfDetailReading({
  errorNumber,
  meaning,
  platformMessage,
}: PlatformTriage): ImportDetailsReport {
  if (meaning === PlatformResponseMeaning.AUTHENTICATION) {
    return { kind: ImportDetailsReportKind.UNAUTHENTICATED };
  }
  return {
    kind:
      meaning === PlatformResponseMeaning.ALREADY_GONE
        ? ImportDetailsReportKind.LISTING_ABSENT
        : ImportDetailsReportKind.TRANSIENT_FAILURE,
    lastFailure: { errorNumber, platformMessage },
  };
}

export function planImportedImageReading({
  description,
  imageUrls,
}: Pick<ImportedListingDetails, 'description' | 'imageUrls'>):
  | { readonly isReadyToReadImages: false; readonly failureReport: ImportDetailsReport }
  | { readonly isReadyToReadImages: true; readonly imageUrlsToRead: readonly string[] } {
  if (description === null) return notReady(ImportJobErrorNumber.IMPORTED_DESCRIPTION_NOT_READ);
  if (imageUrls.length === 0) {
    return notReady(ImportJobErrorNumber.IMPORTED_LISTING_WITHOUT_IMAGE_URLS);
  }
  return { isReadyToReadImages: true, imageUrlsToRead: imageUrls.slice(0, IMPORTED_IMAGE_LIMIT) };
}

export function endingOfReportedImport(
  report: ImportDetailsReport,
  isTakenByServer: boolean,
): ClaimedTaskEnding {
  const isSettled =
    report.kind === ImportDetailsReportKind.DETAILS ||
    report.kind === ImportDetailsReportKind.SOLD_OR_ENDED ||
    report.kind === ImportDetailsReportKind.LISTING_ABSENT;
  return isSettled && isTakenByServer ? ClaimedTaskEnding.DONE : ClaimedTaskEnding.NOT_DONE;
}

function notReady(error: { readonly number: string }) {
  return { isReadyToReadImages: false, failureReport: transientFailureReportOf(error) } as const;
}

function transientFailureReportOf(error: { readonly number: string }): ImportDetailsReport {
  return {
    kind: ImportDetailsReportKind.TRANSIENT_FAILURE,
    lastFailure: { errorNumber: error.number, platformMessage: null },
  };
}
