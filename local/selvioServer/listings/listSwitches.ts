import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { newId, type SellerState, type ServerState } from '../sellerState.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { crossListingSourceOf } from './crossListing.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ListingSwitch,
  type ListingTask,
  listingSettingRecord,
  variationIdsOn,
} from './listing.ts';
import { isInPlaceOf, taskOfSwitch } from './listingTasks.ts';

export type ListingSurroundings = {
  readonly seller: SellerState;
  readonly state: ServerState;
  readonly now: Date;
};

export type UnmetExistenceCondition =
  | 'OUT_OF_STOCK'
  | 'SWITCH_OFF'
  | 'VARIATION_DELETED'
  | 'PRODUCT_TRASHED'
  | 'BUNDLE_PRODUCT'
  | 'ACCOUNT_CANNOT_SELL'
  | 'NOT_IN_PRIORITY_ORDER'
  | 'ENTERED_ZERO'
  | 'UNENDED_PAGE_ON_LISTING_SETTING';

/**
 * Makes the listing tasks for these switches, one for each page to be. A switch that is listed already, or
 * has nothing to list, gets none; `unmetConditionsOf` tells why.
 */
export function listSwitches(
  surroundings: ListingSurroundings,
  product: Product,
  setting: ListingSetting,
  listingSwitchIds: readonly number[],
  { origin = 'MANUAL', scheduledAt = surroundings.now.toISOString() }: TaskStart = {},
): void {
  const toList = setting.switches.filter(
    (one) =>
      listingSwitchIds.includes(one.listingSwitchId) &&
      !taskOfSwitch(setting, one) &&
      unmetConditionsOf(surroundings.seller, product, setting, one).length === 0,
  );
  // The new listing waits for the end of the page before it, so that end has to come.
  for (const page of toList.flatMap((one) => unendedPagesOf(setting, one))) {
    page.endingCause ??= 'RELIST';
  }
  const ids = toList.map(({ listingSwitchId }) => listingSwitchId);
  const pagesToBe = PLATFORMS[setting.platformCode].hasVariants ? [ids] : ids.map((id) => [id]);
  for (const idsOnPage of pagesToBe) {
    if (idsOnPage.length === 0) continue;
    setting.tasks.push(
      listingTaskRecord.parse({
        listingTaskId: newId(surroundings.state),
        listingSwitchIds: idsOnPage,
        origin,
        scheduledAt,
        isPlanned: new Date(scheduledAt) > surroundings.now,
      }),
    );
  }
}

type TaskStart = { readonly origin?: ListingTask['origin']; readonly scheduledAt?: string };

/** Why a switch is not to be listed. */
export function unmetConditionsOf(
  seller: SellerState,
  product: Product,
  setting: ListingSetting,
  ownSwitch: ListingSwitch,
): readonly UnmetExistenceCondition[] {
  const variation = product.variations.find(
    ({ variationId }) => variationId === ownSwitch.variationId,
  );
  const { isEnabled, priorityOrder } = variation?.allocation ?? {
    isEnabled: false,
    priorityOrder: [],
  };
  const place = priorityOrder.find(
    ({ listingSwitchId }) => listingSwitchId === ownSwitch.listingSwitchId,
  );
  const account = platformAccountOf(seller, setting.platformAccountId);
  const isUnmet: Readonly<Record<UnmetExistenceCondition, boolean>> = {
    PRODUCT_TRASHED: product.isTrashed,
    VARIATION_DELETED: !variation || variation.isDeleted,
    BUNDLE_PRODUCT: product.bundleComponents !== null,
    SWITCH_OFF: !ownSwitch.isOn,
    OUT_OF_STOCK: !variation || variation.stock === 0,
    ACCOUNT_CANNOT_SELL: account.releaseCause !== null || account.externalAccountId === null,
    NOT_IN_PRIORITY_ORDER: isEnabled && !place,
    ENTERED_ZERO:
      isEnabled &&
      place !== undefined &&
      quantityOnPageOf(product, setting, ownSwitch.variationId) === 0,
    UNENDED_PAGE_ON_LISTING_SETTING:
      hasPageToKeep(setting, ownSwitch) ||
      crossListingSourceOf(product, setting, ownSwitch.variationId, sellerSettingsOf(seller)) !==
        null,
  };
  const conditions = Object.keys(isUnmet) as UnmetExistenceCondition[]; // the record names each once
  return conditions.filter((condition) => isUnmet[condition]);
}

/** Whether a page of the variation goes on. One that the executor is ending right now doesn't. */
export function hasPageToKeep(setting: ListingSetting, ownSwitch: ListingSwitch): boolean {
  return unendedPagesOf(setting, ownSwitch).some(
    ({ claimedEnding, endingCause }) => endingCause === null && !claimedEnding?.isForGood,
  );
}

export function hasUnendedPage(setting: ListingSetting, ownSwitch: ListingSwitch): boolean {
  return unendedPagesOf(setting, ownSwitch).length > 0;
}

/** Whether another page of the variation would be the second one, or come before the one that is to follow. */
export function hasFirstPage(setting: ListingSetting, ownSwitch: ListingSwitch): boolean {
  return unendedPagesOf(setting, ownSwitch).some(
    (page) =>
      page.endingCause === null ||
      (page.endingCause === 'RELIST' &&
        setting.tasks.some((task) => isInPlaceOf(setting, page, task))),
  );
}

/** Where one page holds all variations, it is the page of each of them. */
export function unendedPagesOf(
  { pages, platformCode }: ListingSetting,
  { variationId }: ListingSwitch,
): readonly ListingPage[] {
  return pages.filter(
    (page) =>
      page.state !== 'ENDED' &&
      (PLATFORMS[platformCode].hasVariants || variationIdsOn(page).includes(variationId)),
  );
}

const listingTaskRecord = listingSettingRecord.shape.tasks.unwrap().element;
