import { z } from 'zod';
import { leaveOutUnticked } from '../listings/leaveOutUnticked.ts';
import { variationIdsOn } from '../listings/listing.ts';
import { findSwitch } from '../listings/listingLookup.ts';
import { isInFlight, isInPlaceOf, taskOfSwitch } from '../listings/listingTasks.ts';
import {
  hasPageToKeep,
  type ListingSurroundings,
  listSwitches,
  unendedPagesOf,
  unmetConditionsOf,
} from '../listings/listSwitches.ts';
import { resumePage } from '../listings/retries.ts';
import { turnOnAgain } from '../listings/withdraw.ts';
import { restoreProduct } from '../products/productTrash.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { destinationsIn, pageToResume } from './cancellationQuestion.ts';
import { questionAfter } from './saleCancellations.ts';
import { findVariation, type Pieces, piecesOf, putBack } from './soldPieces.ts';
import { findPageOfTrade, findTradeOfCancellation, type TradePlace } from './tradeLookup.ts';

const answerBody = {
  stock_return_choice: z.enum(['RETURN_STOCK', 'KEEP_STOCK']).nullable(),
  return_destination_variation_id: z.int().nullable(),
  listing_switch_ids_to_list: z.array(z.int()),
  component_return_destinations: z.array(
    z.strictObject({
      component_variation_id: z.int(),
      return_destination_variation_id: z.int().nullable(),
    }),
  ),
};

const listingSwitchIds = z.array(z.strictObject({ listing_switch_id: z.int() }));

/** The seller says whether the pieces of a cancelled sale are there, and where they are sold next. */
export const stockReturnRoutes: readonly Route[] = [
  route(
    'POST api/sale-cancellations/{sale_cancellation_id}/answer-stock-return/',
    {
      body: answerBody,
      answer: {
        returned_quantity: z.int(),
        relisted_listing_switches: listingSwitchIds,
        resumed_listing_switches: listingSwitchIds,
        excluded_listing_switches: z.array(
          z.strictObject({
            listing_switch_id: z.int(),
            exclusion_reason: z.enum([
              'ALREADY_ON_SALE',
              'LISTING_IN_PROGRESS',
              'LISTING_TASK_CANNOT_EXIST',
            ]),
            unmet_existence_conditions: z.array(z.string()),
          }),
        ),
      },
    },
    ({ body, slots, ...surroundings }) => {
      const { seller } = surroundings;
      const place = findTradeOfCancellation(seller, slots.sale_cancellation_id);
      const cancellation = place?.trade.cancellation;
      if (!place || !cancellation) throw refused('SALE_CANCELLATION_ABSENT', 'E-CANCEL-101');
      const question = questionAfter(place.product, place.trade);
      if (question === 'NONE') throw refused('NO_QUESTION_TO_ANSWER', 'E-CANCEL-102');

      let returnedQuantity = 0;
      let piecesInStock = piecesOf(place.product, place.trade);
      if (question !== 'ASK_WHETHER_TO_RELIST') {
        if (!body.stock_return_choice) throw refused('STOCK_RETURN_NOT_CHOSEN', 'E-CANCEL-104');
        const isReturned = body.stock_return_choice === 'RETURN_STOCK';
        piecesInStock = isReturned ? returnedPiecesOf(surroundings, place, body) : [];
        returnedQuantity = piecesInStock.reduce(
          (total, pieces) => total + putBack(seller, pieces),
          0,
        );
        cancellation.stockReturnState = isReturned ? 'RESTORED' : 'KEPT';
        cancellation.returnedQuantity = returnedQuantity;
      }
      // Sellers tidy up what has sold, and nobody would sell a piece again that comes back into the trash.
      for (const { variationId } of piecesInStock) {
        const counting = findVariation(seller, variationId)?.product;
        if (counting?.isTrashed) restoreProduct(seller, counting);
      }
      cancellation.isRelistAsked = false;

      const outcomes = body.listing_switch_ids_to_list.map((id) => ({
        listing_switch_id: id,
        ...listAgain(surroundings, id),
      }));
      leaveOutUnticked(seller, body.listing_switch_ids_to_list);
      // A page that does not go on is no longer kept for the answer, and makes room for what is to follow it.
      const kept = findPageOfTrade(seller, place);
      if (kept?.page.stopCause === 'TRADE_CANCELLED') {
        const { page, setting } = kept;
        const isAskedAbout = variationIdsOn(page).includes(place.trade.variationId);
        // A page that belongs to another product by now sells what that has in stock.
        page.stopCause = isAskedAbout ? 'EXTERNAL' : 'AWAITING_STOCK';
        if (setting.tasks.some((task) => isInPlaceOf(setting, page, task))) {
          page.endingCause ??= 'RELIST';
        }
      }

      const idsOf = (kind: 'RELISTED' | 'RESUMED') =>
        outcomes.flatMap((one) =>
          one.kind === kind ? [{ listing_switch_id: one.listing_switch_id }] : [],
        );
      return {
        returned_quantity: returnedQuantity,
        relisted_listing_switches: idsOf('RELISTED'),
        resumed_listing_switches: idsOf('RESUMED'),
        excluded_listing_switches: outcomes.flatMap((one) =>
          one.kind === 'EXCLUDED'
            ? {
                listing_switch_id: one.listing_switch_id,
                exclusion_reason: one.reason,
                unmet_existence_conditions: [...one.conditions],
              }
            : [],
        ),
      };
    },
  ),
];

