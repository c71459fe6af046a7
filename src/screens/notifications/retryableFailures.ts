import { elapsedTextSinceContact } from '#screens/catalogue/fields/elapsedTextSinceContact.ts';
import {
  platformFailureLinesAfterFirstOf,
  rejectedContentLinesAfterFirstOf,
} from '#screens/catalogue/guides/platformFailureGuide.ts';
import {
  FailureRetryOperationKind,
  type RetryableFailure,
  type RetryableFailuresPage,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import type { NotificationPageNavigation } from './notificationPaging.ts';

export const RETRYABLE_FAILURE_PAGE_SIZE = 20;

export type RetryableFailureView = {
  readonly headline: string;
  /** What the seller can do about it. May hold line breaks. */
  readonly linesAfterHeadline: string | null;
  readonly elapsedText: string;
};

export function describeRetryableFailure(
  { errorNumber, failedAt }: RetryableFailure,
  operationKind: FailureRetryOperationKind,
  platformName: string | null,
  now: Date,
): RetryableFailureView {
  const linesOf =
    operationKind === FailureRetryOperationKind.REJECTED_CONTENT
      ? rejectedContentLinesAfterFirstOf
      : platformFailureLinesAfterFirstOf;
  return {
    headline: TEXTS[operationKind].headline,
    linesAfterHeadline: errorNumber === null ? null : linesOf(errorNumber, platformName),
    elapsedText: elapsedTextSinceContact(failedAt, now),
  };
}

export function retryableFailuresWindowTitleOf(
  operationKind: FailureRetryOperationKind,
  platformName: string | null,
): string {
  const title = `${TEXTS[operationKind].titleWord}の失敗`;
  return platformName === null ? title : `${platformName}の${title}`;
}

export function retryableFailuresPageNavigationOf(
  offset: number,
  { retryableFailureCount, retryableFailures }: RetryableFailuresPage,
): NotificationPageNavigation {
  const lastPosition = offset + retryableFailures.length;
  return {
    firstPosition: retryableFailures.length === 0 ? 0 : offset + 1,
    lastPosition,
    previousOffset: offset === 0 ? null : Math.max(0, offset - RETRYABLE_FAILURE_PAGE_SIZE),
    nextOffset: lastPosition < retryableFailureCount ? offset + RETRYABLE_FAILURE_PAGE_SIZE : null,
  };
}

const TEXTS: Readonly<
  Record<FailureRetryOperationKind, { readonly headline: string; readonly titleWord: string }>
> = {
  [FailureRetryOperationKind.LISTING_TASK]: {
    headline: '出品できませんでした',
    titleWord: '出品',
  },
  [FailureRetryOperationKind.REJECTED_CONTENT]: {
    headline: 'フリマが内容を受け付けませんでした',
    titleWord: '内容の反映',
  },
  [FailureRetryOperationKind.BUNDLE_ACCEPT_TASK]: {
    headline: 'まとめ依頼の承諾を送信できませんでした',
    titleWord: 'まとめ依頼の承諾',
  },
  [FailureRetryOperationKind.IMPORT_REQUEST]: {
    headline: '取り込みを終えられませんでした',
    titleWord: '取り込み',
  },
};
