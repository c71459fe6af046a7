import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { ClaimedTask } from './claimedTaskPolicy.ts';

export enum ReleaseReason {
  LOGGED_OUT = 'LOGGED_OUT',
  TRANSIENT_FAILURE = 'TRANSIENT_FAILURE',
}

export enum ListingTaskFailureKind {
  TRANSIENT = 'TRANSIENT',
  TERMINAL = 'TERMINAL',
}

export type ListingTaskFailure<Kind = ListingTaskFailureKind> = {
  readonly kind: Kind;
  readonly errorNumber: string;
  readonly platformMessage: string | null;
};

export enum ListingTaskReportKind {
  LISTED = 'LISTED',
  RELEASED = 'RELEASED',
  FAILED = 'FAILED',
  UNCERTAIN = 'UNCERTAIN',
  WARNING_HELD = 'WARNING_HELD',
}

export type CreatedListing = {
  readonly externalItemId: string;
  /** The id in the page's address, where the marketplace keeps one apart from the item id. */
  readonly urlId: string | null;
  readonly listedVariantsOnPlatform?: readonly {
    readonly variationId: string;
    readonly externalVariantId: string;
  }[];
};

export type ListingTaskReport =
  | (CreatedListing & { readonly kind: ListingTaskReportKind.LISTED })
  | {
      readonly kind: ListingTaskReportKind.RELEASED;
      readonly release:
        | { readonly reason: ReleaseReason.LOGGED_OUT; readonly lastFailure: null }
        | {
            readonly reason: ReleaseReason.TRANSIENT_FAILURE;
            /** Null where nothing was tried, so that the seller reads of no failure. */
            readonly lastFailure: ListingTaskFailure<ListingTaskFailureKind.TRANSIENT> | null;
          };
    }
  | {
      readonly kind: ListingTaskReportKind.FAILED;
      readonly lastFailure: ListingTaskFailure<ListingTaskFailureKind.TERMINAL>;
    }
  | { readonly kind: ListingTaskReportKind.UNCERTAIN }
  | { readonly kind: ListingTaskReportKind.WARNING_HELD; readonly warningContent: unknown };

export enum ListingTaskSendingOutcomeKind {
  PRODUCT_IMAGE_NOT_FETCHED = 'PRODUCT_IMAGE_NOT_FETCHED',
  NOT_SUCCEEDED_BEFORE_CREATION_REQUEST = 'NOT_SUCCEEDED_BEFORE_CREATION_REQUEST',
  LISTING_CREATED = 'LISTING_CREATED',
  CREATION_REQUEST_NOT_SUCCEEDED = 'CREATION_REQUEST_NOT_SUCCEEDED',
  NOT_KEPT_BEFORE_CREATION_REQUEST = 'NOT_KEPT_BEFORE_CREATION_REQUEST',
}

export type ReceivedWarning = {
  /** The warning as the marketplace gave it, for the seller's answer. */
  readonly content: unknown;
  readonly isDuplicateListingWarning: boolean;
  /** The kind of warning that a seller may consent to in advance. */
  readonly consentableWarningKindCode: string | null;
};

/** What an adapter says of a listing that it was to create. */
export type ListingCreationOutcome =
  | {
      readonly kind: ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST;
      readonly responseTriage: PlatformTriage;
    }
  | (CreatedListing & { readonly kind: ListingTaskSendingOutcomeKind.LISTING_CREATED })
  | {
      readonly kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED;
      readonly responseTriage: PlatformTriage;
      readonly receivedWarning: ReceivedWarning | null;
    }
  | {
      readonly kind: ListingTaskSendingOutcomeKind.NOT_KEPT_BEFORE_CREATION_REQUEST;
      readonly errorNumber: string;
    };

export type ListingTaskSendingOutcome =
  | { readonly kind: ListingTaskSendingOutcomeKind.PRODUCT_IMAGE_NOT_FETCHED }
  | Exclude<
      ListingCreationOutcome,
      { readonly kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED }
    >
  | (Extract<
      ListingCreationOutcome,
      { readonly kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED }
    > & {
      readonly isSentAcceptingWarning: boolean;
      readonly isResentWithSameSubmissionToken: boolean;
    });

export enum CreationRequestSendingHistoryKind {
  NOT_SENT = 'NOT_SENT',
  SENT = 'SENT',
  UNKNOWN_WHETHER_SENT = 'UNKNOWN_WHETHER_SENT',
}

