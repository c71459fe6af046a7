import { useState } from 'react';
import type { RetryableFailuresEntrance } from '#screens/attentions/notificationDescription.ts';
import { outcomeOfOneFailureRetry } from '#screens/attentions/notificationOperationOutcomes.ts';
import type { NotificationScreenPorts } from '#screens/attentions/notificationScreenPorts.ts';
import { OutcomeLine } from '#screens/attentions/OutcomeLine.tsx';
import { SendingButton } from '#screens/attentions/SendingButton.tsx';
import type {
  RetryableFailure,
  RetryableFailuresPage,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import { newPagedReading } from '#screens/catalogue/saving/pagedReading.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { ErrorNumberMark } from '#screens/kit/notices/ErrorNumberMark.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import { PagePositions } from './PagePositions.tsx';
import {
  describeRetryableFailure,
  RETRYABLE_FAILURE_PAGE_SIZE,
  retryableFailuresPageNavigationOf,
  retryableFailuresWindowTitleOf,
} from './retryableFailures.ts';

/** An account's failures of one kind, to be tried again one by one. Open while it is drawn. */
export function RetryableFailuresWindow({
  entrance: { operationKind, platformAccountId, platformName },
  ports: { clock, serverPort },
  onRetried,
  onClose,
}: {
  readonly entrance: RetryableFailuresEntrance;
  readonly ports: Pick<NotificationScreenPorts, 'clock' | 'serverPort'>;
  readonly onRetried: () => void;
  readonly onClose: () => void;
}) {
  const [{ reading, stepTo }] = useState(() =>
    newPagedReading<RetryableFailuresPage>({
      clock,
      pageSize: RETRYABLE_FAILURE_PAGE_SIZE,
      totalCountOf: ({ retryableFailureCount }) => retryableFailureCount,
      read: (offset) =>
        serverPort.readRetryableFailures(platformAccountId, operationKind, {
          offset,
          limit: RETRYABLE_FAILURE_PAGE_SIZE,
        }),
    }),
  );
  const { record: page, notice } = useRecordReading(reading);
  const [isRetrying, setIsRetrying] = useState(false);
  const [outcome, setOutcome] = useState<ScreenOutcome | null>(null);

  const retry = async ({ retryTargetId }: RetryableFailure) => {
    setIsRetrying(true);
    setOutcome(null);
    const answer = await serverPort.retryOneFailure(operationKind, retryTargetId);
    const answered = outcomeOfOneFailureRetry(answer);
    setOutcome(answered);
    if (answered.shouldReread) {
      onRetried();
      await reading.reread();
    }
    setIsRetrying(false);
  };

  return (
    <OperationWindow
      isOpen
      onClose={onClose}
      title={retryableFailuresWindowTitleOf(operationKind, platformName)}
    >
      <div className="flex flex-col gap-4">
        {outcome && <OutcomeLine outcome={outcome} />}
        {notice && <ReadingFailure notice={notice} onReread={reading.reread} />}
        {!page && !notice && (
          <div role="status" aria-label="失敗を読み込み中" className="flex flex-col gap-3">
            <Skeleton className="h-20" />
            <Skeleton className="h-20" />
          </div>
        )}
        {page && page.content.retryableFailures.length === 0 && (
          <p className="text-sm leading-6 text-ink-soft">再試行できる失敗はありません。</p>
        )}
        {page && page.content.retryableFailures.length > 0 && (
          <ul className="divide-y divide-line rounded-xl border border-line">
            {page.content.retryableFailures.map((failure) => {
              const { elapsedText, headline, linesAfterHeadline } = describeRetryableFailure(
                failure,
                operationKind,
                platformName,
                page.readAt,
              );
              return (
                <li
                  key={failure.retryTargetId}
                  className="flex flex-col items-start gap-1 p-4 text-sm leading-6"
                >
                  {failure.productName !== null && (
                    <p className="font-medium wrap-anywhere">{failure.productName}</p>
                  )}
                  <p className="flex flex-wrap items-baseline gap-x-2">
                    {headline}
                    {failure.errorNumber !== null && (
                      <ErrorNumberMark errorNumber={failure.errorNumber} />
                    )}
                    <span className="text-xs text-ink-faint tabular-nums">{elapsedText}</span>
                  </p>
                  {linesAfterHeadline !== null && (
                    <p className="text-xs leading-5 whitespace-pre-line text-ink-soft">
                      {linesAfterHeadline}
                    </p>
                  )}
                  <span className="mt-1">
                    <SendingButton
                      label="再試行"
                      isDisabled={isRetrying}
                      onPress={() => retry(failure)}
                    />
                  </span>
                </li>
              );
            })}
          </ul>
        )}
        {page && (
          <PagePositions
            navigation={retryableFailuresPageNavigationOf(page.place.offset, page.content)}
            totalCount={page.content.retryableFailureCount}
            onStep={stepTo}
          />
        )}
      </div>
      <OperationWindowCloseActions onClose={onClose} />
    </OperationWindow>
  );
}