/** Pieces of a deleted variation go where the seller says; those of a bundle may also stay away. */
function returnedPiecesOf(
  { seller }: ListingSurroundings,
  { product, trade }: TradePlace,
  body: z.infer<z.ZodObject<typeof answerBody>>,
): readonly Pieces[] {
  return piecesOf(product, trade).flatMap((pieces) => {
    const found = findVariation(seller, pieces.variationId);
    if (!found) return [];
    if (!found.variation.isDeleted) return [pieces];
    const told = body.component_return_destinations.find(
      (one) => one.component_variation_id === pieces.variationId,
    );
    const destination = product.bundleComponents
      ? (told?.return_destination_variation_id ?? null)
      : body.return_destination_variation_id;
    if (destination === null && product.bundleComponents) return [];
    const isThere = destinationsIn(found.product).some((one) => one.variation_id === destination);
    if (destination === null || !isThere) {
      throw refused('RETURN_DESTINATION_ABSENT', 'E-CANCEL-105');
    }
    return [{ ...pieces, variationId: destination }];
  });
}

type ListedAgain =
  | { readonly kind: 'RELISTED' | 'RESUMED' }
  | {
      readonly kind: 'EXCLUDED';
      readonly reason: 'ALREADY_ON_SALE' | 'LISTING_IN_PROGRESS' | 'LISTING_TASK_CANNOT_EXIST';
      readonly conditions: readonly string[];
    };

function listAgain(surroundings: ListingSurroundings, listingSwitchId: number): ListedAgain {
  const { now, seller } = surroundings;
  const found = findSwitch(seller, listingSwitchId);
  if (!found) throw refused('LISTING_SWITCH_ABSENT', 'E-CANCEL-106');
  const { ownSwitch, product, setting } = found;
  turnOnAgain(seller, setting, [listingSwitchId]);
  const stopped = pageToResume(setting, ownSwitch);
  if (stopped) {
    resumePage(stopped);
    // If the ending of another page failed, it would go on selling beside the resumed one.
    for (const page of unendedPagesOf(setting, ownSwitch)) {
      if (page !== stopped) page.endingCause ??= 'DUPLICATE';
    }
    return { kind: 'RESUMED' };
  }
  if (hasPageToKeep(setting, ownSwitch)) {
    return { kind: 'EXCLUDED', reason: 'ALREADY_ON_SALE', conditions: [] };
  }
  const task = taskOfSwitch(setting, ownSwitch);
  if (task && isInFlight(task, now)) {
    return { kind: 'EXCLUDED', reason: 'LISTING_IN_PROGRESS', conditions: [] };
  }
  const conditions = unmetConditionsOf(seller, product, setting, ownSwitch);
  if (conditions.length > 0) {
    return { kind: 'EXCLUDED', reason: 'LISTING_TASK_CANNOT_EXIST', conditions };
  }
  listSwitches(surroundings, product, setting, [listingSwitchId]);
  return { kind: 'RELISTED' };
}
