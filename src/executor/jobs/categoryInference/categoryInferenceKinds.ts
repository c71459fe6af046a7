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
