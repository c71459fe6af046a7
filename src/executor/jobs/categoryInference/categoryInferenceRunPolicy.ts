import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  CategoryInferenceAction,
  CategoryInferenceKind,
  CategoryInferenceNotRecordedReason,
  type CategoryInferenceOutcome,
  CategoryInferenceOutcomeKind,
  type CategoryInferenceRegistrationAnswer,
  CategoryInferenceRegistrationAnswerKind,
  type CategoryInferenceTarget,
  type CategoryInferenceToRegister,
} from '../shared/categoryInferenceKinds.ts';
import { isPassingFailure, isResting, restEndAfterFailure } from '../shared/passingFailures.ts';
import { CategoryInferenceJobErrorNumber } from './categoryInferenceErrorNumber.ts';
import { isRefusedForNow } from './photoInferencePolicy.ts';

type TargetKey = Pick<CategoryInferenceTarget, 'listingSettingId' | 'categoryInferenceInputHash'>;

type Attempts = {
  /** Without those that ended in a passing failure. */
  readonly attemptCount: number;
  readonly passingFailureCount: number;
  readonly restsUntil: Date | null;
  readonly isRetryable: boolean;
  /** Inferred, and not known to have reached the server. */
  readonly unreportedCategoryInference: CategoryInferenceToRegister | null;
};

/** What this launch has tried so far, by listing setting and input. */
export type CategoryInferenceAttempts = ReadonlyMap<string, Attempts>;

export type CategoryInferenceRunProgress = {
  readonly handledTargetCount: number;
  readonly isEveryHandledTargetRegistered: boolean;
  readonly hasInferredTarget: boolean;
};

export const NO_CATEGORY_INFERENCE_ATTEMPTS: CategoryInferenceAttempts = new Map();
export const CATEGORY_INFERENCE_RUN_NOT_STARTED: CategoryInferenceRunProgress = {
  handledTargetCount: 0,
  isEveryHandledTargetRegistered: true,
  hasInferredTarget: false,
};
export const MAX_LISTING_SETTINGS_PER_INFERENCE_RUN = 5;
export const MAX_CATEGORY_INFERENCE_TARGETS_PER_READ = 1000;
export const MAX_INFERENCE_ATTEMPTS_PER_LAUNCH = 2;
export const LISTING_SETTING_INFERENCE_INTERVAL_MILLISECONDS = 800;

/** A marketplace that declares nothing counts as needing a login. */
export function shouldRunCategoryInference(
  requiresLogin: boolean | null,
  isLoggedIn: boolean,
): boolean {
  return isLoggedIn || requiresLogin === false;
}

export function loggedOutOutcome(): CategoryInferenceOutcome {
  return {
    kind: CategoryInferenceOutcomeKind.NOT_RECORDED,
    triedPhotoCount: 0,
    notRecordedReason: CategoryInferenceNotRecordedReason.LOGGED_OUT,
    errorNumber: CategoryInferenceJobErrorNumber.LOGGED_OUT_FOR_CATEGORY_INFERENCE.number,
    triage: null,
  };
}

/** Leaves room for the targets that will be skipped, or they would crowd out the others. */
export function categoryInferenceTargetLimitOf(
  attempts: CategoryInferenceAttempts,
  now: Date,
): number {
  const skipped = [...attempts.values()].filter(
    (one) => actionAfter(one, now) === CategoryInferenceAction.SKIP,
  );
  return Math.min(
    MAX_LISTING_SETTINGS_PER_INFERENCE_RUN + skipped.length,
    MAX_CATEGORY_INFERENCE_TARGETS_PER_READ,
  );
}

export function decideCategoryInferenceAction(
  attempts: CategoryInferenceAttempts,
  target: TargetKey,
  now: Date,
): CategoryInferenceAction {
  return actionAfter(attemptsOf(attempts, target), now);
}

export function attemptsAfterStartingInference(
  attempts: CategoryInferenceAttempts,
  target: TargetKey,
): CategoryInferenceAttempts {
  const earlier = attemptsOf(attempts, target);
  return withAttempts(attempts, target, {
    ...earlier,
    attemptCount: earlier.attemptCount + 1,
    isRetryable: false,
    unreportedCategoryInference: null,
  });
}

export function attemptsAfterInferenceOutcome(
  attempts: CategoryInferenceAttempts,
  target: TargetKey,
  outcome: CategoryInferenceOutcome,
  /** `isJudged`: the marketplace breaks down over this target alone. */
  { isJudged, now }: { readonly isJudged: boolean; readonly now: Date },
): CategoryInferenceAttempts {
  const earlier = attemptsOf(attempts, target);
  if (!isJudged && isPassing(outcome)) {
    return withAttempts(attempts, target, {
      ...earlier,
      attemptCount: earlier.attemptCount - 1,
      passingFailureCount: earlier.passingFailureCount + 1,
      restsUntil: restEndAfterFailure(earlier.passingFailureCount, now),
      isRetryable: true,
    });
  }
  const unreportedCategoryInference = categoryInferenceToRegisterOf(target, outcome);
  return withAttempts(attempts, target, {
    ...earlier,
    isRetryable: unreportedCategoryInference === null,
    unreportedCategoryInference,
  });
}

