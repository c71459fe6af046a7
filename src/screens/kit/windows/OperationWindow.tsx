import { type ReactNode, useId } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenWindow } from './ScreenWindow.tsx';
import { WindowActionRow } from './WindowActionRow.tsx';
import {
  OperationWindowWidth,
  WINDOW_CLOSE_LABEL,
  WINDOW_DISMISS_LABEL,
  WindowDismissLook,
  type WindowHeight,
  type WindowInitialFocus,
  windowDangerFillButtonClass,
  windowDismissButtonClassOf,
  windowPrimaryButtonClass,
  windowSecondaryButtonClass,
} from './windowLooks.ts';
import { useIsWindowClosingHeld, useWindowClosingHold } from './windowSurroundings.tsx';

export type OperationWindowInputs = {
  readonly isOpen: boolean;
  readonly onClose: () => void;
  readonly title: ReactNode;
  readonly titleLeading?: ReactNode;
  readonly titleAside?: ReactNode;
  readonly description?: string;
  readonly showsCloseMark?: boolean;
  readonly centerWindowWidth?: OperationWindowWidth;
  readonly initialFocus?: WindowInitialFocus;
  readonly windowHeight?: WindowHeight;
  readonly children?: ReactNode;
};

const CLASS_OF_WIDTH: Readonly<Record<OperationWindowWidth, string>> = {
  [OperationWindowWidth.STANDARD]: 'max-w-[35rem]',
  [OperationWindowWidth.WIDE]: 'max-w-[57.5rem]',
};

/** A window in which the seller confirms or dismisses one operation. */
export function OperationWindow({
  onClose,
  showsCloseMark = true,
  centerWindowWidth = OperationWindowWidth.STANDARD,
  children,
  ...inputs
}: OperationWindowInputs) {
  return (
    <ScreenWindow
      {...inputs}
      showsCloseMark={showsCloseMark}
      onOpenChange={(isOpen) => {
        if (!isOpen) onClose();
      }}
      centerWindowClassName={CLASS_OF_WIDTH[centerWindowWidth]}
    >
      {/* The same element with a description and without: one that comes later would empty the fields. */}
      <div className={inputs.description ? 'mt-4' : 'contents'}>{children}</div>
    </ScreenWindow>
  );
}

export type OperationWindowActionsInputs = {
  readonly confirmLabel: string;
  readonly isConfirmable: boolean;
  readonly tone?: 'default' | 'danger';
  /** Shown while the operation can't be confirmed. */
  readonly unconfirmableReason?: string;
  readonly isSending?: boolean;
  readonly dismissLook?: WindowDismissLook;
  readonly onCancel: () => void;
  /** Leads to the step before, from the other end of the row. */
  readonly backOperation?: { readonly label: string; readonly onPress: () => void } | null;
};

/** The window's fields, over the actions. Enter in a field confirms as the button does. */
export function OperationWindowForm({
  onConfirm,
  children,
  ...actions
}: OperationWindowActionsInputs & {
  readonly onConfirm: () => void;
  readonly children: ReactNode;
}) {
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onConfirm();
      }}
    >
      {children}
      <OperationWindowActions {...actions} />
    </form>
  );
}

/** Dismiss and confirm. The confirming button submits the form around the window's fields. */
export function OperationWindowActions({
  confirmLabel,
  isConfirmable,
  tone = 'default',
  unconfirmableReason,
  isSending = false,
  dismissLook,
  onCancel,
  backOperation,
}: OperationWindowActionsInputs) {
  useWindowClosingHold(isSending);
  const isClosingHeld = useIsWindowClosingHeld();
  const reasonId = useId();
  const shownReason = isConfirmable ? undefined : unconfirmableReason;
  return (
    <WindowActionRow aside={shownReason} asideId={reasonId}>
      {backOperation && (
        <button
          type="button"
          className={cn(windowDismissButtonClassOf(WindowDismissLook.QUIET), 'mr-auto')}
          disabled={isClosingHeld}
          onClick={backOperation.onPress}
        >
          {backOperation.label}
        </button>
      )}
      <button
        type="button"
        className={windowDismissButtonClassOf(dismissLook)}
        disabled={isClosingHeld}
        onClick={onCancel}
      >
        {WINDOW_DISMISS_LABEL}
      </button>
      <button
        type="submit"
        className={tone === 'danger' ? windowDangerFillButtonClass : windowPrimaryButtonClass}
        disabled={!isConfirmable || isSending}
        aria-busy={isSending}
        aria-describedby={shownReason ? reasonId : undefined}
      >
        {confirmLabel}
      </button>
    </WindowActionRow>
  );
}

export function OperationWindowCloseActions({
  onClose,
  closeLabel = WINDOW_CLOSE_LABEL,
}: {
  readonly onClose: () => void;
  readonly closeLabel?: string;
}) {
  const isClosingHeld = useIsWindowClosingHeld();
  return (
    <WindowActionRow>
      <button
        type="button"
        className={windowSecondaryButtonClass}
        disabled={isClosingHeld}
        onClick={onClose}
      >
        {closeLabel}
      </button>
    </WindowActionRow>
  );
}
