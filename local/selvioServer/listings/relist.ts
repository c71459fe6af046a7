import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import type { SellerSettings } from '../seller/sellerSettings.ts';
import { newId } from '../sellerState.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { itemsRefusedOnPage } from './itemsRefusedOnPage.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ListingTask,
  listingSettingRecord,
  variationIdsOn,
} from './listing.ts';
import { isInFlight, taskOfSwitch } from './listingTasks.ts';
import type { ListingSurroundings } from './listSwitches.ts';
import { turnOn } from './withdraw.ts';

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
  const { pages, platformCode, tasks } = setting;
  if (PLATFORMS[platformCode].hasQuantity) return 'PLATFORM_HAS_QUANTITY';
  if (pages.length === 0) return 'NO_PAGE_TO_RELIST';
  if (tasks.some((task) => isInFlight(task, now))) return 'LISTING_IN_PROGRESS';
  if (tasks.length > 0) return 'LISTING_TASK_REMAINING';
  if (relistablePagesOf(pages).length === 0) return 'PAGE_NOT_ON_SALE_NOR_EXPIRED';
  const isSelling = sellingPagesOf(product, setting).length > 0;
  return product.isTrashed || product.bundleComponents || !isSelling || isReleased(seller, setting)
    ? 'LISTING_TASK_CANNOT_EXIST'
    : null;
}

/**
 * Those in whose place there is something to sell. One that has run out stays away where the seller has left its
 * variation out, as long as there are others.
 */
export function sellingPagesOf(product: Product, setting: ListingSetting): ListingSetting['pages'] {
  const hasPieces = (page: ListingPage) =>
    setting.switches.some(
      ({ isOn, variationId }) =>
        isOn &&
        variationIdsOn(page).includes(variationId) &&
        quantityOnPageOf(product, setting, variationId) > 0,
    );
  const isLeftOut = (page: ListingPage) =>
    page.state === 'ENDED' &&
    setting.switches.some((one) => one.isLeftOut && variationIdsOn(page).includes(one.variationId));
  const selling = relistablePagesOf(setting.pages).filter(hasPieces);
  const wanted = selling.filter((page) => !isLeftOut(page));
  return wanted.length > 0 ? wanted : selling;
}

/**
 * Those that have run out or say something outdated, and all where there is none: the listings of other sizes
 * keep their bids and likes. A price that is left to bidders is nothing outdated.
 */
export function pagesToRelistOf(
  product: Product,
  setting: ListingSetting,
  settings: SellerSettings,
): ListingSetting['pages'] {
  const selling = sellingPagesOf(product, setting);
  const outdated = selling.filter(
    (page) =>
      page.state === 'ENDED' ||
      itemsRefusedOnPage(product, setting, page, settings).some((item) => item !== 'PRICE'),
  );
  return outdated.length > 0 ? outdated : selling;
}

/**
 * Ends pages of a listing setting, if they have not run out, and makes a listing task in the place of each, which
 * waits until its page has ended. Gives the tasks.
 */
export function relist(
  { now, state }: Pick<ListingSurroundings, 'now' | 'state'>,
  setting: ListingSetting,
  pages: ListingSetting['pages'],
): readonly ListingTask[] {
  return pages.flatMap((page) => {
    const onPage = variationIdsOn(page);
    const switches = setting.switches.filter(
      (one) => onPage.includes(one.variationId) && one.isOn && !taskOfSwitch(setting, one),
    );
    if (switches.length === 0) return [];
    switches.forEach(turnOn);
    page.endingCause = 'RELIST';
    const task = listingTaskRecord.parse({
      listingTaskId: newId(state),
      listingSwitchIds: switches.map(({ listingSwitchId }) => listingSwitchId),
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
