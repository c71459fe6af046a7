import { z } from 'zod';
import { findSwitch } from '../listings/listingLookup.ts';
import { endingPageFields } from '../listings/pageEndings.ts';
import type { Product } from '../products/product.ts';
import { variationToChange } from '../products/productLookup.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { changeWhatIsSold } from './changeWhatIsSold.ts';

const confirmation = {
  body: { is_page_ending_confirmed: z.boolean() },
  refusal: { ending_pages: z.array(endingPageFields).optional() },
};

/** Which marketplaces get the pieces of a variation first, and how many. */
export const allocationRoutes: readonly Route[] = [
  route(
    'POST api/variations/{variation_id}/save-detailed-allocation/',
    {
      body: {
        ...confirmation.body,
        priority_order: z
          .array(z.strictObject({ listing_switch_id: z.int(), entered_quantity: z.int().min(0) }))
          .min(1),
      },
      refusal: confirmation.refusal,
    },
    ({ body, slots, ...surroundings }) => {
      const { product, variation } = variationToChange(surroundings.seller, slots.variation_id);
      const ownIds = switchIdsOf(product, variation.variationId);
      const ids = body.priority_order.map((one) => one.listing_switch_id);
      if (!ids.every((id) => ownIds.includes(id)) || new Set(ids).size < ids.length) {
        throw refused('LISTING_SWITCH_ABSENT', 'E-APPARENT-202');
      }
      const asked = { errorNumber: 'E-APPARENT-203', isConfirmed: body.is_page_ending_confirmed };
      changeWhatIsSold(surroundings, product, asked, () => {
        variation.allocation = {
          isEnabled: true,
          priorityOrder: body.priority_order.map((one) => ({
            listingSwitchId: one.listing_switch_id,
            enteredQuantity: one.entered_quantity,
          })),
        };
      });
      return {};
    },
  ),

  route(
    'POST api/variations/{variation_id}/disable-detailed-allocation/',
    confirmation,
    ({ body, slots, ...surroundings }) => {
      const { product, variation } = variationToChange(surroundings.seller, slots.variation_id);
      const asked = { errorNumber: 'E-APPARENT-222', isConfirmed: body.is_page_ending_confirmed };
      changeWhatIsSold(surroundings, product, asked, () => {
        variation.allocation.isEnabled = false;
      });
      return {};
    },
  ),

  route(
    'POST api/listing-switches/{listing_switch_id}/append-to-priority-order/',
    confirmation,
    ({ body, slots, ...surroundings }) => {
      const found = findSwitch(surroundings.seller, slots.listing_switch_id);
      if (!found) throw refused('LISTING_SWITCH_ABSENT', 'E-APPARENT-242');
      const { listingSwitchId, variationId } = found.ownSwitch;
      const { product, variation } = variationToChange(surroundings.seller, variationId);
      const { priorityOrder } = variation.allocation;
      // Pressed twice, or on another device too.
      if (priorityOrder.some((one) => one.listingSwitchId === listingSwitchId)) return {};
      const asked = { errorNumber: 'E-APPARENT-243', isConfirmed: body.is_page_ending_confirmed };
      changeWhatIsSold(surroundings, product, asked, () => {
        priorityOrder.push({ listingSwitchId, enteredQuantity: 1 });
      });
      return {};
    },
  ),
];

function switchIdsOf({ listingSettings }: Product, variationId: number): readonly number[] {
  return listingSettings
    .flatMap(({ switches }) => switches.filter((one) => one.variationId === variationId))
    .map(({ listingSwitchId }) => listingSwitchId);
}