export type CreationRequestSendingHistory =
  | {
      readonly kind:
        | CreationRequestSendingHistoryKind.NOT_SENT
        | CreationRequestSendingHistoryKind.UNKNOWN_WHETHER_SENT;
    }
  | {
      readonly kind: CreationRequestSendingHistoryKind.SENT;
      readonly firstSentAt: Date;
      readonly lastSentAt: Date;
      readonly sentTitle: string;
      readonly earlierSentTitles?: readonly string[];
      readonly firstClaimedAt: Date | null;
      readonly sentImageReferences: readonly string[];
      readonly refusedAsOwnSubmissionAt: Date | null;
    };

/** The marketplace refuses a second listing that carries the same submission token. */
export type DuplicateSubmissionRefusal = {
  readonly confirmedRefusalWindowMilliseconds: number | null;
  readonly isSubmissionTokenKeptAcrossClaims: boolean;
  readonly isRefusedForSameTitleAsLastListing: boolean;
  readonly isRefusedOnlyForOwnSubmission: boolean;
  readonly submissionTokenOf: (request: PlatformRequest) => string | null;
};

export enum ListingFieldValueKind {
  TEXT = 'TEXT',
  NUMBER = 'NUMBER',
  TEXT_OR_NUMBER = 'TEXT_OR_NUMBER',
}

export type RequiredListingField = {
  readonly fieldName: string;
  readonly valueKind: ListingFieldValueKind;
};

/** The marketplace's own fields, such as its category, by name. */
export type ListingFields = Readonly<Record<string, unknown>>;

type ListingVariant = {
  readonly variationId: string;
  readonly variationName: string | null;
  /** Yen. */
  readonly price: number;
  readonly quantity: number;
  readonly skuCode: string | null;
  readonly janCode: string | null;
};

export type ClaimedListingTask = {
  readonly claimedTask: ClaimedTask;
  readonly platformCode: string;
  /** The server's own text, which goes back with the success report. */
  readonly claimedAt: string;
  /** No PC has had it before, so none has sent it, or what was sent is surely not there. */
  readonly isClaimedFirstTime: boolean;
  readonly productId: string;
  readonly imagesToSend: readonly { readonly imagePath: string }[];
  readonly contentToSend: ListingContentToSend;
  readonly isWarningAccepted: boolean;
  readonly isUnattendedListing: boolean;
  readonly shouldAcceptPlatformWarnings: boolean;
  readonly consentedWarningKindCode: string | null;
  readonly platformIsCrossListingSource: boolean;
};

export type ListingContentToSend = {
  readonly variants: readonly (Omit<ListingVariant, 'price'> & {
    readonly price: number | null;
    readonly listingSwitchId: number;
  })[];
  readonly title: string | null;
  readonly description: string | null;
  readonly imagePaths: readonly string[];
  readonly condition: string | null;
  readonly listingFields: ListingFields;
  readonly shippingPayer: string;
  readonly shippingDuration: string;
  readonly shippingOriginPrefecture: string;
};

export type ConditionToSend =
  'NEW' | 'LIKE_NEW' | 'NO_VISIBLE_DAMAGE' | 'SLIGHT_DAMAGE' | 'DAMAGE' | 'POOR';

export type ShippingToSend = {
  readonly payer: 'SELLER' | 'BUYER';
  readonly duration: 'WITHIN_1_2_DAYS' | 'WITHIN_2_3_DAYS' | 'WITHIN_4_7_DAYS';
  readonly originPrefecture: string;
};

export type ImageToSend = {
  readonly fileBytes: Uint8Array;
  readonly contentType: string;
  readonly fileName: string;
  /** 0 is the cover. */
  readonly displayOrder: number;
  /** Written into the picture, so that the listing can be told from others of its title. */
  readonly imageMark?: string;
};

export type SentImage = {
  readonly imageReferenceOnPlatform: string;
  readonly displayOrder: number;
  readonly imageMark?: string;
};

export type ListingToCreate = {
  readonly listingTaskId: string;
  readonly platformAccountId: string;
  readonly title: string;
  readonly description: string;
  readonly condition: ConditionToSend;
  readonly shipping: ShippingToSend;
  readonly listingFields: ListingFields;
  readonly variants: readonly ListingVariant[];
  readonly sentImages: readonly SentImage[];
  readonly shouldAcceptWarnings: boolean;
  readonly previouslySentTitle: string | null;
  readonly claimedAt: Date;
  /** Asked when the creating request's turn has come: the PC may have slept since. */
  readonly isStillToCreate: () => Promise<boolean>;
};
