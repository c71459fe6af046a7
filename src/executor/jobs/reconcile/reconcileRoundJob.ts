import { declaredReconcileListKindsOf } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import {
  type ItemIdMatchingPorts,
  ItemIdMatchingRun,
} from '#executor/jobs/itemIdMatching/itemIdMatchingRun.ts';
import { adapterOfAccount } from '#executor/jobs/ports/platformCallReporting.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ReconcileJobsRequests } from './reconcileJobsRequests.ts';
import {
  finishedReconcileJobOnFailure,
  type ReconcileJobStep,
  ReconcileJobStepKind,
  type RequestedReconcileList,
  reconcileJobStepEndingAfterRequest,
  reconcileJobStepEndingAfterSlice,
  reconcileJobsOfRequest,
  requestedReconcileListsOf,
} from './reconcileRoundJobPolicy.ts';
import { ReconcileRun, ReconcileSliceEnding } from './reconcileRun.ts';
import type { ReconcileRunPorts } from './reconcileSteps.ts';

export type ReconcileRoundJobPorts = ReconcileRunPorts &
  ItemIdMatchingPorts & {
    /** Answers with the next confirmation. */
    readonly reconcileJobsRequest: Pick<ReconcileJobsRequests, 'requestReconcileJobs'>;
  };

type ReconcileJobEnding = Exclude<
  ReconcileJobStep,
  { readonly kind: ReconcileJobStepKind.START_ROUND }
>;

/** One run starts a round or carries out one slice of it. */
export class ReconcileRoundJob {
  readonly #ports: ReconcileRoundJobPorts;
  readonly #reconcileRun: ReconcileRun;
  readonly #itemIdMatchingRun: ItemIdMatchingRun;

  constructor(ports: ReconcileRoundJobPorts) {
    this.#ports = ports;
    this.#reconcileRun = new ReconcileRun(ports);
    this.#itemIdMatchingRun = new ItemIdMatchingRun(ports);
  }

  /** Never fails. */
  async runReconcileJobOf({
    platformAccountId,
  }: Pick<QueuedJob, 'platformAccountId'>): Promise<ReconcileJobEnding> {
    try {
      return this.#reconcileRun.isReconcileRoundInProgress(platformAccountId)
        ? await this.#runNextSlice(platformAccountId)
        : await this.#requestRound(platformAccountId);
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
      return finishedReconcileJobOnFailure();
    }
  }

  async #runNextSlice(platformAccountId: string): Promise<ReconcileJobEnding> {
    const ending = await this.#reconcileRun.runNextReconcileSlice(platformAccountId);
    return reconcileJobStepEndingAfterSlice({
      isRoundEnded: ending !== ReconcileSliceEnding.CONTINUE,
      isRead: ending !== ReconcileSliceEnding.ROUND_FINISHED_NOT_READ,
    });
  }

  async #requestRound(platformAccountId: string): Promise<ReconcileJobEnding> {
    await this.#itemIdMatchingRun.matchItemIdsOf(platformAccountId);
    const requestedLists = this.#listsToRequest(platformAccountId);
    const answer = await this.#ports.reconcileJobsRequest.requestReconcileJobs(requestedLists);
    const step = reconcileJobStepEndingAfterRequest(
      answer && reconcileJobsOfRequest(answer, requestedLists),
    );
    if (step.kind !== ReconcileJobStepKind.START_ROUND) return step;
    this.#reconcileRun.startReconcileRound(platformAccountId, step.assignments);
    return reconcileJobStepEndingAfterSlice({ isRoundEnded: false, isRead: true });
  }

  #listsToRequest(platformAccountId: string): readonly RequestedReconcileList[] {
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      platformAccountId,
      'ReconcileRoundJob',
    );
    const { reconcileReading } = adapter;
    if (!reconcileReading) {
      throw new CallerMistakeError(ReconcileErrorNumber.RECONCILE_JOB_WITHOUT_RECONCILE_READING, {
        platformCode,
        platformAccountId,
      });
    }
    return requestedReconcileListsOf(
      platformAccountId,
      declaredReconcileListKindsOf(reconcileReading),
    );
  }
}
