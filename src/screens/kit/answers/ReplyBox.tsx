import { useRef } from 'react';
import type { ReplyBoxView } from '#screens/catalogue/trades/replySteps.ts';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';

type ReplyBoxInputs = {
  readonly draft: string;
  readonly view: ReplyBoxView;
  readonly inputLabel: string;
  readonly onDraftChange: (draft: string) => void;
  readonly onSend: () => void;
};

/** Stays at the bottom while the messages above it scroll. */
export function ReplyBox({ draft, view, inputLabel, onDraftChange, onSend }: ReplyBoxInputs) {
  const textarea = useRef<HTMLTextAreaElement>(null);
  return (
    <div className="sticky bottom-0 z-band flex flex-col gap-2 border-t border-line bg-white py-3">
      {view.notice && <ScreenNoticeLine notice={view.notice} tone={view.noticeTone} />}
      <div className="flex items-end gap-2">
        <Textarea
          ref={textarea}
          rows={1}
          aria-label={inputLabel}
          value={draft}
          // Not disabled, which would take the focus from who goes on writing after the sending.
          readOnly={view.isInputDisabled}
          onChange={(event) => onDraftChange(event.target.value)}
          className="max-h-[120px] min-h-10 resize-none py-[calc(--spacing(2)-var(--frame-width))] read-only:bg-fill read-only:text-ink-faint pointer-coarse:min-h-11"
        />
        <button
          type="button"
          disabled={!view.isSendEnabled}
          onClick={() => {
            // The button would lose the focus, and the seller writes on.
            textarea.current?.focus();
            onSend();
          }}
          className={cn(
            buttonPrimaryClass,
            buttonSizeClass.medium,
            'min-h-10 shrink-0 disabled:pointer-events-auto disabled:cursor-not-allowed disabled:opacity-50 disabled:hover:bg-accent',
          )}
        >
          {view.sendButtonLabel}
        </button>
      </div>
    </div>
  );
}
