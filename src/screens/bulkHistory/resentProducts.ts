import * as z from 'zod/mini';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { count, nonEmptyText, readAs } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';

const RESENT_PRODUCTS_STORAGE_NAME = 'selvio.bulkHistory.resentProducts';
const KEPT_OPERATION_LIMIT = 100;

const resentProducts = readAs(
  listOf(z.object({ bulkOperationId: nonEmptyText, productIds: listOf(count) })),
);

/**
 * The failed products of an operation that were sent again. They belong to the new operation since then: sent
 * once more together with others, they would be changed twice.
 */
export function resentProductIdsOf(bulkOperationId: string): readonly number[] {
  return readAll().find((one) => one.bulkOperationId === bulkOperationId)?.productIds ?? [];
}

export function keepResentProducts(bulkOperationId: string, productIds: readonly number[]): void {
  const others = readAll().filter((one) => one.bulkOperationId !== bulkOperationId);
  const allIds = new Set([...resentProductIdsOf(bulkOperationId), ...productIds]);
  const kept = [...others, { bulkOperationId, productIds: [...allIds] }];
  try {
    sellerStorage.setItem(
      RESENT_PRODUCTS_STORAGE_NAME,
      JSON.stringify(kept.slice(-KEPT_OPERATION_LIMIT)),
    );
  } catch (failure) {
    console.warn('[bulkOperationDetailScreen] 送り直した商品を覚えられなかった', failure);
  }
}

function readAll() {
  return resentProducts(parsedJsonOf(sellerStorage.getItem(RESENT_PRODUCTS_STORAGE_NAME))) ?? [];
}
