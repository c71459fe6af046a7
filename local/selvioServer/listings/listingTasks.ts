import { PLATFORMS } from '../masters/platforms.ts';
import { type Product, totalStockOf } from '../products/product.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { isLeased } from '../taskClaim.ts';
import { crossListingSourceOf } from './crossListing.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ListingSwitch,
  type ListingTask,
  variationIdsOn,
} from './listing.ts';

/** The task that is to list a variation. */
export function taskOfSwitch(
  { tasks }: ListingSetting,
  { listingSwitchId }: ListingSwitch,
): ListingTask | null {
  return tasks.find(({ listingSwitchIds }) => listingSwitchIds.includes(listingSwitchId)) ?? null;
}

/** Whether the executor has it in hand, and perhaps lists it right now. */
export function isInFlight(task: ListingTask, now: Date): boolean {
  return isLeased(task, now);
}

/** In flight, or its page to be follows one that the executor is ending right now. */
export function isUnderWay(setting: ListingSetting, task: ListingTask, now: Date): boolean {
  return (
    isInFlight(task, now) ||
    setting.pages.some(
      (page) =>
        page.claimedEnding?.isForGood && isLeased(page, now) && isInPlaceOf(setting, page, task),
    )
  );
}

/** Nobody sits there when it is listed. */
export function isUnattended({ isPlanned, origin }: ListingTask): boolean {
  return isPlanned || origin !== 'MANUAL';
}

/** Its claim was never reported, and perhaps it is listed. */
export function isSilent({ claim }: Pick<ListingTask, 'claim'>): boolean {
  return claim !== null && !claim.isReported;
}

/** Nobody has told yet whether it is there. */
export function isPerhapsListed(task: ListingTask): boolean {
  return isSilent(task) || task.state === 'UNCERTAIN';
}

/** Whether there is still something to list, and no other marketplace shows it there by itself. */
export function hasReason(
  product: Product,
  setting: ListingSetting,
  task: ListingTask,
  settings: SellerSettings,
): boolean {
  return variationIdsToList(product, setting, task).some(
    (id) => crossListingSourceOf(product, setting, id, settings) === null,
  );
}

/** Those with a piece for this marketplace whose switch is on. */
export function variationIdsToList(
  product: Product,
  setting: ListingSetting,
  task: ListingTask,
): readonly number[] {
  if (product.isTrashed) return [];
  return setting.switches
    .filter(({ isOn, listingSwitchId }) => isOn && task.listingSwitchIds.includes(listingSwitchId))
    .map(({ variationId }) => variationId)
    .filter((id) => quantityOnPageOf(product, setting, id) > 0);
}

/** After any change that may leave nothing to list: stock and its allocation, switches, variations, trash. */
export function dropEmptyTasks(product: Product): void {
  const isSoldOut = totalStockOf(product) === 0;
  for (const setting of product.listingSettings) {
    giveUpTasks(
      setting,
      (task) => variationIdsToList(product, setting, task).length === 0,
      isSoldOut ? setting.soldOutTaskIds : setting.givenUpTaskIds,
    );
  }
}

/**
 * Before the executor hears of them: what another marketplace shows by itself also changes with links, switches and
 * settings, and what is called off then doesn't come back once an auction has run out.
 */
export function dropAllTasksWithoutReason(seller: SellerState): void {
  const settings = sellerSettingsOf(seller);
  const isWithout = (product: Product) =>
    product.listingSettings.some((setting) =>
      setting.tasks.some((task) => !hasReason(product, setting, task, settings)),
    );
  for (const one of seller.products.filter(isWithout)) dropTasksWithoutReason(one, settings);
}

export function dropTasksWithoutReason(product: Product, settings: SellerSettings): void {
  for (const setting of product.listingSettings) {
    giveUpTasks(setting, (task) => !hasReason(product, setting, task, settings));
  }
}

/** Where nothing else takes their place, pages that they were to replace go on selling. */
export function giveUpTasks(
  setting: ListingSetting,
  isGivenUp: (task: ListingTask) => boolean,
  notedIds = setting.givenUpTaskIds,
): void {
  for (const task of dropTasks(setting, isGivenUp)) {
    notedIds.push(task.listingTaskId);
    keepReplacedPages(setting, task);
  }
}

/** A page that goes on sells what was to be listed, also in its own place. A second one ends, and leaves it. */
export function dropTasksOfPage(setting: ListingSetting, page: ListingPage): void {
  if (page.endingCause === 'DUPLICATE') return;
  page.endingCause = null;
  dropTasks(setting, (task) => isInPlaceOf(setting, page, task));
}

/** Whether it lists what the page sells. */
export function isInPlaceOf(
  { platformCode, switches }: ListingSetting,
  page: ListingPage,
  { listingSwitchIds }: ListingTask,
): boolean {
  const onPage = variationIdsOn(page);
  return switches.some(
    ({ listingSwitchId, variationId }) =>
      listingSwitchIds.includes(listingSwitchId) &&
      // Where one page holds all variations, the others join it.
      (PLATFORMS[platformCode].hasVariants || onPage.includes(variationId)),
  );
}

/** The page whose place the listing takes. */
export function pageBeforeOf(setting: ListingSetting, task: ListingTask): ListingPage | undefined {
  return setting.pages
    .filter((page) => page.stopCause !== 'DUPLICATE' && isInPlaceOf(setting, page, task))
    .at(-1);
}

function keepReplacedPages(setting: ListingSetting, dropped: ListingTask): void {
  for (const page of setting.pages) {
    const isReplaced = (task: ListingTask) => isInPlaceOf(setting, page, task);
    const isToStay =
      page.endingCause === 'RELIST' && isReplaced(dropped) && !setting.tasks.some(isReplaced);
    if (isToStay) page.endingCause = null;
  }
}

/**
 * A silent one becomes uncertain: nobody lists it any more, but perhaps somebody has. Gives those that are
 * gone.
 */
function dropTasks(
  setting: ListingSetting,
  isWithoutReason: (task: ListingTask) => boolean,
): readonly ListingTask[] {
  const isToDrop = (task: ListingTask) => task.state !== 'UNCERTAIN' && isWithoutReason(task);
  const dropped = setting.tasks.filter(isToDrop);
  if (dropped.length === 0) return [];
  setting.tasks = setting.tasks.flatMap((task) => {
    if (!isToDrop(task)) return [task];
    return isSilent(task) ? [{ ...task, state: 'UNCERTAIN' as const }] : [];
  });
  return dropped.filter((task) => !isSilent(task));
}
