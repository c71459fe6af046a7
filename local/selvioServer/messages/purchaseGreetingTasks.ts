import { z } from 'zod';
import type { PlatformCode } from '../listings/listing.ts';
import { findPage } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { notificationsOf } from '../notifications/notify.ts';
import { type Pieces, piecesOf, shortageOf } from '../sales/soldPieces.ts';
import type { Trade } from '../sales/trade.ts';
import { findTrade } from '../sales/tradeLookup.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState, sellerPart } from '../sellerState.ts';
import { isLeased, taskClaimRecord } from '../taskClaim.ts';

const purchaseGreetingTaskRecord = z.object({
  purchaseGreetingTaskId: z.int(),
  platformAccountId: z.int(),
  productId: z.int(),
  saleId: z.int(),
  purchaseGreeting: z.string(),
  claim: taskClaimRecord.nullable().default(null),
});

export type PurchaseGreetingTask = z.infer<typeof purchaseGreetingTaskRecord>;

/** Those not sent yet. */
export const purchaseGreetingTasksOf = sellerPart(
  'purchaseGreetingTasks',
  z.object({ tasks: z.array(purchaseGreetingTaskRecord).default([]) }),
);

/** There the shop's buyers get no trade messages. */
const PLATFORM_WITHOUT_GREETING: PlatformCode = 'MERCARI_SHOPS';

/** The buyer of a new sale gets the seller's greeting, if there is one. */
export function greetBuyer(
  { seller, state }: ListingSurroundings,
  { product, setting }: Pick<NonNullable<ReturnType<typeof findPage>>, 'product' | 'setting'>,
  { saleId }: Trade,
): void {
  const { purchaseGreeting } = sellerSettingsOf(seller);
  if (!purchaseGreeting?.trim() || setting.platformCode === PLATFORM_WITHOUT_GREETING) return;
  if (isReleased(seller, setting)) return;
  purchaseGreetingTasksOf(seller).tasks.push({
    purchaseGreetingTaskId: newId(state),
    platformAccountId: setting.platformAccountId,
    productId: product.productId,
    saleId,
    purchaseGreeting,
    claim: null,
  });
}

/**
 * While a piece is missing, nobody knows which of its buyers gets it: to promise it to both would be untrue.
 * The seller's answer lets the greeting go, or drops it with its trade.
 */
export function dueGreetingsOf(seller: SellerState, now: Date) {
  return purchaseGreetingTasksOf(seller).tasks.filter((task) => {
    if (isLeased(task, now)) return false;
    const place = findTrade(seller, task.saleId);
    return !place || piecesOf(place.product, place.trade).every(isThere);
  });

  function isThere({ variationId }: Pieces): boolean {
    return shortageOf(seller, variationId) === 0;
  }
}

/** Over a weekend, the PC may be off. */
const MILLISECONDS_UNTIL_TOO_LATE = 3 * 24 * 60 * 60 * 1000;

/** Who has waited for days, and perhaps complained, is not thanked and told to wait as if they had just bought. */
export function isTooLate(
  seller: SellerState,
  { claim, saleId }: PurchaseGreetingTask,
  now: Date,
): boolean {
  const trade = findTrade(seller, saleId)?.trade;
  // One that was claimed may have been sent, and the PC looks for it.
  if (!trade || claim) return false;
  const page = trade.listingPageId === null ? null : findPage(seller, trade.listingPageId)?.page;
  // Some marketplaces tell only when a trade last moved: when its buyer has complained, perhaps.
  const perhapsSoldAt = [trade.soldAt, page?.lastOnSaleAt ?? trade.soldAt].sort()[0];
  return now.getTime() - Date.parse(perhapsSoldAt ?? '') > MILLISECONDS_UNTIL_TOO_LATE;
}

/** Also for buyers who wait for their greeting already. A claimed one may be on its way as it is. */
export function changeWaitingGreetings(seller: SellerState, purchaseGreeting: string | null): void {
  const kept = purchaseGreetingTasksOf(seller);
  kept.tasks = kept.tasks.flatMap((task) => {
    if (task.claim) return task;
    return purchaseGreeting?.trim() ? { ...task, purchaseGreeting } : [];
  });
}

export function forgetPurchaseGreeting(seller: SellerState, saleId: number): void {
  const kept = purchaseGreetingTasksOf(seller);
  kept.tasks = kept.tasks.filter((one) => one.saleId !== saleId);
}

/** The sale has come to nothing, and nobody has to make up for a greeting that was not sent. */
export function dropPurchaseGreeting(seller: SellerState, saleId: number): void {
  forgetPurchaseGreeting(seller, saleId);
  for (const one of notificationsOf(seller).notifications) {
    if (one.kind === 'PURCHASE_GREETING_NOT_SENT' && one.saleId === saleId) one.isRead = true;
  }
}
