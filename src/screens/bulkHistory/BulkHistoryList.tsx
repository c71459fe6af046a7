import { useId } from 'react';
import {
  BulkOperationResumeAnswer,
  ResumeQuestionViewKind,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import {
  OperationProgressBand,
  type OperationProgressBandInputs,
} from '#screens/kit/bands/OperationProgressBand.tsx';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { PageNavigation } from '#screens/kit/layouts/PageNavigation.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { bulkOperationDetailScreenPathOf } from '#screens/navigation/screenPaths/screenPaths.ts';
import type { BulkHistoryLine, BulkHistoryPaging } from './bulkHistory.ts';
import type { ResumeAnswering } from './useResumeAnswers.ts';

export function BulkHistoryList({
  lines,
  onAnswer,
}: {
  readonly lines: readonly BulkHistoryLine[];
  readonly onAnswer: ResumeAnswering;
}) {
  return (
    <ul className={cn(surfaceClass, 'divide-y divide-line')}>
      {lines.map((line) => (
        <li key={line.bulkOperationId} className="flex flex-col gap-2 px-4 py-3">
          <Operation line={line} onAnswer={onAnswer} />
        </li>
      ))}
    </ul>
  );
}

export function BulkHistoryPagingNav({
  paging: { nextOffset, previousOffset, rangeText },
  navigationLabel = '履歴の頁送り',
  onStep,
}: {
  readonly paging: BulkHistoryPaging;
  readonly navigationLabel?: string;
  readonly onStep: (offset: number) => void;
}) {
  const stepTo = (offset: number | null) => (offset === null ? null : () => onStep(offset));
  return (
    <PageNavigation
      navigationLabel={navigationLabel}
      positionText={rangeText}
      previous={{ label: '前へ', onStep: stepTo(previousOffset) }}
      next={{ label: '次へ', onStep: stepTo(nextOffset) }}
    />
  );
}

function Operation({
  line,
  onAnswer,
}: {
  readonly line: BulkHistoryLine;
  readonly onAnswer: ResumeAnswering;
}) {
  const startId = useId();
  const texts = [line.resultText, ...line.declinedLines, line.excludedPlatformsText];
  return (
    <>
      <div className="flex items-center justify-between gap-2">
        <span id={startId} className="text-xs text-ink-faint tabular-nums">
          {line.startedAtText}
        </span>
        <LinkConfirmingLeaving
          to={bulkOperationDetailScreenPathOf(line.bulkOperationId)}
          aria-describedby={startId}
          className={cn(buttonLinkClass, '-my-1 -mr-2 pointer-coarse:-my-3')}
        >
          明細を見る
        </LinkConfirmingLeaving>
      </div>
      <OperationProgressBand
        label={line.label}
        band={line.band}
        closingText={line.statusText}
        isOnCard
        {...resumingOf(line, onAnswer)}
      />
      {texts.map(
        (text, position) =>
          text !== null && (
            // biome-ignore lint/suspicious/noArrayIndexKey: two reasons may read the same
            <p key={position} className="text-sm leading-6 text-ink-soft">
              {wholeCounts(text)}
            </p>
          ),
      )}
      {line.resumeNotice && <ScreenNoticeLine notice={line.resumeNotice} tone="warning" />}
    </>
  );
}

function resumingOf(
  line: BulkHistoryLine,
  onAnswer: ResumeAnswering,
): Pick<OperationProgressBandInputs, 'resuming'> {
  const { resume } = line;
  if (resume.kind === ResumeQuestionViewKind.NONE) return {};
  return {
    resuming: {
      ...resume,
      isAnswering: resume.kind === ResumeQuestionViewKind.ANSWERING,
      onContinue: () => void onAnswer(line, BulkOperationResumeAnswer.CONTINUE_SENDING),
      onAbort: () => void onAnswer(line, BulkOperationResumeAnswer.ABORT),
    },
  };
}
