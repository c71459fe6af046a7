import {
  BulkOperationResumeAnswer,
  ResumeQuestionViewKind,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { OperationProgressBand } from '#screens/kit/bands/OperationProgressBand.tsx';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { BandAbortViewKind, type BulkOperationBand } from './frameBandsPolicy.ts';
import { bandClosingTextOf } from './frameWorkLinePolicy.ts';
import type { BulkOperationRequests } from './useFrameBands.ts';

type UnfinishedBulkOperationsInputs = BulkOperationRequests & {
  readonly bands: readonly BulkOperationBand[];
  readonly historyPath?: string | undefined;
  readonly onClose: () => void;
};

export function UnfinishedBulkOperationsWindow({
  isOpen,
  ...inputs
}: UnfinishedBulkOperationsInputs & { readonly isOpen: boolean }) {
  return (
    <OperationWindow isOpen={isOpen} onClose={inputs.onClose} title="終わっていない一括">
      <UnfinishedBulkOperations {...inputs} />
    </OperationWindow>
  );
}

function UnfinishedBulkOperations({
  bands,
  historyPath,
  onClose,
  ...requests
}: UnfinishedBulkOperationsInputs) {
  useWindowClosingHold(bands.some((band) => band.resume.kind === ResumeQuestionViewKind.ANSWERING));
  return (
    <div className="flex flex-col items-stretch gap-3">
      {bands.map((band) => (
        <OperationProgressBand
          key={band.bulkOperationId}
          label={band.label}
          band={band.band}
          closingText={bandClosingTextOf(band)}
          {...cancellingOf(band, requests)}
          {...resumingOf(band, requests)}
        />
      ))}
      {historyPath !== undefined && (
        <LinkConfirmingLeaving
          to={historyPath}
          className={`${buttonLinkClass} self-start`}
          onClick={onClose}
        >
          一括の履歴を見る
        </LinkConfirmingLeaving>
      )}
    </div>
  );
}

function cancellingOf(
  { abort, bulkOperationId, label }: BulkOperationBand,
  { requestAbort }: BulkOperationRequests,
) {
  const isCancelling = abort.kind === BandAbortViewKind.ABORTING;
  const isPressable = abort.kind === BandAbortViewKind.PRESSABLE;
  if (!isCancelling && !isPressable) return {};
  const hintText = isPressable ? abort.hintText : null;
  return {
    cancelling: {
      isCancelling,
      onCancel: () => void requestAbort(bulkOperationId, label),
      ...(hintText !== null && { hintText }),
    },
  };
}

function resumingOf(
  { bulkOperationId, label, resume }: BulkOperationBand,
  { requestResumeAnswer }: BulkOperationRequests,
) {
  if (resume.kind === ResumeQuestionViewKind.NONE) return {};
  const { CONTINUE_SENDING, ABORT } = BulkOperationResumeAnswer;
  return {
    resuming: {
      ...resume,
      isAnswering: resume.kind === ResumeQuestionViewKind.ANSWERING,
      onContinue: () => void requestResumeAnswer(bulkOperationId, CONTINUE_SENDING, label),
      onAbort: () => void requestResumeAnswer(bulkOperationId, ABORT, label),
    },
  };
}
