import type { ListedTimeRange } from '#executor/jobs/ownListingSearch/listingSearchWindow.ts';
import type { PageObservationKind } from '#executor/jobs/pageObservationKind.ts';
import type { BundleHold } from '#executor/jobs/pageSync/pageSyncReport.ts';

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
