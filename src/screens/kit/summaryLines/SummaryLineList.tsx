import type { ReactNode } from 'react';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { lineCornersClass, linedSurfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { SummaryListFrameProvider } from './summaryLineFrameLook.tsx';

type SummaryLineListInputs = {
  readonly listLabel: string;
  readonly frame?: SummaryListFrame;
  readonly children: ReactNode;
};

export function SummaryLineList({
  listLabel,
  frame = SummaryListFrame.BOXED,
  children,
}: SummaryLineListInputs) {
  return (
    <SummaryListFrameProvider frame={frame}>
      <ul aria-label={listLabel} data-summary-list-frame={frame} className={CLASS_OF_FRAME[frame]}>
        {children}
      </ul>
    </SummaryListFrameProvider>
  );
}

const CLASS_OF_FRAME: Readonly<Record<SummaryListFrame, string>> = {
  [SummaryListFrame.BOXED]: linedSurfaceClass,
  [SummaryListFrame.FLUSH]: '',
  [SummaryListFrame.PANEL]: `divide-y divide-line overflow-clip rounded-2xl bg-canvas ${lineCornersClass}`,
};
