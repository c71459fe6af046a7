import { EllipsisIcon } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#screens/kit/overlays/Popover.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { runFromMenu } from './runFromMenu.ts';

export type MoreOperation = {
  /** Where two may have one label. */
  readonly id?: string;
  readonly label: string;
  readonly onSelect: () => void;
  readonly hint?: string;
  readonly isDestructive?: boolean;
};

export type MoreOperationsMenuInputs = {
  readonly title: string;
  readonly operations: readonly MoreOperation[];
  /** Stands above the operations. */
  readonly heading?: ReactNode;
};

/** A small button with three dots that offers further operations. */
export function MoreOperationsMenu({ title, operations, heading }: MoreOperationsMenuInputs) {
  const isPhoneWidth = useIsPhoneWidth();
  const [isOpen, setIsOpen] = useState(false);
  const menuButton = useRef<HTMLButtonElement>(null);
  const lines = operations.map((operation) => (
    <OperationLine
      key={operation.id ?? operation.label}
      operation={operation}
      isInWindow={isPhoneWidth}
      onChoose={() => runFromMenu(() => setIsOpen(false), menuButton.current, operation.onSelect)}
    />
  ));

  if (isPhoneWidth) {
    return (
      <>
        <button
          ref={menuButton}
          type="button"
          aria-label={title}
          aria-haspopup="dialog"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(true)}
          className={menuButtonClass}
        >
          <EllipsisIcon aria-hidden="true" className="size-5" />
        </button>
        <ScreenWindow
          isOpen={isOpen}
          onOpenChange={setIsOpen}
          title={title}
          showsCloseMark
          centerWindowClassName="max-w-sm"
        >
          {heading && <div className="pb-2">{heading}</div>}
          <div className="-mx-4 divide-y divide-line">{lines}</div>
        </ScreenWindow>
      </>
    );
  }
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger
        ref={menuButton}
        aria-label={title}
        aria-haspopup="menu"
        className={menuButtonClass}
      >
        <EllipsisIcon aria-hidden="true" className="size-5" />
      </PopoverTrigger>
      <PopoverContent
        align="end"
        aria-label={title}
        onCloseAutoFocus={(event) => {
          // What was chosen may have taken the focus on.
          if (document.activeElement !== document.body) event.preventDefault();
        }}
        className="w-auto max-w-80 min-w-40 p-1"
      >
        {heading && <div className="px-3 py-2">{heading}</div>}
        <div role="menu" aria-label={title} tabIndex={-1} onKeyDown={moveBetweenLines}>
          {lines}
        </div>
      </PopoverContent>
    </Popover>
  );
}

const menuButtonClass = cn(buttonQuietClass, 'size-11 p-0 pointer-fine:size-8');

function OperationLine({
  operation: { label, hint, isDestructive },
  isInWindow,
  onChoose,
}: {
  readonly operation: MoreOperation;
  readonly isInWindow: boolean;
  readonly onChoose: () => void;
}) {
  return (
    <button
      type="button"
      role={isInWindow ? undefined : 'menuitem'}
      data-more-operation-line=""
      onClick={onChoose}
      className={cn(
        'flex w-full flex-col items-start justify-center gap-0.5 text-left transition-colors duration-100 hover:bg-fill active:bg-pressed',
        isInWindow ? 'min-h-12 px-4 py-2 text-base' : 'min-h-11 rounded-lg px-3 py-2 text-sm',
        isDestructive && 'text-danger',
        focusRingInsideClass,
      )}
    >
      {label}
      {hint && <span className="text-xs text-ink-faint">{hint}</span>}
    </button>
  );
}

function moveBetweenLines(event: KeyboardEvent<HTMLElement>): void {
  const lines = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=menuitem]')];
  const current = lines.findIndex((line) => line.matches(':focus'));
  const next = {
    ArrowDown: (current + 1) % lines.length,
    ArrowUp: (current <= 0 ? lines.length : current) - 1,
    Home: 0,
    End: lines.length - 1,
  }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  lines[next]?.focus();
}
