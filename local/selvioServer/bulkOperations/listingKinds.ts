import { z } from 'zod';
import { stopAutoRelisting } from '../listings/autoRelist.ts';
import { crossListingSourceOf } from '../listings/crossListing.ts';
import {
  type ListingPage,
  type ListingSetting,
  type PlatformCode,
  platformCode,
  variationIdsOn,
} from '../listings/listing.ts';
import { isUnderWay, taskOfSwitch } from '../listings/listingTasks.ts';
import { unendedPagesOf } from '../listings/listSwitches.ts';
import { isStoppedByOthers } from '../listings/pageSync.ts';
import { type PlatformOutcome, startListing } from '../listings/startListing.ts';
import { withdraw } from '../listings/withdraw.ts';
import { productDeletingPageCountOf, switchesToWithdrawOf } from '../listings/withdrawalChoice.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Product, totalStockOf, variationsInUse } from '../products/product.ts';
import { copyProduct } from '../products/productCopyRoutes.ts';
import { accountInUseOf, settingsInUseOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import {
  type BulkKind,
  bulkKind,
  type DeclineReason,
  DONE,
  declined,
  pageIdsToTellStockOf,
} from './bulkKind.ts';

/** What starts, moves and ends listings. */
export const LISTING_KINDS = {
  START_LISTING: bulkKind(
    {
      platform_codes: z.array(platformCode),
      first_scheduled_at: z.iso.datetime().nullable(),
      products_per_scheduled_time: z.int().min(1).nullable(),
      scheduling_interval_minutes: z.int().min(1).nullable(),
      /** Of an operation that is sent again. Where it went well, the seller may have withdrawn it since. */
      is_only_where_failed: z.literal(true).optional(),
    },
    (schedule) => (surroundings, product, doneCount) => {
      const scheduledAt = scheduledTimeOf(schedule, doneCount);
      const earlierTaskIds = new Set(
        product.listingSettings.flatMap(({ tasks }) => tasks.map((task) => task.listingTaskId)),
      );
      const switchesBesidePage = switchesOffBesidePageOf(product);
      const outcomes = schedule.platform_codes.flatMap((code) => {
        const chosenIds = schedule.is_only_where_failed
          ? failedSwitchIdsOf(product, code)
          : switchIdsNotLeftOutOf(surroundings.seller, product, schedule.platform_codes, code);
        return chosenIds?.length === 0
          ? []
          : startListing(surroundings, product, code, scheduledAt, chosenIds);
      });
      const switchOutcomes = outcomes.flatMap((one) => one.listing_switch_outcomes);
      const taskIds = switchOutcomes.flatMap(({ listing_task_id }) => listing_task_id ?? []);
      const newTaskIds = taskIds.filter((taskId) => !earlierTaskIds.has(taskId));
      // A shop keeps the page of what has sold out.
      const onSale = switchOutcomes.filter(
        ({ unmet_existence_conditions: unmet }) =>
          unmet.includes('UNENDED_PAGE_ON_LISTING_SETTING') && !unmet.includes('OUT_OF_STOCK'),
      );
      // Variations whose page goes on selling, or takes them in: they need no new listing.
      const soldAgain = switchesBesidePage.filter(
        ({ listingSwitchId }) =>
          scheduledAt === null &&
          onSale.some(
            ({ listing_switch_id, unmet_existence_conditions }) =>
              listing_switch_id === listingSwitchId && unmet_existence_conditions.length === 1,
          ),
      );
      if (taskIds.length === 0 && soldAgain.length === 0) {
        // A shop keeps the page of what has sold out, and another one may have been stopped there.
        const isSelling =
          totalStockOf(product) > 0 &&
          isOnSale(surroundings.seller, product, schedule.platform_codes);
        return declined(isSelling ? 'PRODUCT_ON_SALE' : 'NO_PLATFORM_TO_SELL');
      }
      if (newTaskIds.length === 0 && soldAgain.length === 0) {
        const reason = 'LISTING_TASK_REMAINING';
        return { kind: 'LEFT_UNDONE', reason, errorNumber: 'E-LISTINGTASK-210' };
      }
      const excludedPlatformCodes = outcomes
        .filter(({ refusal_reason }) => refusal_reason === 'PLATFORM_NOT_SELECTED')
        .map(({ platform_code }) => platform_code);
      const unreadyPlatformCodes = outcomes
        .filter(
          (one) =>
            (one.refusal_reason === 'NEEDS_SETTING' || isLoginMissing(one)) &&
            !isOnSale(surroundings.seller, product, [one.platform_code]),
        )
        .map(({ platform_code }) => platform_code);
      return {
        kind: 'DONE',
        taskIds: [
          ...new Set([...newTaskIds, ...soldAgain.flatMap(({ joinedPageIds }) => joinedPageIds)]),
        ],
        excludedPlatformCodes,
        unreadyPlatformCodes,
      };
    },
  ),

  WITHDRAW: bulkKind(
    { platform_codes: z.array(platformCode), listing_switch_ids: z.array(z.int()) },
    (chosen) => (surroundings, product) => {
      const { excluded, ids } = switchesToWithdrawOf(surroundings, product, {
        platformCodes: chosen.platform_codes,
        listingSwitchIds: chosen.listing_switch_ids,
      });
      if (ids.length === 0) {
        return { ...declined('NOTHING_TO_WITHDRAW'), leftOutSwitches: excluded };
      }
      // Ending these pages would cost their likes and views: the seller is to be asked product by product.
      const idsToAskAbout = product.listingSettings
        .filter((one) => productDeletingPageCountOf({ ...product, listingSettings: [one] }, ids))
        .flatMap(({ switches }) => switches.map(({ listingSwitchId }) => listingSwitchId));
      withdraw(
        product,
        ids.filter((id) => !idsToAskAbout.includes(id)),
      );
      const taskIds = pageIdsToTellStockOf(surroundings.seller, product);
      const result = { taskIds, leftOutSwitches: excluded };
      if (idsToAskAbout.length > 0) {
        const reason = 'PRODUCT_DELETION_NOT_CONFIRMED';
        return { ...result, kind: 'LEFT_UNDONE', reason, errorNumber: 'E-SWITCH-306' };
      }
      // What is just being listed will be on sale all the same.
      const beingListed = excluded.find((one) => one.exclusion_reason === 'LISTING_IN_PROGRESS');
      if (beingListed) {
        const { error_number: errorNumber, exclusion_reason: reason } = beingListed;
        return { ...result, kind: 'LEFT_UNDONE', reason, errorNumber };
      }
      return { ...result, kind: 'DONE' };
    },
  ),

  RESCHEDULE: bulkKind(
    { platform_codes: z.array(platformCode), scheduled_at: z.iso.datetime() },
    ({ platform_codes, scheduled_at }) =>
      ({ now }, product) => {
        const tasks = product.listingSettings
          .filter((setting) => platform_codes.includes(setting.platformCode))
          .flatMap((setting) =>
            setting.tasks.filter(
              (task) => task.state === 'WAITING' && !isUnderWay(setting, task, now),
            ),
          );
        if (tasks.length === 0) return declined('NO_WAITING_LISTING_TASK');
        for (const task of tasks) {
          task.scheduledAt = scheduled_at;
          task.isPlanned = true;
          task.retriedFrom = null;
        }
        return DONE;
      },
  ),

  COPY_LISTING: bulkKind({}, () => (surroundings, product) => {
    if (isOnSale(surroundings.seller, product)) return declined('PRODUCT_ON_SALE');
    if (product.bundleComponents) {
      return { kind: 'LEFT_UNDONE', reason: 'BUNDLE_PRODUCT', errorNumber: 'E-PRODUCT-342' };
    }
    copyProduct(surroundings, product, surroundings.now);
    return DONE;
  }),

  SET_AUTO_RELIST: bulkKind(
    { platform_code: platformCode, auto_relist_choice: z.enum(['ENABLED', 'DISABLED']) },
    ({ auto_relist_choice, platform_code }) =>
      ({ seller }, product) => {
        // The choice is about listings that run out, which those of other marketplaces never do.
        if (!PLATFORMS[platform_code].hasExpiry) {
          return declined('AUTO_RELIST_NOT_ALLOWED_ON_PLATFORM');
        }
        const setting = settingOrReason(seller, product, platform_code);
        if (typeof setting === 'string') return declined(setting);
        setting.autoRelist = auto_relist_choice;
        stopAutoRelisting(setting, sellerSettingsOf(seller));
        return DONE;
      },
  ),
} as const satisfies Record<string, BulkKind>;

/** Nobody has logged in there yet, and a later login lists nothing by itself. */
function isLoginMissing({ listing_switch_outcomes }: PlatformOutcome): boolean {
  return listing_switch_outcomes.some(({ unmet_existence_conditions }) =>
    unmet_existence_conditions.includes('ACCOUNT_CANNOT_SELL'),
  );
}

/** Also through another marketplace that shows its listings there. */
function isOnSale(
  seller: SellerState,
  product: Product,
  codes: readonly PlatformCode[] = platformCode.options,
): boolean {
  const settings = sellerSettingsOf(seller);
  return settingsInUseOf(seller, product).some(
    (one) =>
      codes.includes(one.platformCode) &&
      (one.pages.some(({ state }) => state === 'OPEN') ||
        one.switches.some(({ variationId }) =>
          crossListingSourceOf(product, one, variationId, settings),
        )),
  );
}

/**
 * The seller sees no variations in a bulk listing: what was left out stays away also after a withdrawal of
 * all. Null where nothing else is left to list, unless its pieces are meant for another one of the marketplaces.
 */
function switchIdsNotLeftOutOf(
  seller: SellerState,
  product: Product,
  codes: readonly PlatformCode[],
  code: PlatformCode,
): readonly number[] | null {
  const variationIds = variationsInUse(product).map(({ variationId }) => variationId);
  const switches = settingsInUseOf(seller, product)
    .filter(({ platformCode }) => codes.includes(platformCode))
    .flatMap((setting) => setting.switches.map((one) => ({ ...one, code: setting.platformCode })))
    .filter(({ variationId }) => variationIds.includes(variationId));
  const wanted = switches.filter(({ isLeftOut }) => !isLeftOut);
  const ids = wanted.filter((one) => one.code === code).map((one) => one.listingSwitchId);
  const isMeantForAnother =
    wanted.length > 0 && switches.some((one) => one.code === code && one.isLeftOut && one.isOn);
  return ids.length > 0 || isMeantForAnother ? ids : null;
}

/** Without those that the seller has turned off since. */
function failedSwitchIdsOf({ listingSettings }: Product, code: PlatformCode): readonly number[] {
  return listingSettings
    .filter(({ platformCode }) => platformCode === code)
    .flatMap((setting) =>
      setting.switches.filter((one) => one.isOn && taskOfSwitch(setting, one)?.state === 'FAILED'),
    )
    .map(({ listingSwitchId }) => listingSwitchId);
}

/** They are off, and either their page has yet to end, or one with other variations would take them in. */
function switchesOffBesidePageOf({ listingSettings }: Product) {
  return listingSettings.flatMap((setting) =>
    setting.switches.flatMap((one) => {
      const isListedOn = (page: ListingPage) => variationIdsOn(page).includes(one.variationId);
      const pages = unendedPagesOf(setting, one).filter(
        (page) => isListedOn(page) || !isStoppedByOthers(page),
      );
      const joinedPages = pages.filter((page) => !isListedOn(page));
      return one.isOn || pages.length === 0
        ? []
        : {
            listingSwitchId: one.listingSwitchId,
            joinedPageIds: joinedPages.map(({ listingPageId }) => listingPageId),
          };
    }),
  );
}

/** What the product says on the marketplace, for the account in use. */
export function settingOrReason(
  seller: SellerState,
  { listingSettings }: Product,
  code: PlatformCode,
): ListingSetting | DeclineReason {
  const account = accountInUseOf(seller, code);
  if (!account) return 'SELLING_NOT_ALLOWED_ON_PLATFORM';
  return (
    listingSettings.find((one) => one.platformAccountId === account.platformAccountId) ??
    'NO_LISTING_SETTING_ON_PLATFORM'
  );
}

/** So many products at one time, the next ones an interval later. */
function scheduledTimeOf(
  schedule: {
    readonly first_scheduled_at: string | null;
    readonly products_per_scheduled_time: number | null;
    readonly scheduling_interval_minutes: number | null;
  },
  doneCount: number,
): string | null {
  const { first_scheduled_at, products_per_scheduled_time, scheduling_interval_minutes } = schedule;
  if (!first_scheduled_at || !products_per_scheduled_time || !scheduling_interval_minutes) {
    return first_scheduled_at;
  }
  const minutes = Math.floor(doneCount / products_per_scheduled_time) * scheduling_interval_minutes;
  return new Date(new Date(first_scheduled_at).getTime() + minutes * 60_000).toISOString();
}
