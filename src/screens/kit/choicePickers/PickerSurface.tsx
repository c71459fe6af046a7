import { type ReactNode, type RefObject, useCallback, useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { returnFocusTo } from '#screens/kit/basics/disabledFocus.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { Popover, PopoverAnchor, PopoverContent } from '#screens/kit/overlays/Popover.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';

export type PickerOpening = {
  readonly isOpen: boolean;
  /** Counts the openings. Content that must start afresh each time takes it as its key. */
  readonly openingNumber: number;
};

export type PickerContent = (closePicker: () => void, openingNumber: number) => ReactNode;

export function usePickerOpening(): readonly [PickerOpening, (isOpen: boolean) => void] {
  const [opening, setOpening] = useState<PickerOpening>({ isOpen: false, openingNumber: 0 });
  const setIsOpen = useCallback((isOpen: boolean) => {
    setOpening((current) =>
      current.isOpen === isOpen
        ? current
        : { isOpen, openingNumber: current.openingNumber + (isOpen ? 1 : 0) },
    );
  }, []);
  return [opening, setIsOpen];
}

type PickerSurfaceInputs = {
  readonly accessibleName: string;
  readonly opening: PickerOpening;
  readonly onOpenChange: (isOpen: boolean) => void;
  /** The button that opens the picker, and gets the focus back. */
  readonly opener: Readonly<RefObject<HTMLElement | null>>;
  /** What the popover is attached to; the opener when absent. */
  readonly anchor?: Readonly<RefObject<HTMLElement | null>>;
  readonly align?: 'start' | 'end';
  readonly children: PickerContent;
};

/**
 * Shows a picker's content: in a popover, or in a window at phone width. While it disappears it takes
 * nothing more, so that a double press on a choice chooses once.
 */
export function PickerSurface({
  accessibleName,
  opening: { isOpen, openingNumber },
  onOpenChange,
  opener,
  anchor = opener,
  align = 'start',
  children,
}: PickerSurfaceInputs) {
  const isPhoneWidth = useIsPhoneWidthAtOpening(openingNumber);
  // A screen may hold dozens of pickers that are never opened.
  if (openingNumber === 0) return null;

  const closePicker = () => {
    // Before the picker has faded out: the next key comes sooner.
    if (!isPhoneWidth) opener.current?.focus({ preventScroll: true });
    onOpenChange(false);
  };
  const content = <div inert={!isOpen}>{children(closePicker, openingNumber)}</div>;
  if (isPhoneWidth) {
    return (
      <ScreenWindow
        isOpen={isOpen}
        onOpenChange={onOpenChange}
        title={accessibleName}
        centerWindowClassName="max-w-md"
        showsCloseMark
      >
        <div data-choice-picker-body="" className={searchStaysInViewClass}>
          {content}
        </div>
      </ScreenWindow>
    );
  }
  return (
    <Popover open={isOpen} onOpenChange={onOpenChange}>
      <PopoverAnchor virtualRef={anchor} />
      <PopoverContent
        // Opened again while it disappears, the same one would not take the focus.
        key={openingNumber}
        aria-label={accessibleName}
        data-choice-picker-body=""
        align={align}
        collisionPadding={16}
        onInteractOutside={(event) => {
          // The opener closes the picker by itself, and not at the second press of a double click. That may only
          // be told by the focus that it moves: on a slow machine it comes before presses are listened for.
          if (event.target instanceof Node && opener.current?.contains(event.target)) {
            event.preventDefault();
          }
        }}
        onEscapeKeyDown={closePicker}
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          // A press outside may have taken the focus on.
          if (document.activeElement === document.body && opener.current) {
            returnFocusTo(opener.current);
          }
        }}
        className={cn(
          'z-picker w-(--radix-popover-trigger-width) min-w-80 max-w-[calc(100vw-2rem)] overflow-y-auto overscroll-contain p-3',
          'max-h-[min(60vh,var(--radix-popover-content-available-height))]',
          searchStaysInViewClass,
        )}
      >
        {content}
      </PopoverContent>
    </Popover>
  );
}

/** An open picker keeps its surface when the window gets another width, and with it the search text. */
function useIsPhoneWidthAtOpening(openingNumber: number): boolean {
  const isPhoneWidth = useIsPhoneWidth();
  const [opened, setOpened] = useState({ openingNumber, isPhoneWidth });
  if (opened.openingNumber === openingNumber) return opened.isPhoneWidth;
  setOpened({ openingNumber, isPhoneWidth });
  return isPhoneWidth;
}

// The shadows hide what scrolls past in the room above and below the field.
const searchStaysInViewClass =
  '**:data-choice-search:sticky **:data-choice-search:top-0 **:data-choice-search:z-band **:data-choice-search:bg-white **:data-choice-search:shadow-[0_-0.75rem_white,0_0.5rem_white] **:data-choice-value:scroll-mt-14';
