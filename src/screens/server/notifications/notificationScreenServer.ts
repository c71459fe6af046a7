import * as z from 'zod/mini';
import {
  type FailureRetryOperationKind,
  retryableFailuresPage,
  screenNotification,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { readNothing } from '#shared/serverClient/serverBodyReading.ts';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';
import { answerBulkOperationResumeQuestion } from '../bulkOperations/bulkOperationResumeAnswering.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

type Paging = { readonly offset: number; readonly limit: number };

/** What has happened and what waits for the seller, and the answers to it. */
export class SelvioNotificationScreenServer extends ScreenServerPort {
  /** Reads the notifications that the seller hasn't read or settled yet. */
  readonly readNotifications = ({ limit, offset }: Paging) =>
    this.ask({
      operationId: 'read_notifications',
      get: 'api/notifications/',
      query: { offset, limit },
      readDoneBody: bodyAs(
        record({ notifications, totalCount: z.int(), saleAttentionCount: z.int() }),
      ),
    });

  readonly readSeenNotifications = () =>
    this.ask({
      operationId: 'read_seen_notifications',
      get: 'api/notifications/seen/',
      readDoneBody: bodyAs(record({ notifications })),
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
      readDoneBody: bodyAs(failuresRetried),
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
      readDoneBody: bodyAs(retryableFailuresPage),
    });

  readonly retryOneFailure = (operationKind: FailureRetryOperationKind, retryTargetId: number) =>
    this.ask({
      operationId: 'retry_one_failure',
      post: 'api/retryable-failures/retry-one/',
      body: { operation_kind: operationKind, retry_target_id: retryTargetId },
      readDoneBody: bodyAs(failuresRetried),
    });
}

const notifications = listOf(screenNotification);
const failuresRetried = record({ retriedCount: z.int() });

export type FailureRetryServerPort = Pick<SelvioNotificationScreenServer, 'retryOneFailure'>;
