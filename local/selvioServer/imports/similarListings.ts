import { titleOfVariation, wholeTitleOf } from '../listings/pageContent.ts';
import { comparableTitleOf } from '../products/duplicateProducts.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import { type ListingSnapshot, listingSnapshotsOf, snapshotsInUseOf } from './listingSnapshots.ts';

/** What may be the same item as a listing: things with the same title. */
export type SimilarListings = {
  /** The one that it was linked to until Selvio took it for ended is among them, whatever its name. */
  readonly productsLike: (listing: ListingSnapshot) => readonly Product[];
  readonly previousProductOf: (listing: ListingSnapshot) => Product | null;
  /** Only those that belong to no product yet. */
  readonly listingsLike: (listing: ListingSnapshot) => readonly ListingSnapshot[];
  readonly isImported: (listing: ListingSnapshot) => boolean;
  /** The one that a listing on sale belongs to. */
  readonly productOf: (listing: ListingPlace) => Product | null;
};

export type ListingPlace = Pick<ListingSnapshot, 'platformAccountId' | 'externalItemId'>;

/** For one answer: it looks through everything once. */
export function newSimilarListings(seller: SellerState): SimilarListings {
  const places = new Map(
    seller.products
      .filter(({ isDeleted }) => !isDeleted)
      .flatMap((product) =>
        product.listingSettings.flatMap(({ pages, platformAccountId }) =>
          pages.map((page) => [keyOf({ ...page, platformAccountId }), { page, product }] as const),
        ),
      ),
  );
  const isImported = (listing: ListingSnapshot) => {
    const page = places.get(keyOf(listing))?.page;
    return page !== undefined && (page.state !== 'ENDED' || page.stopCause === 'SOLD');
  };
  const previousProductOf = (listing: ListingSnapshot) => {
    const product = places.get(keyOf(listing))?.product;
    return product && !product.isTrashed && !isImported(listing) ? product : null;
  };
  const titledProducts = seller.products
    .filter(({ isDeleted, isTrashed }) => !isDeleted && !isTrashed)
    .flatMap((product) => [...titlesOf(product)].map((title) => ({ product, title })));
  const productsByTitle = Map.groupBy(titledProducts, ({ title }) => title);
  const listingsByTitle = Map.groupBy(
    snapshotsInUseOf(seller).filter((one) => !isImported(one)),
    ({ title }) => comparableTitleOf(title),
  );
  return {
    isImported,
    productOf: (listing) => {
      const place = places.get(keyOf(listing));
      return place && place.page.state !== 'ENDED' ? place.product : null;
    },
    previousProductOf,
    productsLike: (listing) => {
      if (isImported(listing)) return [];
      const previous = previousProductOf(listing);
      const alike = (productsByTitle.get(comparableTitleOf(listing.title)) ?? []).map(
        ({ product }) => product,
      );
      return previous ? [previous, ...alike.filter((one) => one !== previous)] : alike;
    },
    listingsLike: (listing) =>
      isImported(listing)
        ? []
        : (listingsByTitle.get(comparableTitleOf(listing.title)) ?? []).filter(
            ({ listingSnapshotId }) => listingSnapshotId !== listing.listingSnapshotId,
          ),
  };
}

/**
 * Listings that belong to no product yet and have one of the product's titles, also with words added or left out:
 * so sellers change them when they list a thing anew.
 */
export function snapshotsLike(seller: SellerState, product: Product): readonly ListingSnapshot[] {
  const titles = [...titlesOf(product)].filter(Boolean);
  const isAlike = ({ title }: ListingSnapshot) => {
    const seen = comparableTitleOf(title);
    return seen !== '' && titles.some((one) => one.includes(seen) || seen.includes(one));
  };
  if (!listingSnapshotsOf(seller).snapshots.some(isAlike)) return [];
  const { isImported } = newSimilarListings(seller);
  return snapshotsInUseOf(seller).filter((one) => isAlike(one) && !isImported(one));
}

/**
 * Its name, what its listings say instead or have said, and either with a size behind it. One that is being listed
 * may be there before its report.
 */
function titlesOf(product: Product): ReadonlySet<string> {
  const { listingSettings, name, variations } = product;
  const own = [...listingSettings, ...variations].flatMap(({ titleOverride }) =>
    titleOverride === null ? [] : [titleOverride],
  );
  const ofSizes = variationsInUse(product).flatMap((variation) => [
    titleOfVariation(product, variation),
    ...listingSettings.map((setting) => wholeTitleOf(product, setting, variation)),
  ]);
  const claimed = listingSettings
    .flatMap(({ tasks }) => tasks)
    .flatMap(({ claimedTitles }) => claimedTitles);
  const onPages = listingSettings
    .flatMap(({ pages }) => pages)
    // What has sold may have been another thing.
    .flatMap(({ lastSent, stopCause }) => (stopCause === 'SOLD' ? [] : (lastSent?.title ?? [])));
  return new Set([name, ...own, ...ofSizes, ...claimed, ...onPages].map(comparableTitleOf));
}

function keyOf({ externalItemId, platformAccountId }: ListingPlace): string {
  return `${platformAccountId} ${externalItemId}`;
}
