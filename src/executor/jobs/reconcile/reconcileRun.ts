import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ReconcileAssignment } from '../shared/reconcileRecords.ts';
import {
  decideNextReconcileStep,
  isReconcileRoundNotRead,
  listReadingsToRemember,
  type ReconcileRound,
  ReconcileStepKind,
  type RememberedListReading,
  startReconcileRound,
} from './reconcileRound.ts';
import { type ReconcileRunPorts, ReconcileSteps, type RoundInProgress } from './reconcileSteps.ts';

export type { ReconcileServer } from './reconcileSteps.ts';

export enum ReconcileRoundStart {
  STARTED = 'STARTED',
  PREVIOUS_ROUND_IN_PROGRESS = 'PREVIOUS_ROUND_IN_PROGRESS',
}

export enum ReconcileSliceEnding {
  CONTINUE = 'CONTINUE',
  ROUND_FINISHED = 'ROUND_FINISHED',
  ROUND_FINISHED_NOT_READ = 'ROUND_FINISHED_NOT_READ',
}

/** Carries out the rounds of all accounts, one step a slice, so that urgent jobs run in between. */
export class ReconcileRun {
  readonly #jobFailures: ReconcileRunPorts['jobFailures'];
  readonly #steps: ReconcileSteps;
  readonly #roundsInProgress = new Map<string, RoundInProgress>();
  readonly #rememberedReadings = new Map<string, readonly RememberedListReading[]>();

  constructor(ports: ReconcileRunPorts) {
    this.#jobFailures = ports.jobFailures;
    this.#steps = new ReconcileSteps(ports);
  }

  startReconcileRound(
    platformAccountId: string,
    assignments: readonly ReconcileAssignment[],
  ): ReconcileRoundStart {
    if (this.isReconcileRoundInProgress(platformAccountId)) {
      return ReconcileRoundStart.PREVIOUS_ROUND_IN_PROGRESS;
    }
    const remembered = this.#rememberedReadings.get(platformAccountId) ?? [];
    this.#roundsInProgress.set(platformAccountId, {
      round: startReconcileRound(platformAccountId, assignments, remembered),
      pagesOfAccount: null,
      sentTitles: null,
      tradeStateByExternalSaleId: new Map(),
    });
    return ReconcileRoundStart.STARTED;
  }

  isReconcileRoundInProgress(platformAccountId: string): boolean {
    return this.#roundsInProgress.has(platformAccountId);
  }

  async runNextReconcileSlice(platformAccountId: string): Promise<ReconcileSliceEnding> {
    const inProgress = this.#roundsInProgress.get(platformAccountId);
    if (!inProgress) {
      throw new CallerMistakeError(ReconcileErrorNumber.RECONCILE_SLICE_WITHOUT_ROUND, {
        platformAccountId,
      });
    }
    try {
      const next = await this.#steps.carryOutNextStep(inProgress);
      if (decideNextReconcileStep(next.round).kind !== ReconcileStepKind.END_ROUND) {
        this.#roundsInProgress.set(platformAccountId, next);
        return ReconcileSliceEnding.CONTINUE;
      }
      this.#endRound(next.round);
      return isReconcileRoundNotRead(next.round)
        ? ReconcileSliceEnding.ROUND_FINISHED_NOT_READ
        : ReconcileSliceEnding.ROUND_FINISHED;
    } catch (failure) {
      this.#jobFailures.reportUnexpectedJobFailure(failure);
      this.#endRound(inProgress.round);
      return ReconcileSliceEnding.ROUND_FINISHED_NOT_READ;
    }
  }

  #endRound(round: ReconcileRound): void {
    this.#rememberedReadings.set(round.platformAccountId, listReadingsToRemember(round));
    this.#roundsInProgress.delete(round.platformAccountId);
  }
}
