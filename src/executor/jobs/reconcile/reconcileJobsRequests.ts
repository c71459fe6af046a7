import type { ReconcileAssignment } from '../shared/reconcileRecords.ts';
import type { RequestedReconcileList } from './reconcileRoundJobPolicy.ts';

/** Null when no confirmation brought an answer. */
export type ReconcileJobsAnswer = readonly ReconcileAssignment[] | null;

type ReconcileJobsRequest = {
  readonly requestedLists: readonly RequestedReconcileList[];
  readonly settle: (answer: ReconcileJobsAnswer) => void;
};

/** Keeps what the reconcile jobs ask for until a confirmation takes it along. */
export class ReconcileJobsRequests {
  #pendingRequests: readonly ReconcileJobsRequest[] = [];
  #sentRequests: readonly ReconcileJobsRequest[] = [];

  requestReconcileJobs(
    requestedLists: readonly RequestedReconcileList[],
  ): Promise<ReconcileJobsAnswer> {
    const { promise, resolve } = Promise.withResolvers<ReconcileJobsAnswer>();
    this.#pendingRequests = [...this.#pendingRequests, { requestedLists, settle: resolve }];
    return promise;
  }

  hasPendingRequests(): boolean {
    return this.#pendingRequests.length > 0;
  }

  takeRequestedLists(): readonly RequestedReconcileList[] {
    const taken = this.#pendingRequests;
    this.#pendingRequests = [];
    this.#sentRequests = [...this.#sentRequests, ...taken];
    return taken.flatMap(({ requestedLists }) => requestedLists);
  }

  settleSentRequests(answer: ReconcileJobsAnswer): void {
    const settled = this.#sentRequests;
    this.#sentRequests = [];
    for (const { settle } of settled) settle(answer);
  }

  settleAllAsNotDelivered(): void {
    const pending = this.#pendingRequests;
    this.#pendingRequests = [];
    this.settleSentRequests(null);
    for (const { settle } of pending) settle(null);
  }
}
