import type { Product } from '../products/product.ts';
import { dropTasksWithoutReason } from './listingTasks.ts';

/** Turns the switches off. Their waiting tasks are gone, and their pages end by themselves. */
export function withdraw(product: Product, listingSwitchIds: readonly number[]): void {
  for (const { switches } of product.listingSettings) {
    for (const one of switches) {
      if (!one.isOn || !listingSwitchIds.includes(one.listingSwitchId)) continue;
      one.isOn = false;
      one.isLeftOut = false;
    }
  }
  dropTasksWithoutReason(product);
}
