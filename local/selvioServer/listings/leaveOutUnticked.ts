import type { SellerState } from '../sellerState.ts';
import { findSwitch } from './listingLookup.ts';
import { taskOfSwitch } from './listingTasks.ts';
import { hasUnendedPage } from './listSwitches.ts';

/**
 * The seller was asked where pieces that are back in stock are sold. Their variation stays away from the
 * other marketplaces, unless it is on sale there anyway. Who ticks none has only counted the pieces.
 */
export function leaveOutUnticked(seller: SellerState, tickedSwitchIds: readonly number[]): void {
  for (const id of tickedSwitchIds) {
    const ticked = findSwitch(seller, id);
    for (const setting of ticked?.product.listingSettings ?? []) {
      for (const one of setting.switches) {
        const isUnticked = one.isOn && !tickedSwitchIds.includes(one.listingSwitchId);
        const isListed = hasUnendedPage(setting, one) || taskOfSwitch(setting, one);
        const isAskedAbout = one.variationId === ticked?.ownSwitch.variationId;
        if (isAskedAbout && isUnticked && !isListed) one.isLeftOut = true;
      }
    }
  }
}
