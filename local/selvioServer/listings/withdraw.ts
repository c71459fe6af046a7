import { takeBackWithdrawals } from '../bulkOperations/startBulkOperation.ts';
import type { Product } from '../products/product.ts';
import type { SellerState } from '../sellerState.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ListingSwitch,
  variationIdsOn,
} from './listing.ts';
import { dropEmptyTasks } from './listingTasks.ts';

/** Turns the switches off. Their waiting tasks are gone, and their pages end by themselves. */
export function withdraw(product: Product, listingSwitchIds: readonly number[]): void {
  for (const { switches } of product.listingSettings) {
    for (const one of switches) {
      if (listingSwitchIds.includes(one.listingSwitchId)) one.isOn = false;
    }
  }
  dropEmptyTasks(product);
}

/** These variations stay away also when the seller lists the others there. */
export function leaveOut(product: Product, listingSwitchIds: readonly number[]): void {
  withdraw(product, listingSwitchIds);
  for (const one of product.listingSettings.flatMap(({ switches }) => switches)) {
    if (listingSwitchIds.includes(one.listingSwitchId)) one.isLeftOut = true;
  }
}

/** The seller wants it there, also where it was left out before. */
export function turnOn(ownSwitch: ListingSwitch): void {
  ownSwitch.isOn = true;
  ownSwitch.isLeftOut = false;
}

/** Turns switches on as the seller orders it. What was withdrawn, and has yet to end, sells on. */
export function turnOnAgain(
  seller: SellerState,
  setting: ListingSetting,
  listingSwitchIds: readonly number[],
): void {
  const withdrawnPages = setting.pages.filter((page) => isToEndAsWithdrawn(setting, page));
  setting.switches
    .filter(({ listingSwitchId }) => listingSwitchIds.includes(listingSwitchId))
    .forEach(turnOn);
  const pagesToSellOn = withdrawnPages.filter((page) => !isToEndAsWithdrawn(setting, page));
  takeBackWithdrawals(
    seller,
    pagesToSellOn.map(({ listingPageId }) => listingPageId),
  );
}

export function isToEndAsWithdrawn({ switches }: ListingSetting, page: ListingPage): boolean {
  const isOn = (id: number) => switches.some((one) => one.isOn && one.variationId === id);
  const isWithdrawn = page.endingCause === 'WITHDRAWN' || !variationIdsOn(page).some(isOn);
  return page.state !== 'ENDED' && isWithdrawn;
}
