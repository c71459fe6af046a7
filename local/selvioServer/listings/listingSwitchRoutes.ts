import { z } from 'zod';
import { replacingFailedItems } from '../bulkOperations/replacingFailedItems.ts';
import {
  isWaitingInBulkOperation,
  startBulkOperation,
} from '../bulkOperations/startBulkOperation.ts';
import type { Product } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { isReleased } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { platformCode } from './listing.ts';
import { findSwitch } from './listingLookup.ts';
import { taskOfSwitch } from './listingTasks.ts';
import { listSwitches, unmetConditionsOf } from './listSwitches.ts';
import { pagesToRelistOf, relist, relistRefusalOf } from './relist.ts';
import { platformOutcomeFields, startListing } from './startListing.ts';
import { leaveOut, turnOnAgain, withdraw } from './withdraw.ts';
import {
  excludedFromWithdrawal,
  isBeingListed,
  productDeletingPageCountOf,
  switchesToWithdrawOf,
} from './withdrawalChoice.ts';

const deletionCount = {
  body: { confirmed_product_deleting_page_count: z.int().nullable() },
  refusal: { product_deleting_page_count: z.int().optional() },
};

/** Where a product is to be on sale: turned on and off one by one, or for whole marketplaces. */
export const listingSwitchRoutes: readonly Route[] = [
  route(
    'POST api/listing-switches/{listing_switch_id}/turn-on/',
    {
      answer: {
        listing_task_id: z.int().nullable(),
        unmet_existence_conditions: z.array(z.string()),
      },
    },
    ({ slots, ...surroundings }) => {
      const { seller } = surroundings;
      const found = findSwitch(seller, slots.listing_switch_id);
      if (!found) throw refused('LISTING_SWITCH_ABSENT', 'E-SWITCH-101');
      const { ownSwitch, product, setting } = found;
      if (product.isTrashed) throw refused('PRODUCT_TRASHED', 'E-SWITCH-102');
      if (isReleased(surroundings.seller, setting)) {
        throw refused('ACCOUNT_RELEASED', 'E-SWITCH-103');
      }
      turnOnAgain(seller, setting, [ownSwitch.listingSwitchId]);
      listSwitches(surroundings, product, setting, [ownSwitch.listingSwitchId]);
      const task = taskOfSwitch(setting, ownSwitch);
      return {
        listing_task_id: task?.listingTaskId ?? null,
        unmet_existence_conditions: task
          ? []
          : [...unmetConditionsOf(seller, product, setting, ownSwitch)],
      };
    },
  ),

  route(
    'POST api/listing-switches/{listing_switch_id}/turn-off/',
    deletionCount,
    ({ body, now, seller, slots }) => {
      const found = findSwitch(seller, slots.listing_switch_id);
      if (!found) throw refused('LISTING_SWITCH_ABSENT', 'E-SWITCH-201');
      const { ownSwitch, product, setting } = found;
      if (product.isTrashed) throw refused('PRODUCT_TRASHED', 'E-SWITCH-202');
      if (isBeingListed(setting, ownSwitch, now)) {
        throw refused('LISTING_IN_PROGRESS', 'E-SWITCH-203');
      }
      const ids = [ownSwitch.listingSwitchId];
      requireConfirmedDeletion(product, ids, body.confirmed_product_deleting_page_count);
      leaveOut(product, ids);
      return {};
    },
  ),

  route(
    'POST api/products/{product_id}/start-listing/',
    {
      body: { platform_codes: z.array(platformCode), scheduled_at: z.iso.datetime().nullable() },
      answer: { platform_outcomes: z.array(platformOutcomeFields) },
    },
    ({ body, slots, ...surroundings }) => {
      const product = productOf(surroundings.seller, slots.product_id);
      return {
        platform_outcomes: replacingFailedItems(surroundings, () =>
          body.platform_codes.map((code) =>
            startListing(surroundings, product, code, body.scheduled_at),
          ),
        ),
      };
    },
  ),

  route(
    'POST api/products/{product_id}/withdraw/',
    {
      body: {
        platform_codes: z.array(platformCode),
        listing_switch_ids: z.array(z.int()),
        ...deletionCount.body,
      },
      refusal: deletionCount.refusal,
      answer: {
        excluded_listing_switches: z.array(excludedFromWithdrawal),
      },
    },
    ({ body, now, seller, slots }) => {
      const product = seller.products.find(({ productId }) => productId === slots.product_id);
      if (!product) throw refused('PRODUCT_ABSENT', 'E-PRODUCT-501');
      if (product.isTrashed) throw refused('PRODUCT_TRASHED', 'E-PRODUCT-502');
      requireOwnSwitches(product, body.listing_switch_ids, (id) => findSwitch(seller, id) !== null);
      const { excluded, ids } = switchesToWithdrawOf({ now, seller }, product, {
        listingSwitchIds: body.listing_switch_ids,
        platformCodes: body.platform_codes,
      });
      requireConfirmedDeletion(product, ids, body.confirmed_product_deleting_page_count);
      withdraw(product, ids);
      return { excluded_listing_switches: [...excluded] };
    },
  ),

  route(
    'POST api/products/{product_id}/start-relisting/',
    {
      body: {
        platform_code: platformCode,
        creating_request_id: z.string().min(1),
        is_drawback_confirmed: z.boolean(),
      },
      answer: { bulk_operation_id: z.int(), is_already_started: z.boolean() },
    },
    ({ body, slots, ...surroundings }) => {
      const { bulkOperationId, isAlreadyStarted } = startBulkOperation(surroundings, {
        kind: 'RELIST',
        creatingRequestId: body.creating_request_id,
        parameters: { platform_code: body.platform_code },
        items: () => {
          const product = surroundings.seller.products.find(
            ({ productId }) => productId === slots.product_id,
          );
          if (!product) throw refused('PRODUCT_ABSENT', 'E-RELIST-103');
          if (isWaitingInBulkOperation(surroundings.seller, product.productId)) {
            throw refused('PRODUCT_WAITING_IN_OTHER_BULK_OPERATION', 'E-RELIST-105');
          }
          const settings = sellerSettingsOf(surroundings.seller);
          const setting = product.listingSettings.find(
            (one) =>
              one.platformCode === body.platform_code &&
              relistRefusalOf(surroundings, product, one) === null,
          );
          if (!setting) throw refused('NOTHING_TO_RELIST_ON_PLATFORM', 'E-RELIST-106');
          if (!body.is_drawback_confirmed) {
            throw refused('DRAWBACK_NOT_CONFIRMED', 'E-RELIST-108');
          }
          const pages = pagesToRelistOf(product, setting, settings);
          const tasks = relist(surroundings, setting, pages);
          return [
            {
              productId: product.productId,
              targetName: product.name,
              outcome: 'DONE',
              taskIds: tasks.map(({ listingTaskId }) => listingTaskId),
            },
          ];
        },
      });
      return { bulk_operation_id: bulkOperationId, is_already_started: isAlreadyStarted };
    },
  ),
];

function requireOwnSwitches(
  product: Product,
  ids: readonly number[],
  isKnown: (id: number) => boolean,
): void {
  const own = product.listingSettings.flatMap(({ switches }) => switches);
  const foreign = ids.find((id) => !own.some(({ listingSwitchId }) => listingSwitchId === id));
  if (foreign === undefined) return;
  throw isKnown(foreign)
    ? refused('LISTING_SWITCH_NOT_OF_PRODUCT', 'E-SWITCH-303')
    : refused('LISTING_SWITCH_ABSENT', 'E-SWITCH-201');
}

/** Some marketplaces delete a product with its page, likes and views included. The seller is asked first. */
function requireConfirmedDeletion(
  product: Product,
  listingSwitchIds: readonly number[],
  confirmedCount: number | null,
): void {
  const count = productDeletingPageCountOf(product, listingSwitchIds);
  if (count === (confirmedCount ?? 0)) return;
  const details = { product_deleting_page_count: count };
  throw confirmedCount === null
    ? refused('PRODUCT_DELETION_NOT_CONFIRMED', 'E-SWITCH-306', details)
    : refused('PRODUCT_DELETING_PAGE_COUNT_CHANGED', 'E-SWITCH-307', details);
}
