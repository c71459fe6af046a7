import { SNAPSHOT_REFRESH_READING } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import {
  type ListingVariationsReading,
  listingVariationsReadingOf,
  type SnapshotRefreshStatusesOnScreen,
  snapshotRefreshStatusesOnScreenOf,
} from './executorRequestResult.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from './sendExecutorRequest.ts';

/** Has the executor read the selling lists again, and tells how far it is. */
export class ExecutorSnapshotRefreshScreenPort {
  readonly #requestSending: ExecutorRequestSending;
  readonly #listeners = new ChangeListeners('[snapshotRefresh] 購読者の失敗');
  readonly #requestedAccountIds = new Set<number>();
  #statuses: SnapshotRefreshStatusesOnScreen = new Map();
  #requestCount = 0;
  #unansweredRequestCount = 0;

  constructor({ requestSending }: { readonly requestSending: ExecutorRequestSending }) {
    this.#requestSending = requestSending;
  }

  readonly latestStatuses = (): SnapshotRefreshStatusesOnScreen => this.#statuses;

  readonly listenForStatusChange = (listener: () => void): Removal => this.#listeners.add(listener);

  readonly requestSnapshotRefresh = async (
    platformAccountIds: readonly number[],
  ): Promise<void> => {
    this.#requestCount += 1;
    this.#unansweredRequestCount += 1;
    this.#keepStatuses(
      new Map(platformAccountIds.map((accountId) => [accountId, SNAPSHOT_REFRESH_READING])),
    );
    const result = await sendExecutorRequestAndReadResult(this.#requestSending, {
      requestKind: ExecutorRequestKind.REQUEST_SNAPSHOT_REFRESH,
      platformAccountIds,
    });
    this.#unansweredRequestCount -= 1;
    if (result.isAnswered) {
      for (const accountId of platformAccountIds) this.#requestedAccountIds.add(accountId);
    } else {
      this.#keepStatuses(snapshotRefreshStatusesOnScreenOf(result, platformAccountIds));
    }
  };

  /** To be called again and again while an account is being read. */
  readonly rereadStatuses = async (): Promise<void> => {
    // Until the executor knows of the refresh, it would tell of the one before.
    if (this.#unansweredRequestCount > 0 || this.#requestedAccountIds.size === 0) return;
    const requestCount = this.#requestCount;
    const platformAccountIds = [...this.#requestedAccountIds];
    const result = await sendExecutorRequestAndReadResult(this.#requestSending, {
      requestKind: ExecutorRequestKind.READ_SNAPSHOT_REFRESH_STATUSES,
      platformAccountIds,
    });
    if (requestCount !== this.#requestCount) return;
    this.#keepStatuses(snapshotRefreshStatusesOnScreenOf(result, platformAccountIds));
  };

  #keepStatuses(updates: SnapshotRefreshStatusesOnScreen): void {
    this.#statuses = new Map([...this.#statuses, ...updates]);
    this.#listeners.tellAll();
  }
}

/** Reads the variations of a listing on a marketplace that shows several on one page. */
export class ExecutorListingVariationsScreenPort {
  readonly #requestSending: ExecutorRequestSending;

  constructor({ requestSending }: { readonly requestSending: ExecutorRequestSending }) {
    this.#requestSending = requestSending;
  }

  readonly readListingVariations = async (
    platformAccountId: number,
    externalItemId: string,
  ): Promise<ListingVariationsReading> =>
    listingVariationsReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_LISTING_VARIATIONS,
        platformAccountId,
        externalItemId,
      }),
    );
}
