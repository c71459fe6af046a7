import * as z from 'zod/mini';
import type { ConfirmationAnswer } from '#executor/jobs/executor/confirmationPolicy.ts';
import type { ConfirmationServer } from '#executor/jobs/executor/confirmationPoll.ts';
import { ReconcileListKind } from '#executor/jobs/shared/reconcileRecords.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import {
  idText,
  nullAsAbsent,
  type Read,
  readableOnesOf,
  readableOr,
  record,
  time,
  timeText,
} from '#shared/serverClient/serverRecords.ts';
import { undeliveredTaskServerAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

const OPERATION_ID = 'confirm_claimable_tasks';

export class SelvioConfirmationServer extends ExecutorServerPort implements ConfirmationServer {
  async confirm({
    requestedReconcileLists,
  }: Parameters<ConfirmationServer['confirm']>[0]): ReturnType<ConfirmationServer['confirm']> {
    const requestedLists = requestedReconcileLists.map(
      ({ platformAccountId, reconcileListKind }) => ({
        platform_account_id: serverIdOf(OPERATION_ID, 'platformAccountId', platformAccountId),
        list_kind: reconcileListKind,
      }),
    );
    const answer = await this.post(
      'api/confirmations/',
      requestedLists.length === 0 ? null : { requested_reconcile_lists: requestedLists },
    );
    return answer.kind === ServerAnswerKind.DONE
      ? { isDelivered: true, answer: readDoneBody(OPERATION_ID, answer, confirmation) }
      : undeliveredTaskServerAnswerOf(OPERATION_ID, answer);
  }
}

/** A part that can't be read is left out: withdrawals must not wait for it. */
const confirmation: Read<ConfirmationAnswer> = record({
  unreadNotificationCount: readableOr(0, z.int()),
  notificationVersion: readableOr(undefined, z.optional(z.string())),
  productListVersion: readableOr(undefined, z.optional(z.string())),
  nextConfirmationAllowedAt: readableOr(undefined, z.optional(time)),
  confirmationReceivedAt: readableOr(undefined, z.optional(time)),
  claimableTaskCounts: readableOnesOf(
    record({ platformAccountId: idText, taskKind: z.enum(TaskKind), claimableCount: z.int() }),
  ),
  platformAccounts: readableOnesOf(
    record({
      platformAccountId: idText,
      platformCode: z.string(),
      externalAccountId: z.nullable(z.string()),
    }),
  ),
  reconcileJobs: readableOnesOf(
    record(
      {
        platformAccountId: idText,
        reconcileListKind: z.enum(ReconcileListKind),
        readStartedAt: timeText,
        nextPagePosition: nullAsAbsent(z.string()),
      },
      { reconcileListKind: 'list_kind' },
    ),
  ),
});
