import { z } from 'zod';
import { addListingSetting } from '../listings/addListingSetting.ts';
import { type ListingSetting, platformCode } from '../listings/listing.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState, type ServerState } from '../sellerState.ts';
import { startOnce } from '../startOnce.ts';
import { type Product, productRecord, variationsInUse } from './product.ts';
import { productOf, productToChange } from './productLookup.ts';

export const productCopyRoutes: readonly Route[] = [
  route(
    'POST api/products/copy-listing/',
    {
      body: { source_product_id: z.int(), creating_request_id: z.string().min(1) },
      answer: {
        product_id: z.int(),
        excluded_platforms: z.array(
          z.strictObject({
            platform_code: platformCode,
            refusal_reason: z.string(),
            error_number: z.string(),
          }),
        ),
      },
    },
    ({ body, now, seller, state }) => {
      const { startedId } = startOnce(seller, body.creating_request_id, () => {
        const source = productToChange(seller, body.source_product_id);
        if (source.bundleComponents) throw refused('BUNDLE_PRODUCT', 'E-PRODUCT-342');
        return copyProduct({ seller, state }, source, now);
      });
      const source = seller.products.find((one) => one.productId === body.source_product_id);
      return {
        product_id: startedId,
        excluded_platforms: (source?.listingSettings ?? [])
          .filter((setting) => !isSoldOn(seller, setting))
          .map((setting) => ({
            platform_code: setting.platformCode,
            refusal_reason: 'PLATFORM_NOT_SELECTED',
            error_number: 'E-SELECTION-001',
          })),
      };
    },
  ),
];

function isSoldOn(seller: SellerState, { platformCode: code }: ListingSetting): boolean {
  const { selectedPlatforms } = sellerSettingsOf(seller);
  return selectedPlatforms.includes(code) && accountInUseOf(seller, code) !== null;
}

/**
 * Another item that is sold like this one: what is said about it, not what has become of it. It begins with
 * one piece, as every new product does, and without the codes that name the first one. Nor does it take the titles
 * and texts for single marketplaces or sizes: the seller renames the copy, and these would go on naming the first.
 */
export function copyProduct(
  { seller, state }: { readonly seller: SellerState; readonly state: ServerState },
  source: Product,
  now: Date,
): number {
  const photos = source.photos.map(({ path, productImageId }) => ({
    earlierId: productImageId,
    productImageId: newId(state),
    path,
  }));
  const copiedPhotoIdsOf = (ids: readonly number[]) =>
    ids.flatMap((id) =>
      photos.filter(({ earlierId }) => earlierId === id).map((photo) => photo.productImageId),
    );
  const variations = variationsInUse(source).map((variation) => ({
    earlierId: variation.variationId,
    variationId: newId(state),
    name: variation.name,
    price: variation.price,
    janCode: variation.janCode,
    selectedProductImageIds: copiedPhotoIdsOf(variation.selectedProductImageIds),
  }));
  const { basePrice, condition, description, emptyName, hasTextsOfAi, name, nameOfAi } = source;
  const { shipping, tagNames } = source;
  const copy = productRecord.parse({
    productId: newId(state),
    name,
    description,
    condition,
    basePrice,
    hasTextsOfAi,
    emptyName,
    nameOfAi,
    shipping,
    tagNames,
    createdAt: now.toISOString(),
    updatedAt: now.toISOString(),
    photos,
    variations,
  });
  seller.products.push(copy);
  const kept = productOf(seller, copy.productId);
  for (const setting of source.listingSettings.filter((one) => isSoldOn(seller, one))) {
    const copied = addListingSetting({ seller, state }, kept, setting.platformCode);
    copied.listingFields = { ...setting.listingFields };
    copied.shipping = { ...setting.shipping };
    copied.autoRelist = setting.autoRelist;
    copied.selectedProductImageIds = copiedPhotoIdsOf(setting.selectedProductImageIds);
    for (const one of copied.switches) {
      const earlier = variations.find(({ variationId }) => variationId === one.variationId);
      const first = setting.switches.find(({ variationId }) => variationId === earlier?.earlierId);
      one.platformPrice = first?.platformPrice ?? null;
    }
  }
  return copy.productId;
}
