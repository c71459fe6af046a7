import { z } from 'zod';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { BulkKind } from './bulkKind.ts';
import { itemsPlan, itemsPlanOf, operationItemOf, tryOut, workOn } from './bulkPlan.ts';
import { bulkTargetsOf, targetFields } from './bulkTargets.ts';
import { CATALOGUE_KINDS } from './catalogueKinds.ts';
import { CONTENT_KINDS } from './contentKinds.ts';
import { LISTING_KINDS } from './listingKinds.ts';
import { replacingFailedItems } from './replacingFailedItems.ts';
import { startBulkOperation } from './startBulkOperation.ts';

const KINDS = { ...LISTING_KINDS, ...CONTENT_KINDS, ...CATALOGUE_KINDS };

const orderFields = {
  operation_kind: z.enum(Object.keys(KINDS) as (keyof typeof KINDS)[]), // it names each once
  operation_parameters: z.record(z.string(), z.json()),
  ...targetFields,
};

type Order = z.infer<z.ZodObject<typeof orderFields>>;

/** One change to many products. */
export const bulkStartingRoutes: readonly Route[] = [
  route(
    'POST api/bulk-operations/preview/',
    { body: orderFields, answer: { items_plan: itemsPlan.nullable() } },
    ({ body, ...surroundings }) => ({
      items_plan: tryOut(surroundings, (tried) => {
        const { targets, worked } = carryOut(tried, body);
        return itemsPlanOf(targets, worked);
      }),
    }),
  ),

  route(
    'POST api/bulk-operations/',
    {
      body: { ...orderFields, creating_request_id: z.string().min(1) },
      answer: {
        bulk_operation_id: z.int(),
        is_already_started: z.boolean(),
        items_plan: itemsPlan.nullable(),
      },
      refusal: { items_plan: itemsPlan.nullable() },
    },
    ({ body, ...surroundings }) => {
      let plan: z.infer<typeof itemsPlan> | null = null;
      const { bulkOperationId, isAlreadyStarted } = startBulkOperation(surroundings, {
        kind: body.operation_kind,
        creatingRequestId: body.creating_request_id,
        parameters: parametersToKeep(surroundings, body),
        items: () => {
          const { targets, worked } = replacingFailedItems(surroundings, () =>
            carryOut(surroundings, body),
          );
          plan = itemsPlanOf(targets, worked);
          if (plan.applicable_item_count === 0) {
            throw refused('NO_APPLICABLE_PRODUCTS', 'E-BULK-212', { items_plan: plan });
          }
          return worked.map(operationItemOf);
        },
      });
      return {
        bulk_operation_id: bulkOperationId,
        is_already_started: isAlreadyStarted,
        items_plan: plan,
      };
    },
  ),
];

function carryOut(surroundings: ListingSurroundings, order: Order) {
  const kind: BulkKind = KINDS[order.operation_kind];
  const work = kind.workOf(order.operation_parameters);
  const targets = bulkTargetsOf(surroundings.seller, order, surroundings.now);
  return { targets, worked: workOn(surroundings, targets, kind, work) };
}

/** Prices are rounded as the seller had it when they ordered the change. */
function parametersToKeep(
  { seller }: ListingSurroundings,
  { operation_kind, operation_parameters }: Order,
): Order['operation_parameters'] {
  if (operation_kind !== 'SET_PRICE') return operation_parameters;
  const { priceRoundingUnitYen } = sellerSettingsOf(seller);
  return { price_rounding_unit_yen: priceRoundingUnitYen, ...operation_parameters };
}
