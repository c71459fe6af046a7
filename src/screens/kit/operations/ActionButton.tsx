import { type ReactNode, useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#screens/kit/overlays/Tooltip.tsx';
import { showUnavailableReason } from './unavailableReason.tsx';

export type ActionButtonInputs = {
  /** Why the action can't run now. The button stays pressable and tells it. */
  readonly blockedReason?: string;
  readonly busy?: boolean;
  readonly onClick: () => void;
  /** The whole look of the button. */
  readonly className?: string;
  readonly 'aria-label'?: string;
  readonly children?: ReactNode;
};

export function ActionButton({
  blockedReason,
  busy = false,
  onClick,
  className,
  'aria-label': ariaLabel,
  children,
}: ActionButtonInputs) {
  const [isReasonWanted, setIsReasonWanted] = useState(false);
  const shownReason = busy ? undefined : blockedReason;
  const isBlocked = Boolean(shownReason);
  return (
    <Tooltip open={isBlocked && isReasonWanted} onOpenChange={setIsReasonWanted}>
      <TooltipTrigger
        type="button"
        aria-label={ariaLabel}
        aria-disabled={isBlocked || busy}
        onClick={() => {
          if (busy) return;
          if (shownReason) showUnavailableReason(shownReason, 'blocked');
          else onClick();
        }}
        className={cn(
          className,
          isBlocked && 'cursor-not-allowed opacity-40',
          busy && 'cursor-wait opacity-40',
        )}
      >
        {children}
      </TooltipTrigger>
      <TooltipContent>{shownReason}</TooltipContent>
    </Tooltip>
  );
}
