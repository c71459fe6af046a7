import { isInFlight } from '../listings/listingTasks.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { changeWithPageEndings } from '../listings/pageEndings.ts';
import { withdraw } from '../listings/withdraw.ts';
import { endIncompleteBundles } from '../messages/endIncompleteBundles.ts';
import { dropWaitingComments, waitingCommentsOf } from '../messages/productComments.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { refused } from '../routeAnswer.ts';
import { findVariation } from '../sales/soldPieces.ts';
import { tradesByPageIdOf } from '../sales/tradeLookup.ts';
import { settingsInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { hasPendingLinkRequest } from './pendingLinkRequest.ts';
import { type Product, variationIdsOf, variationsInUse } from './product.ts';
import { requireFreeSkuCode } from './skuCodes.ts';

export function trashProduct(
  surroundings: ListingSurroundings,
  product: Product,
  isPageEndingConfirmed: boolean,
): void {
  const { now, seller } = surroundings;
  if (product.isTrashed) throw refused('PRODUCT_ALREADY_TRASHED', 'E-TRASH-002');
  const { listingSettings } = product;
  if (listingSettings.some(({ tasks }) => tasks.some((task) => isInFlight(task, now)))) {
    throw refused('LISTING_IN_PROGRESS', 'E-TRASH-004');
  }
  // The listing that is being linked would stay on sale without anybody who looks after it.
  if (hasPendingLinkRequest(seller, product)) throw refused('LINK_REQUEST_PENDING', 'E-TRASH-004');
  const confirmation = { errorNumber: 'E-TRASH-003', isConfirmed: isPageEndingConfirmed };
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
  endIncompleteBundles(surroundings, variationIdsOf(product));
}

export function restoreProduct(seller: SellerState, product: Product): void {
  if (!product.isTrashed) throw refused('PRODUCT_NOT_IN_TRASH', 'E-PRODUCT-404');
  for (const { skuCode } of variationsInUse(product)) {
    requireFreeSkuCode(seller, skuCode, product.productId);
  }
  product.isTrashed = false;
}

/** Comments that still wait go with it, once the seller has confirmed how many they are. */
export function deleteProduct(
  seller: SellerState,
  product: Product,
  confirmedCommentCount: number | null,
): 'PURGE' | 'MARK_DELETED' {
  const { isTrashed, listingSettings, productId } = product;
  if (!isTrashed) throw refused('PRODUCT_NOT_IN_TRASH', 'E-PRODUCT-902');
  // Nobody ends the pages of an account that the seller has given up.
  const isOpen = settingsInUseOf(seller, product).some(({ pages }) =>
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
  if (confirmedCommentCount !== commentCount) {
    const details = { waiting_comment_task_count: commentCount };
    throw confirmedCommentCount === null
      ? refused('DELETION_NOT_CONFIRMED', 'E-PRODUCT-906', details)
      : refused('WAITING_COMMENT_TASK_COUNT_CHANGED', 'E-PRODUCT-907', details);
  }
  dropWaitingComments(seller, product);
  passOnSales(seller, product);
  if (hasSales(seller, product)) {
    product.isDeleted = true;
    product.tagNames = [];
    return 'MARK_DELETED';
  }
  seller.products = seller.products.filter((one) => one.productId !== productId);
  return 'PURGE';
}

/** What another product counts since a merge may still come back to it, and the seller is asked there. */
function passOnSales(seller: SellerState, product: Product): void {
  for (const trade of product.trades) {
    const counting = findVariation(seller, trade.variationId)?.product;
    if (!counting || counting.productId === product.productId) continue;
    counting.trades.push(trade);
    product.trades = product.trades.filter(({ saleId }) => saleId !== trade.saleId);
    for (const one of notificationsOf(seller).notifications) {
      if (one.saleId === trade.saleId) one.productId = counting.productId;
    }
  }
}

/** Also those that belong to another product by now: their pages tell where they were sold. */
function hasSales(seller: SellerState, { listingSettings, trades }: Product): boolean {
  const tradesByPageId = tradesByPageIdOf(settled(seller));
  return (
    trades.length > 0 ||
    listingSettings.some(({ pages }) =>
      pages.some(({ listingPageId }) => tradesByPageId.has(listingPageId)),
    )
  );
}
