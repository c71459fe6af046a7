import { createContext, type ReactNode, useContext } from 'react';
import {
  SummaryLineShape,
  SummaryListFrame,
  summaryLineShapeOf,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';

export type SummaryLineFrameLook = {
  readonly lineShape: SummaryLineShape;
  readonly lineItemClass: string;
  /** For a line that is not the current one. */
  readonly linePressableClass: string;
  /** As tall and with the same room, but not to be pressed. */
  readonly unpressableLineClass: string;
  readonly restingNameWeightClass: string;
};

const EnclosingFrame = createContext(SummaryListFrame.BOXED);

export function SummaryListFrameProvider({
  frame,
  children,
}: {
  readonly frame: SummaryListFrame;
  readonly children: ReactNode;
}) {
  return <EnclosingFrame value={frame}>{children}</EnclosingFrame>;
}

/** The look that the lines of the enclosing list have at the width of the window. */
export function useSummaryLineFrameLook(): SummaryLineFrameLook {
  const isPhoneWidth = useIsPhoneWidth();
  const lineShape = summaryLineShapeOf(useContext(EnclosingFrame), isPhoneWidth);
  const unpressableLineClass = `flex w-full items-center gap-3 py-2 text-left text-sm ${
    isPhoneWidth ? 'min-h-13' : 'min-h-12'
  } ${SIDE_ROOM_CLASS_OF_SHAPE[lineShape]}`;
  return {
    lineShape,
    lineItemClass: ITEM_CLASS_OF_SHAPE[lineShape],
    linePressableClass: `${unpressableLineClass} ${pressClassOf(lineShape)} ${focusRingInsideClass}`,
    unpressableLineClass,
    restingNameWeightClass: NAME_WEIGHT_CLASS_OF_SHAPE[lineShape],
  };
}

export const SIDE_ROOM_CLASS_OF_SHAPE: Readonly<Record<SummaryLineShape, string>> = {
  [SummaryLineShape.BOXED]: 'px-3',
  [SummaryLineShape.FLUSH_PHONE]: 'pr-3 pl-4',
  [SummaryLineShape.FLUSH_WIDE]: 'pr-3 pl-4',
  [SummaryLineShape.PANEL]: 'px-3',
};

/** Boxes and panels draw the rules between their lines themselves. */
const ITEM_CLASS_OF_SHAPE: Readonly<Record<SummaryLineShape, string>> = {
  [SummaryLineShape.BOXED]: '',
  [SummaryLineShape.FLUSH_PHONE]:
    'relative not-first:before:absolute not-first:before:top-0 not-first:before:right-0 not-first:before:left-4 not-first:before:h-px not-first:before:bg-line',
  [SummaryLineShape.FLUSH_WIDE]: 'not-first:border-t',
  [SummaryLineShape.PANEL]: '',
};

const NAME_WEIGHT_CLASS_OF_SHAPE: Readonly<Record<SummaryLineShape, string>> = {
  [SummaryLineShape.BOXED]: 'font-medium',
  [SummaryLineShape.FLUSH_PHONE]: 'font-medium',
  [SummaryLineShape.FLUSH_WIDE]: 'font-semibold',
  [SummaryLineShape.PANEL]: 'font-normal',
};

function pressClassOf(shape: SummaryLineShape): string {
  const groundClass =
    shape === SummaryLineShape.PANEL
      ? 'hover:bg-fill active:bg-pressed'
      : 'hover:bg-hover active:bg-fill';
  return `transition-colors duration-100 ${groundClass}`;
}
