import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { newId } from '../sellerState.ts';
import {
  type ListingSetting,
  type ListingTask,
  listingSettingRecord,
  variationIdsOn,
} from './listing.ts';
import { isInFlight, taskOfSwitch } from './listingTasks.ts';
import type { ListingSurroundings } from './listSwitches.ts';

export type RelistRefusal =
  | 'PLATFORM_HAS_QUANTITY'
  | 'LISTING_IN_PROGRESS'
  | 'LISTING_TASK_REMAINING'
  | 'PAGE_NOT_ON_SALE_NOR_EXPIRED'
  | 'NO_PAGE_TO_RELIST'
  | 'LISTING_TASK_CANNOT_EXIST';

/** Why a listing can't be ended and made anew; null where it can. */
export function relistRefusalOf(
  { now, seller }: Pick<ListingSurroundings, 'now' | 'seller'>,
  product: Product,
  setting: ListingSetting,
): RelistRefusal | null {
  const { pages, platformCode, switches, tasks } = setting;
  if (PLATFORMS[platformCode].hasQuantity) return 'PLATFORM_HAS_QUANTITY';
  if (pages.length === 0) return 'NO_PAGE_TO_RELIST';
  if (tasks.some((task) => isInFlight(task, now))) return 'LISTING_IN_PROGRESS';
  if (tasks.length > 0) return 'LISTING_TASK_REMAINING';
  const relistable = relistablePagesOf(pages);
  if (relistable.length === 0) return 'PAGE_NOT_ON_SALE_NOR_EXPIRED';
  const isInStock = (id: number) =>
    product.variations.some(({ stock, variationId }) => variationId === id && stock > 0);
  const isSelling = switches.some(
    ({ isOn, variationId }) =>
      isOn &&
      isInStock(variationId) &&
      relistable.some((page) => variationIdsOn(page).includes(variationId)),
  );
  return product.isTrashed || product.bundleComponents || !isSelling || isReleased(seller, setting)
    ? 'LISTING_TASK_CANNOT_EXIST'
    : null;
}

/**
 * Ends pages of a listing setting, if they have not run out, and makes a listing task in the place of each, which
 * waits until its page has ended. Gives the tasks.
 */
export function relist(
  { now, state }: Pick<ListingSurroundings, 'now' | 'state'>,
  setting: ListingSetting,
  pages = relistablePagesOf(setting.pages),
): readonly ListingTask[] {
  return pages.flatMap((page) => {
    const onPage = variationIdsOn(page);
    const listingSwitchIds = setting.switches
      .filter((one) => onPage.includes(one.variationId) && one.isOn && !taskOfSwitch(setting, one))
      .map(({ listingSwitchId }) => listingSwitchId);
    if (listingSwitchIds.length === 0) return [];
    page.endingCause = 'RELIST';
    const task = listingTaskRecord.parse({
      listingTaskId: newId(state),
      listingSwitchIds,
      origin: 'MANUAL',
      scheduledAt: now.toISOString(),
    });
    setting.tasks.push(task);
    return [task];
  });
}

/** Those on sale, and those that ran out and that nothing has followed. */
export function relistablePagesOf(pages: ListingSetting['pages']): ListingSetting['pages'] {
  return pages.filter((page, place) => {
    if (page.endingCause !== null) return false;
    if (page.state !== 'ENDED') return page.state === 'OPEN';
    const onPage = variationIdsOn(page);
    return (
      page.stopCause === 'EXPIRED' &&
      !pages
        .slice(place + 1)
        .some((later) => variationIdsOn(later).some((id) => onPage.includes(id)))
    );
  });
}

const listingTaskRecord = listingSettingRecord.shape.tasks.unwrap().element;
