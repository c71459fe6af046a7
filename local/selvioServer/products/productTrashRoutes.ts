import { z } from 'zod';
import { isInFlight } from '../listings/listingTasks.ts';
import { changeWithPageEndings, endingPageFields } from '../listings/pageEndings.ts';
import { withdraw } from '../listings/withdraw.ts';
import { dropWaitingComments, waitingCommentsOf } from '../messages/productComments.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { hasPendingLinkRequest } from './pendingLinkRequest.ts';
import { type Product, totalStockOf, variationsInUse } from './product.ts';
import { requireFreeSkuCode } from './skuCodes.ts';

/** Into the trash, out of it again, and away for good. */
export const productTrashRoutes: readonly Route[] = [
  route(
    'POST api/products/{product_id}/trash/',
    {
      body: { is_page_ending_confirmed: z.boolean(), merged_into_product_id: z.int().optional() },
      refusal: { ending_pages: z.array(endingPageFields).optional() },
    },
    ({ body, now, seller, slots }) => {
      const product = existingProductOf(seller, slots.product_id);
      if (product.isTrashed) throw refused('PRODUCT_ALREADY_TRASHED', 'E-TRASH-002');
      if (body.merged_into_product_id !== undefined) {
        requireMerged(seller, product, body.merged_into_product_id);
      }
      const { listingSettings } = product;
      if (listingSettings.some(({ tasks }) => tasks.some((task) => isInFlight(task, now)))) {
        throw refused('LISTING_IN_PROGRESS', 'E-TRASH-004');
      }
      const confirmation = {
        errorNumber: 'E-TRASH-003',
        isConfirmed: body.is_page_ending_confirmed,
      };
      changeWithPageEndings(seller, product, confirmation, () => {
        // Off for good: a product that comes back is not listed again by itself.
        withdraw(
          product,
          listingSettings.flatMap(({ switches }) =>
            switches.map(({ listingSwitchId }) => listingSwitchId),
          ),
        );
        product.isTrashed = true;
      });
      return {};
    },
  ),

  route('POST api/products/{product_id}/restore/', {}, ({ seller, slots }) => {
    const product = existingProductOf(seller, slots.product_id);
    if (!product.isTrashed) throw refused('PRODUCT_NOT_IN_TRASH', 'E-PRODUCT-404');
    for (const { skuCode } of variationsInUse(product)) {
      requireFreeSkuCode(seller, skuCode, product.productId);
    }
    product.isTrashed = false;
    return {};
  }),

  route(
    'POST api/products/{product_id}/delete/',
    {
      body: { confirmed_waiting_comment_task_count: z.int().nullable() },
      answer: { deletion_method: z.enum(['PURGE', 'MARK_DELETED']) },
      refusal: { waiting_comment_task_count: z.int().optional() },
    },
    ({ body, seller, slots }) => {
      const product = existingProductOf(seller, slots.product_id);
      const { listingSettings, productId, trades } = product;
      if (!product.isTrashed) throw refused('PRODUCT_NOT_IN_TRASH', 'E-PRODUCT-902');
      // Nobody ends the pages of an account that the seller has given up.
      const isOpen = listingSettings.some(
        ({ pages, platformAccountId }) =>
          platformAccountOf(seller, platformAccountId).releaseCause === null &&
          pages.some(({ state }) => state !== 'ENDED'),
      );
      if (isOpen) throw refused('PAGE_NOT_ENDED', 'E-PRODUCT-903');
      if (listingSettings.some(({ tasks }) => tasks.length > 0)) {
        throw refused('TASK_REMAINING', 'E-PRODUCT-904');
      }
      if (hasPendingLinkRequest(seller, product)) {
        throw refused('LINK_REQUEST_PENDING', 'E-PRODUCT-905');
      }
      const commentCount = waitingCommentsOf(seller, product).length;
      if (body.confirmed_waiting_comment_task_count !== commentCount) {
        const details = { waiting_comment_task_count: commentCount };
        throw body.confirmed_waiting_comment_task_count === null
          ? refused('DELETION_NOT_CONFIRMED', 'E-PRODUCT-906', details)
          : refused('WAITING_COMMENT_TASK_COUNT_CHANGED', 'E-PRODUCT-907', details);
      }
      dropWaitingComments(seller, product);
      if (trades.length > 0) {
        product.isDeleted = true;
        product.tagNames = [];
        return { deletion_method: 'MARK_DELETED' as const };
      }
      seller.products = seller.products.filter((one) => one.productId !== productId);
      return { deletion_method: 'PURGE' as const };
    },
  ),
];

function existingProductOf({ products }: SellerState, id: number): Product {
  const product = products.find(({ isDeleted, productId }) => productId === id && !isDeleted);
  if (!product) throw refused('PRODUCT_ABSENT', 'E-PRODUCT-501');
  return product;
}

/** The other product has taken over the pages, and both have counted the same pieces. */
function requireMerged(seller: SellerState, absorbed: Product, keptProductId: number): void {
  const kept = seller.products.find(({ productId }) => productId === keptProductId);
  if (!kept || kept.isTrashed || kept.productId === absorbed.productId) {
    throw refused('KEPT_PRODUCT_NOT_ACTIVE', 'E-TRASH-006');
  }
  if (totalStockOf(kept) !== totalStockOf(absorbed)) {
    throw refused('DUPLICATE_PRODUCT_MERGE_BLOCKED', 'E-TRASH-007');
  }
}
