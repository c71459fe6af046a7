import { CircleQuestionMarkIcon } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from './Tooltip.tsx';

/** The question mark after a title. It takes `data-touch-hit-area` beside it. */
export const hintButtonClass = `inline-flex size-5 shrink-0 items-center justify-center rounded-full align-middle text-ink-faint transition-colors duration-100 hover:text-ink [&>svg]:size-3.5 ${focusRingClass}`;

export type InfoHintInputs = {
  /** The word that is explained. */
  readonly label: string;
  readonly children: ReactNode;
  readonly className?: string;
};

/** Explains a word: on a tap, while the mouse rests on it, and while it has the keyboard focus. */
export function InfoHint({ label, children, className }: InfoHintInputs) {
  const [isOpen, setIsOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  /** The keyboard focus keeps the hint open, whatever the pointer does. */
  const isHeldOpen = useRef(false);
  const wasOpenAtTap = useRef<boolean | null>(null);

  return (
    <Tooltip
      open={isOpen}
      onOpenChange={(opens) => {
        if (opens || !isHeldOpen.current) setIsOpen(opens);
      }}
    >
      <TooltipTrigger
        ref={button}
        type="button"
        aria-label={`${label}の説明`}
        data-touch-hit-area=""
        onPointerDown={(event) => {
          isHeldOpen.current = false;
          wasOpenAtTap.current = event.pointerType === 'mouse' ? null : isOpen;
        }}
        onPointerCancel={() => {
          wasOpenAtTap.current = null;
        }}
        onFocus={(event) => {
          if (event.currentTarget.matches(':focus-visible')) isHeldOpen.current = true;
        }}
        onBlur={() => {
          isHeldOpen.current = false;
        }}
        onClick={(event) => {
          isHeldOpen.current = false;
          if (wasOpenAtTap.current === null) return;
          // Stops the tooltip, which closes at every press.
          event.preventDefault();
          setIsOpen(!wasOpenAtTap.current);
          wasOpenAtTap.current = null;
        }}
        className={cn(hintButtonClass, className)}
      >
        <CircleQuestionMarkIcon aria-hidden="true" />
      </TooltipTrigger>
      <TooltipContent
        onEscapeKeyDown={() => {
          isHeldOpen.current = false;
        }}
        onPointerDownOutside={(event) => {
          if (event.target instanceof Node && button.current?.contains(event.target)) {
            event.preventDefault();
          }
        }}
      >
        {children}
      </TooltipContent>
    </Tooltip>
  );
}
