import { HistoryIcon } from 'lucide-react';
import { useState } from 'react';
import type { BulkHistoryPage } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { newPagedReading } from '#screens/catalogue/saving/pagedReading.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { ReadingCard } from '#screens/kit/layouts/ReadingCard.tsx';
import { ScreenHeadingBand } from '#screens/kit/layouts/ScreenHeadingBand.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { FIRST_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { BulkHistoryList, BulkHistoryPagingNav } from './BulkHistoryList.tsx';
import {
  BULK_HISTORY_PAGE_SIZE,
  BULK_HISTORY_REREADING_MILLISECONDS,
  BULK_HISTORY_SCREEN_TITLE,
  bulkHistoryLineOf,
  bulkHistoryPagingOf,
} from './bulkHistory.ts';
import {
  type BulkHistoryScreenPorts,
  createBulkHistoryScreenPorts,
} from './createBulkHistoryScreenPorts.ts';
import { useResumeAnswers } from './useResumeAnswers.ts';

/** What the seller has changed on many products at once, and how far it got. */
export function BulkHistoryScreenPage({ ports }: { readonly ports?: BulkHistoryScreenPorts }) {
  return (
    <>
      <ScreenHeadingBand
        screenTitle={BULK_HISTORY_SCREEN_TITLE}
        parentScreenPath={FIRST_SCREEN_PATH_IN_FRAME}
      />
      <section
        aria-label={BULK_HISTORY_SCREEN_TITLE}
        className="mx-auto flex w-full max-w-[800px] flex-col gap-4 p-4"
      >
        <ScreenWithPorts ports={ports} createPorts={createBulkHistoryScreenPorts}>
          {(usedPorts) => <BulkHistory ports={usedPorts} />}
        </ScreenWithPorts>
      </section>
    </>
  );
}

function BulkHistory({ ports }: { readonly ports: BulkHistoryScreenPorts }) {
  const [{ reading, stepTo }] = useState(() =>
    newPagedReading<BulkHistoryPage>({
      pageSize: BULK_HISTORY_PAGE_SIZE,
      totalCountOf: ({ totalCount }) => totalCount,
      read: (offset) => ports.serverPort.readBulkOperationHistory(offset, BULK_HISTORY_PAGE_SIZE),
    }),
  );
  const { notice, readingNumber, record } = useRecordReading(reading);
  useRepeatedReread(reading.reread, BULK_HISTORY_REREADING_MILLISECONDS);
  const { answerResumeQuestion, resumeAnswerOf } = useResumeAnswers(ports, reading.reread);
  if (!record) {
    return notice ? (
      <ReadingFailure notice={notice} onReread={reading.reread} />
    ) : (
      <ReadingCard text="履歴を読み込み中…" />
    );
  }
  const { bulkOperations, totalCount } = record.content;
  return (
    <>
      {notice && <ReadingFailure notice={notice} onReread={reading.reread} />}
      {totalCount === 0 ? (
        <EmptyState
          icon={<HistoryIcon />}
          title="まだ一括操作はありません"
          className={surfaceClass}
        />
      ) : (
        <>
          <BulkHistoryList
            lines={bulkOperations.map((operation) =>
              bulkHistoryLineOf(
                operation,
                resumeAnswerOf(operation.bulkOperationId, readingNumber),
              ),
            )}
            onAnswer={answerResumeQuestion}
          />
          <BulkHistoryPagingNav
            paging={bulkHistoryPagingOf(record.place.offset, bulkOperations.length, totalCount)}
            onStep={stepTo}
          />
        </>
      )}
    </>
  );
}
