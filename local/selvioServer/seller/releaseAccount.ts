import { failItemsWaitingFor } from '../bulkOperations/startBulkOperation.ts';
import { giveUpImportsFrom } from '../imports/giveUpReading.ts';
import type { ListingSetting } from '../listings/listing.ts';
import { giveUpTasks, isInFlight } from '../listings/listingTasks.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { commentTasksOf } from '../messages/commentTasks.ts';
import { purchaseGreetingTasksOf } from '../messages/purchaseGreetingTasks.ts';
import { leaveUnseenSales } from '../sales/saleIntakes.ts';
import type { SellerState, ServerState } from '../sellerState.ts';
import { accountInUseOf, addPlatformAccount, type PlatformAccount } from './platformAccounts.ts';
import { sellerSettingsOf } from './sellerSettings.ts';

type Surroundings = { readonly seller: SellerState; readonly state: ServerState };

/**
 * The account is no longer the seller's. Its listings stay on the marketplace and nobody looks after them;
 * what was still to be listed, said or read there is dropped.
 */
export function releaseAccount(
  surroundings: ListingSurroundings,
  account: PlatformAccount,
  cause: NonNullable<PlatformAccount['releaseCause']>,
): void {
  const { seller } = surroundings;
  const { platformAccountId, platformCode } = account;
  account.releaseCause = cause;
  const greetings = purchaseGreetingTasksOf(seller);
  greetings.tasks = greetings.tasks.filter((one) => one.platformAccountId !== platformAccountId);
  for (const comment of commentTasksOf(seller).tasks) {
    if (comment.platformAccountId !== platformAccountId || comment.state !== 'WAITING') continue;
    comment.state = 'FAILED';
    comment.errorNumber = 'E-PLATFORMACCOUNT-102';
  }
  const isWaiting = (one: ListingSetting) =>
    one.platformAccountId === platformAccountId && one.tasks.length > 0;
  const settings = seller.products.flatMap((one) => one.listingSettings.filter(isWaiting));
  const taskIds = settings.flatMap(({ tasks }) => tasks.map((task) => task.listingTaskId));
  failItemsWaitingFor(seller, taskIds);
  for (const one of settings) giveUpTasks(one, () => true);
  if (sellerSettingsOf(seller).selectedPlatforms.includes(platformCode)) {
    prepareAccount(surroundings, platformCode);
  }
  giveUpImportsFrom(surroundings, platformAccountId);
  leaveUnseenSales(surroundings, account);
}

/** A marketplace in use always has an account, also before somebody has logged in with one. */
export function prepareAccount(
  surroundings: Surroundings,
  platformCode: PlatformAccount['platformCode'],
): PlatformAccount {
  return (
    accountInUseOf(surroundings.seller, platformCode) ??
    addPlatformAccount(surroundings, { platformCode })
  );
}

/** Perhaps the marketplace creates a listing of the account right now. */
export function isListingWith({ products }: SellerState, accountId: number, now: Date): boolean {
  return products.some(({ listingSettings }) =>
    listingSettings.some(
      ({ platformAccountId, tasks }) =>
        platformAccountId === accountId && tasks.some((task) => isInFlight(task, now)),
    ),
  );
}
