import type { DuplicateSubmissionRefusal } from '#executor/jobs/shared/listingTaskRecords.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { md5HexOf } from '#executor/platforms/answerValues/md5.ts';

export const EXHIBIT_TOKEN_FIELD_NAME = 'exhibit_token';

/** Mercari refuses a token that the same account has sent before. */
export const MERCARI_DUPLICATE_SUBMISSION_REFUSAL: DuplicateSubmissionRefusal = {
  confirmedRefusalWindowMilliseconds: 30 * 60_000,
  isSubmissionTokenKeptAcrossClaims: true,
  isRefusedForSameTitleAsLastListing: false,
  isRefusedOnlyForOwnSubmission: true,
  submissionTokenOf: exhibitTokenOfRequest,
};

/** The same for every attempt of a task, so that a repeated one is refused. */
export function exhibitTokenOfListingTask(listingTaskId: string): string {
  return md5HexOf(`selvio-listing-task:${listingTaskId}`);
}

export function exhibitTokenOfBundleAccept(externalBundleRequestId: string): string {
  return md5HexOf(`selvio-bundle-accept:${externalBundleRequestId}`);
}

function exhibitTokenOfRequest({ body }: PlatformRequest): string | null {
  if (body.kind !== PlatformRequestBodyKind.MULTIPART) return null;
  const field = body.formFields.find(({ fieldName }) => fieldName === EXHIBIT_TOKEN_FIELD_NAME);
  return field?.fieldText ?? null;
}
