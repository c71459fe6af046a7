import type { SnapshotRefreshStatus } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { AssemblyErrorNumber } from '#executor/requests/assemblyErrorNumber.ts';
import {
  EXECUTOR_REQUEST_REFUSAL_ERRORS,
  type ExecutorRequestAnswer,
  type ExecutorRequestKind,
  executorRequestAnswerOf,
  type RefusedExecutorRequest,
} from '#executor/requests/executorRequestPolicy.ts';
import {
  ListingVariationsNotReadReason,
  VARIATIONS_NOT_READ_ERRORS,
} from '#executor/requests/listingVariationsRequest.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import {
  EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS,
  isExecutorRequestRelayFailure,
} from '#shared/windowBridge/executorRequestRelayPolicy.ts';

export type AnsweredRequest<Kind extends ExecutorRequestKind = ExecutorRequestKind> = Extract<
  ExecutorRequestAnswer<Kind>,
  { readonly isAnswered: true }
>;

type NotAnswered = { readonly isAnswered: false; readonly failureNotice: CustomerNotice };

/** What the executor answered, or what to tell the seller instead. */
export type ExecutorRequestResult<Kind extends ExecutorRequestKind = ExecutorRequestKind> =
  { readonly isAnswered: true; readonly executorAnswer: AnsweredRequest<Kind> } | NotAnswered;

export type ListingVariationsReading =
  | {
      readonly isRead: true;
      readonly variations: readonly {
        readonly externalVariationId: string;
        readonly variationName: string | null;
        readonly quantity: number;
      }[];
    }
  | { readonly isRead: false; readonly failureNotice: CustomerNotice };

export enum SnapshotRefreshExecutorNotAnsweredKind {
  EXECUTOR_NOT_ANSWERED = 'EXECUTOR_NOT_ANSWERED',
}

/** How far the reading of an account's selling list is, as a screen shows it. */
export type SnapshotRefreshStatusOnScreen =
  | SnapshotRefreshStatus
  | {
      readonly kind: SnapshotRefreshExecutorNotAnsweredKind.EXECUTOR_NOT_ANSWERED;
      readonly failureNotice: CustomerNotice;
    };

export type SnapshotRefreshStatusesOnScreen = ReadonlyMap<number, SnapshotRefreshStatusOnScreen>;

export function noticeOfError({ customerGuide, number }: ErrorNumberEntry): CustomerNotice {
  return { text: customerGuide, errorNumber: number };
}

export function executorRequestResultOf<Kind extends ExecutorRequestKind>(
  request: { readonly requestKind: Kind },
  relayResult: unknown,
): ExecutorRequestResult<Kind> {
  if (typeof relayResult !== 'object' || relayResult === null)
    return executorRequestNotSentResult();
  const { executorAnswer, isRelayed, relayFailure } = relayResult as Record<string, unknown>; // each is checked below
  if (isRelayed === false && isExecutorRequestRelayFailure(relayFailure)) {
    return notAnswered(EXECUTOR_REQUEST_RELAY_FAILURE_ERRORS[relayFailure]);
  }
  const answer: ExecutorRequestAnswer<Kind> | null =
    isRelayed === true ? executorRequestAnswerOf(request, executorAnswer) : null;
  if (!answer) return executorRequestNotSentResult();
  if (answer.isAnswered) {
    return { isAnswered: true, executorAnswer: answer as AnsweredRequest<Kind> }; // as just checked
  }
  const { refusal } = answer as RefusedExecutorRequest; // as just checked
  return notAnswered(EXECUTOR_REQUEST_REFUSAL_ERRORS[refusal]);
}

/** Also for an answer that can't be read. */
export function executorRequestNotSentResult(): NotAnswered {
  return notAnswered(ImportScreenErrorNumber.EXECUTOR_ANSWER_NOT_READ);
}

export function executorNotAnsweredStatusOf(
  failureNotice: CustomerNotice,
): SnapshotRefreshStatusOnScreen {
  return { kind: SnapshotRefreshExecutorNotAnsweredKind.EXECUTOR_NOT_ANSWERED, failureNotice };
}

/** An account that the answer doesn't mention keeps the status that it has. */
export function snapshotRefreshStatusesOnScreenOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_SNAPSHOT_REFRESH_STATUSES> | NotAnswered,
  platformAccountIds: readonly number[],
): SnapshotRefreshStatusesOnScreen {
  if (!result.isAnswered) {
    const status = executorNotAnsweredStatusOf(result.failureNotice);
    return new Map(platformAccountIds.map((accountId) => [accountId, status]));
  }
  const statuses: readonly {
    readonly platformAccountId: number;
    readonly snapshotRefreshStatus: unknown;
  }[] = result.executorAnswer.snapshotRefreshStatuses;
  return new Map(
    statuses.map(({ platformAccountId, snapshotRefreshStatus }) => [
      platformAccountId,
      snapshotRefreshStatus === null
        ? executorNotAnsweredStatusOf(
            noticeOfError(AssemblyErrorNumber.SNAPSHOT_REFRESH_ROUND_NOT_KEPT),
          )
        : (snapshotRefreshStatus as SnapshotRefreshStatus), // the executor's own record, its kind was checked
    ]),
  );
}

export function hasReadingAccount(statuses: SnapshotRefreshStatusesOnScreen): boolean {
  return [...statuses.values()].some(({ kind }) => kind === SnapshotRefreshStatusKind.READING);
}

export function listingVariationsReadingOf(
  result: ExecutorRequestResult<ExecutorRequestKind.READ_LISTING_VARIATIONS>,
): ListingVariationsReading {
  if (!result.isAnswered) return { isRead: false, failureNotice: result.failureNotice };
  const { listingVariations } = result.executorAnswer;
  if (listingVariations.isRead) return { isRead: true, variations: listingVariations.variations };
  const { errorNumber, notReadReason } = listingVariations;
  const failureNotice =
    notReadReason === ListingVariationsNotReadReason.PLATFORM_CALL_NOT_SUCCEEDED
      ? { text: ImportScreenErrorNumber.LISTING_VARIATIONS_NOT_READ.customerGuide, errorNumber }
      : noticeOfError(VARIATIONS_NOT_READ_ERRORS[notReadReason]);
  return { isRead: false, failureNotice };
}

function notAnswered(error: ErrorNumberEntry): NotAnswered {
  return { isAnswered: false, failureNotice: noticeOfError(error) };
}
