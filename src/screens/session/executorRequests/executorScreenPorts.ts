import { SNAPSHOT_REFRESH_READING } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  hasReadingAccount,
  type ListingVariationsReading,
  listingVariationsReadingOf,
  type SnapshotRefreshStatusesOnScreen,
  snapshotRefreshStatusesOnScreenOf,
} from './executorRequestResult.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from './sendExecutorRequest.ts';

export const SNAPSHOT_REFRESH_STATUS_READING_INTERVAL_MILLISECONDS = 2000;

/** Runs the action first after one interval; what it gives back ends it. */
export type RepeatingTimer = {
  readonly repeatEvery: (intervalMilliseconds: number, action: () => void) => () => void;
};

type StatusListener = (statuses: SnapshotRefreshStatusesOnScreen) => void;

/** Has the executor read the selling lists again, and tells how far it is while somebody listens. */
export class ExecutorSnapshotRefreshScreenPort {
  readonly #requestSending: ExecutorRequestSending;
  readonly #statusReadingTimer: RepeatingTimer;
  readonly #requestedAccountIds = new Set<number>();
  readonly #listeners = new Set<StatusListener>();
  #statuses: SnapshotRefreshStatusesOnScreen = new Map();
  #endStatusReading: (() => void) | null = null;
  #isReadingStatuses = false;

  constructor(parts: {
    readonly requestSending: ExecutorRequestSending;
    readonly statusReadingTimer: RepeatingTimer;
  }) {
    this.#requestSending = parts.requestSending;
    this.#statusReadingTimer = parts.statusReadingTimer;
  }

  readonly requestSnapshotRefresh = (platformAccountIds: readonly number[]): void => {
    this.#keepStatuses(
      new Map(platformAccountIds.map((accountId) => [accountId, SNAPSHOT_REFRESH_READING])),
    );
    void this.#request(platformAccountIds);
  };

  /** Tells the present statuses at once. */
  readonly subscribeSnapshotRefreshStatuses = (listener: StatusListener): (() => void) => {
    this.#listeners.add(listener);
    listener(this.#statuses);
    this.#startStatusReadingIfReading();
    return () => {
      this.#listeners.delete(listener);
      if (this.#listeners.size === 0) this.#stopStatusReading();
    };
  };

  async #request(platformAccountIds: readonly number[]): Promise<void> {
    const result = await sendExecutorRequestAndReadResult(this.#requestSending, {
      requestKind: ExecutorRequestKind.REQUEST_SNAPSHOT_REFRESH,
      platformAccountIds,
    });
    if (!result.isAnswered) {
      this.#keepStatuses(snapshotRefreshStatusesOnScreenOf(result, platformAccountIds));
      return;
    }
    for (const accountId of platformAccountIds) this.#requestedAccountIds.add(accountId);
    this.#startStatusReadingIfReading();
  }

  #startStatusReadingIfReading(): void {
    if (this.#listeners.size === 0 || this.#endStatusReading) return;
    if (!hasReadingAccount(this.#statuses, this.#requestedAccountIds)) return;
    this.#endStatusReading = this.#statusReadingTimer.repeatEvery(
      SNAPSHOT_REFRESH_STATUS_READING_INTERVAL_MILLISECONDS,
      () => void this.#readStatuses(),
    );
  }

  async #readStatuses(): Promise<void> {
    if (this.#isReadingStatuses) return;
    this.#isReadingStatuses = true;
    const platformAccountIds = [...this.#requestedAccountIds];
    const result = await sendExecutorRequestAndReadResult(this.#requestSending, {
      requestKind: ExecutorRequestKind.READ_SNAPSHOT_REFRESH_STATUSES,
      platformAccountIds,
    });
    this.#isReadingStatuses = false;
    this.#keepStatuses(snapshotRefreshStatusesOnScreenOf(result, platformAccountIds));
    if (!hasReadingAccount(this.#statuses, this.#requestedAccountIds)) this.#stopStatusReading();
  }

  #stopStatusReading(): void {
    this.#endStatusReading?.();
    this.#endStatusReading = null;
  }

  #keepStatuses(updates: SnapshotRefreshStatusesOnScreen): void {
    this.#statuses = new Map([...this.#statuses, ...updates]);
    for (const listener of this.#listeners) listener(this.#statuses);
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
