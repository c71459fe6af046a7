import type { ListingSetting } from '../listings/listing.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';

/** How many pieces of a variation the marketplace is to show: 0 takes it off the page. */
export function quantityOnPageOf(
  product: Product,
  setting: ListingSetting,
  variationId: number,
): number {
  const variation = product.variations.find((one) => one.variationId === variationId);
  if (!variation || variation.isDeleted) return 0;
  // Never more than there is.
  const total = Math.min(variation.stock, variation.apparentStock ?? variation.stock);
  const quantity = variation.allocation.isEnabled
    ? allocatedQuantityOf(variation.allocation.priorityOrder, setting, variationId, total)
    : total;
  return PLATFORMS[setting.platformCode].hasQuantity ? quantity : Math.min(1, quantity);
}

/** Served from the top: whoever stands below gets what is left. */
function allocatedQuantityOf(
  priorityOrder: Product['variations'][number]['allocation']['priorityOrder'],
  { switches }: ListingSetting,
  variationId: number,
  total: number,
): number {
  const ownSwitch = switches.find((one) => one.variationId === variationId);
  let left = total;
  for (const { enteredQuantity, listingSwitchId } of priorityOrder) {
    if (listingSwitchId === ownSwitch?.listingSwitchId) return Math.min(enteredQuantity, left);
    left = Math.max(0, left - enteredQuantity);
  }
  return 0;
}
