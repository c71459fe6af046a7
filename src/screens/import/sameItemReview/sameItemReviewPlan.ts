import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import {
  type ImportScreenSetup,
  type ListingSnapshot,
  platformOrderOf,
  type SimilarExistingProduct,
  type SimilarListingSnapshot,
  type TitleMatch,
} from '#screens/server/imports/listingSnapshots.ts';

export type ListingReference = Pick<ListingSnapshot, 'platformAccountId' | 'externalItemId'>;

export type SameItemReviewFacts = {
  /** The listings that the seller imports, in the screen's order. */
  readonly targets: readonly ListingSnapshot[];
  readonly shownListings: readonly ListingSnapshot[];
  readonly platforms: ImportScreenSetup['platforms'];
  readonly traits: readonly PlatformTraits[];
};

export enum CounterpartKind {
  PRODUCT = 'PRODUCT',
  LISTING = 'LISTING',
}

/** What a listing may be the same item as. */
export type Counterpart =
  | { readonly kind: CounterpartKind.PRODUCT; readonly product: SimilarExistingProduct }
  | { readonly kind: CounterpartKind.LISTING; readonly listing: CounterpartListing };

export type CounterpartListing = Pick<
  ListingSnapshot,
  | 'listingSnapshotId'
  | 'platformAccountId'
  | 'externalItemId'
  | 'platformCode'
  | 'title'
  | 'price'
  | 'firstImageUrl'
  | 'listingState'
  | 'platformListedAt'
> & { readonly titleMatch: TitleMatch | null };

/** Same title, same price, no other candidate of that title: decided many at a time. */
export type NearCertainPair = {
  readonly leftListing: ListingSnapshot;
  readonly rightListing: ListingSnapshot;
};

export type SameItemReviewPlan = {
  readonly facts: SameItemReviewFacts;
  readonly nearCertainPairs: readonly NearCertainPair[];
  /** Asked one question at a time. */
  readonly reviewListings: readonly ListingSnapshot[];
  /** By listing identity text; of targets only. */
  readonly counterpartsByListing: ReadonlyMap<string, readonly Counterpart[]>;
};

/** At most so many counterparts of a listing are asked about. Answers about the others count, too. */
export const QUESTIONED_COUNTERPART_LIMIT = 5;

export const listingIdentityTextOf = ({ externalItemId, platformAccountId }: ListingReference) =>
  `${platformAccountId}:${externalItemId}`;

export const counterpartIdentityTextOf = (counterpart: Counterpart): string =>
  counterpart.kind === CounterpartKind.PRODUCT
    ? `product:${counterpart.product.productId}`
    : listingMemberTextOf(counterpart.listing);

/** How a listing is named where products stand beside it. */
export const listingMemberTextOf = (listing: ListingReference) =>
  `listing:${listingIdentityTextOf(listing)}`;

export function counterpartListingOfShown(
  listing: ListingSnapshot,
  titleMatch: TitleMatch | null,
): CounterpartListing {
  return {
    listingSnapshotId: listing.listingSnapshotId,
    platformAccountId: listing.platformAccountId,
    externalItemId: listing.externalItemId,
    platformCode: listing.platformCode,
    title: listing.title,
    price: listing.price,
    firstImageUrl: listing.firstImageUrl,
    listingState: listing.listingState,
    platformListedAt: listing.platformListedAt,
    titleMatch,
  };
}

export function planSameItemReview(facts: SameItemReviewFacts): SameItemReviewPlan {
  const { shownListings, targets } = facts;
  const nearCertainPairs = nearCertainPairsOf(facts);
  const mates = new Map(
    nearCertainPairs.flatMap(({ leftListing, rightListing }) => [
      [leftListing.listingSnapshotId, rightListing],
      [rightListing.listingSnapshotId, leftListing],
    ]),
  );
  const shownById = new Map(shownListings.map((one) => [one.listingSnapshotId, one]));
  const counterpartsByListing = new Map(
    targets.map((target) => [
      listingIdentityTextOf(target),
      counterpartsOf(target, mates.get(target.listingSnapshotId), shownById),
    ]),
  );
  return {
    facts,
    nearCertainPairs,
    reviewListings: targets.filter(
      (target) =>
        !mates.has(target.listingSnapshotId) &&
        counterpartsByListing.get(listingIdentityTextOf(target))?.length,
    ),
    counterpartsByListing,
  };
}

export function allCounterpartsOf(
  { counterpartsByListing }: SameItemReviewPlan,
  listing: ListingReference,
): readonly Counterpart[] {
  return counterpartsByListing.get(listingIdentityTextOf(listing)) ?? [];
}

/** The listing that gives a new product its content comes first. */
export function inSourceOrder<
  Listing extends Pick<ListingSnapshot, 'listingSnapshotId' | 'platformCode'>,
