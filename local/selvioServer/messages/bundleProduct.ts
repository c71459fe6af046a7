import { z } from 'zod';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { type ListingPage, listingFieldValues } from '../listings/listing.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { openPage } from '../listings/openPage.ts';
import { productCondition, productRecord } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { refused } from '../routeAnswer.ts';
import { settleSalesOf } from '../sales/saleIntakes.ts';
import type { PagePlace } from '../sales/sellFromPage.ts';
import { findVariation } from '../sales/soldPieces.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { newId } from '../sellerState.ts';

/** A listing of several products together, as the executor has read it from the marketplace. */
export const bundleListingFields = z.strictObject({
  title: z.string().min(1),
  description: z.string().nullable(),
  price: z.int().nullable(),
  condition: z.string().nullable(),
  shipping: z.strictObject({
    payer: z.string().nullable(),
    duration: z.string().nullable(),
    origin_prefecture: z.string().nullable(),
  }),
  listing_fields: listingFieldValues,
});

export type BundleListing = Omit<z.infer<typeof bundleListingFields>, 'shipping'> & {
  readonly platformAccountId: number;
  readonly externalItemId: string;
  readonly urlId?: string | null;
  readonly state: ListingPage['state'];
};

/** Several products sold together become a product of their own, which takes its pieces from theirs. */
export function putBundleProduct(
  surroundings: ListingSurroundings,
  componentVariationIds: readonly number[],
  listing: BundleListing,
): PagePlace {
  const { now, seller, state } = surroundings;
  const components = componentVariationIds.map((id) => findVariation(seller, id)?.product);
  const photos = components.flatMap((product) => product?.photos[0] ?? []);
  if (components.includes(undefined) || photos.length === 0) {
    throw refused('COMPONENT_VARIATION_NOT_OF_SELLER', 'E-BUNDLE-735');
  }
  if (listing.description === null) {
    throw refused('BUNDLE_LISTING_DESCRIPTION_NOT_READ', 'E-BUNDLE-734');
  }
  const product = productRecord.parse({
    productId: newId(state),
    name: listing.title,
    description: listing.description,
    condition: productCondition.catch('UNSET').parse(listing.condition),
    basePrice: listing.price ?? 0,
    createdAt: now.toISOString(),
    updatedAt: now.toISOString(),
    photos: photos.map(({ path }) => ({ productImageId: newId(state), path })),
    variations: [{ variationId: newId(state) }],
    bundleComponents: [...new Set(componentVariationIds)].map((variationId) => ({
      variationId,
      quantityPerSet: componentVariationIds.filter((id) => id === variationId).length,
    })),
  });
  seller.products.push(product);
  const kept = productOf(seller, product.productId);
  const { platformCode } = platformAccountOf(seller, listing.platformAccountId);
  const setting = addListingSetting({ seller, state }, kept, platformCode);
  setting.listingFields = listing.listing_fields;
  for (const one of setting.switches) one.isOn = true;
  openPage(state, kept, setting, {
    externalItemId: listing.externalItemId,
    urlId: listing.urlId ?? null,
    state: listing.state,
    openedAt: now.toISOString(),
    listedVariations: kept.variations.map(({ variationId }) => ({ variationId })),
  });
  const page = setting.pages.at(-1);
  if (!page) throw new Error('The page was not kept.');
  const place = { page, product: kept, setting };
  // The buyer may have been quicker than whoever tells of it.
  settleSalesOf(surroundings, place);
  return place;
}
