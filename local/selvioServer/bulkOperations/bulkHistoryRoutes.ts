import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { notAccepted, refused } from '../routeAnswer.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import { excludedPlatformCounts, excludedPlatformCountsOf } from './bulkOperationCounts.ts';
import {
  type BulkItemStanding,
  bulkItemState,
  isHeld,
  standingOf,
  taskStandingsOf,
} from './bulkProgress.ts';
import { type BulkOperation, bulkOperationKind, bulkOperationsOf } from './startBulkOperation.ts';

const wholeNumberText = z.coerce.number().int().min(0);

/** Their lines tell the reason. */
const STATES_WITH_REASON: readonly string[] = ['FAILED', 'DECLINED', 'DISMISSED'];

/** What has become of the operations, and how one ends that has stopped. */
export const bulkHistoryRoutes: readonly Route[] = [
  route(
    'GET api/bulk-operations/history/',
    {
      query: { offset: wholeNumberText, limit: wholeNumberText },
      answer: {
        bulk_operations: z.array(
          z.strictObject({
            bulk_operation_id: z.int(),
            operation_kind: bulkOperationKind,
            created_at: z.iso.datetime(),
            finished_at: z.iso.datetime().nullable(),
            was_aborted: z.boolean(),
            total_item_count: z.int(),
            decided_item_count: z.int(),
            is_awaiting_resume_answer: z.boolean(),
            excluded_platform_counts: excludedPlatformCounts,
            declined_reason_counts: z.array(
              z.strictObject({ reason: z.string(), item_count: z.int() }),
            ),
            item_count_by_state: z.record(bulkItemState, z.int()),
          }),
        ),
        total_count: z.int(),
      },
    },
    ({ now, query, seller }) => {
      const { operations } = bulkOperationsOf(seller);
      const tasks = taskStandingsOf(seller, now);
      return {
        bulk_operations: operations
          .toReversed()
          .slice(query.offset, query.offset + query.limit)
          .map((operation) => {
            const { createdAt, items } = operation;
            const standings = items.map((item) => standingOf(operation, item, tasks));
            const countOf = (state: BulkItemStanding['state']) =>
              standings.filter((one) => one.state === state).length;
            const undecidedCount = countOf('PENDING') + countOf('AWAITING_RESULT');
            const lastSentAt = items
              .flatMap(({ sentAt }) => sentAt ?? [])
              .sort()
              .at(-1);
            return {
              bulk_operation_id: operation.bulkOperationId,
              operation_kind: operation.kind,
              created_at: createdAt,
              finished_at: undecidedCount > 0 ? null : (lastSentAt ?? createdAt),
              was_aborted: operation.wasAborted,
              total_item_count: items.length,
              decided_item_count: items.length - undecidedCount - countOf('ABORTED'),
              is_awaiting_resume_answer: isHeld(operation, now),
              excluded_platform_counts: excludedPlatformCountsOf(operation),
              declined_reason_counts: declinedReasonCountsOf(standings),
              item_count_by_state: Object.fromEntries(
                bulkItemState.options.map((state) => [state, countOf(state)]),
              ) as Record<BulkItemStanding['state'], number>, // every state stands among the options
            };
          }),
        total_count: operations.length,
      };
    },
  ),

  route(
    'GET api/bulk-operations/{bulk_operation_id}/items/',
    {
      query: {
        offset: wholeNumberText,
        limit: wholeNumberText,
        only_failed: z.stringbool({ truthy: ['true'], falsy: ['false'] }),
      },
      answer: {
        bulk_operation_id: z.int(),
        operation_kind: bulkOperationKind,
        created_at: z.iso.datetime(),
        bulk_operation_items: z.array(
          z.strictObject({
            bulk_operation_item_id: z.int(),
            product_id: z.int().nullable(),
            target_name: z.string(),
            state: bulkItemState,
            worst_outcome: bulkItemState.nullable(),
            worst_outcome_reason: z.string().nullable(),
            error_number: z.string().nullable(),
          }),
        ),
        total_count: z.int(),
        failed_item_count: z.int(),
        operation_parameters: z.record(z.string(), z.json()),
        failed_product_ids: z.array(z.int()),
        can_resend_failed_items: z.boolean(),
        was_aborted: z.boolean(),
      },
    },
    ({ now, query, seller, slots }) => {
      const operation = operationOf(seller, slots.bulk_operation_id);
      const tasks = taskStandingsOf(seller, now);
      const items = operation.items
        .map((item) => {
          const standing = standingOf(operation, item, tasks);
          return { item, ...standing, isExplained: STATES_WITH_REASON.includes(standing.state) };
        })
        .sort((one, other) => rankOf(one.state) - rankOf(other.state));
      const failed = items.filter(({ state }) => state === 'FAILED');
      const failedProductIds = [...new Set(failed.flatMap(({ item }) => item.productId ?? []))];
      const shown = query.only_failed ? failed : items;
      const isRunning = items.some(({ state }) => UNDECIDED.includes(state));
      return {
        bulk_operation_id: operation.bulkOperationId,
        operation_kind: operation.kind,
        created_at: operation.createdAt,
        bulk_operation_items: shown
          .slice(query.offset, query.offset + query.limit)
          .map(({ errorNumber, isExplained, item, reason, state }) => {
            return {
              bulk_operation_item_id: item.bulkOperationItemId,
              product_id: item.productId,
              target_name: item.targetName,
              state,
              worst_outcome: isExplained ? state : null,
              worst_outcome_reason: isExplained ? (reason ?? 'PRODUCT_ABSENT') : null,
              error_number: isExplained ? (errorNumber ?? 'E-PRODUCT-501') : null,
            };
          }),
        total_count: shown.length,
        failed_item_count: failed.length,
        operation_parameters:
          operation.kind === 'START_LISTING'
            ? { ...operation.parameters, is_only_where_failed: true }
            : operation.parameters,
        failed_product_ids: failedProductIds,
        can_resend_failed_items:
          !isRunning &&
          failedProductIds.length > 0 &&
          !STARTED_ELSEWHERE.includes(operation.kind) &&
          // Where only a marketplace has failed, the change itself is made: sent again, it would count twice.
          !(
            COUNTED_EACH_TIME.includes(operation.kind) &&
            failed.some(({ item }) => item.outcome === 'DONE')
          ),
        was_aborted: operation.wasAborted,
      };
    },
  ),

  route(
    'POST api/bulk-operations/{bulk_operation_id}/abort/',
    { answer: { was_already_aborted: z.boolean() } },
    ({ seller, slots }) => {
      const operation = operationOf(seller, slots.bulk_operation_id);
      const was_already_aborted = operation.wasAborted;
      abort(operation);
      return { was_already_aborted };
    },
  ),

  route(
    'POST api/bulk-operations/{bulk_operation_id}/resume-answer/',
    {
      body: {
        answer: z.enum(['CONTINUE_SENDING', 'ABORT']),
        answering_device_id: z.string().nullable(),
      },
      answer: { was_aborted: z.boolean() },
    },
    ({ body, now, seller, slots }) => {
      const operation = operationOf(seller, slots.bulk_operation_id);
      if (!isHeld(settled(operation), now)) {
        throw refused('NOT_AWAITING_RESUME_ANSWER', 'E-BULK-306');
      }
      if (body.answer === 'ABORT') abort(operation);
      else operation.continuedAt = now.toISOString();
      return { was_aborted: operation.wasAborted };
    },
  ),
];

