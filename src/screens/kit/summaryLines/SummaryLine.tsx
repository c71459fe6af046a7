import {
  ArrowUpRightIcon,
  ChevronDownIcon,
  ChevronRightIcon,
  ChevronUpIcon,
  type LucideIcon,
} from 'lucide-react';
import { type ReactNode, useId } from 'react';
import {
  isSummaryDetailInSheet,
  SummaryDestinationMark,
  SummaryLineShape,
  type SummaryOpening,
  SummaryOpeningKind,
  summaryCurrentMarkOf,
  summaryDestinationMarkOf,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { SummaryLineTexts, type SummaryLineTextsInputs } from './SummaryLineTexts.tsx';
import { SIDE_ROOM_CLASS_OF_SHAPE, useSummaryLineFrameLook } from './summaryLineFrameLook.tsx';

type SummaryLineInputs = SummaryLineTextsInputs & {
  readonly opening: SummaryOpening;
  /** Before the label, such as a marketplace's mark. */
  readonly leading?: ReactNode;
  /** The line stands for what is open now. */
  readonly isCurrent?: boolean;
  /** The line stands for the page shown beside the list. */
  readonly isCurrentBesidePage?: boolean;
  /** So that a screen can scroll to the line. */
  readonly anchorId?: string;
  /** What a line that opens in place unfolds. */
  readonly children?: ReactNode;
};

export function SummaryLine({
  opening,
  leading,
  isCurrent = false,
  isCurrentBesidePage = false,
  anchorId,
  children,
  ...texts
}: SummaryLineInputs) {
  const isPhoneWidth = useIsPhoneWidth();
  const { lineShape, lineItemClass, linePressableClass, unpressableLineClass } =
    useSummaryLineFrameLook();
  const detailId = useId();
  const isInSheet = isSummaryDetailInSheet(opening, isPhoneWidth);
  const destinationMark = summaryDestinationMarkOf(opening, isPhoneWidth);
  const MarkIcon = ICON_OF_DESTINATION_MARK[destinationMark];
  return (
    <li
      id={anchorId}
      data-summary-line=""
      data-current-beside-page={isCurrentBesidePage ? '' : undefined}
      className={cn('@container/summary-line', lineItemClass, anchorId && 'scroll-mt-4')}
    >
      <LinePress
        opening={opening}
        currentMark={summaryCurrentMarkOf(opening, isCurrent) ?? undefined}
        detailId={isInSheet ? null : detailId}
        className={cn(
          isCurrent
            ? cn(unpressableLineClass, focusRingInsideClass, 'bg-fill')
            : linePressableClass,
          isCurrentBesidePage &&
            '@min-[47.5rem]/list-with-page:bg-fill @min-[47.5rem]/list-with-page:hover:bg-fill',
        )}
      >
        {leading && <span className="flex shrink-0">{leading}</span>}
        <SummaryLineTexts
          {...texts}
          labelClass={cn(
            isCurrent && 'font-semibold',
            isCurrentBesidePage && '@min-[47.5rem]/list-with-page:font-semibold',
          )}
        />
        <span
          className={cn(
            'flex shrink-0 justify-center',
            lineShape === SummaryLineShape.FLUSH_WIDE && 'w-7',
          )}
        >
          <MarkIcon
            aria-hidden="true"
            data-destination-mark={destinationMark}
            className="size-4 text-mark"
          />
        </span>
      </LinePress>
      {opening.kind === SummaryOpeningKind.IN_PLACE &&
        (isInSheet ? (
          <ScreenWindow
            isOpen={opening.isOpen}
            onOpenChange={opening.onOpenChange}
            title={opening.sheetTitle}
            centerWindowClassName="max-w-md"
            showsCloseMark
          >
            <div data-summary-sheet-detail="">{children}</div>
          </ScreenWindow>
        ) : (
          opening.isOpen && (
            <div
              id={detailId}
              data-summary-detail=""
              className={cn('pt-1 pb-4', SIDE_ROOM_CLASS_OF_SHAPE[lineShape])}
            >
              {children}
            </div>
          )
        ))}
    </li>
  );
}

const ICON_OF_DESTINATION_MARK: Readonly<Record<SummaryDestinationMark, LucideIcon>> = {
  [SummaryDestinationMark.INSIDE]: ChevronRightIcon,
  [SummaryDestinationMark.OUTSIDE]: ArrowUpRightIcon,
  [SummaryDestinationMark.EXPANDS]: ChevronDownIcon,
  [SummaryDestinationMark.COLLAPSES]: ChevronUpIcon,
};

function LinePress({
  opening,
  currentMark,
  detailId,
  ...look
}: {
  readonly opening: SummaryOpening;
  readonly currentMark: 'page' | 'true' | undefined;
  /** Null when the detail opens in a window. */
  readonly detailId: string | null;
  readonly className: string;
  readonly children: ReactNode;
}) {
  switch (opening.kind) {
    case SummaryOpeningKind.SCREEN:
      return (
        <LinkConfirmingLeaving
          to={opening.screenPath}
          historyStackingAtFollowing={opening.historyStackingAtOpening}
          aria-current={currentMark}
          {...look}
        />
      );
    case SummaryOpeningKind.PRESS:
    case SummaryOpeningKind.OUTSIDE:
      return (
        <button
          type="button"
          aria-current={currentMark}
          onClick={() => opening.onPress()}
          {...look}
        />
      );
    case SummaryOpeningKind.IN_PLACE:
      return (
        <button
          type="button"
          aria-current={currentMark}
          {...(detailId === null
            ? { 'aria-haspopup': 'dialog' }
            : {
                'aria-expanded': opening.isOpen,
                'aria-controls': opening.isOpen ? detailId : undefined,
              })}
          onClick={() => opening.onOpenChange(!opening.isOpen)}
          {...look}
        />
      );
  }
}
