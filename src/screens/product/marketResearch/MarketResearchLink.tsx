import { ChartNoAxesColumnIcon } from 'lucide-react';
import { useId, useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { MarketResearchWindow, type MarketResearchWindowInputs } from './MarketResearchWindow.tsx';

type MarketResearchLinkInputs = Omit<MarketResearchWindowInputs, 'isOpen' | 'onClose'> & {
  /** Why there is nothing to search with. */
  readonly blockedReason: string | null;
};

/** Leads to what similar items have sold for. */
export function MarketResearchLink({ blockedReason, ...inputs }: MarketResearchLinkInputs) {
  const [isOpen, setIsOpen] = useState(false);
  const reasonId = useId();
  return (
    <div className="flex min-w-0 flex-col items-start">
      <button
        type="button"
        data-touch-hit-area=""
        disabled={blockedReason !== null}
        aria-describedby={blockedReason === null ? undefined : reasonId}
        onClick={() => setIsOpen(true)}
        className={cn(
          'relative inline-flex items-center gap-1 rounded-sm text-xs font-medium text-accent hover:underline disabled:pointer-events-none disabled:text-ink-faint',
          focusRingClass,
        )}
      >
        <ChartNoAxesColumnIcon aria-hidden="true" className="size-3.5" />
        相場を調べる
      </button>
      {blockedReason !== null && (
        <span id={reasonId} className="text-xs text-ink-faint">
          {blockedReason}
        </span>
      )}
      <MarketResearchWindow isOpen={isOpen} onClose={() => setIsOpen(false)} {...inputs} />
    </div>
  );
}
