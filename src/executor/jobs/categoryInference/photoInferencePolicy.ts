import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { CategoryCandidates } from '#executor/jobs/adapterPorts/researchPorts.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  CategoryInferenceNotRecordedReason,
  type CategoryInferenceOutcome,
  CategoryInferenceOutcomeKind,
  type PhotoTrial,
  PhotoTrialKind,
} from '../shared/categoryInferenceKinds.ts';
import { CategoryInferenceJobErrorNumber } from './categoryInferenceErrorNumber.ts';

export const PHOTO_INFERENCE_INTERVAL_MILLISECONDS = 250;

export type PhotoInferenceProgress = {
  readonly photoCountToTry: number;
  readonly triedPhotoCount: number;
  readonly firstFailedTrial: PhotoTrial | null;
};

export type PhotoInferenceStep =
  | { readonly isSettled: true; readonly outcome: CategoryInferenceOutcome }
  | { readonly isSettled: false; readonly progress: PhotoInferenceProgress };

export function startPhotoInference(
  imagePathCount: number,
  maxImagesToTry: number,
): PhotoInferenceProgress {
  if (!Number.isInteger(maxImagesToTry) || maxImagesToTry < 1) {
    throw new CallerMistakeError(
      CategoryInferenceJobErrorNumber.MAX_IMAGES_TO_TRY_NOT_POSITIVE_INTEGER,
      { maxImagesToTry },
    );
  }
  return {
    photoCountToTry: Math.min(imagePathCount, maxImagesToTry),
    triedPhotoCount: 0,
    firstFailedTrial: null,
  };
}

export function photoTrialOf(outcome: PlatformCallOutcome<CategoryCandidates>): PhotoTrial {
  if (!outcome.isSucceeded) {
    return { kind: PhotoTrialKind.PLATFORM_CALL_FAILED, triage: outcome.triage };
  }
  const { candidateBrandIds, inferredCategoryIds } = outcome.succeededValue;
  return inferredCategoryIds.length === 0
    ? { kind: PhotoTrialKind.NO_CANDIDATES }
    : {
        kind: PhotoTrialKind.HAS_CANDIDATES,
        inferredCategoryIds: [...new Set(inferredCategoryIds)],
        inferredBrandId: inferredBrandIdOf(candidateBrandIds),
      };
}

/** Only a brand that all candidates agree on. */
export function inferredBrandIdOf(candidateBrandIds: readonly (string | null)[]): string | null {
  const [brandId, ...others] = new Set(candidateBrandIds);
  return brandId === undefined || others.length > 0 ? null : brandId;
}

export function nextPhotoInferenceStep(
  progress: PhotoInferenceProgress,
  trial: PhotoTrial,
): PhotoInferenceStep {
  const triedPhotoCount = progress.triedPhotoCount + 1;
  const isSettledByTrial =
    trial.kind === PhotoTrialKind.HAS_CANDIDATES ||
    (trial.kind === PhotoTrialKind.PLATFORM_CALL_FAILED && isRefusedForNow(trial.triage));
  if (isSettledByTrial) return { isSettled: true, outcome: outcomeOf(trial, triedPhotoCount) };
  const failedTrial = trial.kind === PhotoTrialKind.NO_CANDIDATES ? null : trial;
  const nextProgress = {
    ...progress,
    triedPhotoCount,
    firstFailedTrial: progress.firstFailedTrial ?? failedTrial,
  };
  return triedPhotoCount >= progress.photoCountToTry
    ? { isSettled: true, outcome: outcomeAfterAllPhotos(nextProgress) }
    : { isSettled: false, progress: nextProgress };
}

/** No candidates are only recorded when every photo was really tried. */
export function outcomeAfterAllPhotos({
  firstFailedTrial,
  triedPhotoCount,
}: PhotoInferenceProgress): CategoryInferenceOutcome {
  return outcomeOf(firstFailedTrial ?? { kind: PhotoTrialKind.NO_CANDIDATES }, triedPhotoCount);
}

export function outcomeWithoutPhotoUrls(): CategoryInferenceOutcome {
  return outcomeOf({ kind: PhotoTrialKind.PHOTO_NOT_FETCHED }, 0);
}

export function titleInferenceOutcomeOf(
  outcome: PlatformCallOutcome<CategoryCandidates>,
): CategoryInferenceOutcome {
  return outcomeOf(photoTrialOf(outcome), 0);
}

/** The marketplace would answer the next request the same. */
export function isRefusedForNow({ meaning }: PlatformTriage): boolean {
  return (
    meaning === PlatformResponseMeaning.AUTHENTICATION ||
    meaning === PlatformResponseMeaning.RATE_LIMITED
  );
}

function outcomeOf(trial: PhotoTrial, triedPhotoCount: number): CategoryInferenceOutcome {
  switch (trial.kind) {
    case PhotoTrialKind.HAS_CANDIDATES:
      return { ...trial, kind: CategoryInferenceOutcomeKind.HAS_CANDIDATES, triedPhotoCount };
    case PhotoTrialKind.NO_CANDIDATES:
      return { kind: CategoryInferenceOutcomeKind.NO_CANDIDATES, triedPhotoCount };
    case PhotoTrialKind.PHOTO_NOT_FETCHED:
      return {
        kind: CategoryInferenceOutcomeKind.NOT_RECORDED,
        triedPhotoCount,
        notRecordedReason: CategoryInferenceNotRecordedReason.PHOTO_NOT_FETCHED,
        errorNumber: CategoryInferenceJobErrorNumber.PHOTO_NOT_FETCHED_WITHOUT_CANDIDATES.number,
        triage: null,
      };
    case PhotoTrialKind.PLATFORM_CALL_FAILED:
      return {
        kind: CategoryInferenceOutcomeKind.NOT_RECORDED,
        triedPhotoCount,
        notRecordedReason: CategoryInferenceNotRecordedReason.PLATFORM_CALL_FAILED,
        errorNumber: trial.triage.errorNumber,
        triage: trial.triage,
      };
  }
}
