import { z } from 'zod';
import { platformCode, variationIdsOn } from '../listings/listing.ts';
import { pageContentOf } from '../listings/pageContent.ts';
import { comparableTitleOf } from '../products/duplicateProducts.ts';
import type { Product } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { type Route, route } from '../route.ts';
import { isSoldFrom } from '../sales/tradeLookup.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { snapshotsInUseOf } from './listingSnapshots.ts';
import { newSimilarListings } from './similarListings.ts';
import {
  differingAttributes,
  importsInProgressOf,
  snapshotFields,
  snapshotFieldsOf,
} from './snapshotListRoutes.ts';
import { readSnapshotSearch, type SnapshotSearch, searchKind } from './snapshotSearch.ts';

/** Nobody reads further than this. Whoever misses a listing searches for it. */
const MAX_OTHER_LISTINGS = 100;

const otherProductListing = z.strictObject({
  listing_page_id: z.int(),
  platform_code: platformCode,
  platform_account_id: z.int(),
  external_item_id: z.string(),
  title: z.string(),
  price: z.int(),
  linked_product_id: z.int(),
  linked_product_name: z.string(),
  listed_variations: z.array(
    z.strictObject({
      listed_variation_id: z.int(),
      variation_id: z.int(),
      variation_name: z.string().nullable(),
      state: z.enum(['LISTED', 'REMOVED']),
      is_listing_switch_on: z.boolean(),
      variation_stock: z.int(),
      has_sale: z.boolean(),
    }),
  ),
});

export const linkCandidateRoutes: readonly Route[] = [
  route(
    'GET api/products/{product_id}/link-candidates/',
    {
      query: {
        search: z.string().optional(),
        include_other_product_listings: z.literal('true').optional(),
      },
      answer: {
        search_kind: searchKind,
        link_candidates: z.array(
          z.strictObject({
            ...snapshotFields,
            similarity: z.number().nullable(),
            is_previously_linked_listing: z.boolean(),
            differing_attributes: differingAttributes,
          }),
        ),
        other_product_listings: z.array(otherProductListing).optional(),
      },
    },
    ({ query, seller, slots }) => {
      const product = productOf(seller, slots.product_id);
      const search = readSnapshotSearch(query.search);
      const similar = newSimilarListings(seller, [product]);
      const isInProgress = importsInProgressOf(seller);
      const rankOf = (one: { is_previously_linked_listing: boolean; similarity: number | null }) =>
        Number(one.is_previously_linked_listing) * 2 + (one.similarity ?? 0);
      return {
        search_kind: search.kind,
        link_candidates: snapshotsInUseOf(seller)
          .filter((one) => search.isFound(one) && !similar.isImported(one) && !isInProgress(one))
          .map((one) => ({
            ...snapshotFieldsOf(seller, one),
            similarity: similar.productsLike(one).includes(product) ? 1 : null,
            is_previously_linked_listing: similar.previousProductOf(one) === product,
            differing_attributes: [],
          }))
          .sort((one, other) => rankOf(other) - rankOf(one)),
        ...(query.include_other_product_listings && {
          other_product_listings: otherListingsOf(seller, product, search),
        }),
      };
    },
  ),
];

/** Those with the product's own name first. */
function otherListingsOf(
  seller: SellerState,
  { name, productId }: Product,
  { isFound }: SnapshotSearch,
): z.infer<typeof otherProductListing>[] {
  const title = comparableTitleOf(name);
  const isAlike = (product: Product) => Number(comparableTitleOf(product.name) === title);
  const settings = sellerSettingsOf(seller);
  const snapshots = new Map(
    snapshotsInUseOf(seller).map((one) => [`${one.platformAccountId} ${one.externalItemId}`, one]),
  );
  const listings: z.infer<typeof otherProductListing>[] = [];
  const others = seller.products
    .filter(
      (one) =>
        one.productId !== productId && !one.isTrashed && !one.isDeleted && !one.bundleComponents,
    )
    .sort((one, other) => isAlike(other) - isAlike(one));
  for (const product of others) {
    for (const setting of product.listingSettings) {
      for (const page of setting.pages) {
        if (page.state === 'ENDED') continue;
        const content = pageContentOf(product, setting, variationIdsOn(page), settings);
        const seen = snapshots.get(`${setting.platformAccountId} ${page.externalItemId}`);
        // The seller looks for what stands on the marketplace, unless Selvio has changed it since.
        const { price, title } =
          seen && (seen.readAt ?? '') > (page.contentTakenAt ?? '')
            ? seen
            : { title: content.title, price: content.variations[0]?.price ?? product.basePrice };
        if (!isFound({ title, externalItemId: page.externalItemId })) continue;
        listings.push({
          listing_page_id: page.listingPageId,
          platform_code: setting.platformCode,
          platform_account_id: setting.platformAccountId,
          external_item_id: page.externalItemId,
          title,
          price,
          linked_product_id: product.productId,
          linked_product_name: product.name,
          listed_variations: page.listedVariations.map((listed) => {
            const isOwn = (one: { readonly variationId: number }) =>
              one.variationId === listed.variationId;
            const variation = product.variations.find(isOwn);
            return {
              listed_variation_id: listed.listedVariationId,
              variation_id: listed.variationId,
              variation_name: variation?.name ?? null,
              state: listed.isRemoved ? ('REMOVED' as const) : ('LISTED' as const),
              is_listing_switch_on: setting.switches.find(isOwn)?.isOn ?? false,
              variation_stock: variation?.stock ?? 0,
              has_sale: product.trades.some((trade) => isSoldFrom(page, trade) && isOwn(trade)),
            };
          }),
        });
        if (listings.length === MAX_OTHER_LISTINGS) return listings;
      }
    }
  }
  return listings;
}
