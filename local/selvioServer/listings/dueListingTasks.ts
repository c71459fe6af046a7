import { derivedOnce } from '../derivedOnce.ts';
import { MILLISECONDS_UNTIL_LISTS_HOLD } from '../executor/reconcileReads.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { pendingLinksOf } from '../products/pendingLinkRequest.ts';
import type { Product } from '../products/product.ts';
import { isPerhapsSold } from '../sales/saleIntakes.ts';
import { areSalesAwaited } from '../sales/unseenSales.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { isLeased } from '../taskClaim.ts';
import type { ListingPage, ListingSetting, ListingTask } from './listing.ts';
import { hasReason, isPerhapsListed, isUnattended, pageBeforeOf } from './listingTasks.ts';
import { hasUnendedPage } from './listSwitches.ts';
import { isNameAwaited, taskNeedsSettingReasonsOf } from './needsSettings.ts';

type WaitingListingTask = {
  readonly productId: number;
  readonly platformAccountId: number;
  readonly task: ListingTask;
  readonly pageBefore: ListingPage | undefined;
};

/** Those that the executor may have. */
export function dueListingTasksOf(seller: SellerState, now: Date): readonly WaitingListingTask[] {
  const settings = sellerSettingsOf(seller);
  const isBeingLinked = pendingLinksOf(seller);
  return seller.products.flatMap((product) =>
    waitingListingTasksOf(product, settings).filter(
      (waiting) =>
        new Date(waiting.task.retriedFrom ?? waiting.task.scheduledAt) <= now &&
        !isLeased(waiting.task, now) &&
        !isBeingLinked(waiting.productId, waiting.platformAccountId) &&
        !isPerhapsNotToBeRelisted(seller, waiting, now) &&
        !areSalesAwaited(seller, product, waiting, now, orderTimeOf(waiting.task)),
    ),
  );
}

/**
 * Right after an auction ran out the seller, or the marketplace itself, may list the thing anew there. Where the
 * marketplace's lists name a sale that its page doesn't show, the seller is asked first whether it has sold.
 */
function isPerhapsNotToBeRelisted(
  seller: SellerState,
  { pageBefore, platformAccountId, task }: WaitingListingTask,
  now: Date,
): boolean {
  if (task.origin !== 'AUTO_RELIST' || !pageBefore) return false;
  const { externalItemId, lastOnSaleAt } = pageBefore;
  const hasJustRunOut =
    !!lastOnSaleAt && now.getTime() - Date.parse(lastOnSaleAt) < MILLISECONDS_UNTIL_LISTS_HOLD;
  return hasJustRunOut || isPerhapsSold(seller, { externalItemId, platformAccountId });
}

const orderTimeOf = (task: ListingTask): string | null =>
  isUnattended(task) ? null : task.scheduledAt;

export const waitingListingTasksOf: (
  product: Product,
  settings: SellerSettings,
) => readonly WaitingListingTask[] = derivedOnce((product: Product, settings: SellerSettings) =>
  product.listingSettings.flatMap((setting) =>
    setting.tasks
      .filter((task) => task.state === 'WAITING' && canBeSent(product, setting, task, settings))
      .map((task) => ({
        productId: product.productId,
        platformAccountId: setting.platformAccountId,
        task,
        pageBefore: pageBeforeOf(setting, task),
      })),
  ),
);

function canBeSent(
  product: Product,
  setting: ListingSetting,
  task: ListingTask,
  settings: SellerSettings,
): boolean {
  const isOnPage = setting.switches.some(
    (one) => task.listingSwitchIds.includes(one.listingSwitchId) && hasUnendedPage(setting, one),
  );
  // One page holds all variations: the others join it as soon as it is there.
  const isPageOnItsWay =
    PLATFORMS[setting.platformCode].hasVariants &&
    setting.tasks.some((one) => one !== task && isPerhapsListed(one));
  return (
    hasReason(product, setting, task, settings) &&
    // A page that is being replaced ends first.
    !isOnPage &&
    !isPageOnItsWay &&
    !isNameAwaited(product, setting, task) &&
    taskNeedsSettingReasonsOf(product, setting, task, settings).length === 0
  );
}
