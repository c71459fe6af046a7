import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';
import type { ReceivedWarning } from './listingTaskRecords.ts';
import type { PageObservationKind, PageSyncObservationKind } from './pageObservationKind.ts';
import type {
  DesiredPageAction,
  PageSyncSendingSide,
  QuantityToSend,
  VariationReading,
} from './pageSyncRecords.ts';

export type AddedVariation = { readonly variationId: string; readonly externalVariantId: string };

export type BundleHold = {
  readonly bundleListingExternalItemId: string;
  readonly isBundleListingSold: boolean;
};

export type PageSyncSendingOutcome =
  | { readonly isSent: true; readonly addedVariations: readonly AddedVariation[] }
  | {
      readonly isSent: false;
      readonly triage: PlatformTriage;
      readonly failedSendingSides: readonly PageSyncSendingSide[];
      /** There exactly when the triage means a warning. */
      readonly receivedWarning: ReceivedWarning | null;
      readonly pageOperationSentBeforeFailure: DesiredPageAction.RESUME | null;
    };

export const SENT_WITHOUT_ADDED_VARIATIONS: PageSyncSendingOutcome = {
  isSent: true,
  addedVariations: [],
};

type NotRead = { readonly isRead: false; readonly triage: PlatformTriage };

export type PageRereadOutcome =
  | {
      readonly isRead: true;
      readonly variationReadings: readonly VariationReading[];
      /** Always there after an ending, which counts only when the page is gone. */
      readonly observationKind?: PageSyncObservationKind;
    }
  | NotRead;

export type PageCheckOutcome =
  | {
      readonly isRead: true;
      readonly observationKind: Exclude<
        PageSyncObservationKind,
        PageObservationKind.HELD_FOR_BUNDLE
      >;
    }
  | {
      readonly isRead: true;
      readonly observationKind: PageObservationKind.HELD_FOR_BUNDLE;
      readonly bundleHold: BundleHold;
    }
  | NotRead;

export enum PageSyncReportKind {
  FINISHED = 'FINISHED',
  RELEASED = 'RELEASED',
  PAGE_OBSERVED = 'PAGE_OBSERVED',
}

export enum PageSyncReleaseReason {
  LOGGED_OUT = 'LOGGED_OUT',
  TRANSIENT_FAILURE = 'TRANSIENT_FAILURE',
  AUTHENTICATION_FAILURE = 'AUTHENTICATION_FAILURE',
}

export enum PageSyncTaskFailureKind {
  TRANSIENT = 'TRANSIENT',
  AUTHENTICATION = 'AUTHENTICATION',
}

export enum ContentIssueState {
  AWAITING_REPLY = 'AWAITING_REPLY',
  REJECTED_BY_PLATFORM = 'REJECTED_BY_PLATFORM',
}

export type ContentIssue = {
  readonly state: ContentIssueState;
  readonly errorNumber: string;
  readonly platformErrorCode: string | null;
  readonly platformMessage: string | null;
};

export type PageSyncLastFailure = {
  readonly failureKind: PageSyncTaskFailureKind;
  readonly errorNumber: string;
  readonly platformMessage: string | null;
};

type PageOperation = DesiredPageAction.END | DesiredPageAction.RESUME;

export type PageSyncReport =
  | {
      readonly kind: PageSyncReportKind.FINISHED;
      readonly shouldSendAgain: boolean;
      readonly sentPageOperation: PageOperation | null;
      readonly sentQuantities: readonly QuantityToSend[];
      readonly isContentSent: boolean;
      readonly pricesReadBeforeSending:
        | readonly { readonly variationId: string; readonly price: number }[]
        | null;
      readonly listingFieldsReadBeforeSending: Readonly<Record<string, unknown>> | null;
      readonly contentIssue: ContentIssue | null;
      readonly addedVariations: readonly AddedVariation[];
      readonly removedVariationIds: readonly string[];
    }
  | {
      readonly kind: PageSyncReportKind.RELEASED;
      readonly releaseReason: PageSyncReleaseReason;
      readonly lastFailure: PageSyncLastFailure | null;
      readonly sentPageOperation: PageOperation | null;
    }
  | {
      readonly kind: PageSyncReportKind.PAGE_OBSERVED;
      readonly observationKind: PageObservationKind.ABSENT | PageObservationKind.SOLD;
    }
  | {
      readonly kind: PageSyncReportKind.PAGE_OBSERVED;
      readonly observationKind: PageObservationKind.HELD_FOR_BUNDLE;
      readonly bundleHold: BundleHold;
    };
