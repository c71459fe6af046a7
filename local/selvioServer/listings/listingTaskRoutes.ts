import { z } from 'zod';
import { requestImport } from '../imports/importRequests.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { findPageOfItem, findTask } from './listingLookup.ts';
import { dropTasksWithoutReason, giveUpTasks, isInFlight, isUnderWay } from './listingTasks.ts';
import { takeCreatedListing } from './takeCreatedListing.ts';

/** What the seller answers and changes while a listing is still to be made. */
export const listingTaskRoutes: readonly Route[] = [
  route('POST api/listing-tasks/{listing_task_id}/cancel/', {}, ({ now, seller, slots }) => {
    const { setting, task } = taskOf(seller, slots.listing_task_id);
    if (isUnderWay(setting, task, now)) throw refused('LISTING_IN_PROGRESS', 'E-LISTINGTASK-211');
    if (task.origin !== 'MANUAL') throw refused('AUTOMATIC_LISTING_TASK', 'E-LISTINGTASK-212');
    giveUpTasks(setting, (one) => one === task);
    // A task that may have listed something stays. It counts as reported: a late report that nothing is there
    // would have it tried again.
    const perhapsListed = findTask(seller, slots.listing_task_id)?.task;
    if (perhapsListed?.claim) perhapsListed.claim.isReported = true;
    return {};
  }),

  route(
    'POST api/listing-tasks/{listing_task_id}/reschedule/',
    { body: { scheduled_at: z.iso.datetime() } },
    ({ body, now, seller, slots }) => {
      const { setting, task } = taskOf(seller, slots.listing_task_id);
      if (isUnderWay(setting, task, now)) throw refused('LISTING_IN_PROGRESS', 'E-LISTINGTASK-211');
      if (task.state !== 'WAITING') throw refused('LISTING_TASK_NOT_WAITING', 'E-LISTINGTASK-410');
      task.scheduledAt = body.scheduled_at;
      task.isPlanned = true;
      task.retriedFrom = null;
      return {};
    },
  ),

  route(
    'POST api/listing-tasks/{listing_task_id}/answer-warning/',
    {
      body: {
        choice: z.enum(['SEND_AS_IS', 'WITHHOLD']),
        consented_warning_kind_code: z.string().optional(),
      },
    },
    ({ body, now, seller, slots }) => {
      const found = findTask(seller, slots.listing_task_id);
      if (!found) throw refused('WARNED_LISTING_TASK_ABSENT', 'E-LISTINGTASK-601');
      const { setting, task } = found;
      if (task.state !== 'WARNING_HELD') {
        throw refused('LISTING_TASK_NOT_WARNING_HELD', 'E-LISTINGTASK-602');
      }
      if (body.choice === 'WITHHOLD') {
        giveUpTasks(setting, (one) => one === task);
        return {};
      }
      task.state = 'WAITING';
      task.isWarningAccepted = true;
      task.warningContent = null;
      if (body.consented_warning_kind_code !== undefined) {
        setting.warningConsent = {
          warningKindCode: body.consented_warning_kind_code,
          consentedAt: now.toISOString(),
        };
      }
      return {};
    },
  ),

  route(
    'POST api/listing-tasks/{listing_task_id}/resolve-uncertain/',
    {
      body: {
        resolution_choice: z.enum(['RELIST', 'LINK_LISTING', 'WITHDRAW']),
        is_relist_confirmed: z.boolean(),
        listing_to_link: z
          .strictObject({
            external_item_id: z.string().min(1),
            url_id: z.string().nullable(),
            listed_variations: z
              .array(
                z.strictObject({
                  listing_switch_id: z.int(),
                  external_variant_id: z.string().nullable(),
                }),
              )
              .min(1),
          })
          .nullable(),
      },
    },
    ({ body, seller, slots, ...surroundings }) => {
      const { product, setting, task } = taskOf(seller, slots.listing_task_id);
      if (task.state !== 'UNCERTAIN' || isInFlight(task, surroundings.now)) {
        throw refused('LISTING_TASK_NOT_UNCERTAIN', 'E-LISTINGTASK-701');
      }
      switch (body.resolution_choice) {
        case 'RELIST':
          if (!body.is_relist_confirmed) {
            throw refused('RELIST_NOT_CONFIRMED', 'E-LISTINGTASK-605');
          }
          // The seller has looked: whatever was claimed has listed nothing.
          task.claim = null;
          task.claimedTitles = [];
          task.state = 'WAITING';
          task.retriedFrom = null;
          dropTasksWithoutReason(product, sellerSettingsOf(seller));
          return {};
        case 'LINK_LISTING': {
          const listing = body.listing_to_link;
          if (!listing) throw refused('LISTING_TO_LINK_ABSENT', 'E-LISTINGTASK-703');
          if (findPageOfItem(seller, setting.platformAccountId, listing.external_item_id)) {
            throw refused('LISTING_LINKED_ALREADY', 'E-LISTINGTASK-710');
          }
          const isOwn = listing.listed_variations.every((one) =>
            task.listingSwitchIds.includes(one.listing_switch_id),
          );
          if (!isOwn) throw refused('LISTING_SWITCH_ABSENT', 'E-LISTINGTASK-711');
          const { hasVariants } = PLATFORMS[setting.platformCode];
          if (!hasVariants || task.listingSwitchIds.length === 1) {
            takeCreatedListing({ ...surroundings, seller }, listing, null);
            return {};
          }
          // Which of its variations is which one, only the page itself tells.
          const { linkTargetProductId } = requestImport(
            { ...surroundings, seller },
            {
              platformAccountId: setting.platformAccountId,
              externalItemId: listing.external_item_id,
              urlId: listing.url_id,
              linkTargetProductId: product.productId,
            },
          );
          if (linkTargetProductId !== product.productId) {
            throw refused('LISTING_LINKED_ALREADY', 'E-LISTINGTASK-710');
          }
          return {};
        }
        case 'WITHDRAW':
          for (const one of setting.switches) {
            if (task.listingSwitchIds.includes(one.listingSwitchId)) one.isOn = false;
          }
          setting.givenUpTaskIds.push(task.listingTaskId);
          setting.tasks = setting.tasks.filter((one) => one.listingTaskId !== task.listingTaskId);
          return {};
      }
    },
  ),
];

function taskOf(seller: SellerState, id: number) {
  const found = findTask(seller, id);
  if (!found) throw refused('LISTING_TASK_ABSENT', 'E-LISTINGTASK-001');
  return found;
}
