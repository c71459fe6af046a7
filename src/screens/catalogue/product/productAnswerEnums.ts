// What the seller and the server answer each other about a product. All values are the server's.

/** How the AI writing of a product's name and description ended. */
export enum AiGenerationOutcome {
  GENERATED = 'GENERATED',
  FAILED = 'FAILED',
  /** A newer request took its place. */
  SUPERSEDED = 'SUPERSEDED',
}

export enum AiTitleShorteningOutcome {
  SAVED = 'SAVED',
  NOT_SAVED = 'NOT_SAVED',
}

/** How a marketplace's listing fields hold the chosen details of a category. */
export enum CategoryAttributeListingFieldForm {
  ATTRIBUTE_SELECTIONS = 'ATTRIBUTE_SELECTIONS',
  SPEC_SELECTIONS = 'SPEC_SELECTIONS',
  ATTRIBUTE_CHOICE_MAP = 'ATTRIBUTE_CHOICE_MAP',
}

export enum CategoryAttributeSource {
  INDIVIDUAL = 'INDIVIDUAL',
  SELLER_DEFAULT = 'SELLER_DEFAULT',
  CATEGORY_STANDARD = 'CATEGORY_STANDARD',
}

/** Whether another marketplace has the value that was saved for this one. */
export enum ReflectionOutcome {
  REFLECTABLE = 'REFLECTABLE',
  /** Several values have that name. */
  AMBIGUOUS = 'AMBIGUOUS',
  NO_MATCH = 'NO_MATCH',
  /** Its choices depend on a field that isn't set there. */
  WAITING_FOR_FIELD = 'WAITING_FOR_FIELD',
  /** With what is chosen there, the field doesn't exist. */
  FIELD_NOT_USED = 'FIELD_NOT_USED',
}

/** What the other marketplace's field holds now. */
export enum TargetValueState {
  EMPTY = 'EMPTY',
  /** The seller chose that it has none. */
  NONE_CHOSEN = 'NONE_CHOSEN',
  SAME_VALUE = 'SAME_VALUE',
  OTHER_VALUE = 'OTHER_VALUE',
}

/** Why a variation whose stock was restored isn't listed where the seller chose to list it. */
export enum ListingExclusionReason {
  ALREADY_ON_SALE = 'ALREADY_ON_SALE',
  LISTING_TASK_CANNOT_EXIST = 'LISTING_TASK_CANNOT_EXIST',
  LISTING_IN_PROGRESS = 'LISTING_IN_PROGRESS',
}

export enum DeletionMethod {
  PURGE = 'PURGE',
  /** The records of its sales remain. */
  MARK_DELETED = 'MARK_DELETED',
}

export enum AttentionQuestionKind {
  /** The marketplace returned a warning before listing. */
  LISTING_TASK_WARNING = 'LISTING_TASK_WARNING',
  /** The marketplace returned a warning as changed content was sent to an item. */
  PAGE_CONTENT_WARNING = 'PAGE_CONTENT_WARNING',
  UNCERTAIN_LISTING = 'UNCERTAIN_LISTING',
  SALE_CANCELLATION = 'SALE_CANCELLATION',
}

export enum WarningAnswerChoice {
  SEND_AS_IS = 'SEND_AS_IS',
  WITHHOLD = 'WITHHOLD',
}

export enum UncertainListingResolutionChoice {
  RELIST = 'RELIST',
  LINK_LISTING = 'LINK_LISTING',
  WITHDRAW = 'WITHDRAW',
}

/** What a buyer's request to buy several items together waits for. */
export enum BundleRequestQuestionKind {
  REPLY_AWAITED = 'REPLY_AWAITED',
  /** Which item the bundle is sold as, and what is in it. */
  PAGE_CONFIRMATION_AWAITED = 'PAGE_CONFIRMATION_AWAITED',
}

export enum PriceMismatchResolutionChoice {
  REVERT_TO_SELVIO_PRICE = 'REVERT_TO_SELVIO_PRICE',
  COPY_PLATFORM_PRICE = 'COPY_PLATFORM_PRICE',
}

export enum ListingFieldMismatchResolutionChoice {
  MATCH_PLATFORM_TO_SELVIO = 'MATCH_PLATFORM_TO_SELVIO',
  IMPORT_TO_SELVIO = 'IMPORT_TO_SELVIO',
}
