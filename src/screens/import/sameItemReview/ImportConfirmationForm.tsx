import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import { OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import type { ImportConfirmationDescription } from './importConfirmation.ts';
import { SAME_ITEM_WORDS } from './sameItemWords.ts';

/** Tells what the import will do, and starts it. */
export function ImportConfirmationForm({
  confirmation,
  isSending,
  failureNotice,
  rereadFailureNotice,
  onReread,
  onConfirm,
  onRecheck,
  onBack,
  onClose,
}: {
  readonly confirmation: ImportConfirmationDescription;
  readonly isSending: boolean;
  readonly failureNotice: CustomerNotice | null;
  readonly rereadFailureNotice: CustomerNotice | null;
  readonly onReread: () => unknown;
  readonly onConfirm: () => unknown;
  readonly onRecheck: () => void;
  readonly onBack: (() => void) | null;
  readonly onClose: () => void;
}) {
  const { footnotes, lines, topNotices, unavailableReason } = confirmation;
  const isConfirmable = unavailableReason === null && !rereadFailureNotice;
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (isConfirmable && !isSending) onConfirm();
      }}
    >
      <div className="flex flex-col items-start gap-4">
        {rereadFailureNotice && (
          <>
            <ScreenNoticeLine notice={rereadFailureNotice} />
            <RereadButton form={RereadButtonForm.WORD_AND_MARK} onReread={onReread} />
          </>
        )}
        {topNotices.map((text) => (
          <p key={text} role="status" className="text-sm text-warning">
            {wholeCounts(text)}
          </p>
        ))}
        {confirmation.offersRecheck && (
          <button
            type="button"
            disabled={isSending}
            onClick={onRecheck}
            className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
          >
            {SAME_ITEM_WORDS.recheckLabel}
          </button>
        )}
        <ul className="w-full divide-y divide-line rounded-xl border border-line">
          {lines.map(({ countText, isDeferred, label, noteText }) => (
            <li
              key={label}
              className={cn('px-4 py-3 text-sm', isDeferred ? 'text-ink-faint' : 'font-medium')}
            >
              <div className="flex items-baseline justify-between gap-3">
                <span>{label}</span>
                <span className="shrink-0 tabular-nums">{countText}</span>
              </div>
              {noteText !== null && <p className="mt-1 text-xs">{noteText}</p>}
            </li>
          ))}
        </ul>
        <div className="flex flex-col gap-1 text-xs leading-5 text-ink-soft">
          {footnotes.map((text) => (
            <p key={text}>{wholeCounts(text)}</p>
          ))}
        </div>
        {failureNotice && <ScreenNoticeLine notice={failureNotice} />}
      </div>
      <OperationWindowActions
        confirmLabel={isSending ? '取り込みを始めています…' : confirmation.confirmLabel}
        isConfirmable={isConfirmable}
        unconfirmableReason={unavailableReason ?? undefined}
        isSending={isSending}
        onCancel={onClose}
        backOperation={onBack && { label: SAME_ITEM_WORDS.confirmBack, onPress: onBack }}
      />
    </form>
  );
}
