import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { type ClaimableTaskCount, TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import {
  type Claim,
  type MessageTaskClaim,
  type MessageTaskKind,
  MessageTaskResult,
  type TakenReport,
} from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import type { Leases } from './leases.ts';
import { PLATFORM_ACCOUNTS } from './platformAccounts.ts';
import type { Lease } from './serverRecords.ts';
import type { SimulatedMarketplace } from './simulatedMarketplace.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type SimulatedMessageTasksParts = {
  readonly time: SimulatedTime;
  readonly invariants: Invariants;
  readonly marketplaceOf: (platformAccountId: string) => SimulatedMarketplace;
  readonly leases: Leases;
};

enum MessageTaskState {
  WAITING = 'WAITING',
  SENT = 'SENT',
  WITH_SELLER = 'WITH_SELLER',
}

type MessageTask = {
  readonly taskKind: MessageTaskKind;
  readonly taskId: string;
  readonly platformAccountId: string;
  /** No other message has it. */
  readonly text: string;
  state: MessageTaskState;
  lease: Lease | null;
  claimedAt: number;
  /** The first claim under which a comment was perhaps sent. */
  perhapsSentFrom: number | null;
  retriedFrom: number;
};

const MESSAGE_TASK_KINDS: readonly MessageTaskKind[] = [
  TaskKind.COMMENT_TASK,
  TaskKind.PURCHASE_GREETING_TASK,
  TaskKind.BUNDLE_ACCEPT_TASK,
];
const RETRY_MILLISECONDS = 2 * 60_000;

/** Comments, greetings of buyers, and accepts of what they ask for. */
export class SimulatedMessageTasks {
  readonly #parts: SimulatedMessageTasksParts;
  readonly #tasks: MessageTask[] = [];

  constructor(parts: SimulatedMessageTasksParts) {
    this.#parts = parts;
  }

  start(taskKind: MessageTaskKind, platformAccountId: string): void {
    const taskId = String(this.#tasks.length + 1);
    this.#tasks.push({
      taskKind,
      taskId,
      platformAccountId,
      text: `${taskKind} ${taskId}`,
      state: MessageTaskState.WAITING,
      lease: null,
      claimedAt: 0,
      perhapsSentFrom: null,
      retriedFrom: 0,
    });
  }

  claimableCounts(): readonly ClaimableTaskCount[] {
    return PLATFORM_ACCOUNTS.flatMap(({ platformAccountId }) =>
      MESSAGE_TASK_KINDS.map((taskKind) => ({
        platformAccountId,
        taskKind,
        claimableCount: this.#claimable(taskKind, platformAccountId).length,
      })),
    );
  }

  accountIdOf(text: string): string | undefined {
    return this.#tasks.find((task) => task.text === text)?.platformAccountId;
  }

  leaseOf(taskId: string): Lease | null | undefined {
    return this.#tasks.find((task) => task.taskId === taskId)?.lease;
  }

  claim(
    deviceId: string,
    taskKind: MessageTaskKind,
    platformAccountId: string,
  ): Claim<MessageTaskClaim> {
    const now = this.#parts.time.now();
    const claimable = this.#claimable(taskKind, platformAccountId).slice(0, 1);
    return this.#parts.leases.claim(deviceId, claimable, (task, claim) => {
      // Whoever had it before and never reported may have sent it.
      if (task.claimedAt > 0) task.perhapsSentFrom ??= task.claimedAt;
      task.claimedAt = now;
      const { perhapsSentFrom, taskId, text } = task;
      return {
        ...claim,
        taskId,
        text,
        isToConfirm: perhapsSentFrom !== null,
        claimedAt: perhapsSentFrom ?? now,
      };
    });
  }

  report({ claimId, taskId }: ClaimedTask, result: MessageTaskResult): TakenReport {
    const { invariants, marketplaceOf, time } = this.#parts;
    const task = this.#tasks.find((one) => one.taskId === taskId);
    if (task?.lease?.claimId !== claimId) return { isSkipped: true };
    const { claimedAt, platformAccountId, taskKind, text } = task;
    const isThere = marketplaceOf(platformAccountId).hasMessage(text);
    const isToldRight =
      result === MessageTaskResult.SENT
        ? isThere
        : result === MessageTaskResult.PERHAPS_SENT || !isThere;
    // A greeting whose answer got lost is reported as given up, too, and is not sent again.
    const isLostGreeting =
      taskKind === TaskKind.PURCHASE_GREETING_TASK && result === MessageTaskResult.GIVEN_UP;
    invariants.hold(
      isToldRight || isLostGreeting,
      () => `${text} is reported as ${result}, which it is not`,
    );
    task.lease = null;
    task.claimedAt = 0;
    task.retriedFrom = time.now() + RETRY_MILLISECONDS;
    switch (result) {
      case MessageTaskResult.SENT:
        task.state = MessageTaskState.SENT;
        break;
      case MessageTaskResult.NOT_SENT:
        task.perhapsSentFrom = null;
        break;
      case MessageTaskResult.PERHAPS_SENT:
        if (taskKind === TaskKind.COMMENT_TASK) task.perhapsSentFrom ??= claimedAt;
        else task.state = MessageTaskState.WITH_SELLER;
        break;
      case MessageTaskResult.GIVEN_UP:
        task.state = MessageTaskState.WITH_SELLER;
    }
    return { isSkipped: false };
  }

  checkEnd(
    {
      hasSomethingGoneWrong,
      isAnyClockSet,
    }: { readonly hasSomethingGoneWrong: boolean; readonly isAnyClockSet: boolean },
    loggedInAccountIds: readonly string[],
  ): void {
    for (const { platformAccountId, state, taskKind, text } of this.#tasks) {
      if (!loggedInAccountIds.includes(platformAccountId)) continue;
      // The lease of a greeting can't be renewed, and may look old by a clock that was set.
      const isPerhapsWithSeller =
        hasSomethingGoneWrong || (isAnyClockSet && taskKind === TaskKind.PURCHASE_GREETING_TASK);
      const isEnded =
        state === MessageTaskState.SENT ||
        (state === MessageTaskState.WITH_SELLER && isPerhapsWithSeller);
      this.#parts.invariants.hold(isEnded, () => `${text} is ${state} at the end`);
    }
  }

  #claimable(taskKind: MessageTaskKind, platformAccountId: string): MessageTask[] {
    const { leases, time } = this.#parts;
    return this.#tasks.filter(
      (task) =>
        task.taskKind === taskKind &&
        task.platformAccountId === platformAccountId &&
        task.state === MessageTaskState.WAITING &&
        task.retriedFrom <= time.now() &&
        leases.isFree(task.lease),
    );
  }
}
