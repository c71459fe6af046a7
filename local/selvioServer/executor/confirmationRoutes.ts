import { z } from 'zod';
import { importRequestsOf } from '../imports/importRequests.ts';
import { dueListingTasksOf } from '../listings/dueListingTasks.ts';
import { duePageSyncsOfSeller } from '../listings/duePageSyncs.ts';
import { platformCode } from '../listings/listing.ts';
import { dropAllTasksWithoutReason } from '../listings/listingTasks.ts';
import { nextWithdrawalTryOf } from '../listings/pageSync.ts';
import { bundleRequestsOf } from '../messages/bundleRequests.ts';
import { commentTasksOf } from '../messages/commentTasks.ts';
import { dueGreetingsOf } from '../messages/purchaseGreetingTasks.ts';
import {
  notificationVersionOf,
  sortedNotificationsOf,
} from '../notifications/waitingNotifications.ts';
import { versionOf } from '../recordVersion.ts';
import { type Route, route } from '../route.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { isDue } from '../taskClaim.ts';
import { askForLostLogins, loginAttentionsOf } from './platformLogins.ts';
import { assignRead, isReadingDue, reconcileListKind } from './reconcileReads.ts';

const SECONDS_BETWEEN_CONFIRMATIONS = 60;
/** What the seller presses on another device reaches the main PC only with its next confirmation. */
const SECONDS_WHILE_OTHER_DEVICE_IN_USE = 10;
/** A listing that has been made anew makes room for the next one, and nothing else tells of that. */
const SECONDS_BETWEEN_RELISTINGS = 5;

const taskKind = z.enum([
  'PAGE_SYNC_TASK',
  'LISTING_TASK',
  'SALE_INTAKE',
  'IMPORT_REQUEST',
  'COMMENT_TASK',
  'BUNDLE_ACCEPT_TASK',
  'PURCHASE_GREETING_TASK',
]);

type TaskKind = z.infer<typeof taskKind>;

type DueTask = { readonly platformAccountId: number };

/** By kind, the tasks that the executor may have now. */
const DUE_TASKS: Readonly<
  Record<TaskKind, (seller: SellerState, now: Date) => readonly DueTask[]>
> = {
  PAGE_SYNC_TASK: (seller, now) => duePageSyncsOfSeller(seller, now).due,
  LISTING_TASK: dueListingTasksOf,
  SALE_INTAKE: (seller, now) => saleIntakesOf(seller).intakes.filter((one) => isDue(one, now)),
  IMPORT_REQUEST: (seller, now) =>
    importRequestsOf(seller).requests.filter((one) => isDue(one, now)),
  COMMENT_TASK: (seller, now) => commentTasksOf(seller).tasks.filter((one) => isDue(one, now)),
  BUNDLE_ACCEPT_TASK: (seller, now) =>
    bundleRequestsOf(seller).requests.filter((one) => isDue(one, now)),
  PURCHASE_GREETING_TASK: dueGreetingsOf,
};

export const confirmationRoutes: readonly Route[] = [
  route(
    'POST api/confirmations/',
    {
      body: {
        requested_reconcile_lists: z
          .array(z.strictObject({ platform_account_id: z.int(), list_kind: reconcileListKind }))
          .default([]),
      },
      answer: {
        unread_notification_count: z.int(),
        notification_version: z.string(),
        product_list_version: z.string(),
        next_confirmation_allowed_at: z.iso.datetime(),
        confirmation_received_at: z.iso.datetime(),
        claimable_task_counts: z.array(
          z.strictObject({
            platform_account_id: z.int(),
            task_kind: taskKind,
            claimable_count: z.int(),
          }),
        ),
        platform_accounts: z.array(
          z.strictObject({
            platform_account_id: z.int(),
            platform_code: platformCode,
            external_account_id: z.string().nullable(),
          }),
        ),
        reconcile_jobs: z.array(
          z.strictObject({
            platform_account_id: z.int(),
            list_kind: reconcileListKind,
            read_started_at: z.iso.datetime(),
            next_page_position: z.string().nullable(),
          }),
        ),
      },
    },
    ({ body, isOtherDeviceInUse, now, seller, state, switches }) => {
      const accounts = settled(platformAccountsOf(seller)).accounts.filter(
        ({ releaseCause }) => releaseCause === null,
      );
      const accountIds = accounts.map(({ platformAccountId }) => platformAccountId);
      dropAllTasksWithoutReason(seller);
      const settledSeller = settled(seller);
      const claimableCounts = claimableTaskCountsOf(settledSeller, accountIds, now);
      askForLostLogins(
        { now, seller, state },
        new Set(claimableCounts.map((one) => one.platform_account_id)),
      );
      const notifications = sortedNotificationsOf(seller, now);
      const pauseSeconds =
        switches.secondsBetweenConfirmations ??
        (duePageSyncsOfSeller(settledSeller, now).isNextRelistingNear
          ? SECONDS_BETWEEN_RELISTINGS
          : isOtherDeviceInUse
            ? SECONDS_WHILE_OTHER_DEVICE_IN_USE
            : SECONDS_BETWEEN_CONFIRMATIONS);
      const nextConfirmationTime = Math.min(
        now.getTime() + pauseSeconds * 1000,
        nextWithdrawalTryOf(settledSeller.products, sellerSettingsOf(settledSeller), now),
      );
      const asked = body.requested_reconcile_lists
        .map((one) => ({ platformAccountId: one.platform_account_id, listKind: one.list_kind }))
        .filter(
          ({ platformAccountId }) =>
            accountIds.includes(platformAccountId) && isReadingDue(seller, platformAccountId, now),
        );
      return {
        unread_notification_count: notifications.unread.length,
        notification_version: notificationVersionOf(seller, notifications),
        product_list_version: [
          versionOf(seller.products),
          ...loginAttentionsOf(seller).map((one) => one.subject_id),
        ].join('-'),
        next_confirmation_allowed_at: new Date(nextConfirmationTime).toISOString(),
        confirmation_received_at: now.toISOString(),
        claimable_task_counts: claimableCounts,
        platform_accounts: accounts.map((one) => ({
          platform_account_id: one.platformAccountId,
          platform_code: one.platformCode,
          external_account_id: one.externalAccountId,
        })),
        reconcile_jobs: asked
          .map((list) => assignRead(seller, list, now))
          .map((read) => ({
            platform_account_id: read.platformAccountId,
            list_kind: read.listKind,
            read_started_at: read.readStartedAt,
            next_page_position: read.nextPagePosition,
          })),
      };
    },
  ),
];

function claimableTaskCountsOf(seller: SellerState, accountIds: readonly number[], now: Date) {
  return taskKind.options.flatMap((kind) => {
    const due = DUE_TASKS[kind](seller, now);
    return accountIds
      .map((id) => ({
        platform_account_id: id,
        task_kind: kind,
        claimable_count: due.filter(({ platformAccountId }) => platformAccountId === id).length,
      }))
      .filter(({ claimable_count }) => claimable_count > 0);
  });
}
