import { z } from 'zod';
import { notePagesInStep } from '../bulkOperations/bulkKind.ts';
import { leaveOutUnticked } from '../listings/leaveOutUnticked.ts';
import type { ListingSetting, ListingSwitch } from '../listings/listing.ts';
import { findSwitch } from '../listings/listingLookup.ts';
import { taskOfSwitch } from '../listings/listingTasks.ts';
import {
  hasPageToKeep,
  type ListingSurroundings,
  listSwitches,
  unmetConditionsOf,
} from '../listings/listSwitches.ts';
import { endingPageFields } from '../listings/pageEndings.ts';
import type { Product, Variation } from '../products/product.ts';
import { variationToChange } from '../products/productLookup.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import { changeStock } from './changeStock.ts';
import { changeWhatIsSold } from './changeWhatIsSold.ts';

const stockAfter = z.int().min(0);
const endingPages = { ending_pages: z.array(endingPageFields).optional() };

const excludedListingSwitch = z.strictObject({
  listing_switch_id: z.int(),
  exclusion_reason: z.enum(['ALREADY_ON_SALE', 'LISTING_TASK_CANNOT_EXIST', 'LISTING_IN_PROGRESS']),
  unmet_existence_conditions: z.array(z.string()),
});

/** How many pieces there are, and how many of them the marketplaces see. */
export const stockChangeRoutes: readonly Route[] = [
  route(
    'POST api/variations/{variation_id}/change-stock/',
    {
      body: {
        stock_before: z.int(),
        stock_after: stockAfter,
        device_id: z.string().nullable(),
        is_page_ending_confirmed: z.boolean(),
      },
      refusal: endingPages,
    },
    ({ body, slots, ...surroundings }) => {
      const { product, variation } = stockOf(surroundings.seller, slots.variation_id);
      if (isRepetition(variation, body)) return {};
      const confirmation = {
        errorNumber: 'E-PRODUCT-605',
        isConfirmed: body.is_page_ending_confirmed,
      };
      const isSoldOutUnseen = variation.stock === 0 && body.stock_before > 0;
      changeWhatIsSold(surroundings, product, confirmation, () =>
        moveStock(surroundings, product, variation, body),
      );
      const { device_id: deviceId, stock_after: after, stock_before: before } = body;
      variation.lastStockChange =
        deviceId === null ? null : { deviceId, before, after, stock: variation.stock };
      // The seller has added pieces to something that was on sale, so they are to be sold, too.
      for (const setting of isSoldOutUnseen ? product.listingSettings : []) {
        const own = setting.switches.filter(
          (one) => one.variationId === variation.variationId && !one.isLeftOut,
        );
        const switchIds = own.map(({ listingSwitchId }) => listingSwitchId);
        listSwitches(surroundings, product, setting, switchIds);
      }
      return {};
    },
  ),

  route(
    'POST api/variations/{variation_id}/restore-stock-from-zero/',
    {
      body: {
        stock_before: z.literal(0),
        stock_after: stockAfter,
        listing_switch_ids_to_list: z.array(z.int()),
        device_id: z.string().nullable(),
      },
      answer: {
        listed_listing_switches: z.array(
          z.strictObject({ listing_switch_id: z.int(), listing_task_id: z.int() }),
        ),
        excluded_listing_switches: z.array(excludedListingSwitch),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const { product, variation } = stockOf(seller, slots.variation_id);
      moveStock(surroundings, product, variation, body);
      product.updatedAt = now.toISOString();
      notePagesInStep(surroundings, product);
      const chosen = body.listing_switch_ids_to_list.map((id) => {
        const found = findSwitch(seller, id);
        if (found?.ownSwitch.variationId !== variation.variationId) {
          throw refused('LISTING_SWITCH_ABSENT', 'E-SWITCH-101');
        }
        return listAgain(surroundings, product, found);
      });
      leaveOutUnticked(seller, body.listing_switch_ids_to_list);
      return {
        listed_listing_switches: chosen.flatMap(({ listed }) => listed ?? []),
        excluded_listing_switches: chosen.flatMap(({ excluded }) => excluded ?? []),
      };
    },
  ),

  route(
    'POST api/variations/{variation_id}/change-apparent-stock/',
    {
      body: {
        apparent_stock_quantity: z.int().min(1).nullable(),
        is_page_ending_confirmed: z.boolean(),
      },
      refusal: endingPages,
    },
    ({ body, slots, ...surroundings }) => {
      const { product, variation } = stockOf(surroundings.seller, slots.variation_id);
      const confirmation = {
        errorNumber: 'E-APPARENT-102',
        isConfirmed: body.is_page_ending_confirmed,
      };
      changeWhatIsSold(surroundings, product, confirmation, () => {
        variation.apparentStock = body.apparent_stock_quantity;
        // The seller sees the allocation only together with an apparent stock.
        if (variation.apparentStock === null) variation.allocation.isEnabled = false;
      });
      return {};
    },
  ),
];

/** A bundle has no pieces of its own. */
function stockOf(seller: SellerState, variationId: number): ReturnType<typeof variationToChange> {
  const found = variationToChange(seller, variationId);
  if (found.product.bundleComponents) throw refused('BUNDLE_PRODUCT', 'E-PRODUCT-606');
  return found;
}

type SentChange = {
  readonly stock_before: number;
  readonly stock_after: number;
  readonly device_id: string | null;
};

/** Whether the same change comes once more. A PC that got its answer would go on from the new stock. */
function isRepetition({ lastStockChange, stock }: Variation, sent: SentChange): boolean {
  return (
    lastStockChange !== null &&
    lastStockChange.stock === stock &&
    lastStockChange.deviceId === sent.device_id &&
    lastStockChange.before === sent.stock_before &&
    lastStockChange.after === sent.stock_after
  );
}

/**
 * By the difference: what was sold since the seller looked stays sold. Pieces that somebody else has added
 * since may be the same ones, and don't count twice.
 */
function moveStock(
  { now }: { readonly now: Date },
  product: Product,
  variation: Variation,
  { stock_after, stock_before }: { readonly stock_before: number; readonly stock_after: number },
): void {
  const { stock, variationId } = variation;
  if (stock_after > stock_before && stock > stock_before) {
    throw refused('STOCK_RAISED_MEANWHILE', 'E-PRODUCT-607');
  }
  changeStock(product, variationId, stock + stock_after - stock_before);
  variation.stockChangedAt = now.toISOString();
}

function listAgain(
  surroundings: ListingSurroundings,
  product: Product,
  { ownSwitch, setting }: { readonly ownSwitch: ListingSwitch; readonly setting: ListingSetting },
): {
  readonly listed?: { readonly listing_switch_id: number; readonly listing_task_id: number };
  readonly excluded?: z.infer<typeof excludedListingSwitch>;
} {
  const { listingSwitchId } = ownSwitch;
  ownSwitch.isLeftOut = false;
  const excludedFor = (
    exclusion_reason: z.infer<typeof excludedListingSwitch>['exclusion_reason'],
    conditions: readonly string[] = [],
  ) => ({
    excluded: {
      listing_switch_id: listingSwitchId,
      exclusion_reason,
      unmet_existence_conditions: [...conditions],
    },
  });
  if (taskOfSwitch(setting, ownSwitch)) return excludedFor('LISTING_IN_PROGRESS');
  // A page that has waited for stock goes on by itself.
  if (hasPageToKeep(setting, ownSwitch)) return excludedFor('ALREADY_ON_SALE');
  listSwitches(surroundings, product, setting, [listingSwitchId]);
  const task = taskOfSwitch(setting, ownSwitch);
  return task
    ? { listed: { listing_switch_id: listingSwitchId, listing_task_id: task.listingTaskId } }
    : excludedFor(
        'LISTING_TASK_CANNOT_EXIST',
        unmetConditionsOf(surroundings.seller, product, setting, ownSwitch),
      );
}
