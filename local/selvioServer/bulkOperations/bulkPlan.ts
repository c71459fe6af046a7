import { createDraft } from 'immer';
import { z } from 'zod';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { excludedFromWithdrawal } from '../listings/withdrawalChoice.ts';
import type { Product } from '../products/product.ts';
import { type SellerState, sellerOf } from '../sellerState.ts';
import { settled } from '../settled.ts';
import {
  type BulkKind,
  type BulkWork,
  DECLINE_ERROR_NUMBERS,
  type DeclineReason,
  type DoneWork,
  declined,
  type WorkResult,
} from './bulkKind.ts';
import {
  type BulkTarget,
  type BulkTargets,
  namedProducts,
  namedProductsOf,
} from './bulkTargets.ts';
import type { NewBulkOperationItem } from './startBulkOperation.ts';

const declineReasons = Object.keys(DECLINE_ERROR_NUMBERS) as DeclineReason[]; // the record names each once

export const itemsPlan = z.strictObject({
  items: z.array(
    z.strictObject({
      product_id: z.int(),
      target_name: z.string(),
      declined_reason: z.enum(declineReasons).nullable(),
      error_number: z.string().nullable(),
      adopted_category: z
        .strictObject({ category_id: z.string(), category_path: z.array(z.string()).nullable() })
        .optional(),
    }),
  ),
  products_waiting_in_other_bulk_operation: namedProducts,
  left_out_listing_switches: z.array(excludedFromWithdrawal),
  applicable_item_count: z.int(),
});

export type WorkedTarget = BulkTarget & { readonly result: WorkResult };

/** Nothing of what the step does lasts: it tells what would happen. */
export function tryOut<Result>(
  surroundings: ListingSurroundings,
  step: (surroundings: ListingSurroundings) => Result,
): Result {
  const state = createDraft(settled(surroundings.state));
  return step({ now: surroundings.now, state, seller: sellerOf(state, surroundings.seller) });
}

/** Does the work on each product at once. */
export function workOn(
  surroundings: ListingSurroundings,
  { targets }: BulkTargets,
  { absentReason }: BulkKind,
  work: BulkWork,
): readonly WorkedTarget[] {
  const { seller } = surroundings;
  const places = new Map(
    settled(seller).products.map(({ productId }, place) => [productId, place] as const),
  );
  let doneCount = 0;
  return targets.map((target) => {
    const place = placeOf(seller, target.productId, places);
    const product = target.product && seller.products[place];
    if (!product) return { ...target, result: absentResultOf(absentReason) };
    const before: Product = settled(product);
    const result = work(surroundings, product, doneCount);
    const isDone = result.kind === 'DONE' || result.kind === 'LEFT_TO_MAIN_PC';
    if (isDone || 'taskIds' in result) doneCount += 1;
    else seller.products[place] = before;
    return { ...target, result };
  });
}

export function itemsPlanOf(
  targets: BulkTargets,
  worked: readonly WorkedTarget[],
): z.infer<typeof itemsPlan> {
  const items = worked.map(({ name, productId, result }) => {
    const reason = result.kind === 'DECLINED' ? result.reason : null;
    const category = result.kind === 'DONE' ? result.adoptedCategory : undefined;
    return {
      product_id: productId,
      target_name: name,
      declined_reason: reason,
      error_number: reason && DECLINE_ERROR_NUMBERS[reason],
      ...(category && {
        adopted_category: {
          category_id: category.categoryId,
          category_path: category.path.length > 0 ? [...category.path] : null,
        },
      }),
    };
  });
  return {
    items,
    products_waiting_in_other_bulk_operation: namedProductsOf(targets.waiting),
    left_out_listing_switches: worked.flatMap(({ result }) =>
      'leftOutSwitches' in result ? [...(result.leftOutSwitches ?? [])] : [],
    ),
    applicable_item_count: items.filter(({ declined_reason }) => declined_reason === null).length,
  };
}

export function operationItemOf({ name, productId, result }: WorkedTarget): NewBulkOperationItem {
  const item = { productId, targetName: name };
  switch (result.kind) {
    case 'DONE':
      return { ...item, ...workToKeepOf(result), outcome: 'DONE' };
    case 'LEFT_TO_MAIN_PC':
      return item;
    case 'DECLINED': {
      const { reason } = result;
      const errorNumber = DECLINE_ERROR_NUMBERS[reason];
      return { ...item, outcome: 'DECLINED', reason, errorNumber };
    }
    case 'LEFT_UNDONE': {
      const { errorNumber, reason } = result;
      return { ...item, ...workToKeepOf(result), outcome: 'DECLINED', reason, errorNumber };
    }
  }
}

function workToKeepOf({
  excludedPlatformCodes = [],
  taskIds = [],
  unreadyPlatformCodes = [],
}: DoneWork) {
  return {
    excludedPlatformCodes: [...excludedPlatformCodes],
    taskIds: [...taskIds],
    unreadyPlatformCodes: [...unreadyPlatformCodes],
  };
}

/** Products that were deleted meanwhile have moved those behind them. */
function placeOf(
  { products }: SellerState,
  productId: number,
  places: ReadonlyMap<number, number>,
): number {
  const place = places.get(productId) ?? -1;
  return products[place]?.productId === productId
    ? place
    : products.findIndex((one) => one.productId === productId);
}

function absentResultOf(reason: DeclineReason | undefined): WorkResult {
  return reason
    ? declined(reason)
    : { kind: 'LEFT_UNDONE', reason: 'PRODUCT_ABSENT', errorNumber: 'E-PRODUCT-501' };
}
