import type { Product } from '../products/product.ts';
import type { ListingSetting } from './listing.ts';

export type ListingSettingUsage = 'LISTING_SWITCH_ON' | 'LISTING_PAGE' | 'LISTING_TASK';

/** What still needs it. */
export function listingSettingUsagesOf({
  pages,
  switches,
  tasks,
}: ListingSetting): ListingSettingUsage[] {
  return [
    ...(switches.some(({ isOn }) => isOn) ? ['LISTING_SWITCH_ON' as const] : []),
    ...(pages.length > 0 ? ['LISTING_PAGE' as const] : []),
    ...(tasks.length > 0 ? ['LISTING_TASK' as const] : []),
  ];
}

/** Whether an allocation names the marketplace. */
export function isInPriorityOrder({ variations }: Product, { switches }: ListingSetting): boolean {
  const ids = switches.map(({ listingSwitchId }) => listingSwitchId);
  return variations.some(({ allocation }) =>
    allocation.priorityOrder.some(({ listingSwitchId }) => ids.includes(listingSwitchId)),
  );
}

/** The marketplace is no destination of the product any more. */
export function removeListingSetting(
  product: Product,
  { listingSettingId }: Pick<ListingSetting, 'listingSettingId'>,
): void {
  product.listingSettings = product.listingSettings.filter(
    (one) => one.listingSettingId !== listingSettingId,
  );
}
