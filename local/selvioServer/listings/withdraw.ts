import type { Product } from '../products/product.ts';
import type { ListingSwitch } from './listing.ts';
import { dropTasksWithoutReason } from './listingTasks.ts';

/** Turns the switches off. Their waiting tasks are gone, and their pages end by themselves. */
export function withdraw(product: Product, listingSwitchIds: readonly number[]): void {
  for (const { switches } of product.listingSettings) {
    for (const one of switches) {
      if (listingSwitchIds.includes(one.listingSwitchId)) one.isOn = false;
    }
  }
  dropTasksWithoutReason(product);
}

/** They stay away also when the seller lists the others there. */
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
