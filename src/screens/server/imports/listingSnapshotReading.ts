import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';
import {
  DifferingAttribute,
  type ListingSnapshot,
  type ListingSnapshotList,
  type SimilarCandidateCheck,
  SimilarCandidateCheckState,
  type SimilarExistingProduct,
  type SimilarListingSnapshot,
  SnapshotListingState,
  SnapshotSearchKind,
  TitleMatch,
} from './listingSnapshots.ts';

type SnapshotFields = Pick<
  ListingSnapshot,
  | 'listingSnapshotId'
  | 'platformAccountId'
  | 'platformCode'
  | 'externalItemId'
  | 'title'
  | 'price'
  | 'firstImageUrl'
  | 'platformListedAt'
  | 'listingState'
>;

export const listingSnapshotsOf: BodyReader<ListingSnapshotList> = (body, reading) => ({
  searchKind: searchKindOf(body, reading),
  listingSnapshots: objectsOf(reading, body, 'listing_snapshots').map((snapshot) =>
    listingSnapshotOf(snapshot, reading),
  ),
  similarCandidateCheck: similarCandidateCheckOf(
    reading.objectOf(body.similar_candidate_check, 'similar_candidate_check'),
    reading,
  ),
});

/** What every listing has, also one that could be linked to a product. */
export const snapshotFieldsOf: BodyReader<SnapshotFields> = (snapshot, reading) => ({
  listingSnapshotId: reading.integerOf(snapshot, 'listing_snapshot_id'),
  platformListedAt: reading.nullableTimeOf(snapshot, 'platform_listed_at'),
  ...shownListingOf(snapshot, reading),
});

export const searchKindOf: BodyReader<SnapshotSearchKind> = (body, reading) =>
  reading.choiceOf(body, 'search_kind', SnapshotSearchKind);

export const differingAttributesOf: BodyReader<readonly DifferingAttribute[]> = (body, reading) =>
  reading.choiceListOf(body, 'differing_attributes', DifferingAttribute);

export const similarCandidateCheckOf: BodyReader<SimilarCandidateCheck> = (check, reading) => ({
  state: reading.choiceOf(check, 'state', SimilarCandidateCheckState),
  errorNumber: reading.nullableTextOf(check, 'error_number'),
  requestedRevision: reading.nullableIntegerOf(check, 'requested_revision'),
  indexedThroughListingSnapshotId: reading.nullableIntegerOf(
    check,
    'indexed_through_listing_snapshot_id',
  ),
});

const listingSnapshotOf: BodyReader<ListingSnapshot> = (snapshot, reading) => {
  const always = {
    ...snapshotFieldsOf(snapshot, reading),
    isImported: reading.booleanOf(snapshot, 'is_imported'),
    similarExistingProducts: objectsOf(reading, snapshot, 'similar_existing_products').map(
      (product) => similarProductOf(product, reading),
    ),
    similarListingSnapshots: objectsOf(reading, snapshot, 'similar_listing_snapshots').map(
      (similar) => similarListingOf(similar, reading),
    ),
  };
  if (snapshot.is_import_in_progress === undefined) return always;
  return {
    ...always,
    isImportInProgress: reading.booleanOf(snapshot, 'is_import_in_progress'),
    nearCertainSameItemListingSnapshotId: reading.nullableIntegerOf(
      snapshot,
      'near_certain_same_item_listing_snapshot_id',
    ),
    similarExistingProductCount: reading.integerOf(snapshot, 'similar_existing_product_count'),
  };
};

const similarProductOf: BodyReader<SimilarExistingProduct> = (product, reading) => {
  const always = {
    productId: reading.integerOf(product, 'product_id'),
    name: reading.textOf(product, 'name'),
    similarity: reading.numberOf(product, 'similarity'),
    isPreviouslyLinkedProduct: reading.booleanOf(product, 'is_previously_linked_product'),
    differingAttributes: differingAttributesOf(product, reading),
  };
  if (product.price === undefined) return always;
  return {
    ...always,
    coverImageUrl: reading.nullableTextOf(product, 'cover_image_url'),
    price: reading.integerOf(product, 'price'),
    isPriceSame: reading.booleanOf(product, 'is_price_same'),
    stockQuantity: reading.integerOf(product, 'stock_quantity'),
    variationCount: reading.integerOf(product, 'variation_count'),
    listedPlatformCodes: reading.textListOf(product, 'listed_platform_codes'),
    titleMatch: reading.nullableChoiceOf(product, 'title_match', TitleMatch),
  };
};

const similarListingOf: BodyReader<SimilarListingSnapshot> = (similar, reading) => {
  const always = {
    listingSnapshotId: reading.integerOf(similar, 'listing_snapshot_id'),
    similarity: reading.numberOf(similar, 'similarity'),
    differingAttributes: differingAttributesOf(similar, reading),
  };
  if (similar.external_item_id === undefined) return always;
  return {
    ...always,
    ...shownListingOf(similar, reading),
    isImported: reading.booleanOf(similar, 'is_imported'),
    titleMatch: reading.nullableChoiceOf(similar, 'title_match', TitleMatch),
    isPriceSame: reading.booleanOf(similar, 'is_price_same'),
  };
};

function shownListingOf(listing: BodyObject, reading: ServerBodyReading) {
  return {
    platformAccountId: reading.integerOf(listing, 'platform_account_id'),
    platformCode: reading.textOf(listing, 'platform_code'),
    externalItemId: reading.textOf(listing, 'external_item_id'),
    title: reading.textOf(listing, 'title'),
    price: reading.integerOf(listing, 'price'),
    firstImageUrl: reading.nullableTextOf(listing, 'first_image_url'),
    listingState: reading.choiceOf(listing, 'listing_state', SnapshotListingState),
  };
}
