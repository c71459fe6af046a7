import {
  FailureRetryOperationKind,
  type ScreenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { objectsOf, readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { answerBulkOperationResumeQuestion } from '../bulkOperations/bulkOperationResumeAnswering.ts';
import type { FailureRetryServerPort } from '../product/attentionServerPorts.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';
import { notificationOf } from './notificationReading.ts';

type Paging = { readonly offset: number; readonly limit: number };

/** What has happened and what waits for the seller, and the answers to it. */
export class SelvioNotificationScreenServer
  extends ScreenServerPort
  implements FailureRetryServerPort
{
  /** Those that are not read yet. */
  readonly readNotifications = ({ limit, offset }: Paging) =>
    this.ask({
      operationId: 'read_notifications',
      get: 'api/notifications/',
      query: { offset, limit },
      readDoneBody: (body, reading) => ({
        notifications: notificationsOf(body, reading),
        totalCount: reading.integerOf(body, 'total_count'),
        saleAttentionCount: reading.integerOf(body, 'sale_attention_count'),
      }),
    });

  readonly readSeenNotifications = () =>
    this.ask({
      operationId: 'read_seen_notifications',
      get: 'api/notifications/seen/',
      readDoneBody: (body, reading) => ({ notifications: notificationsOf(body, reading) }),
    });

  readonly markNotificationsRead = (notificationIds: readonly number[]) =>
    this.ask({
      operationId: 'mark_notifications_read',
      post: 'api/notifications/mark-read/',
      body: { notification_ids: notificationIds },
      readDoneBody: readNothing,
    });

  readonly answerResumeQuestion = answerBulkOperationResumeQuestion.bind(null, this.parts);

  /** All sales are valid: the seller has the missing pieces, or gets them. */
  readonly acknowledgeDoubleSale = (notificationId: number, unresolvedShortage: number) =>
    this.ask({
      operationId: 'acknowledge_double_sale',
      post: `api/notifications/${notificationId}/acknowledge-double-sale/`,
      body: { unresolved_shortage_seen_by_seller: unresolvedShortage },
      readDoneBody: readNothing,
    });

  readonly retryAccountFailures = (
    platformAccountId: number,
    operationKind: FailureRetryOperationKind,
    errorNumbers: readonly string[] | null = null,
  ) =>
    this.ask({
      operationId: 'retry_account_failures',
      post: `api/platform-accounts/${platformAccountId}/retry-failures/`,
      body: {
        operation_kind: operationKind,
        ...(errorNumbers && { error_numbers: errorNumbers }),
      },
      readDoneBody: failuresRetriedOf,
    });

  readonly readRetryableFailures = (
    platformAccountId: number,
    operationKind: FailureRetryOperationKind,
    { limit, offset }: Paging,
  ) =>
    this.ask({
      operationId: 'read_retryable_failures',
      get: `api/platform-accounts/${platformAccountId}/retryable-failures/`,
      query: { operation_kind: operationKind, offset, limit },
      readDoneBody: (body, reading) => ({
        operationKind: reading.choiceOf(body, 'operation_kind', FailureRetryOperationKind),
        retryableFailureCount: reading.integerOf(body, 'retryable_failure_count'),
        retryableFailures: objectsOf(reading, body, 'retryable_failures').map((failure) => ({
          retryTargetId: reading.integerOf(failure, 'retry_target_id'),
          errorNumber: reading.nullableTextOf(failure, 'error_number'),
          failedAt: reading.timeOf(failure, 'failed_at'),
          productId: reading.nullableIntegerOf(failure, 'product_id'),
          productName: reading.nullableTextOf(failure, 'product_name'),
        })),
      }),
    });

  readonly retryOneFailure = (operationKind: FailureRetryOperationKind, retryTargetId: number) =>
    this.ask({
      operationId: 'retry_one_failure',
      post: 'api/retryable-failures/retry-one/',
      body: { operation_kind: operationKind, retry_target_id: retryTargetId },
      readDoneBody: failuresRetriedOf,
    });
}

const notificationsOf: BodyReader<readonly ScreenNotification[]> = (body, reading) =>
  objectsOf(reading, body, 'notifications').map((one) => notificationOf(one, reading));

const failuresRetriedOf: BodyReader<{ readonly retriedCount: number }> = (body, reading) => ({
  retriedCount: reading.integerOf(body, 'retried_count'),
});