const UNDECIDED: readonly string[] = ['PENDING', 'AWAITING_RESULT'];

/** Among hundreds of others, nobody would find the few that were left out or are held. */
function rankOf(state: string): number {
  if (STATES_WITH_REASON.includes(state)) return 0;
  return state === 'SUCCEEDED' || UNDECIDED.includes(state) ? 2 : 1;
}

/** Each in a way of its own, which sending the failed products again doesn't know. */
const STARTED_ELSEWHERE: readonly BulkOperation['kind'][] = ['RELIST', 'IMPORT', 'SEND_COMMENT'];

/** Ten percent more would come on top of ten percent, and what was sold since would be in stock once more. */
const COUNTED_EACH_TIME: readonly BulkOperation['kind'][] = ['SET_PRICE', 'SET_STOCK'];

function operationOf(seller: SellerState, id: number): BulkOperation {
  const operation = bulkOperationsOf(seller).operations.find(
    ({ bulkOperationId }) => bulkOperationId === id,
  );
  if (!operation) throw notAccepted(404, 'E-BULK-301');
  return operation;
}

/** What was sent stays. One that has come to its end is no aborted one. */
function abort(operation: BulkOperation): void {
  const pending = operation.items.filter(({ outcome }) => outcome === 'PENDING');
  if (pending.length === 0) return;
  operation.wasAborted = true;
  for (const item of pending) item.outcome = 'ABORTED';
}

function declinedReasonCountsOf(standings: readonly BulkItemStanding[]) {
  const declined = standings.filter(({ state }) => state === 'DECLINED');
  return [...Map.groupBy(declined, ({ reason }) => reason)].flatMap(([reason, group]) =>
    reason === null ? [] : [{ reason, item_count: group.length }],
  );
}
