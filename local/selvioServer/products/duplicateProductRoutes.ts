import { z } from 'zod';
import { type ListingPage, platformCode, variationIdsOn } from '../listings/listing.ts';
import { mergeBlockersOf } from '../listings/mergeBlockers.ts';
import { pageContentOf } from '../listings/pageContent.ts';
import { type Route, route } from '../route.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import {
  differingAttributesOf,
  duplicateProductPairsOf,
  type ProductPair,
} from './duplicateProducts.ts';
import { type Product, totalStockOf, variationsInUse } from './product.ts';

const pairedProduct = z.strictObject({
  product_id: z.int(),
  name: z.string(),
  base_price: z.int(),
  cover_image: z.strictObject({ signed_url: z.url() }),
  total_stock: z.int(),
  active_variation_count: z.int(),
  platform_ids_on_sale: z.array(platformCode),
});

const mergeDirection = z.strictObject({
  kept_product_id: z.int(),
  absorbed_product_id: z.int(),
  merge_blockers: z.array(z.string()),
  listing_pages_to_move: z.array(
    z.strictObject({
      listing_page_id: z.int(),
      platform_id: platformCode,
      price_now: z.int(),
      title_after_merge: z.string(),
      price_after_merge: z.int(),
      listed_variations: z.array(
        z.strictObject({ listed_variation_id: z.int(), variation_id: z.int() }),
      ),
    }),
  ),
  listing_task_count_to_delete: z.int(),
});

const duplicateProductPair = z.strictObject({
  products: z.tuple([pairedProduct, pairedProduct]),
  differing_attributes: z.array(z.string()),
  merge_directions: z.tuple([mergeDirection, mergeDirection]),
});

export const duplicateProductRoutes: readonly Route[] = [
  route(
    'GET api/duplicate-product-pairs/',
    {
      query: { after_product_id: z.coerce.number().int().optional() },
      answer: {
        duplicate_product_pairs: z.array(duplicateProductPair),
        next_after_product_id: z.int().nullable(),
      },
    },
    ({ now, query, seller, serverAddress }) => {
      const { nextAfterProductId, pairs } = duplicateProductPairsOf(
        seller.products,
        query.after_product_id ?? 0,
      );
      return {
        duplicate_product_pairs: pairs.map((pair) =>
          duplicatePairOf(seller, pair, { now, serverAddress }),
        ),
        next_after_product_id: nextAfterProductId,
      };
    },
  ),
];

function duplicatePairOf(
  seller: SellerState,
  pair: ProductPair,
  { now, serverAddress }: { readonly now: Date; readonly serverAddress: string },
): z.infer<typeof duplicateProductPair> {
  const [first, second] = pair;
  return {
    products: [pairedProductOf(first, serverAddress), pairedProductOf(second, serverAddress)],
    differing_attributes: differingAttributesOf(pair),
    merge_directions: [
      mergeDirectionOf(seller, { absorbed: second, kept: first }, now),
      mergeDirectionOf(seller, { absorbed: first, kept: second }, now),
    ],
  };
}

function pairedProductOf(product: Product, serverAddress: string): z.infer<typeof pairedProduct> {
  return {
    product_id: product.productId,
    name: product.name,
    base_price: product.basePrice,
    cover_image: { signed_url: `${serverAddress}/${product.photos[0]?.path}` },
    total_stock: totalStockOf(product),
    active_variation_count: variationsInUse(product).length,
    platform_ids_on_sale: product.listingSettings
      .filter(({ pages }) => pages.some(({ state }) => state === 'OPEN'))
      .map((setting) => setting.platformCode),
  };
}

function mergeDirectionOf(
  seller: SellerState,
  { absorbed, kept }: { readonly absorbed: Product; readonly kept: Product },
  now: Date,
): z.infer<typeof mergeDirection> {
  const settings = sellerSettingsOf(seller);
  const isToMove = ({ state }: ListingPage) => state !== 'ENDED';
  return {
    kept_product_id: kept.productId,
    absorbed_product_id: absorbed.productId,
    merge_blockers: [...mergeBlockersOf(seller, absorbed, kept, now)],
    listing_pages_to_move: absorbed.listingSettings.flatMap((setting) =>
      setting.pages.filter(isToMove).map((page) => {
        const content = pageContentOf(absorbed, setting, variationIdsOn(page), settings);
        const price = content.variations[0]?.price ?? absorbed.basePrice;
        return {
          listing_page_id: page.listingPageId,
          platform_id: setting.platformCode,
          price_now: price,
          title_after_merge: content.title,
          price_after_merge: price,
          listed_variations: page.listedVariations.map((one) => ({
            listed_variation_id: one.listedVariationId,
            variation_id: one.variationId,
          })),
        };
      }),
    ),
    listing_task_count_to_delete: absorbed.listingSettings.flatMap(({ tasks }) => tasks).length,
  };
}
