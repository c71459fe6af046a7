import {
  type ClaimedTask,
  type TaskClaimAnswer,
  TaskClaimAnswerKind,
  type TaskReportAnswer,
} from '#executor/jobs/shared/claimedTaskPolicy.ts';
import type { Clock } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { type BodyObject, ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { taskReportAnswerOf, unclaimedTaskClaimAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort } from '../executorServerPort.ts';
import type { ClaimReading } from './claimedTaskReading.ts';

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
  readonly readClaimed: (body: BodyObject, claim: ClaimReading) => readonly Claimed[];
};

type TaskReport = {
  readonly operationId: string;
  readonly post: (taskId: number) => string;
  readonly claimedTask: ClaimedTask;
  readonly fields: object;
};

/** Claims tasks and reports them. Nothing is sent twice here: the runners and the lease see to it. */
export class TaskServerPort extends ExecutorServerPort {
  protected readonly parts: TaskServerPortParts;

  constructor(parts: TaskServerPortParts) {
    super(parts);
    this.parts = parts;
  }

  protected async claim<Claimed>({
    furtherFields,
    operationId,
    platformAccountId,
    post,
    readClaimed,
  }: TaskClaim<Claimed>): Promise<TaskClaimAnswer<Claimed>> {
    const { clock, deviceId } = this.parts;
    const body = {
      platform_account_id: serverIdOf(operationId, 'platformAccountId', platformAccountId),
      ...furtherFields,
      device_id: deviceId,
    };
    // Taken before the sending: the server's lease can only begin later.
    const leaseRequestSentAt = clock.now();
    const answer = await this.post(post, body);
    if (answer.kind !== ServerAnswerKind.DONE) {
      return unclaimedTaskClaimAnswerOf(operationId, answer);
    }
    const { answerBody, httpStatus } = answer;
    const reading = new ServerBodyReading(operationId, httpStatus);
    return {
      kind: TaskClaimAnswerKind.CLAIMED,
      claimedTasks: readClaimed(reading.objectOf(answerBody, 'answer'), {
        reading,
        httpStatus,
        leaseRequestSentAt,
      }),
    };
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
