import { useId } from 'react';
import {
  type AnswerSheetOperation,
  AnswerSheetOperationTone,
  isAnswerSheetOperationPressable,
  shownUnavailableReasonOf,
} from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import { onlyFirstPress } from '#screens/kit/basics/pressRules.ts';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  WINDOW_CLOSE_LABEL,
  WINDOW_DISMISS_LABEL,
  windowDangerFillButtonClass,
  windowPrimaryButtonClass,
  windowQuietDismissButtonClass,
  windowSecondaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import {
  useIsWindowClosingHeld,
  useWindowClosingHold,
} from '#screens/kit/windows/windowSurroundings.tsx';

export type AnswerSheetActionsInputs = {
  readonly decidingOperation: AnswerSheetOperation;
  readonly secondaryOperation?: AnswerSheetOperation;
  readonly onDismiss?: () => void;
  readonly dismissLabel?: string;
  /** Gives way to the reason why the seller can't decide. */
  readonly footnote?: string;
};

/** The buttons with which the seller answers. */
export function AnswerSheetActions({
  decidingOperation,
  secondaryOperation,
  onDismiss,
  dismissLabel = WINDOW_DISMISS_LABEL,
  footnote,
}: AnswerSheetActionsInputs) {
  const isClosingHeld = useIsWindowClosingHeld();
  const reasonId = useId();
  const reason = shownUnavailableReasonOf(decidingOperation);
  return (
    <WindowActionRow aside={reason ?? footnote} asideId={reason ? reasonId : undefined}>
      {onDismiss && (
        <button
          type="button"
          data-answer-sheet-dismiss=""
          className={windowQuietDismissButtonClass}
          disabled={isClosingHeld}
          onClick={onlyFirstPress(onDismiss)}
        >
          {dismissLabel}
        </button>
      )}
      {secondaryOperation && <SecondaryButton operation={secondaryOperation} />}
      <OperationButton
        operation={decidingOperation}
        fallbackTone={AnswerSheetOperationTone.PRIMARY}
        reasonId={reason ? reasonId : undefined}
      />
    </WindowActionRow>
  );
}

export function AnswerSheetCloseActions({
  onClose,
  secondaryOperation,
}: {
  readonly onClose: () => void;
  readonly secondaryOperation?: AnswerSheetOperation;
}) {
  const isClosingHeld = useIsWindowClosingHeld();
  return (
    <WindowActionRow>
      {secondaryOperation && <SecondaryButton operation={secondaryOperation} />}
      <button
        type="button"
        data-answer-sheet-close=""
        className={windowSecondaryButtonClass}
        disabled={isClosingHeld}
        onClick={onlyFirstPress(onClose)}
      >
        {WINDOW_CLOSE_LABEL}
      </button>
    </WindowActionRow>
  );
}

const CLASS_OF_TONE: Readonly<Record<AnswerSheetOperationTone, string>> = {
  [AnswerSheetOperationTone.PRIMARY]: windowPrimaryButtonClass,
  [AnswerSheetOperationTone.SECONDARY]: windowSecondaryButtonClass,
  [AnswerSheetOperationTone.DANGER]: windowDangerFillButtonClass,
};

function SecondaryButton({ operation }: { readonly operation: AnswerSheetOperation }) {
  return (
    <OperationButton operation={operation} fallbackTone={AnswerSheetOperationTone.SECONDARY} />
  );
}

/** The window stays open while the operation is on its way. */
function OperationButton({
  operation,
  fallbackTone,
  reasonId,
}: {
  readonly operation: AnswerSheetOperation;
  readonly fallbackTone: AnswerSheetOperationTone;
  readonly reasonId?: string;
}) {
  useWindowClosingHold(operation.isSending === true);
  const tone = operation.tone ?? fallbackTone;
  return (
    <button
      type="button"
      data-answer-sheet-operation={tone}
      className={CLASS_OF_TONE[tone]}
      disabled={!isAnswerSheetOperationPressable(operation)}
      aria-busy={operation.isSending}
      aria-describedby={reasonId}
      onClick={onlyFirstPress(operation.onPress)}
    >
      {operation.label}
    </button>
  );
}
