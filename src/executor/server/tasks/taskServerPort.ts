import {
  type ClaimedTask,
  type TaskClaimAnswer,
  TaskClaimAnswerKind,
  type TaskReportAnswer,
} from '#executor/jobs/shared/claimedTaskPolicy.ts';
import type { Clock } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import type { Read } from '#shared/serverClient/serverRecords.ts';
import { taskReportAnswerOf, unclaimedTaskClaimAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';
import type { LeasedTask } from './leasedTask.ts';

export type TaskServerPortParts = {
  readonly serverClient: Pick<SelvioServerClient, 'send' | 'sendForm'>;
  readonly clock: Clock;
  readonly deviceId: string;
};

type TaskClaim<Claimed> = {
  readonly operationId: string;
  readonly post: string;
  readonly platformAccountId: string;
  readonly furtherFields?: object;
  readonly claimed: Read<readonly Claimed[]>;
};

type TaskReport = {
  readonly operationId: string;
  readonly post: (taskId: number) => string;
  readonly claimedTask: ClaimedTask;
  readonly fields: object;
};

const UNREADABLE_ANSWER_LIMIT = 5;

/** Claims tasks and reports them. No report is sent twice: the runners and the lease see to it. */
export class TaskServerPort extends ExecutorServerPort {
  protected readonly parts: TaskServerPortParts;

  constructor(parts: TaskServerPortParts) {
    super(parts);
    this.parts = parts;
  }

  protected async claim<Claimed>({
    claimed,
    furtherFields,
    operationId,
    platformAccountId,
    post,
  }: TaskClaim<Claimed>): Promise<TaskClaimAnswer<Claimed>> {
    const body = {
      platform_account_id: serverIdOf(operationId, 'platformAccountId', platformAccountId),
      ...furtherFields,
      device_id: this.parts.deviceId,
    };
    for (let unreadableAnswers = 0; ; unreadableAnswers += 1) {
      const answer = await this.post(post, body);
      if (answer.kind !== ServerAnswerKind.DONE) {
        return unclaimedTaskClaimAnswerOf(operationId, answer);
      }
      try {
        const claimedTasks = readDoneBody(operationId, answer, claimed);
        return { kind: TaskClaimAnswerKind.CLAIMED, claimedTasks };
      } catch (failure) {
        // A single task that can't be read is leased by now: the next claim gives the one after it.
        if (unreadableAnswers === UNREADABLE_ANSWER_LIMIT) throw failure;
        console.error('読めない仕事を除いて、次の仕事を受け取る', failure);
      }
    }
  }

  protected async claimLeased<Task extends LeasedTask>(claim: TaskClaim<Task>) {
    // Taken before the sending: the server's lease can only begin later.
    const leaseRequestSentAt = this.parts.clock.now();
    const answer = await this.claim(claim);
    if (answer.kind !== TaskClaimAnswerKind.CLAIMED) return answer;
    const claimedTasks = answer.claimedTasks.map((task) => ({
      ...task,
      claimedTask: { ...task.claimedTask, leaseRequestSentAt },
    }));
    return { ...answer, claimedTasks };
  }

  protected async report({
    claimedTask,
    fields,
    operationId,
    post,
  }: TaskReport): Promise<TaskReportAnswer> {
    const path = post(serverIdOf(operationId, 'taskId', claimedTask.taskId));
    const body = { claim_id: claimedTask.claimId, ...fields };
    return taskReportAnswerOf(operationId, await this.post(path, body));
  }
}

export function failureFieldsOf(failure: {
  readonly errorNumber: string;
  readonly platformMessage: string | null;
}): object {
  return { error_number: failure.errorNumber, platform_message: failure.platformMessage };
}