/** An answer that never came leaves the result to a later run. */
export function attemptsAfterRegistration(
  attempts: CategoryInferenceAttempts,
  target: TargetKey,
  answer: CategoryInferenceRegistrationAnswer,
): CategoryInferenceAttempts {
  return isCategoryInferenceRegistrationDelivered(answer)
    ? withAttempts(attempts, target, {
        ...attemptsOf(attempts, target),
        unreportedCategoryInference: null,
      })
    : attempts;
}

export function unreportedCategoryInferenceOf(
  attempts: CategoryInferenceAttempts,
  target: TargetKey,
): CategoryInferenceToRegister | null {
  return attemptsOf(attempts, target).unreportedCategoryInference;
}

/** An answer without any suggestion is registered, too. */
export function categoryInferenceToRegisterOf(
  { categoryInferenceInputHash, listingSettingId }: TargetKey,
  outcome: CategoryInferenceOutcome,
): CategoryInferenceToRegister | null {
  const key = { listingSettingId, categoryInferenceInputHash };
  switch (outcome.kind) {
    case CategoryInferenceOutcomeKind.HAS_CANDIDATES: {
      const { inferredBrandId, inferredCategoryIds } = outcome;
      return { ...key, inferredCategoryIds, inferredBrandId };
    }
    case CategoryInferenceOutcomeKind.NO_CANDIDATES:
      return { ...key, inferredCategoryIds: [], inferredBrandId: null };
    case CategoryInferenceOutcomeKind.NOT_RECORDED:
      return null;
  }
}

export function isCategoryInferenceRegistrationDelivered({
  kind,
}: CategoryInferenceRegistrationAnswer): boolean {
  return kind !== CategoryInferenceRegistrationAnswerKind.NOT_DELIVERED;
}

export function shouldStopRunAfter(outcome: CategoryInferenceOutcome): boolean {
  return (
    outcome.kind === CategoryInferenceOutcomeKind.NOT_RECORDED &&
    outcome.triage !== null &&
    isRefusedForNow(outcome.triage)
  );
}

export function runProgressAfterHandledTarget(
  progress: CategoryInferenceRunProgress,
  handled: { readonly isRegistered: boolean; readonly isInferred: boolean },
): CategoryInferenceRunProgress {
  return {
    handledTargetCount: progress.handledTargetCount + 1,
    isEveryHandledTargetRegistered: progress.isEveryHandledTargetRegistered && handled.isRegistered,
    hasInferredTarget: progress.hasInferredTarget || handled.isInferred,
  };
}

/** More targets may wait, and nothing speaks against going on. */
export function hasCategoryInferenceRunContinuation(
  progress: CategoryInferenceRunProgress,
): boolean {
  return (
    progress.handledTargetCount >= MAX_LISTING_SETTINGS_PER_INFERENCE_RUN &&
    progress.isEveryHandledTargetRegistered &&
    progress.hasInferredTarget
  );
}

export function checkCategoryInferenceTargetInput(
  categoryInferenceKind: CategoryInferenceKind,
  { imagePaths, listingSettingId, title }: CategoryInferenceTarget,
  componentName: string,
): void {
  const hasInput =
    categoryInferenceKind === CategoryInferenceKind.IMAGE ? imagePaths.length > 0 : Boolean(title);
  if (hasInput) return;
  throw new CallerMistakeError(
    CategoryInferenceJobErrorNumber.CATEGORY_INFERENCE_TARGET_WITHOUT_INPUT,
    { componentName, listingSettingId, categoryInferenceKind },
  );
}

/** The inference may succeed later: a photo was not fetched, or the marketplace has judged nothing. */
function isPassing(outcome: CategoryInferenceOutcome): boolean {
  return (
    outcome.kind === CategoryInferenceOutcomeKind.NOT_RECORDED &&
    (outcome.triage === null || isPassingFailure(outcome.triage))
  );
}

function actionAfter(attempts: Attempts, now: Date): CategoryInferenceAction {
  if (attempts.restsUntil && isResting(attempts.restsUntil, now)) {
    return CategoryInferenceAction.SKIP;
  }
  if (attempts.attemptCount === 0) return CategoryInferenceAction.INFER;
  if (attempts.unreportedCategoryInference) return CategoryInferenceAction.REPORT_UNREPORTED_RESULT;
  return attempts.isRetryable && attempts.attemptCount < MAX_INFERENCE_ATTEMPTS_PER_LAUNCH
    ? CategoryInferenceAction.INFER
    : CategoryInferenceAction.SKIP;
}

function attemptsOf(attempts: CategoryInferenceAttempts, target: TargetKey): Attempts {
  return attempts.get(keyOf(target)) ?? NO_ATTEMPTS;
}

const NO_ATTEMPTS: Attempts = {
  attemptCount: 0,
  passingFailureCount: 0,
  restsUntil: null,
  isRetryable: false,
  unreportedCategoryInference: null,
};

function withAttempts(
  attempts: CategoryInferenceAttempts,
  target: TargetKey,
  changed: Attempts,
): CategoryInferenceAttempts {
  return new Map(attempts).set(keyOf(target), changed);
}

function keyOf({ categoryInferenceInputHash, listingSettingId }: TargetKey): string {
  return `${listingSettingId}:${categoryInferenceInputHash}`;
}
