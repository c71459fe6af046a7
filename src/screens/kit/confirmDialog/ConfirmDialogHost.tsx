import { useLayoutEffect, useRef, useSyncExternalStore } from 'react';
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
  const { open, options } = useSyncExternalStore(listenForConfirmStoreChange, confirmStoreSnapshot);
  if (!options) return null;
  return <ConfirmDialogView options={options} isOpen={open} onSettle={settleConfirmation} />;
}

type ConfirmDialogViewInputs = {
  readonly options: ConfirmWindowOptions;
  readonly isOpen: boolean;
  readonly onSettle: (isConfirmed: boolean) => void;
};

export function ConfirmDialogView({ options, isOpen, onSettle }: ConfirmDialogViewInputs) {
  const dismissButton = useRef<HTMLButtonElement>(null);
  // A question that takes the place of another must not be confirmed by a key meant for that one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: new options are a new question
  useLayoutEffect(() => dismissButton.current?.focus(), [options]);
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
          <ul className={`mt-1.5 flex flex-col gap-1 text-sm ${phraseWrappingTextClass}`}>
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
          ref={dismissButton}
          type="button"
          className={windowDismissButtonClassOf(options.dismissLook)}
          onClick={() => onSettle(false)}
        >
          {options.cancelLabel ?? WINDOW_DISMISS_LABEL}
        </button>
        <button
          type="button"
          className={
            options.tone === 'danger' ? windowDangerFillButtonClass : windowPrimaryButtonClass
          }
          // The second click of a double click meant the question before this one.
          onClick={({ detail }) => detail < 2 && onSettle(true)}
        >
          {options.confirmLabel ?? 'OK'}
        </button>
      </WindowActionRow>
    </ScreenWindow>
  );
}
