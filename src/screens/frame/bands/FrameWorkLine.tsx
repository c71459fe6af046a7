import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { WorkLineOpeningTargetKind } from '#screens/catalogue/bands/workProgressPolicy.ts';
import {
  BulkOperationResumeAnswer,
  ResumeQuestionViewKind,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import {
  WorkLine,
  type WorkLineOpeningTarget,
  type WorkLineOperation,
} from '#screens/kit/bands/WorkLine.tsx';
import { WINDOW_CLOSE_LABEL } from '#screens/kit/windows/windowLooks.ts';
import {
  IMPORT_SCREEN_PATH_IN_FRAME,
  NOTIFICATION_SCREEN_PATH_IN_FRAME,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import type { FinishedBulkOperation } from './finishedBulkOperations.ts';
import { BandAbortViewKind, type BulkOperationBand } from './frameBandsPolicy.ts';
import {
  type FrameWorkLineView,
  frameWorkLineViewOf,
  WorkLineOpeningKind,
} from './frameWorkLinePolicy.ts';
import { UnfinishedBulkOperationsWindow } from './UnfinishedBulkOperationsWindow.tsx';
import type { BulkOperationRequests } from './useFrameBands.ts';

type FrameWorkLineInputs = BulkOperationRequests & {
  /** True on a narrow frame. */
  readonly isBelowScreen: boolean;
  readonly bands: readonly BulkOperationBand[];
  readonly finished: readonly FinishedBulkOperation[];
  /** Leads to the bulk operations' history, where it can be opened. */
  readonly historyPath?: string | undefined;
  readonly dismissFinished: (bulkOperationId: string) => void;
};

/** How the bulk operations are going, in one line. */
export function FrameWorkLine(inputs: FrameWorkLineInputs) {
  const { isBelowScreen, bands, finished, historyPath, dismissFinished } = inputs;
  const [isListOpen, setIsListOpen] = useState(false);
  if (isListOpen && bands.length === 0) setIsListOpen(false);
  const { pathname } = useLocation();
  const isQuestionOnScreen =
    pathname === historyPath || pathname === NOTIFICATION_SCREEN_PATH_IN_FRAME;
  // A screen that asks the question itself needs no line below it for that. Above it the line stays, or the
  // titles would jump.
  const view = frameWorkLineViewOf(
    isBelowScreen && isQuestionOnScreen ? bands.filter((band) => !isAsking(band)) : bands,
    finished,
  );
  // A line below the screen has no buttons: they would lie on the screen's main one. Its list has them.
  const hasOperations = !isBelowScreen && !(isQuestionOnScreen && view && isAsking(view));
  useDismissalAfterInteraction(
    view?.isDismissedAfterInteraction ? view.shownBulkOperationId : null,
    dismissFinished,
  );
  return (
    <>
      {view && (
        <div
          className={isBelowScreen ? 'shrink-0 border-t border-line' : 'shrink-0 px-4 pt-3 pb-2'}
        >
          <WorkLine
            {...view}
            lineLabel="一括の進み具合"
            isBoxed={!isBelowScreen}
            opening={{
              ...view.opening,
              target: openingTargetOf(view, inputs, () => setIsListOpen(true)),
            }}
            operations={hasOperations ? operationsOf(view, inputs) : []}
            dismissal={
              view.isDismissible
                ? {
                    label: WINDOW_CLOSE_LABEL,
                    onDismiss: () => dismissFinished(view.shownBulkOperationId),
                  }
                : null
            }
          />
        </div>
      )}
      <UnfinishedBulkOperationsWindow
        {...inputs}
        isOpen={isListOpen}
        onClose={() => setIsListOpen(false)}
      />
    </>
  );
}

function isAsking({ resume }: Pick<BulkOperationBand, 'resume'>): boolean {
  return resume.kind !== ResumeQuestionViewKind.NONE;
}

function openingTargetOf(
  { opening, shownBulkOperationId }: FrameWorkLineView,
  { historyPath, dismissFinished }: FrameWorkLineInputs,
  openList: () => void,
): WorkLineOpeningTarget | null {
  switch (opening.kind) {
    case WorkLineOpeningKind.UNFINISHED_LIST:
      return { kind: WorkLineOpeningTargetKind.PRESS, onPress: openList };
    case WorkLineOpeningKind.IMPORT_QUESTIONS:
      return {
        kind: WorkLineOpeningTargetKind.SCREEN,
        screenPath: IMPORT_SCREEN_PATH_IN_FRAME,
        onFollow: () => dismissFinished(shownBulkOperationId),
      };
    case WorkLineOpeningKind.BULK_OPERATION_RESULT:
      return historyPath === undefined
        ? null
        : {
            kind: WorkLineOpeningTargetKind.SCREEN,
            screenPath: `${historyPath}/${encodeURIComponent(shownBulkOperationId)}`,
            onFollow: () => dismissFinished(shownBulkOperationId),
          };
  }
}

function operationsOf(
  { abort, progressLabel, resume, shownBulkOperationId }: FrameWorkLineView,
  { bands, requestAbort, requestResumeAnswer }: FrameWorkLineInputs,
): readonly WorkLineOperation[] {
  const shownBand = bands.find((band) => band.bulkOperationId === shownBulkOperationId);
  const bandName = shownBand?.label ?? progressLabel;
  const answer = (resumeAnswer: BulkOperationResumeAnswer) => () =>
    void requestResumeAnswer(shownBulkOperationId, resumeAnswer, bandName);
  const operations: WorkLineOperation[] = [];
  if (resume.kind !== ResumeQuestionViewKind.NONE) {
    const isSending = resume.kind === ResumeQuestionViewKind.ANSWERING;
    operations.push(
      {
        label: resume.continueLabel,
        isPrimary: true,
        isSending,
        onPress: answer(BulkOperationResumeAnswer.CONTINUE_SENDING),
      },
      {
        label: resume.abortLabel,
        isDanger: true,
        isSending,
        onPress: answer(BulkOperationResumeAnswer.ABORT),
      },
    );
  }
  const isAborting = abort.kind === BandAbortViewKind.ABORTING;
  if (isAborting || abort.kind === BandAbortViewKind.PRESSABLE) {
    operations.push({
      label: isAborting ? '中止しています…' : '中止',
      isDanger: true,
      isWideOnly: true,
      isSending: isAborting,
      onPress: () => void requestAbort(shownBulkOperationId, bandName),
    });
  }
  return operations;
}

const DISMISSAL_MILLISECONDS = 6000;

/** A success needs no answer: once the seller goes on with something else, it leaves by itself. */
function useDismissalAfterInteraction(
  bulkOperationId: string | null,
  dismissFinished: (bulkOperationId: string) => void,
): void {
  useEffect(() => {
    if (bulkOperationId === null) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const startTimer = () => {
      timer ??= setTimeout(() => dismissFinished(bulkOperationId), DISMISSAL_MILLISECONDS);
    };
    addEventListener('pointerdown', startTimer);
    addEventListener('keydown', startTimer);
    return () => {
      removeEventListener('pointerdown', startTimer);
      removeEventListener('keydown', startTimer);
      clearTimeout(timer);
    };
  }, [bulkOperationId, dismissFinished]);
}
