import { z } from 'zod';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ListingSwitch,
  type PlatformCode,
  platformCode,
  variationIdsOn,
} from './listing.ts';
import { isInFlight, taskOfSwitch } from './listingTasks.ts';

export const excludedFromWithdrawal = z.strictObject({
  listing_switch_id: z.int(),
  platform_code: platformCode,
  exclusion_reason: z.enum(['LISTING_IN_PROGRESS', 'PLATFORM_ACCOUNT_RELEASED']),
  error_number: z.string(),
});

type Excluded = z.infer<typeof excludedFromWithdrawal>;

/** Those of the chosen switches that can be turned off now, and why others can't. */
export function switchesToWithdrawOf(
  { now, seller }: { readonly now: Date; readonly seller: SellerState },
  { listingSettings }: Product,
  chosen: {
    readonly platformCodes: readonly PlatformCode[];
    readonly listingSwitchIds: readonly number[];
  },
): { readonly ids: readonly number[]; readonly excluded: readonly Excluded[] } {
  const [ids, excluded]: [number[], Excluded[]] = [[], []];
  for (const setting of listingSettings) {
    for (const one of setting.switches) {
      const isChosen =
        chosen.platformCodes.includes(setting.platformCode) ||
        chosen.listingSwitchIds.includes(one.listingSwitchId);
      if (!one.isOn || !isChosen) continue;
      const place = { listing_switch_id: one.listingSwitchId, platform_code: setting.platformCode };
      if (isReleased(seller, setting)) {
        const exclusion_reason = 'PLATFORM_ACCOUNT_RELEASED';
        excluded.push({ ...place, exclusion_reason, error_number: 'E-SWITCH-302' });
      } else if (isBeingListed(setting, one, now)) {
        const exclusion_reason = 'LISTING_IN_PROGRESS';
        excluded.push({ ...place, exclusion_reason, error_number: 'E-SWITCH-301' });
      } else {
        ids.push(one.listingSwitchId);
      }
    }
  }
  return { ids, excluded };
}

export function isBeingListed(setting: ListingSetting, one: ListingSwitch, now: Date): boolean {
  const task = taskOfSwitch(setting, one);
  return task !== null && isInFlight(task, now);
}

/** The pages that would be left without a variation to sell, where that deletes the whole product. */
export function productDeletingPageCountOf(
  product: Product,
  listingSwitchIds: readonly number[],
): number {
  return product.listingSettings
    .filter(({ platformCode: code }) => PLATFORMS[code].hasQuantity)
    .flatMap((setting) => {
      const turnedOn = setting.switches.filter(({ isOn }) => isOn);
      const left = turnedOn.filter((one) => !listingSwitchIds.includes(one.listingSwitchId));
      if (left.length === turnedOn.length) return [];
      // A variation in stock that is not on the page yet is about to join it.
      const isKeptBy = (page: ListingPage) => (one: ListingSwitch) =>
        variationIdsOn(page).includes(one.variationId) ||
        quantityOnPageOf(product, setting, one.variationId) > 0;
      return setting.pages.filter((page) => page.state !== 'ENDED' && !left.some(isKeptBy(page)));
    }).length;
}
