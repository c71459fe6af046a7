import type { ReactNode } from 'react';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { useSummaryLineFrameLook } from './summaryLineFrameLook.tsx';

/** What a screen draws around a sample list. Only boxes bring a ground of their own. */
export function SampleListGround({
  frame,
  children,
}: {
  readonly frame: SummaryListFrame;
  readonly children: ReactNode;
}) {
  if (frame === SummaryListFrame.BOXED) return children;
  return (
    <div className={cn(surfaceClass, frame === SummaryListFrame.PANEL ? 'p-4' : 'overflow-clip')}>
      {children}
    </div>
  );
}

/** The item that a screen draws around the content of a line. */
export function SampleLineItem({ children }: { readonly children: ReactNode }) {
  return <li className={useSummaryLineFrameLook().lineItemClass}>{children}</li>;
}