>(listings: readonly Listing[], platforms: ImportScreenSetup['platforms']): readonly Listing[] {
  return [...listings].sort(
    (one, other) =>
      platformOrderOf(platforms, one.platformCode) -
        platformOrderOf(platforms, other.platformCode) ||
      one.listingSnapshotId - other.listingSnapshotId,
  );
}

function nearCertainPairsOf({
  platforms,
  targets,
  traits,
}: SameItemReviewFacts): readonly NearCertainPair[] {
  const targetsById = new Map(targets.map((target) => [target.listingSnapshotId, target]));
  const codesWithVariants = new Set(
    traits.flatMap(({ hasVariants, platformCode }) => (hasVariants ? [platformCode] : [])),
  );
  const pairedIds = new Set<number>();
  return targets.flatMap((target) => {
    const mate = targetsById.get(target.nearCertainSameItemListingSnapshotId ?? Number.NaN);
    if (
      !mate ||
      mate.nearCertainSameItemListingSnapshotId !== target.listingSnapshotId ||
      // Two listings of one marketplace are never one product.
      mate.platformCode === target.platformCode ||
      codesWithVariants.has(target.platformCode) ||
      codesWithVariants.has(mate.platformCode) ||
      // A pair that resembles a product is asked about singly: merged unseen, it would become a second one.
      target.similarExistingProducts.length + mate.similarExistingProducts.length > 0 ||
      pairedIds.has(target.listingSnapshotId)
    ) {
      return [];
    }
    pairedIds.add(target.listingSnapshotId).add(mate.listingSnapshotId);
    const [leftListing = target, rightListing = mate] = inSourceOrder([target, mate], platforms);
    return [{ leftListing, rightListing }];
  });
}

function counterpartsOf(
  target: ListingSnapshot,
  mate: ListingSnapshot | undefined,
  shownById: ReadonlyMap<number, ListingSnapshot>,
): readonly Counterpart[] {
  const listings = target.similarListingSnapshots.flatMap((entry) => {
    const listing = counterpartListingOf(entry, shownById.get(entry.listingSnapshotId));
    return listing ? [listing] : [];
  });
  // The pair's other listing is always a counterpart: the seller's answer about the pair refers to it.
  if (mate && !listings.some((one) => one.listingSnapshotId === mate.listingSnapshotId)) {
    listings.push(counterpartListingOfShown(mate, null));
  }
  const listedTimeDistanceOf = ({ platformListedAt }: CounterpartListing) =>
    platformListedAt && target.platformListedAt
      ? Math.abs(platformListedAt.getTime() - target.platformListedAt.getTime())
      : Number.MAX_SAFE_INTEGER;
  listings.sort(
    (one, other) =>
      Number(other.price === target.price) - Number(one.price === target.price) ||
      listedTimeDistanceOf(one) - listedTimeDistanceOf(other) ||
      one.listingSnapshotId - other.listingSnapshotId,
  );
  const products = target.similarExistingProducts.toSorted(
    (one, other) => unlikelihoodOf(one, target) - unlikelihoodOf(other, target),
  );
  return [
    ...products.map((product): Counterpart => ({ kind: CounterpartKind.PRODUCT, product })),
    ...listings.map((listing): Counterpart => ({ kind: CounterpartKind.LISTING, listing })),
  ];
}

/** A product on sale there can't take a second listing, and a sold-out one has no stock for it. */
function unlikelihoodOf(
  { isPreviouslyLinkedProduct, listedPlatformCodes, stockQuantity }: SimilarExistingProduct,
  { platformCode }: ListingSnapshot,
): number {
  if (isPreviouslyLinkedProduct) return 0;
  if (listedPlatformCodes?.includes(platformCode)) return 3;
  return stockQuantity === 0 ? 2 : 1;
}

/** Null for a listing that is imported, being imported or unknown here. */
function counterpartListingOf(
  entry: SimilarListingSnapshot,
  shown: ListingSnapshot | undefined,
): CounterpartListing | null {
  const isImported = entry.isImported ?? shown?.isImported;
  if (isImported || shown?.isImportInProgress) return null;
  if (entry.platformAccountId === undefined) {
    return shown ? counterpartListingOfShown(shown, null) : null;
  }
  return {
    listingSnapshotId: entry.listingSnapshotId,
    platformAccountId: entry.platformAccountId,
    externalItemId: entry.externalItemId,
    platformCode: entry.platformCode,
    title: entry.title,
    price: entry.price,
    firstImageUrl: entry.firstImageUrl,
    listingState: entry.listingState,
    platformListedAt: shown?.platformListedAt ?? null,
    titleMatch: entry.titleMatch,
  };
}
