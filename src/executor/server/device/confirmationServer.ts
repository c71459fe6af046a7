import type { ConfirmationAnswer } from '#executor/jobs/executor/confirmationPolicy.ts';
import type { ConfirmationServer } from '#executor/jobs/executor/confirmationPoll.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import {
  type BodyObject,
  type EveryFieldOf,
  objectsOf,
  readableOnesOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import { serverIdOf, terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { undeliveredTaskServerAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';
import {
  RECONCILE_LIST_KIND_BY_SERVER_VALUE,
  SERVER_RECONCILE_LIST_KIND_BY_LIST_KIND,
} from '../readings/reconcileServer.ts';

const OPERATION_ID = 'confirm_claimable_tasks';

export class SelvioConfirmationServer extends ExecutorServerPort implements ConfirmationServer {
  async confirm({
    requestedReconcileLists,
  }: Parameters<ConfirmationServer['confirm']>[0]): ReturnType<ConfirmationServer['confirm']> {
    const requestedLists = requestedReconcileLists.map(
      ({ platformAccountId, reconcileListKind }) => ({
        platform_account_id: serverIdOf(OPERATION_ID, 'platformAccountId', platformAccountId),
        list_kind: SERVER_RECONCILE_LIST_KIND_BY_LIST_KIND[reconcileListKind],
      }),
    );
    const answer = await this.post(
      'api/confirmations/',
      requestedLists.length === 0 ? null : { requested_reconcile_lists: requestedLists },
    );
    return answer.kind === ServerAnswerKind.DONE
      ? {
          isDelivered: true,
          answer: readDoneBody(OPERATION_ID, answer, 'Confirmation', confirmationAnswerOf),
        }
      : undeliveredTaskServerAnswerOf(OPERATION_ID, answer);
  }
}

function confirmationAnswerOf(
  body: BodyObject,
  reading: ServerBodyReading,
): EveryFieldOf<ConfirmationAnswer> {
  const accountIdOf = (object: BodyObject) =>
    terminalIdOf(reading.integerOf(object, 'platform_account_id'));
  return {
    unreadNotificationCount: reading.integerOf(body, 'unread_notification_count'),
    notificationVersion: reading.optionalTextOf(body, 'notification_version'),
    productListVersion: reading.optionalTextOf(body, 'product_list_version'),
    nextConfirmationAllowedAt: reading.ifPresent(
      body,
      'next_confirmation_allowed_at',
      reading.timeOf,
    ),
    confirmationReceivedAt: reading.ifPresent(body, 'confirmation_received_at', reading.timeOf),
    claimableTaskCounts: readableOnesOf(reading, body, 'claimable_task_counts', (count) => ({
      platformAccountId: accountIdOf(count),
      taskKind: reading.choiceOf(count, 'task_kind', TaskKind),
      claimableCount: reading.integerOf(count, 'claimable_count'),
    })),
    platformAccounts: objectsOf(reading, body, 'platform_accounts').map((account) => ({
      platformAccountId: accountIdOf(account),
      platformCode: reading.textOf(account, 'platform_code'),
      externalAccountId: reading.nullableTextOf(account, 'external_account_id'),
    })),
    reconcileJobs: objectsOf(reading, body, 'reconcile_jobs').map((job) => ({
      platformAccountId: accountIdOf(job),
      reconcileListKind: reading.choiceOf(job, 'list_kind', RECONCILE_LIST_KIND_BY_SERVER_VALUE),
      readStartedAt: reading.timeTextOf(job, 'read_started_at'),
      nextPagePosition: reading.nullableTextOf(job, 'next_page_position') ?? undefined,
    })),
  };
}
