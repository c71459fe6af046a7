import { CircleQuestionMarkIcon } from 'lucide-react';
import { useState } from 'react';
import {
  PLATFORM_MARK_LEGEND_LINES,
  PLATFORM_MARK_LEGEND_NOTE,
  platformMarkLookOf,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { hintButtonClass } from '#screens/kit/overlays/InfoHint.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { PlatformMark } from './PlatformMark.tsx';
import type { PicturedPlatform } from './PlatformPicture.tsx';

export const PLATFORM_MARK_LEGEND_TITLE = '印の見方';

type PlatformMarkLegendInputs = {
  readonly isOpen: boolean;
  readonly onOpenChange: (isOpen: boolean) => void;
  /** Whose picture the marks of the legend bear. */
  readonly samplePlatform: PicturedPlatform;
};

export function PlatformMarkLegend({
  isOpen,
  onOpenChange,
  samplePlatform,
}: PlatformMarkLegendInputs) {
  return (
    <ScreenWindow
      isOpen={isOpen}
      onOpenChange={onOpenChange}
      title={PLATFORM_MARK_LEGEND_TITLE}
      centerWindowClassName="max-w-md"
      showsCloseMark
    >
      <ul className="divide-y divide-line">
        {PLATFORM_MARK_LEGEND_LINES.map(({ sampleFacts, title, supplement }) => (
          <li key={title} className="flex min-h-12 items-center gap-4 py-2">
            <span aria-hidden="true" className="flex">
              <PlatformMark
                platform={samplePlatform}
                look={platformMarkLookOf(sampleFacts)}
                stateText={title}
              />
            </span>
            <span className="flex min-w-0 flex-col">
              <span data-legend-title="" className="font-medium">
                {title}
              </span>
              {supplement !== null && (
                <span data-legend-supplement="" className="text-xs text-ink-faint">
                  {supplement}
                </span>
              )}
            </span>
          </li>
        ))}
      </ul>
      <p className="mt-3 text-xs text-ink-faint">{PLATFORM_MARK_LEGEND_NOTE}</p>
    </ScreenWindow>
  );
}

/** The button that opens the legend. */
export function PlatformMarkLegendOpening({
  samplePlatform,
}: Pick<PlatformMarkLegendInputs, 'samplePlatform'>) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-label={PLATFORM_MARK_LEGEND_TITLE}
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
        data-touch-hit-area=""
        className={hintButtonClass}
      >
        <CircleQuestionMarkIcon aria-hidden="true" />
      </button>
      <PlatformMarkLegend
        isOpen={isOpen}
        onOpenChange={setIsOpen}
        samplePlatform={samplePlatform}
      />
    </>
  );
}
