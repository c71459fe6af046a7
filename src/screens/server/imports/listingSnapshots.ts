import * as z from 'zod/mini';
import type { LoginStatus } from '#executor/jobs/shared/loginStatePolicy.ts';
import type { SnapshotRefreshStatusesOnScreen } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import {
  allOrNone,
  listOf,
  type RecordOf,
  record,
  time,
} from '#shared/serverClient/serverRecords.ts';

type PlatformName = { readonly platformCode: string; readonly platformName: string };

export type ImportScreenSetup = {
  /** In the seller's order, which the whole screen keeps. */
  readonly platforms: readonly PlatformName[];
  readonly platformAccounts: readonly {
    readonly platformAccountId: number;
    readonly platformCode: string;
    readonly displayName: string | null;
  }[];
  /** The seller has chosen them, and nobody reads them before their account is added. */
  readonly platformsWithoutAccount?: readonly PlatformName[];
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

export enum SimilarCandidateCheckState {
  CHECKED = 'CHECKED',
  CHECKING = 'CHECKING',
  DELAYED = 'DELAYED',
}

const LISTING = {
  platformAccountId: z.int(),
  platformCode: z.string(),
  externalItemId: z.string(),
  title: z.string(),
  /** Yen. */
  price: z.int(),
  listingState: z.enum(SnapshotListingState),
};

const similarExistingProduct = z.intersection(
  record({
    productId: z.int(),
    name: z.string(),
    isPreviouslyLinkedProduct: z.boolean(),
    differingAttributes: listOf(z.enum(DifferingAttribute)),
  }),
  allOrNone('price', {
    price: z.int(),
    coverImageUrl: z.nullable(z.string()),
    stockQuantity: z.int(),
    listedPlatformCodes: listOf(z.string()),
    titleMatch: z.nullable(z.enum(TitleMatch)),
  }),
);

const similarListingSnapshot = z.intersection(
  record({ listingSnapshotId: z.int() }),
  allOrNone('external_item_id', {
    ...LISTING,
    firstImageUrl: z.nullable(z.string()),
    isImported: z.boolean(),
    titleMatch: z.nullable(z.enum(TitleMatch)),
  }),
);

/** A listing as the executor last read it on its marketplace. */
const listingSnapshot = z.intersection(
  record({
    ...LISTING,
    listingSnapshotId: z.int(),
    firstImageUrl: z.nullable(z.string()),
    platformListedAt: z.nullable(time),
    isImported: z.boolean(),
    similarExistingProducts: listOf(similarExistingProduct),
    similarListingSnapshots: listOf(similarListingSnapshot),
  }),
  allOrNone('is_import_in_progress', {
    isImportInProgress: z.boolean(),
    nearCertainSameItemListingSnapshotId: z.nullable(z.int()),
  }),
);

/** The server's search for products and listings that are the same thing. */
export const similarCandidateCheck = record({
  state: z.enum(SimilarCandidateCheckState),
  errorNumber: z.nullable(z.string()),
  requestedRevision: z.nullable(z.int()),
  indexedThroughListingSnapshotId: z.nullable(z.int()),
});

export const listingSnapshotList = record({
  searchKind: z.enum(SnapshotSearchKind),
  listingSnapshots: listOf(listingSnapshot),
  similarCandidateCheck,
});

/** Listings that may be a product, though Selvio doesn't know them as such. */
export const linkCandidates = record({
  searchKind: z.enum(SnapshotSearchKind),
  linkCandidates: listOf(
    record({
      ...LISTING,
      listingSnapshotId: z.int(),
      isPreviouslyLinkedListing: z.boolean(),
      differingAttributes: listOf(z.enum(DifferingAttribute)),
    }),
  ),
});

export type ListingSnapshotList = RecordOf<typeof listingSnapshotList>;
export type ListingSnapshot = RecordOf<typeof listingSnapshot>;
export type SimilarExistingProduct = RecordOf<typeof similarExistingProduct>;
export type SimilarListingSnapshot = RecordOf<typeof similarListingSnapshot>;
export type SimilarCandidateCheck = RecordOf<typeof similarCandidateCheck>;
export type LinkCandidates = RecordOf<typeof linkCandidates>;
export type LinkCandidate = LinkCandidates['linkCandidates'][number];

export type ImportScreenFacts = {
  readonly setup: ImportScreenSetup;
  readonly snapshots: ListingSnapshotList;
  /** A marketplace's list has been read that the snapshots don't hold yet. */
  readonly areSnapshotsBehind?: boolean;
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
