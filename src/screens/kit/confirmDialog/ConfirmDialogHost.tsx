import { type ReactNode, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ErrorNumberMark } from '#screens/kit/notices/ErrorNumberMark.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  WINDOW_DISMISS_LABEL,
  windowDangerFillButtonClass,
  windowDismissButtonClassOf,
  windowPrimaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import {
  type ConfirmWindowOptions,
  confirmStoreSnapshot,
  listenForConfirmStoreChange,
  settleConfirmation,
} from './confirmDialog.ts';

/** Draws the question that is pending. Stands once in the main window. */
export function ConfirmDialogHost() {
  const { open, options, questionNumber } = useSyncExternalStore(
    listenForConfirmStoreChange,
    confirmStoreSnapshot,
  );
  if (!options) return null;
  return (
    <ConfirmDialogView
      // Opened anew, it takes no press that was meant for the question before.
      key={questionNumber}
      options={options}
      isOpen={open}
      onSettle={settleConfirmation}
    />
  );
}

type ConfirmDialogViewInputs = {
  readonly options: ConfirmWindowOptions;
  readonly isOpen: boolean;
  readonly onSettle: (isConfirmed: boolean) => void;
};

export function ConfirmDialogView({ options, isOpen, onSettle }: ConfirmDialogViewInputs) {
  return (
    <ScreenWindow
      isOpen={isOpen}
      onOpenChange={() => onSettle(false)}
      title={wholeCounts(options.title)}
      description={options.description}
      centerWindowClassName="max-w-md"
    >
      {options.sections?.map((section) => (
        <section key={section.heading} className="mt-3 rounded-lg bg-fill px-4 py-3 first:mt-1">
          <h3 className="text-xs font-semibold text-ink-soft">{section.heading}</h3>
          <ul
            className={`mt-1.5 flex flex-col gap-1 text-sm whitespace-pre-line ${phraseWrappingTextClass}`}
          >
            {section.lines.map((line, position) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two products may have the same name
              <li key={position}>{line}</li>
            ))}
          </ul>
          {section.errorNumber && (
            <ErrorNumberMark errorNumber={section.errorNumber} className="mt-2 block" />
          )}
        </section>
      ))}
      <WindowActionRow>
        <button
          type="button"
          className={windowDismissButtonClassOf(options.dismissLook)}
          onClick={() => onSettle(false)}
        >
          {options.cancelLabel ?? WINDOW_DISMISS_LABEL}
        </button>
        <ConfirmingButton
          className={
            options.tone === 'danger' ? windowDangerFillButtonClass : windowPrimaryButtonClass
          }
          onConfirm={() => onSettle(true)}
        >
          {options.confirmLabel ?? 'OK'}
        </ConfirmingButton>
      </WindowActionRow>
    </ScreenWindow>
  );
}

/** Nobody reads a question faster than this. */
const READING_MILLISECONDS = 500;

/** Takes only presses that began when the question could have been read. */
function ConfirmingButton({
  className,
  onConfirm,
  children,
}: {
  readonly className: string;
  readonly onConfirm: () => void;
  readonly children: ReactNode;
}) {
  const isReadable = useIsReadable();
  /** Null for a click without a press, as a screen reader makes it. */
  const wasReadableAtPress = useRef<boolean | null>(null);
  return (
    <button
      type="button"
      aria-disabled={!isReadable}
      className={className}
      onPointerDown={() => {
        wasReadableAtPress.current = isReadable;
      }}
      onKeyDown={(event) => {
        // A key that is held down goes on clicking.
        if (event.repeat) event.preventDefault();
        else wasReadableAtPress.current = isReadable;
      }}
      onClick={() => {
        const isMeant = wasReadableAtPress.current ?? isReadable;
        wasReadableAtPress.current = null;
        if (isMeant) onConfirm();
      }}
    >
      {children}
    </button>
  );
}

/** The time in which the page is hidden or covered does not count. */
function useIsReadable(): boolean {
  const [isReadable, setIsReadable] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const begin = () => {
      clearTimeout(timer);
      setIsReadable(false);
      if (document.visibilityState === 'hidden') return;
      timer = setTimeout(() => setIsReadable(true), READING_MILLISECONDS);
    };
    begin();
    document.addEventListener('visibilitychange', begin);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', begin);
    };
  }, []);
  return isReadable;
}
