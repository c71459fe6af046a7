import type { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import type { ListedTimeRange } from './listingSearchWindow.ts';
import type { PageObservationKind } from './pageObservationKind.ts';
import type { BundleHold } from './pageSyncReport.ts';
import type { CandidateCountKind } from './uncertainListingSearch.ts';

export enum ReconcileListKind {
  SELLING = 'SELLING',
  DRAFTS = 'DRAFTS',
  CLOSED_UNSOLD = 'CLOSED_UNSOLD',
}

export enum PriceSetBySellerConfirmation {
  CONFIRMED = 'CONFIRMED',
  UNCONFIRMED = 'UNCONFIRMED',
}

export enum ExpiryTimeClueKind {
  END_TIME = 'END_TIME',
  SECONDS_LEFT = 'SECONDS_LEFT',
}

type ExpiryTimeClue =
  | { readonly kind: ExpiryTimeClueKind.END_TIME; readonly endTime: Date }
  | { readonly kind: ExpiryTimeClueKind.SECONDS_LEFT; readonly secondsLeft: number };

export type ObservedPrice = {
  readonly externalVariantId: string;
  readonly price: number;
  readonly priceSetBySellerConfirmation?: PriceSetBySellerConfirmation;
};

/** As far as the marketplace tells it. */
export type ShippingRead = {
  readonly payer: string | null;
  readonly duration: string | null;
  readonly originPrefecture: string | null;
};

export const SHIPPING_NOT_READ: ShippingRead = {
  payer: null,
  duration: null,
  originPrefecture: null,
};

export type ReconcileListingSeen = {
  readonly externalItemId: string;
  readonly observationKind: PageObservationKind;
  readonly observedPrices: readonly ObservedPrice[];
  readonly reactionIndicators: {
    readonly likeCount: number | null;
    readonly viewCount: number | null;
    readonly commentCount: number | null;
  } | null;
  readonly expiryTimeClue: ExpiryTimeClue | null;
  readonly title: string;
  readonly listedTimeRange: ListedTimeRange | null;
  readonly imageReferencesOnPlatform: readonly string[] | null;
  readonly urlId?: string;
};

export type ClosedListingSeen = { readonly externalItemId: string; readonly endedAt: Date };

export type PageLookupTarget = {
  readonly externalItemId: string;
  readonly urlId: string | null;
  readonly needsSentShippingLookup?: boolean;
};

type LookedUpPageState =
  | {
      readonly observationKind: Exclude<
        PageObservationKind,
        PageObservationKind.ENDED_PUBLIC_PAGE | PageObservationKind.HELD_FOR_BUNDLE
      >;
    }
  | {
      readonly observationKind: PageObservationKind.ENDED_PUBLIC_PAGE;
      readonly endedPublicPage: {
        readonly endedAt: Date;
        readonly hasBids: boolean;
        readonly isCancelled: boolean;
      };
    }
  | {
      readonly observationKind: PageObservationKind.HELD_FOR_BUNDLE;
      readonly bundleHold: BundleHold;
    };

export type LookedUpPage = {
  readonly pageState: LookedUpPageState;
  readonly observedPrices: readonly ObservedPrice[];
  readonly expiryTimeClue: ExpiryTimeClue | null;
  readonly crossListingMark: boolean | null;
  readonly observedListingFields: Readonly<Record<string, unknown>> | null;
  readonly observedShipping: ShippingRead;
  readonly listingDetails?: {
    readonly title: string | null;
    readonly description: string | null;
    readonly condition: string | null;
    readonly shipping: ShippingRead;
    readonly listedAt: Date | null;
  };
  readonly bundleSourceExternalItemIds?: readonly string[];
};

export enum DraftOriginKind {
  ORIGINAL_LISTING = 'ORIGINAL_LISTING',
  NEVER_LISTED = 'NEVER_LISTED',
}

export type DraftOrigin =
  | { readonly kind: DraftOriginKind.ORIGINAL_LISTING; readonly externalItemId: string }
  | { readonly kind: DraftOriginKind.NEVER_LISTED };

export type DraftSeen = {
  readonly draftUrlId: string;
  readonly title: string;
  /** Null for a draft that was never opened. */
  readonly knownOrigin: DraftOrigin | null;
  readonly isNewSinceLastReading: boolean;
};

export type DraftList = {
  readonly draftsSeen: readonly DraftSeen[];
  readonly isWholeList: boolean;
};

export enum WatchedTradeState {
  IN_PROGRESS = 'IN_PROGRESS',
  COMPLETED = 'COMPLETED',
  CANCELLED = 'CANCELLED',
}

/** One list that the server gives out to be read. */
export type ReconcileAssignment = {
  readonly platformAccountId: string;
  readonly reconcileListKind: ReconcileListKind;
  /** The server's own text, which goes back with every report. */
  readonly readStartedAt: string;
  readonly nextPagePosition?: string;
};

/** Nobody knows whether its creation request made a listing. */
export type UncertainListingTask = {
  readonly listingTaskId: string;
  readonly claimedAt: Date;
  readonly sentTitle: string | null;
};

export type EndedListingCleanupCandidate = {
  readonly externalItemId: string;
  readonly endedAt: Date;
};

export type UncertainListingSearchReport = {
  readonly listingTaskId: string;
  readonly candidateCount: Exclude<CandidateCountKind, CandidateCountKind.NONE>;
  readonly candidateExternalItemIds: readonly string[];
  readonly shouldLeaveCandidatesToSeller: boolean;
};

export enum ReconcileServerAnswerKind {
  ANSWERED = 'ANSWERED',
  SKIPPED = 'SKIPPED',
  REFUSED = 'REFUSED',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export enum ReconcileReportSourceKind {
  LIST_PAGE = 'LIST_PAGE',
  PAGE_LOOKUP = 'PAGE_LOOKUP',
}

/** Null is what the source doesn't tell. */
export type ReconcilePageObservation = Pick<
  ReconcileListingSeen,
  'externalItemId' | 'observationKind' | 'observedPrices' | 'reactionIndicators' | 'expiryTimeClue'
> &
  Pick<LookedUpPage, 'crossListingMark' | 'observedListingFields'> & {
    readonly endedPublicPage: {
      readonly endedAt: Date;
      readonly hasBids: boolean;
      readonly isCancelled: boolean;
    } | null;
    readonly observedShipping: ShippingRead | null;
    readonly listedAt: Date | null;
    readonly urlId: string | null;
    readonly listingDetails: {
      readonly title: string | null;
      readonly description: string | null;
      readonly price: number | null;
      readonly condition: string | null;
      readonly shipping: ShippingRead;
    } | null;
    readonly observedTradeStates: readonly {
      readonly externalSaleId: string;
      readonly tradeState: WatchedTradeState;
    }[];
    readonly bundleHold?: BundleHold;
    readonly bundleSourceExternalItemIds?: readonly string[];
  };

export type ReconcileObservationReport = Pick<
  ReconcileAssignment,
  'platformAccountId' | 'reconcileListKind' | 'readStartedAt'
> & {
  readonly canMarkPriceSetBySeller?: true;
  readonly sourceKind: ReconcileReportSourceKind;
  readonly nextPagePosition?: string;
  readonly pageObservations: readonly ReconcilePageObservation[];
  readonly uncertainListingSearchReports: readonly UncertainListingSearchReport[];
  readonly bundleCandidateItemIdsWithUnreadableDetails: readonly string[];
  readonly awaitingUrlIdsLookedUp: readonly string[];
};

export enum PageLookupOutcomeKind {
  STATE_READ = 'STATE_READ',
  STATE_NOT_READ = 'STATE_NOT_READ',
}

export type PageLookupOutcome =
  | {
      readonly kind: PageLookupOutcomeKind.STATE_READ;
      readonly observationKind: PageObservationKind;
    }
  | {
      readonly kind: PageLookupOutcomeKind.STATE_NOT_READ;
      readonly responseMeaning: PlatformResponseMeaning;
    };
