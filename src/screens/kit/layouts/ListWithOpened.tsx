import { ArrowLeftIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useFocusOfPanes } from './useFocusOfPanes.ts';

export enum ListWithOpenedPlacement {
  /** Fills a screen. */
  SCREEN = 'SCREEN',
  /** Stands inside a window. */
  WINDOW = 'WINDOW',
}

export type ListWithOpenedInputs = {
  /** Decides which of the two a narrow box shows. */
  readonly isOpened: boolean;
  readonly list: ReactNode;
  /** Also what a wide box shows beside the list while nothing is opened. */
  readonly opened: ReactNode;
  readonly placement?: ListWithOpenedPlacement;
};

const CLASSES_OF_PLACEMENT: Readonly<
  Record<ListWithOpenedPlacement, Readonly<Record<'columns' | 'list' | 'opened', string>>>
> = {
  [ListWithOpenedPlacement.SCREEN]: {
    columns: '@pane/list-with-opened:grid-cols-[380px_minmax(0,1fr)]',
    list: '',
    opened: '',
  },
  [ListWithOpenedPlacement.WINDOW]: {
    columns: '@pane/list-with-opened:grid-cols-[20rem_minmax(0,1fr)]',
    list: '@pane/list-with-opened:pr-4',
    opened: '@pane/list-with-opened:pl-5',
  },
};

/**
 * A list beside what is opened from it; one of the two at a time in a narrow box. Where the height is
 * given, each scrolls by itself.
 */
export function ListWithOpened({
  isOpened,
  list,
  opened,
  placement = ListWithOpenedPlacement.SCREEN,
}: ListWithOpenedInputs) {
  const classes = CLASSES_OF_PLACEMENT[placement];
  const { listPane, openedPane } = useFocusOfPanes<HTMLDivElement>(isOpened);
  const paneClass = 'min-h-0 min-w-0 overflow-y-auto outline-hidden';
  // Not taken out of the layout, so that the list keeps its place when the seller comes back to it.
  const absentOnNarrowClass =
    'invisible absolute inset-0 @pane/list-with-opened:visible @pane/list-with-opened:static';
  return (
    <div className="@container/list-with-opened flex min-h-80 w-full flex-1 flex-col">
      <div
        className={cn(
          'relative grid min-h-0 flex-1 grid-rows-[minmax(0,1fr)]',
          // The list has all of the room while there is nothing to open.
          'has-[>[data-opened-pane]:empty]:grid-cols-none!',
          classes.columns,
        )}
      >
        <div
          ref={listPane}
          tabIndex={-1}
          data-list-pane=""
          className={cn(paneClass, isOpened && absentOnNarrowClass, classes.list)}
        >
          {list}
        </div>
        <div
          ref={openedPane}
          tabIndex={-1}
          data-opened-pane=""
          className={cn(
            paneClass,
            !isOpened && absentOnNarrowClass,
            'empty:hidden @pane/list-with-opened:border-l @pane/list-with-opened:border-line',
            classes.opened,
          )}
        >
          {opened}
        </div>
      </div>
    </div>
  );
}

/** Hidden while the list stands beside what is opened. */
export function BackToListButton({
  onBack,
  className,
}: {
  readonly onBack: () => void;
  readonly className?: string;
}) {
  return (
    <button
      type="button"
      aria-label="一覧に戻る"
      onClick={onBack}
      className={cn(buttonQuietClass, '@pane/list-with-opened:hidden', className)}
    >
      <ArrowLeftIcon aria-hidden="true" />
    </button>
  );
}

/**
 * The column of a screen that holds a list and what is opened from it. In a screen of 50rem both have
 * room beside each other only with less at the sides.
 */
export function ListWithOpenedColumn({ children }: { readonly children: ReactNode }) {
  return (
    <div
      data-list-with-opened-column=""
      className="mx-auto flex min-h-0 w-full max-w-[1040px] flex-1 flex-col @pane/screen:px-2 @pane/screen:pt-3 @min-[52rem]/screen:px-4"
    >
      {children}
    </div>
  );
}
