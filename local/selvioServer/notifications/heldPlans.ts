import type { ListingSetting, ListingTask } from '../listings/listing.ts';
import { hasReason } from '../listings/listingTasks.ts';
import { isNameAwaited, taskNeedsSettingReasonsOf } from '../listings/needsSettings.ts';
import type { Product } from '../products/product.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { type Notification, newStandingNotification } from './notify.ts';

/** The seller counts on planned listings: one notification for each product where they lack something by then. */
export function heldPlansOf(seller: SellerState, now: Date): readonly Notification[] {
  const settings = sellerSettingsOf(seller);
  const isHeld = (product: Product, setting: ListingSetting, task: ListingTask) =>
    task.isPlanned &&
    task.state === 'WAITING' &&
    new Date(task.scheduledAt) <= now &&
    !isReleased(seller, setting) &&
    hasReason(product, setting, task, settings) &&
    (isNameAwaited(product, setting, task) ||
      taskNeedsSettingReasonsOf(product, setting, task, settings).length > 0);
  return seller.products.flatMap((product) => {
    const held = product.listingSettings.flatMap((setting) =>
      setting.tasks
        .filter((task) => isHeld(product, setting, task))
        .map((task) => ({ setting, task })),
    );
    const [first] = held;
    if (!first) return [];
    const isOnOne = held.every(({ setting }) => setting === first.setting);
    return newStandingNotification(first.task.listingTaskId, {
      kind: 'LISTING_FAILED',
      title: '予約した時刻に出品できませんでした',
      bodyTexts: ['要設定の項目があります。設定すると出品します。'],
      createdAt: first.task.scheduledAt,
      productId: product.productId,
      platformCode: isOnOne ? first.setting.platformCode : null,
      platformAccountId: isOnOne ? first.setting.platformAccountId : null,
    });
  });
}

/** Such a notification names no listing. Any other failure of a single product names one. */
export function isOfHeldPlan({
  answerSubject,
  kind,
  productId,
}: Pick<Notification, 'answerSubject' | 'kind' | 'productId'>): boolean {
  return kind === 'LISTING_FAILED' && productId !== null && answerSubject === null;
}
