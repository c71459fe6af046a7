import { z } from 'zod';
import { mainPcOf } from '../executor/mainPc.ts';
import { retryPageSyncsOf } from '../listings/retries.ts';
import { type Route, route } from '../route.ts';
import { notAccepted, refused, skipped } from '../routeAnswer.ts';
import { settled } from '../settled.ts';
import { notePagesInStep, pageIdsBehindOf } from './bulkKind.ts';
import { excludedPlatformCounts, excludedPlatformCountsOf } from './bulkOperationCounts.ts';
import {
  areItemsSentOneByOne,
  bulkProgressOf,
  isHeld,
  isMainPcWorking,
  taskStandingsOf,
} from './bulkProgress.ts';
import {
  changeProductPrices,
  hasPrices,
  productWithPrices,
  withoutUnnamedPlatforms,
} from './changeProductPrices.ts';
import { replacingFailedItems } from './replacingFailedItems.ts';
import { bulkOperationKind, bulkOperationsOf, tellOfEnd } from './startBulkOperation.ts';

const ABSENT = 'E-BULK-301';
const NOT_SENDABLE = 'E-BULK-302';

/** As the main PC has worked them out: also below zero, or higher than anything can cost. */
const productPrices = z.strictObject({
  base_price: z.number().nullable(),
  variation_prices: z.record(z.string(), z.number().nullable()),
  platform_prices: z.record(z.string(), z.number().nullable()),
});

export const bulkSendingRoutes: readonly Route[] = [
  route(
    'GET api/bulk-operations/running/',
    {
      answer: {
        bulk_operations: z.array(
          z.strictObject({
            bulk_operation_id: z.int(),
            operation_kind: bulkOperationKind,
            created_at: z.iso.datetime(),
            total_item_count: z.int(),
            decided_item_count: z.int(),
            pending_item_count: z.int(),
            awaiting_result_item_count: z.int(),
            are_items_sent_one_by_one: z.boolean(),
            is_held_for_resume_answer: z.boolean(),
            is_awaiting_resume_answer: z.boolean(),
            is_awaiting_operating_device: z.boolean(),
            was_aborted: z.boolean(),
            is_abortable: z.boolean(),
            excluded_platform_counts: excludedPlatformCounts,
          }),
        ),
      },
    },
    ({ now, seller }) => {
      const { operations } = bulkOperationsOf(seller);
      if (operations.length === 0) return { bulk_operations: [] };
      const tasks = taskStandingsOf(seller, now);
      const isPcWorking = isMainPcWorking(seller, now);
      return {
        bulk_operations: operations
          .map((operation) => ({
            operation,
            progress: bulkProgressOf(operation, tasks),
          }))
          .filter(({ progress }) => progress.pendingCount + progress.awaitingResultCount > 0)
          .map(({ operation, progress }) => ({
            bulk_operation_id: operation.bulkOperationId,
            operation_kind: operation.kind,
            created_at: operation.createdAt,
            total_item_count: operation.items.length,
            decided_item_count: progress.decidedCount,
            pending_item_count: progress.pendingCount,
            awaiting_result_item_count: progress.awaitingResultCount,
            are_items_sent_one_by_one: areItemsSentOneByOne(operation),
            is_held_for_resume_answer: isHeld(operation, now),
            is_awaiting_resume_answer: isHeld(operation, now),
            is_awaiting_operating_device: !isPcWorking,
            was_aborted: operation.wasAborted,
            is_abortable: progress.pendingCount > 0,
            excluded_platform_counts: excludedPlatformCountsOf(operation),
          })),
      };
    },
  ),

  route(
    'GET api/bulk-operations/{bulk_operation_id}/pending-items/',
    {
      answer: {
        is_finished: z.boolean(),
        operation_kind: bulkOperationKind,
        operation_parameters: z.record(z.string(), z.json()),
        pending_items: z.array(
          z.strictObject({ bulk_operation_item_id: z.int(), product_id: z.int().nullable() }),
        ),
      },
    },
    ({ seller, slots }) => {
      const operation = bulkOperationsOf(seller).operations.find(
        ({ bulkOperationId }) => bulkOperationId === slots.bulk_operation_id,
      );
      if (!operation) throw notAccepted(404, ABSENT);
      const pending = operation.items.filter(({ outcome }) => outcome === 'PENDING');
      return {
        is_finished: pending.length === 0,
        operation_kind: operation.kind,
        operation_parameters: operation.parameters,
        pending_items: pending.map((item) => ({
          bulk_operation_item_id: item.bulkOperationItemId,
          product_id: item.productId,
        })),
      };
    },
  ),

  route(
    'POST api/bulk-operations/items/{bulk_operation_item_id}/send/',
    {
      body: {
        device_id: z.string(),
        price_change: z
          .strictObject({ read_prices: productPrices, new_prices: productPrices })
          .optional(),
      },
      answer: { answer: z.literal('DONE'), was_already_sent: z.boolean() },
    },
    ({ body, slots, ...surroundings }) => {
      const { now, seller } = surroundings;
      const isIt = (one: { readonly bulkOperationItemId: number }) =>
        one.bulkOperationItemId === slots.bulk_operation_item_id;
      const operation = bulkOperationsOf(seller).operations.find(({ items }) => items.some(isIt));
      const item = operation?.items.find(isIt);
      if (!operation || !item) throw refused('BULK_OPERATION_ITEM_ABSENT', ABSENT);
      // An answer that got lost: the prices are those of this very item by now, or newer ones.
      if (item.sentAt !== null) return { answer: 'DONE' as const, was_already_sent: true };
      if (mainPcOf(seller).device?.deviceId !== body.device_id) {
        throw refused('NOT_PLATFORM_OPERATING_DEVICE', 'E-OPERATINGDEVICE-101');
      }
      if (operation.wasAborted) throw refused('BULK_OPERATION_FINISHED', NOT_SENDABLE);
      if (item.outcome !== 'PENDING') throw skipped();
      if (!areItemsSentOneByOne(operation)) throw refused('KIND_NOT_SENT_HERE', NOT_SENDABLE);
      if (isHeld(settled(operation), now)) throw refused('HELD_FOR_RESUME_ANSWER', NOT_SENDABLE);

      const product = seller.products.find(
        ({ isDeleted, productId }) => productId === item.productId && !isDeleted,
      );
      if (product) {
        if (!body.price_change) throw refused('PRICE_CHANGE_MISSING', NOT_SENDABLE);
        const { new_prices, read_prices } = body.price_change;
        if (!hasPrices(product, read_prices)) {
          throw refused('PRICES_CHANGED_SINCE_READ', NOT_SENDABLE);
        }
        const prices = withoutUnnamedPlatforms(operation, product, new_prices);
        if (productWithPrices(settled(product), prices, seller, now)) {
          replacingFailedItems(surroundings, () => {
            changeProductPrices(seller, product, prices, now);
            product.listingSettings.forEach(retryPageSyncsOf);
          });
          notePagesInStep(surroundings, product);
          item.outcome = 'DONE';
          item.taskIds = [...pageIdsBehindOf(seller, product)];
        } else {
          item.outcome = 'DECLINED';
          item.reason = 'FINAL_PRICE_OUTSIDE_PLATFORM_RANGE';
          item.errorNumber = 'E-CONTENTEDIT-107';
        }
      } else {
        item.outcome = 'FAILED';
        item.errorNumber = 'E-PRODUCT-501';
      }
      item.sentAt = now.toISOString();
      tellOfEnd(surroundings, operation);
      return { answer: 'DONE' as const, was_already_sent: false };
    },
  ),
];
