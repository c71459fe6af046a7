import { z } from 'zod';
import { platformCode } from '../listings/listing.ts';
import { listingStateOf } from '../listings/listingStates.ts';
import { shortenTitle } from '../listings/shortenTitle.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { totalStockOf, variationsInUse } from '../products/product.ts';
import { type Route, route } from '../route.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { importRequestsOf, isOpenImportRequest } from './importRequests.ts';
import { type ListingSnapshot, listingSnapshotsOf, snapshotsInUseOf } from './listingSnapshots.ts';
import { newSimilarListings, titleMatchOf } from './similarListings.ts';
import { readSnapshotSearch, searchKind } from './snapshotSearch.ts';

export const snapshotFields = {
  listing_snapshot_id: z.int(),
  platform_account_id: z.int(),
  platform_code: platformCode,
  external_item_id: z.string(),
  title: z.string(),
  price: z.int(),
  first_image_url: z.string().nullable(),
  platform_listed_at: z.iso.datetime().nullable(),
  listing_state: z.enum(['OPEN', 'PAUSED']),
};

export const differingAttributes = z.array(
  z.enum(['MANAGEMENT_NUMBER', 'COLOR', 'QUANTITY', 'PRODUCT_CODE']),
);

const titleMatch = z.enum(['SAME', 'HEAD_SAME', 'WORDS_CONTAINED']).nullable();

const similarCandidateCheck = {
  state: z.enum(['CHECKED', 'CHECKING', 'DELAYED']),
  error_number: z.string().nullable(),
  requested_revision: z.int().nullable(),
  indexed_through_listing_snapshot_id: z.int().nullable(),
};

