import { bulkProgressOf, taskStandingsOf } from '../bulkOperations/bulkProgress.ts';
import { bulkOperationsOf } from '../bulkOperations/startBulkOperation.ts';
import { importRequestsOf } from '../imports/importRequests.ts';
import type { ListingSetting, ListingTask } from '../listings/listing.ts';
import { shownHashOf } from '../listings/listingAttentions.ts';
import { findPage, findTask } from '../listings/listingLookup.ts';
import { retryListing, retryPageSync } from '../listings/retries.ts';
import { bundleRequestsOf, findBundleRequest } from '../messages/bundleRequests.ts';
import type { Product } from '../products/product.ts';
import { refused } from '../routeAnswer.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { settled } from '../settled.ts';
import type { TaskClaim } from '../taskClaim.ts';

export type RetryableFailure = {
  readonly retryTargetId: number;
  readonly platformAccountId: number;
  readonly errorNumber: string | null;
  readonly failedAt: string;
  readonly product: Product | null;
};

/** What failed for a reason that may pass, and how it is set going again. */
type FailingWork = {
  readonly failuresOf: (seller: SellerState) => readonly RetryableFailure[];
  /** True also for work that goes on again, or has succeeded. */
  readonly isKnown: (seller: SellerState, id: number) => boolean;
  readonly retry: (seller: SellerState, id: number) => void;
};

export const FAILING_WORK = {
  LISTING_TASK: {
    failuresOf: (seller) =>
      failuresOnSettings(seller, ({ tasks }) =>
        tasks
          .filter(({ state }) => state === 'FAILED')
          .map((task: ListingTask) => ({
            retryTargetId: task.listingTaskId,
            errorNumber: task.failure?.errorNumber ?? null,
            failedAt: failedAtOf(task.claim, task.scheduledAt),
          })),
      ),
    isKnown: (seller, id) => findTask(seller, id) !== null,
    retry: (seller, id) => {
      const found = findTask(seller, id);
      if (found) retryListing(found.task);
    },
  },
  REJECTED_CONTENT: {
    failuresOf: (seller) =>
      failuresOnSettings(seller, (setting, product) =>
        setting.pages
          .filter(
            (page) =>
              page.state !== 'ENDED' &&
              page.contentIssue?.state === 'REJECTED_BY_PLATFORM' &&
              page.contentIssue.contentHash ===
                shownHashOf(product, setting, page, sellerSettingsOf(seller)),
          )
          .map((page) => ({
            retryTargetId: page.listingPageId,
            errorNumber: page.contentIssue?.errorNumber ?? null,
            failedAt: failedAtOf(page.claim, page.openedAt),
          })),
      ),
    isKnown: (seller, id) => findPage(seller, id) !== null,
    retry: (seller, id) => {
      const found = findPage(seller, id);
      if (found) retryPageSync(found.page);
    },
  },
  BUNDLE_ACCEPT_TASK: {
    failuresOf: (seller) =>
      bundleRequestsOf(seller)
        .requests.filter(({ state }) => state === 'FAILED')
        .map((request) => ({
          retryTargetId: request.bundleRequestId,
          platformAccountId: request.platformAccountId,
          errorNumber: request.errorNumber,
          failedAt: failedAtOf(request.claim, request.requestedAt),
          product: null,
        })),
    isKnown: (seller, id) => findBundleRequest(seller, id) !== null,
    retry: (seller, id) => {
      const request = findBundleRequest(seller, id);
      if (!request) return;
      request.state = 'WAITING';
      request.retriedFrom = null;
      request.errorNumber = null;
    },
  },
  IMPORT_REQUEST: {
    failuresOf: (seller) =>
      importRequestsOf(seller)
        .requests.filter(({ state }) => state === 'FAILED')
        .map((request) => ({
          retryTargetId: request.importRequestId,
          platformAccountId: request.platformAccountId,
          errorNumber: null,
          failedAt: failedAtOf(request.claim, null),
          product:
            seller.products.find(({ productId }) => productId === request.linkTargetProductId) ??
            null,
        })),
    isKnown: (seller, id) =>
      importRequestsOf(seller).requests.some(({ importRequestId }) => importRequestId === id),
    retry: (seller, id) => {
      requireEndedImport(seller, id);
      const request = importRequestsOf(seller).requests.find(
        ({ importRequestId }) => importRequestId === id,
      );
      if (!request) return;
      request.state = 'WAITING';
      request.retriedFrom = null;
    },
  },
} as const satisfies Record<string, FailingWork>;

function failuresOnSettings(
  { products }: SellerState,
  failuresOf: (
    setting: ListingSetting,
    product: Product,
  ) => readonly Omit<RetryableFailure, 'platformAccountId' | 'product'>[],
): readonly RetryableFailure[] {
  return products
    .filter((product) => product.listingSettings.some((one) => failuresOf(one, product).length > 0))
    .flatMap((product) =>
      product.listingSettings.flatMap((setting) =>
        failuresOf(setting, product).map((failure) => ({
          ...failure,
          platformAccountId: setting.platformAccountId,
          product,
        })),
      ),
    );
}

/** It failed under its latest claim. */
function failedAtOf(claim: TaskClaim | null, otherwise: string | null): string {
  return claim?.claimedAt ?? otherwise ?? new Date(0).toISOString();
}

function requireEndedImport(seller: SellerState, importRequestId: number): void {
  const operation = bulkOperationsOf(seller).operations.find(({ items }) =>
    items.some(({ taskIds }) => taskIds.includes(importRequestId)),
  );
  if (!operation) return;
  if (operation.wasAborted) {
    throw refused('IMPORT_REQUEST_OF_ABORTED_BULK_OPERATION', 'E-IMPORT-701');
  }
  const { awaitingResultCount, pendingCount } = bulkProgressOf(
    operation,
    taskStandingsOf(settled(seller)),
  );
  if (awaitingResultCount + pendingCount > 0) {
    throw refused('IMPORT_REQUEST_OF_RUNNING_BULK_OPERATION', 'E-IMPORT-801');
  }
}
