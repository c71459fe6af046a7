import type { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { SnapshotRefreshStatusesOnScreen } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';

type PlatformName = { readonly platformCode: string; readonly platformName: string };

export type ImportScreenSetup = {
  /** In the seller's order, which the whole screen keeps. */
  readonly platforms: readonly PlatformName[];
  readonly platformAccounts: readonly {
    readonly platformAccountId: number;
    readonly platformCode: string;
    readonly displayName: string | null;
  }[];
};

export enum SnapshotListingState {
  OPEN = 'OPEN',
  PAUSED = 'PAUSED',
}

export enum SnapshotSearchKind {
  EVERYTHING = 'EVERYTHING',
  TEXT = 'TEXT',
  PAGE_URL = 'PAGE_URL',
  /** The address of an item page that holds no item id. */
  UNSEARCHABLE_PAGE_URL = 'UNSEARCHABLE_PAGE_URL',
}

export enum DifferingAttribute {
  MANAGEMENT_NUMBER = 'MANAGEMENT_NUMBER',
  COLOR = 'COLOR',
  QUANTITY = 'QUANTITY',
  PRODUCT_CODE = 'PRODUCT_CODE',
}

export enum TitleMatch {
  SAME = 'SAME',
  HEAD_SAME = 'HEAD_SAME',
  WORDS_CONTAINED = 'WORDS_CONTAINED',
}

/** All of a group or none of it. */
type AllOrNone<Fields> = Fields | { readonly [Name in keyof Fields]?: undefined };

/** A listing as the executor last read it on its marketplace. */
export type ListingSnapshot = {
  readonly listingSnapshotId: number;
  readonly platformAccountId: number;
  readonly platformCode: string;
  readonly externalItemId: string;
  readonly title: string;
  /** Yen. */
  readonly price: number;
  readonly firstImageUrl: string | null;
  readonly platformListedAt: Date | null;
  readonly listingState: SnapshotListingState;
  readonly isImported: boolean;
  readonly similarExistingProducts: readonly SimilarExistingProduct[];
  readonly similarListingSnapshots: readonly SimilarListingSnapshot[];
} & AllOrNone<{
  readonly isImportInProgress: boolean;
  readonly nearCertainSameItemListingSnapshotId: number | null;
  readonly similarExistingProductCount: number;
}>;

export type SimilarExistingProduct = {
  readonly productId: number;
  readonly name: string;
  readonly similarity: number;
  readonly isPreviouslyLinkedProduct: boolean;
  readonly differingAttributes: readonly DifferingAttribute[];
} & AllOrNone<{
  readonly coverImageUrl: string | null;
  readonly price: number;
  readonly isPriceSame: boolean;
  readonly stockQuantity: number;
  readonly variationCount: number;
  readonly listedPlatformCodes: readonly string[];
  readonly titleMatch: TitleMatch | null;
}>;

export type SimilarListingSnapshot = {
  readonly listingSnapshotId: number;
  readonly similarity: number;
  readonly differingAttributes: readonly DifferingAttribute[];
} & AllOrNone<{
  readonly platformAccountId: number;
  readonly platformCode: string;
  readonly externalItemId: string;
  readonly title: string;
  readonly price: number;
  readonly firstImageUrl: string | null;
  readonly listingState: SnapshotListingState;
  readonly isImported: boolean;
  readonly titleMatch: TitleMatch | null;
  readonly isPriceSame: boolean;
}>;

export enum SimilarCandidateCheckState {
  CHECKED = 'CHECKED',
  CHECKING = 'CHECKING',
  DELAYED = 'DELAYED',
}

/** The server's search for products and listings that are the same thing. */
export type SimilarCandidateCheck = {
  readonly state: SimilarCandidateCheckState;
  readonly errorNumber: string | null;
  readonly requestedRevision: number | null;
  readonly indexedThroughListingSnapshotId: number | null;
};

export type ListingSnapshotList = {
  readonly searchKind: SnapshotSearchKind;
  readonly listingSnapshots: readonly ListingSnapshot[];
  readonly similarCandidateCheck: SimilarCandidateCheck;
};

export type ImportScreenFacts = {
  readonly setup: ImportScreenSetup;
  readonly snapshots: ListingSnapshotList;
  /** Null where this screen can't have the lists read. */
  readonly readingStatusByAccountId: SnapshotRefreshStatusesOnScreen | null;
  readonly hostKind: ScreenHostKind;
  readonly reportedLoginByPlatformCode: ReadonlyMap<
    string,
    { readonly loginStatus: LoginStatus | null }
  >;
};

/** Unknown marketplaces come last. */
export function platformOrderOf(platforms: readonly PlatformName[], platformCode: string): number {
  const index = platforms.findIndex((platform) => platform.platformCode === platformCode);
  return index === -1 ? platforms.length : index;
}

/** The listing and what would be gathered with it into one product. */
export function proposedBundleGroupOf(
  listing: ListingSnapshot,
  shownListings: readonly ListingSnapshot[],
): readonly ListingSnapshot[] {
  const similarIds = new Set(
    listing.similarListingSnapshots.map(({ listingSnapshotId }) => listingSnapshotId),
  );
  return [
    listing,
    ...shownListings.filter(
      ({ isImported, isImportInProgress, listingSnapshotId }) =>
        similarIds.has(listingSnapshotId) && !isImported && !isImportInProgress,
    ),
  ];
}
