import { z } from 'zod';
import { startBulkOperation } from '../bulkOperations/startBulkOperation.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { Product } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import {
  type ListingPage,
  type ListingSetting,
  type ListingSwitch,
  platformCode,
  variationIdsOn,
} from './listing.ts';
import { findSwitch } from './listingLookup.ts';
import { isInFlight, taskOfSwitch } from './listingTasks.ts';
import { listSwitches, unmetConditionsOf } from './listSwitches.ts';
import { relist, relistRefusalOf } from './relist.ts';
import { platformOutcomeFields, startListing } from './startListing.ts';
import { withdraw } from './withdraw.ts';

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
      if (isReleased(surroundings, setting)) throw refused('ACCOUNT_RELEASED', 'E-SWITCH-103');
      ownSwitch.isOn = true;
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
      withdraw(product, ids);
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
        platform_outcomes: body.platform_codes.map((code) =>
          startListing(surroundings, product, code, body.scheduled_at),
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
        excluded_listing_switches: z.array(
          z.strictObject({
            listing_switch_id: z.int(),
            platform_code: platformCode,
            exclusion_reason: z.enum(['LISTING_IN_PROGRESS', 'PLATFORM_ACCOUNT_RELEASED']),
            error_number: z.string(),
          }),
        ),
      },
    },
    ({ body, now, seller, slots }) => {
      const product = seller.products.find(({ productId }) => productId === slots.product_id);
      if (!product) throw refused('PRODUCT_ABSENT', 'E-PRODUCT-501');
      if (product.isTrashed) throw refused('PRODUCT_TRASHED', 'E-PRODUCT-502');
      requireOwnSwitches(product, body.listing_switch_ids, (id) => findSwitch(seller, id) !== null);
      const chosen = product.listingSettings.flatMap((setting) =>
        setting.switches
          .filter(
            ({ isOn, listingSwitchId }) =>
              isOn &&
              (body.platform_codes.includes(setting.platformCode) ||
                body.listing_switch_ids.includes(listingSwitchId)),
          )
          .map((one) => ({ setting, one, exclusion: exclusionOf(setting, one) })),
      );
      const ids = chosen.flatMap(({ exclusion, one }) => (exclusion ? [] : [one.listingSwitchId]));
      requireConfirmedDeletion(product, ids, body.confirmed_product_deleting_page_count);
      withdraw(product, ids);
      return {
        excluded_listing_switches: chosen.flatMap(({ exclusion, one, setting }) =>
          exclusion
            ? [
                {
                  listing_switch_id: one.listingSwitchId,
                  platform_code: setting.platformCode,
                  ...exclusion,
                },
              ]
            : [],
        ),
      };

      function exclusionOf(setting: ListingSetting, one: ListingSwitch) {
        if (isReleased({ seller }, setting)) {
          const exclusion_reason = 'PLATFORM_ACCOUNT_RELEASED' as const;
          return { exclusion_reason, error_number: 'E-SWITCH-302' };
        }
        if (isBeingListed(setting, one, now)) {
          return { exclusion_reason: 'LISTING_IN_PROGRESS' as const, error_number: 'E-SWITCH-301' };
        }
        return null;
      }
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
          const setting = product.listingSettings.find(
            (one) =>
              one.platformCode === body.platform_code &&
              relistRefusalOf(product, one, surroundings.now) === null,
          );
          if (!setting) throw refused('NOTHING_TO_RELIST_ON_PLATFORM', 'E-RELIST-106');
          if (!body.is_drawback_confirmed) {
            throw refused('DRAWBACK_NOT_CONFIRMED', 'E-RELIST-108');
          }
          return [
            {
              productId: product.productId,
              targetName: product.name,
              outcome: 'DONE',
              taskIds: relist(surroundings, setting).map(({ listingTaskId }) => listingTaskId),
            },
          ];
        },
      });
      return { bulk_operation_id: bulkOperationId, is_already_started: isAlreadyStarted };
    },
  ),
];

function isReleased(
  { seller }: { readonly seller: Parameters<typeof platformAccountOf>[0] },
  { platformAccountId }: ListingSetting,
): boolean {
  return platformAccountOf(seller, platformAccountId).releaseCause !== null;
}

function isBeingListed(setting: ListingSetting, one: ListingSwitch, now: Date): boolean {
  const task = taskOfSwitch(setting, one);
  return task !== null && isInFlight(task, now);
}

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
      // One in stock that is not on the page yet is about to join it.
      const isKeptBy = (page: ListingPage) => (one: ListingSwitch) =>
        variationIdsOn(page).includes(one.variationId) ||
        quantityOnPageOf(product, setting, one.variationId) > 0;
      return setting.pages.filter((page) => page.state !== 'ENDED' && !left.some(isKeptBy(page)));
    }).length;
}
