import { isStopped, mainPcOf } from '../executor/mainPc.ts';
import { importRequestsOf } from '../imports/importRequests.ts';
import { pageSyncsOf } from '../listings/pageSync.ts';
import { commentTasksOf } from '../messages/commentTasks.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import type { BulkOperation } from './startBulkOperation.ts';

const SECONDS_UNTIL_HELD = 90;

export type BulkProgress = {
  readonly decidedCount: number;
  readonly pendingCount: number;
  /** What a marketplace still has to do. */
  readonly awaitingResultCount: number;
};

/** The main PC changes the prices product by product; all else is done by the server at once. */
export function areItemsSentOneByOne({ kind }: Pick<BulkOperation, 'kind'>): boolean {
  return kind === 'SET_PRICE';
}

export function bulkProgressOf(
  { items }: BulkOperation,
  unfinishedTaskIds: ReadonlySet<number>,
): BulkProgress {
  const pendingCount = items.filter(({ outcome }) => outcome === 'PENDING').length;
  const awaitingResultCount = items.filter(
    ({ outcome, taskIds }) =>
      outcome === 'DONE' && taskIds.some((taskId) => unfinishedTaskIds.has(taskId)),
  ).length;
  return {
    pendingCount,
    awaitingResultCount,
    decidedCount: items.length - pendingCount - awaitingResultCount,
  };
}

/** Of tasks that go on by themselves. One that has failed is decided. */
export function unfinishedTaskIdsOf(seller: SellerState): ReadonlySet<number> {
  const settings = sellerSettingsOf(seller);
  const isWaiting = ({ state }: { readonly state: string }) => state === 'WAITING';
  return new Set([
    ...seller.products.flatMap((product) => [
      ...pageSyncsOf(product, settings).map(({ page }) => page.listingPageId),
      ...product.listingSettings
        .flatMap(({ tasks }) => tasks.filter(isWaiting))
        .map(({ listingTaskId }) => listingTaskId),
    ]),
    ...importRequestsOf(seller)
      .requests.filter(isWaiting)
      .map(({ importRequestId }) => importRequestId),
    ...commentTasksOf(seller)
      .tasks.filter(isWaiting)
      .map(({ commentTaskId }) => commentTaskId),
  ]);
}

/** It stopped halfway, and nobody has said since that it is to go on. */
export function isHeld({ continuedAt, items }: BulkOperation, now: Date): boolean {
  const sentTimes = items.flatMap(({ sentAt }) => sentAt ?? []).sort();
  const lastSentAt = sentTimes.at(-1);
  return (
    lastSentAt !== undefined &&
    items.some(({ outcome }) => outcome === 'PENDING') &&
    now.getTime() - new Date(lastSentAt).getTime() >= SECONDS_UNTIL_HELD * 1000 &&
    (continuedAt === null || continuedAt < lastSentAt)
  );
}

export function isMainPcWorking(seller: SellerState, now: Date): boolean {
  const { device } = mainPcOf(seller);
  return device !== null && !isStopped(device, now);
}
