import { z } from 'zod';
import { isStopped, mainPcOf } from '../executor/mainPc.ts';
import { isLoginLost } from '../executor/platformLogins.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import type { ListingSetting, ListingTask } from './listing.ts';
import { isInFlight } from './listingTasks.ts';
import { hasUnendedPage } from './listSwitches.ts';

export type ListingTaskState = 'IN_FLIGHT' | ListingTask['state'];

export function listingTaskStateOf(task: ListingTask, now: Date): ListingTaskState {
  return isInFlight(task, now) ? 'IN_FLIGHT' : task.state;
}

export type AwaitingListingReason =
  | 'OPERATING_DEVICE_STOPPED'
  | 'NOT_LOGGED_IN'
  | 'AWAITING_RETRY'
  | 'ALREADY_ON_SALE'
  | 'OTHER_LISTING_IN_FLIGHT';

export const listingTaskDisplay = z.strictObject({
  awaiting_listing_reasons: z.array(z.string()),
  cross_listing_source_platform_code: z.null(),
});

export function listingTaskDisplayOf(
  ...task: Parameters<typeof awaitingListingReasonsOf>
): z.infer<typeof listingTaskDisplay> {
  return {
    awaiting_listing_reasons: [...awaitingListingReasonsOf(...task)],
    cross_listing_source_platform_code: null,
  };
}

/** Why a task whose time has come is still waiting. */
function awaitingListingReasonsOf(
  seller: SellerState,
  setting: ListingSetting,
  task: ListingTask,
  now: Date,
): readonly AwaitingListingReason[] {
  if (listingTaskStateOf(task, now) !== 'WAITING' || new Date(task.scheduledAt) > now) return [];
  const { device } = mainPcOf(seller);
  const isWaitingFor: Readonly<Record<AwaitingListingReason, boolean>> = {
    OPERATING_DEVICE_STOPPED: device === null || isStopped(device, now),
    NOT_LOGGED_IN:
      !accountInUseOf(seller, setting.platformCode)?.externalAccountId ||
      isLoginLost(seller, setting.platformAccountId),
    AWAITING_RETRY: task.retriedFrom !== null && new Date(task.retriedFrom) > now,
    ALREADY_ON_SALE: setting.switches.some(
      (one) => task.listingSwitchIds.includes(one.listingSwitchId) && hasUnendedPage(setting, one),
    ),
    OTHER_LISTING_IN_FLIGHT: setting.tasks.some((one) => isInFlight(one, now)),
  };
  const reasons = Object.keys(isWaitingFor) as AwaitingListingReason[]; // the record names each once
  return reasons.filter((reason) => isWaitingFor[reason]);
}