/** What is on sale on the marketplaces, with what may be the same item. */
export const snapshotListRoutes: readonly Route[] = [
  route(
    'GET api/listing-snapshots/',
    {
      query: { search: z.string().optional() },
      answer: {
        search_kind: searchKind,
        listing_snapshots: z.array(
          z.strictObject({
            ...snapshotFields,
            is_imported: z.boolean(),
            is_import_in_progress: z.boolean(),
            near_certain_same_item_listing_snapshot_id: z.int().nullable(),
            similar_existing_product_count: z.int(),
            similar_existing_products: z.array(
              z.strictObject({
                product_id: z.int(),
                name: z.string(),
                similarity: z.number(),
                is_previously_linked_product: z.boolean(),
                differing_attributes: differingAttributes,
                price: z.int(),
                cover_image_url: z.string().nullable(),
                is_price_same: z.boolean(),
                stock_quantity: z.int(),
                variation_count: z.int(),
                listed_platform_codes: z.array(platformCode),
                title_match: titleMatch,
              }),
            ),
            similar_listing_snapshots: z.array(
              z.strictObject({
                listing_snapshot_id: z.int(),
                similarity: z.number(),
                differing_attributes: differingAttributes,
                external_item_id: z.string(),
                platform_account_id: z.int(),
                platform_code: platformCode,
                title: z.string(),
                price: z.int(),
                first_image_url: z.string().nullable(),
                listing_state: z.enum(['OPEN', 'PAUSED']),
                is_imported: z.boolean(),
                title_match: titleMatch,
                is_price_same: z.boolean(),
              }),
            ),
          }),
        ),
        similar_candidate_check: z.strictObject(similarCandidateCheck),
      },
    },
    ({ query, seller, serverAddress }) => {
      const search = readSnapshotSearch(query.search);
      const similar = newSimilarListings(seller);
      const isInProgress = importsInProgressOf(seller);
      return {
        search_kind: search.kind,
        listing_snapshots: snapshotsInUseOf(seller)
          .filter(search.isFound)
          .map((listing) => {
            const products = similar.productsLike(listing);
            const listings = similar.listingsLike(listing);
            const [twin, ...otherListings] = listings;
            const isNearCertain =
              twin !== undefined &&
              titleMatchOf(twin.title, listing.title) === 'SAME' &&
              twin.platformAccountId !== listing.platformAccountId &&
              twin.price === listing.price &&
              otherListings.length + products.length === 0;
            return {
              ...snapshotFieldsOf(seller, listing),
              is_imported: similar.isImported(listing),
              is_import_in_progress: isInProgress(listing),
              near_certain_same_item_listing_snapshot_id: isNearCertain
                ? twin.listingSnapshotId
                : null,
              similar_existing_product_count: products.length,
              similar_existing_products: products.map((product) => {
                const isPrevious = product === similar.previousProductOf(listing);
                const [cover] = product.photos;
                return {
                  product_id: product.productId,
                  name: product.name,
                  similarity: 1,
                  is_previously_linked_product: isPrevious,
                  differing_attributes: [],
                  price: product.basePrice,
                  cover_image_url: cover ? `${serverAddress}/${cover.path}` : null,
                  is_price_same: product.basePrice === listing.price,
                  stock_quantity: totalStockOf(product),
                  variation_count: variationsInUse(product).length,
                  listed_platform_codes: product.listingSettings
                    .filter((setting) => listingStateOf(product, setting) === 'ON_SALE')
                    .map((setting) => setting.platformCode),
                  title_match: isPrevious ? null : titleMatchOf(product.name, listing.title),
                };
              }),
              similar_listing_snapshots: listings.map((one) => {
                const { platform_listed_at: _listedAt, ...fields } = snapshotFieldsOf(seller, one);
                return {
                  ...fields,
                  similarity: 1,
                  differing_attributes: [],
                  is_imported: false,
                  title_match: titleMatchOf(one.title, listing.title),
                  is_price_same: one.price === listing.price,
                };
              }),
            };
          }),
        similar_candidate_check: checkOf(seller),
      };
    },
  ),

  route(
    'POST api/listing-snapshots/similar-candidate-check/advance/',
    { answer: similarCandidateCheck },
    ({ seller }) => checkOf(seller),
  ),

  route(
    'POST api/listing-snapshots/linked-group-titles/',
    {
      body: {
        import_requests: z.array(
          z.strictObject({
            platform_account_id: z.int(),
            external_item_id: z.string(),
            assigned_external_variant_id: z.string().nullable(),
          }),
        ),
        source_listing: z.strictObject({
          platform_account_id: z.int(),
          external_item_id: z.string(),
        }),
        variation_source_variations: z.array(
          z.strictObject({
            external_variation_id: z.string(),
            variation_name: z.string().nullable(),
          }),
        ),
      },
      answer: {
        linked_group_titles: z.array(
          z.strictObject({
            platform_account_id: z.int(),
            external_item_id: z.string(),
            title: z.string(),
            is_title_shortened: z.boolean(),
          }),
        ),
      },
    },
    ({ body, seller }) => {
      const { snapshots } = listingSnapshotsOf(seller);
      const titleOf = (place: typeof body.source_listing) =>
        snapshots.find(
          (one) =>
            one.platformAccountId === place.platform_account_id &&
            one.externalItemId === place.external_item_id,
        )?.title;
      return {
        linked_group_titles: body.import_requests.map(
          ({ assigned_external_variant_id: _variant, ...place }) => {
            // Each listing keeps what it says, also as a page of the common product.
            const whole = titleOf(place) ?? titleOf(body.source_listing) ?? '';
            const { platformCode: code } = platformAccountOf(seller, place.platform_account_id);
            const title = shortenTitle(whole, PLATFORMS[code].maxTitleLength);
            return { ...place, title, is_title_shortened: title !== whole };
          },
        ),
      };
    },
  ),
];

export function snapshotFieldsOf(
  seller: SellerState,
  listing: ListingSnapshot,
): z.infer<z.ZodObject<typeof snapshotFields>> {
  return {
    listing_snapshot_id: listing.listingSnapshotId,
    platform_account_id: listing.platformAccountId,
    platform_code: platformAccountOf(seller, listing.platformAccountId).platformCode,
    external_item_id: listing.externalItemId,
    title: listing.title,
    price: listing.price,
    first_image_url: listing.firstImageUrl,
    platform_listed_at: listing.platformListedAt,
    listing_state: listing.listingState,
  };
}

export function importsInProgressOf(seller: SellerState): (listing: ListingSnapshot) => boolean {
  const open = importRequestsOf(seller).requests.filter(isOpenImportRequest);
  const keys = new Set(open.map((one) => `${one.platformAccountId} ${one.externalItemId}`));
  return (listing) => keys.has(`${listing.platformAccountId} ${listing.externalItemId}`);
}

/** Titles are compared in the moment somebody asks, so there is never anything left to check. */
function checkOf(seller: SellerState) {
  const ids = listingSnapshotsOf(seller).snapshots.map(
    ({ listingSnapshotId }) => listingSnapshotId,
  );
  return {
    state: 'CHECKED' as const,
    error_number: null,
    requested_revision: null,
    indexed_through_listing_snapshot_id: ids.length > 0 ? Math.max(...ids) : null,
  };
}
