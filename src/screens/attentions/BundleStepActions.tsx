import {
  windowPrimaryButtonClass,
  windowSecondaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import { ATTENTION_CONFIRMATION_BACK_LABEL } from './attentionAnswerSheetTexts.ts';

/** The buttons of a step that the seller confirms or leaves for the choices. */
export function BundleStepActions({
  confirmLabel,
  canConfirm = true,
  isSending,
  onConfirm,
  onBack,
}: {
  readonly confirmLabel: string;
  readonly canConfirm?: boolean;
  readonly isSending: boolean;
  readonly onConfirm: () => void;
  readonly onBack: () => void;
}) {
  return (
    <div className="flex flex-wrap justify-end gap-2">
      <button
        type="button"
        disabled={isSending}
        onClick={onBack}
        className={windowSecondaryButtonClass}
      >
        {ATTENTION_CONFIRMATION_BACK_LABEL}
      </button>
      <button
        type="button"
        disabled={isSending || !canConfirm}
        aria-busy={isSending}
        onClick={onConfirm}
        className={windowPrimaryButtonClass}
      >
        {confirmLabel}
      </button>
    </div>
  );
}
