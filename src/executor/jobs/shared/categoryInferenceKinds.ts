import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';

/** What a marketplace infers categories from. */
export enum CategoryInferenceKind {
  IMAGE = 'IMAGE',
  TITLE = 'TITLE',
}

export enum CategoryInferenceTargetsAnswerKind {
  READ = 'READ',
  PLATFORM_ACCOUNT_ABSENT = 'PLATFORM_ACCOUNT_ABSENT',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export enum CategoryInferenceRegistrationAnswerKind {
  REGISTERED = 'REGISTERED',
  SKIPPED = 'SKIPPED',
  REFUSED = 'REFUSED',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export enum CategoryInferenceOutcomeKind {
  HAS_CANDIDATES = 'HAS_CANDIDATES',
  NO_CANDIDATES = 'NO_CANDIDATES',
  NOT_RECORDED = 'NOT_RECORDED',
}

export enum CategoryInferenceNotRecordedReason {
  PHOTO_NOT_FETCHED = 'PHOTO_NOT_FETCHED',
  PLATFORM_CALL_FAILED = 'PLATFORM_CALL_FAILED',
  LOGGED_OUT = 'LOGGED_OUT',
}

export enum CategoryInferenceAction {
  INFER = 'INFER',
  REPORT_UNREPORTED_RESULT = 'REPORT_UNREPORTED_RESULT',
  SKIP = 'SKIP',
}

/** What one try with one photo came to. */
export enum PhotoTrialKind {
  HAS_CANDIDATES = 'HAS_CANDIDATES',
  NO_CANDIDATES = 'NO_CANDIDATES',
  PHOTO_NOT_FETCHED = 'PHOTO_NOT_FETCHED',
  PLATFORM_CALL_FAILED = 'PLATFORM_CALL_FAILED',
}

/** A listing setting whose category the server wants inferred. */
export type CategoryInferenceTarget = {
  readonly listingSettingId: string;
  readonly productId: string;
  /** Changes with what is inferred from. */
  readonly categoryInferenceInputHash: string;
  /** In their order on display. */
  readonly imagePaths: readonly string[];
  readonly title: string | null;
};

export type CategoryInferenceTargetsAnswer =
  | {
      readonly kind: CategoryInferenceTargetsAnswerKind.READ;
      /** Null where nothing is inferred. */
      readonly categoryInferenceKind: CategoryInferenceKind | null;
      readonly categoryInferenceTargets: readonly CategoryInferenceTarget[];
    }
  | {
      readonly kind: Exclude<
        CategoryInferenceTargetsAnswerKind,
        CategoryInferenceTargetsAnswerKind.READ
      >;
    };

export type CategoryInferenceToRegister = {
  readonly listingSettingId: string;
  readonly categoryInferenceInputHash: string;
  /** Empty when the marketplace has nothing to suggest. */
  readonly inferredCategoryIds: readonly string[];
  readonly inferredBrandId: string | null;
};

export type CategoryInferenceRegistrationAnswer =
  | {
      readonly kind: CategoryInferenceRegistrationAnswerKind.REFUSED;
      readonly errorNumber: string;
    }
  | {
      readonly kind: Exclude<
        CategoryInferenceRegistrationAnswerKind,
        CategoryInferenceRegistrationAnswerKind.REFUSED
      >;
    };

export type PhotoTrial =
  | {
      readonly kind: PhotoTrialKind.HAS_CANDIDATES;
      readonly inferredCategoryIds: readonly string[];
      readonly inferredBrandId: string | null;
    }
  | { readonly kind: PhotoTrialKind.NO_CANDIDATES | PhotoTrialKind.PHOTO_NOT_FETCHED }
  | { readonly kind: PhotoTrialKind.PLATFORM_CALL_FAILED; readonly triage: PlatformTriage };

export type CategoryInferenceOutcome = { readonly triedPhotoCount: number } & (
  | {
      readonly kind: CategoryInferenceOutcomeKind.HAS_CANDIDATES;
      readonly inferredCategoryIds: readonly string[];
      readonly inferredBrandId: string | null;
    }
  | { readonly kind: CategoryInferenceOutcomeKind.NO_CANDIDATES }
  | {
      readonly kind: CategoryInferenceOutcomeKind.NOT_RECORDED;
      readonly notRecordedReason: CategoryInferenceNotRecordedReason;
      readonly errorNumber: string;
      readonly triage: PlatformTriage | null;
    }
);
