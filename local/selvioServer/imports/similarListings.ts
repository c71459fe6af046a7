import { titleOfVariation, wholeTitleOf } from '../listings/pageContent.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { comparableTitleOf } from '../products/duplicateProducts.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { isReleased, platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { type ListingSnapshot, seenInSellingList, snapshotsInUseOf } from './listingSnapshots.ts';
import { byWords, shareWords } from './titleWords.ts';

/**
 * What may be the same item as a listing: things with the same title, or with more or fewer words on another
 * marketplace, and to a shop's page with all sizes what may be one of them, listed alone.
 */
export type SimilarListings = {
  /** With the product that the listing was linked to until Selvio took it for ended, whatever its name. */
  readonly productsLike: (listing: ListingSnapshot) => readonly Product[];
  readonly previousProductOf: (listing: ListingSnapshot) => Product | null;
  /** Only those that belong to no product yet. */
  readonly listingsLike: (listing: ListingSnapshot) => readonly ListingSnapshot[];
  readonly isImported: (listing: ListingSnapshot) => boolean;
  /** The one that a listing on sale belongs to. */
  readonly productOf: (listing: ListingPlace) => Product | null;
};

export type ListingPlace = Pick<ListingSnapshot, 'platformAccountId' | 'externalItemId'>;

/** Make one for each answer: it looks through all products once, or through some if that is enough. */
export function newSimilarListings(
  seller: SellerState,
  products: readonly Product[] = seller.products,
): SimilarListings {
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
  const titledProducts = products
    // A bundle has no pieces that another listing could sell.
    .filter((one) => !one.isDeleted && !one.isTrashed && !one.bundleComponents)
    .flatMap((product) => titlesOf(product).map((title) => ({ product, title })));
  const productsByTitle = byTitles(titledProducts, ownTitleOf);
  const productsOfOneSize = byTitles(
    titledProducts.filter(({ product }) => !isInShop(product)),
    titlesWithoutSizeOf,
  );
  const productsByWords = byWords(titledProducts);
  const isShopPage = ({ platformAccountId }: ListingSnapshot) =>
    PLATFORMS[platformAccountOf(seller, platformAccountId).platformCode].hasVariants;
  let listingsLike: SimilarListings['listingsLike'] | null = null;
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
      const alike = [
        ...productsByTitle(ownTitleOf(listing)),
        ...(isShopPage(listing) ? productsOfOneSize(ownTitleOf(listing)) : []),
        ...productsByWords(listing.title).filter(
          ({ product }) => !isOnSaleBeside(product, listing),
        ),
      ].map(({ product }) => product);
      return [...new Set(previous ? [previous, ...alike] : alike)];
    },
    listingsLike: (listing) => {
      if (isImported(listing)) return [];
      listingsLike ??= listingsLikeAmong(
        [...snapshotsInUseOf(seller), ...soldListingsOf(seller)].filter((one) => !isImported(one)),
        isShopPage,
      );
      return listingsLike(listing);
    },
  };
}

/**
 * A buyer has taken them before they were imported. What is still on sale elsewhere may be the same thing, and would
 * become a product with a piece.
 */
function soldListingsOf(seller: SellerState): readonly ListingSnapshot[] {
  return saleIntakesOf(seller).intakes.flatMap((sale) => {
    const listing = sale.state === 'UNLINKED' ? seenInSellingList(seller, sale) : undefined;
    return listing?.isGone && !isReleased(seller, sale) ? [listing] : [];
  });
}

function listingsLikeAmong(
  listings: readonly ListingSnapshot[],
  isShopPage: (listing: ListingSnapshot) => boolean,
): SimilarListings['listingsLike'] {
  const listingsByTitle = byTitles(listings, ownTitleOf);
  const listingsByWords = byWords(listings);
  const listingsOfOneSize = byTitles(
    listings.filter((one) => !isShopPage(one)),
    titlesWithoutSizeOf,
  );
  return (listing) => {
    const alike = new Set([
      ...listingsByTitle(ownTitleOf(listing)),
      ...(isShopPage(listing)
        ? listingsOfOneSize(ownTitleOf(listing))
        : listingsByTitle(titlesWithoutSizeOf(listing)).filter(isShopPage)),
      ...listingsByWords(listing.title).filter(
        ({ platformAccountId }) => platformAccountId !== listing.platformAccountId,
      ),
    ]);
    return [...alike].filter(
      ({ listingSnapshotId }) => listingSnapshotId !== listing.listingSnapshotId,
    );
  };
}

type Titled = { readonly title: string };

function byTitles<Thing extends Titled>(
  things: readonly Thing[],
  titlesOfThing: (thing: Thing) => readonly string[],
): (titles: readonly string[]) => readonly Thing[] {
  const titled = things.flatMap((thing) => titlesOfThing(thing).map((title) => ({ thing, title })));
  const groups = Map.groupBy(titled, ({ title }) => title);
  return (titles) => titles.flatMap((one) => groups.get(one) ?? []).map(({ thing }) => thing);
}

const ownTitleOf = ({ title }: Titled): readonly string[] => [comparableTitleOf(title)];

/**
 * With words left out at its end, one after the other. Which sizes or colours a shop's page has is known only once it
 * was imported: until then, all that stands behind its title may be one.
 */
function titlesWithoutSizeOf({ title }: Titled): readonly string[] {
  const text = title.normalize('NFKC');
  const wordStarts = [...text.matchAll(WORD)].map(({ index }) => index);
  return wordStarts.slice(1).map((start) => comparableTitleOf(text.slice(0, start)));
}

/** "M" is one also in "スカートM" and "スカート(M)". */
const WORD = /[\p{Script=Latin}\p{Number}]+|[\p{Letter}--\p{Script=Latin}]+|\S/gv;

/** Nobody sells one thing twice on one marketplace. */
const isOnSaleBeside = ({ listingSettings }: Product, listing: ListingPlace): boolean =>
  listingSettings.some(
    ({ pages, platformAccountId }) =>
      platformAccountId === listing.platformAccountId &&
      pages.some(({ state }) => state !== 'ENDED'),
  );

const isInShop = ({ listingSettings }: Product): boolean =>
  listingSettings.some(
    ({ pages, platformCode }) =>
      PLATFORMS[platformCode].hasVariants && pages.some(({ state }) => state !== 'ENDED'),
  );

/** How the titles of two things that are alike resemble each other, if they do. */
export function titleMatchOf(
  one: string,
  other: string,
): 'SAME' | 'HEAD_SAME' | 'WORDS_CONTAINED' | null {
  const [short = '', long = ''] = [one, other]
    .map(comparableTitleOf)
    .toSorted((first, second) => first.length - second.length);
  if (short === long) return 'SAME';
  if (long.startsWith(short)) return 'HEAD_SAME';
  return shareWords(one, other) ? 'WORDS_CONTAINED' : null;
}

/** Its name, what its listings say instead, and either with a size. One that is being listed may be there already. */
function titlesOf(product: Product): readonly string[] {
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
  return [...new Set([name, ...own, ...ofSizes, ...claimed])];
}

function keyOf({ externalItemId, platformAccountId }: ListingPlace): string {
  return `${platformAccountId} ${externalItemId}`;
}
