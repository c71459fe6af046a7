import type {
  ClosedListingSeen,
  DraftList,
  DraftOrigin,
  LookedUpPage,
  PageLookupTarget,
  ReconcileListingSeen,
  ReconcileListKind,
  WatchedTradeState,
} from '../shared/reconcileRecords.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';

/** Page positions are the adapter's own texts. Null asks for the first page, and follows the last one. */
export type ReconcileListPageReadingPort = {
  readonly readReconcileListPage: (pagePosition: string | null) => Promise<
    PlatformCallOutcome<{
      readonly listingsSeen: readonly ReconcileListingSeen[];
      readonly nextPagePosition: string | null;
    }>
  >;
};

export type DraftSearchPort = {
  readonly hasDraftListBeenRead: () => Promise<boolean>;
  readonly readDraftList: () => Promise<PlatformCallOutcome<DraftList>>;
  readonly openDraft: (draftUrlId: string) => Promise<PlatformCallOutcome<DraftOrigin>>;
};

export type ClosedListCleanupPort = {
  readonly readClosedUnsoldListPage: (pagePosition: string | null) => Promise<
    PlatformCallOutcome<{
      readonly closedListingsSeen: readonly ClosedListingSeen[];
      readonly nextPagePosition: string | null;
    }>
  >;
  /** Never fails; the adapter logs what it could not delete. */
  readonly deleteFromClosedList: (externalItemId: string) => Promise<void>;
};

export type WatchedTradeReadingPort = {
  readonly readTradesInProgress: () => Promise<
    PlatformCallOutcome<ReadonlyMap<string, WatchedTradeState>>
  >;
  readonly readTradeState: (
    externalSaleId: string,
  ) => Promise<PlatformCallOutcome<WatchedTradeState>>;
};

export type ReconcileReadingPort = {
  readonly listPageReadings: {
    readonly [ReconcileListKind.SELLING]: ReconcileListPageReadingPort | null;
    readonly [ReconcileListKind.DRAFTS]: DraftSearchPort | null;
  };
  readonly closedListCleanup: ClosedListCleanupPort | null;
  readonly watchedTradeReading: WatchedTradeReadingPort | null;
  readonly lookUpPage: (page: PageLookupTarget) => Promise<PlatformCallOutcome<LookedUpPage>>;
};
