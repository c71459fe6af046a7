import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { type ClaimedTask, isLeaseLongEnoughToWait } from '../shared/claimedTaskPolicy.ts';
import type { LeaseKeepingPorts, LeaseRenewalAnswer } from './claimedTaskKeeping.ts';

type LeaseRenewalPorts = Pick<LeaseKeepingPorts, 'clock' | 'taskServer'> &
  Pick<JobPorts, 'delayTimer' | 'jobFailures'>;

/** Enough for a working server to say that it took the task back, before anything is sent. */
const ANSWER_WAIT_MILLISECONDS = 1000;

/** For work that must not wait long for a silent server while its lease still runs. */
export class LeaseRenewalBesideWork {
  readonly #ports: LeaseRenewalPorts;
  /** Null until the server has answered. */
  readonly #answersByTaskId = new Map<string, LeaseRenewalAnswer | null>();

  constructor(ports: LeaseRenewalPorts) {
    this.#ports = ports;
  }

  /** Waits a moment at most while the lease runs. An answer that comes later is given to the next call. */
  async renewLease(claimedTask: ClaimedTask): Promise<LeaseRenewalAnswer> {
    const { clock, taskServer } = this.#ports;
    if (!isLeaseLongEnoughToWait(clock.now(), claimedTask, 0)) {
      return taskServer.renewLease(claimedTask);
    }
    const { taskId } = claimedTask;
    if (!this.#answersByTaskId.has(taskId)) await this.#askWaitingBriefly(claimedTask);
    const answer = this.#answersByTaskId.get(taskId);
    if (answer) this.#answersByTaskId.delete(taskId);
    return answer ?? { isDelivered: false };
  }

  async #askWaitingBriefly(claimedTask: ClaimedTask): Promise<void> {
    const { promise: isWaitOver, resolve } = Promise.withResolvers<void>();
    const stopWaiting = this.#ports.delayTimer.runAfter(ANSWER_WAIT_MILLISECONDS, resolve);
    await Promise.race([this.#ask(claimedTask), isWaitOver]);
    stopWaiting();
  }

  async #ask(claimedTask: ClaimedTask): Promise<void> {
    const { jobFailures, taskServer } = this.#ports;
    const { taskId } = claimedTask;
    this.#answersByTaskId.set(taskId, null);
    try {
      this.#answersByTaskId.set(taskId, await taskServer.renewLease(claimedTask));
    } catch (failure) {
      this.#answersByTaskId.delete(taskId);
      jobFailures.reportUnexpectedJobFailure(failure);
    }
  }
}
