import { z } from 'zod';
import { importRequestsOf } from '../imports/importRequests.ts';
import { endingPageFields } from '../listings/pageEndings.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import { type Product, totalStockOf, variationsInUse } from './product.ts';
import { deleteProduct, restoreProduct, trashProduct } from './productTrash.ts';

/** Into the trash, out of it again, and away for good. */
export const productTrashRoutes: readonly Route[] = [
  route(
    'POST api/products/{product_id}/trash/',
    {
      body: { is_page_ending_confirmed: z.boolean(), merged_into_product_id: z.int().optional() },
      refusal: { ending_pages: z.array(endingPageFields).optional() },
    },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const product = existingProductOf(seller, slots.product_id);
      if (product.isTrashed) throw refused('PRODUCT_ALREADY_TRASHED', 'E-TRASH-002');
      if (body.merged_into_product_id !== undefined) {
        const kept = mergedProductOf(seller, product, body.merged_into_product_id);
        takeOver(seller, product, kept);
      }
      trashProduct(surroundings, product, body.is_page_ending_confirmed);
      return {};
    },
  ),

  route('POST api/products/{product_id}/restore/', {}, ({ seller, slots }) => {
    restoreProduct(seller, existingProductOf(seller, slots.product_id));
    return {};
  }),

  route(
    'POST api/products/{product_id}/delete/',
    {
      body: { confirmed_waiting_comment_task_count: z.int().nullable() },
      answer: { deletion_method: z.enum(['PURGE', 'MARK_DELETED']) },
      refusal: { waiting_comment_task_count: z.int().optional() },
    },
    ({ body, seller, slots }) => ({
      deletion_method: deleteProduct(
        seller,
        existingProductOf(seller, slots.product_id),
        body.confirmed_waiting_comment_task_count,
      ),
    }),
  ),
];

function existingProductOf({ products }: SellerState, id: number): Product {
  const product = products.find(({ isDeleted, productId }) => productId === id && !isDeleted);
  if (!product) throw refused('PRODUCT_ABSENT', 'E-PRODUCT-501');
  return product;
}

/** The other product has taken over the pages, and both have counted the same pieces. */
function mergedProductOf(seller: SellerState, absorbed: Product, keptProductId: number): Product {
  const kept = seller.products.find(({ productId }) => productId === keptProductId);
  if (!kept || kept.isTrashed || kept.productId === absorbed.productId) {
    throw refused('KEPT_PRODUCT_NOT_ACTIVE', 'E-TRASH-006');
  }
  if (totalStockOf(kept) !== totalStockOf(absorbed)) {
    throw refused('DUPLICATE_PRODUCT_MERGE_BLOCKED', 'E-TRASH-007');
  }
  return kept;
}

/**
 * The other product stands for the same pieces from now on: those that a buyer wants with others, those of a
 * listing that is being linked, and those that come back or are missing when a sale of the absorbed one ends.
 */
function takeOver(seller: SellerState, absorbed: Product, kept: Product): void {
  const [from] = variationsInUse(absorbed);
  const [to] = variationsInUse(kept);
  if (!from || !to) return;
  const isOfFrom = (one: { readonly variationId: number | null }) =>
    one.variationId === from.variationId;
  const { requests } = importRequestsOf(seller);
  for (const one of requests) {
    if (one.linkTargetProductId === absorbed.productId) one.linkTargetProductId = kept.productId;
  }
  const trades = seller.products.flatMap((product) => product.trades);
  for (const counted of [
    ...seller.products.flatMap(({ bundleComponents }) => bundleComponents ?? []),
    ...trades,
    ...trades.flatMap(({ shortages }) => shortages),
    ...notificationsOf(seller).notifications,
    ...requests.flatMap((one) => [...one.linkVariations, ...one.restockQuantities]),
    // Somebody may still buy from a page that has ended.
    ...[absorbed, ...seller.products.filter(({ isTrashed }) => isTrashed)]
      .flatMap(({ listingSettings }) => listingSettings)
      .flatMap(({ pages }) => pages.filter(({ state }) => state === 'ENDED'))
      .flatMap(({ listedVariations }) => listedVariations),
  ]) {
    if (isOfFrom(counted)) counted.variationId = to.variationId;
  }
}
