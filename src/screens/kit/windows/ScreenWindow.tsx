import { XIcon } from 'lucide-react';
import { type ReactNode, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { returnFocusTo } from '#screens/kit/basics/disabledFocus.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { useIsPhoneWidth, useIsTouchScreen } from '#screens/kit/conditions/widthConditions.tsx';
import {
  Drawer,
  DrawerContent,
  DrawerDescription,
  DrawerTitle,
} from '#screens/kit/overlays/Drawer.tsx';
import { WINDOW_CLOSE_LABEL, WindowForm, WindowHeight, WindowInitialFocus } from './windowLooks.ts';
import { useIsWindowClosingHeld, WindowSurroundings } from './windowSurroundings.tsx';

export type ScreenWindowInputs = {
  readonly isOpen: boolean;
  /** Called with false when the seller closes the window. */
  readonly onOpenChange: (isOpen: boolean) => void;
  readonly title: ReactNode;
  /** Before the title, such as a marketplace's mark. */
  readonly titleLeading?: ReactNode;
  /** After the title, such as the step of a series of questions. */
  readonly titleAside?: ReactNode;
  readonly description?: string;
  readonly showsCloseMark?: boolean;
  /** As a rule a greatest width. */
  readonly centerWindowClassName?: string;
  readonly windowHeight?: WindowHeight;
  readonly initialFocus?: WindowInitialFocus;
  readonly children?: ReactNode;
};

/** In this time after the opening, a press may still belong to the double click that opened the window. */
const DOUBLE_CLICK_MS = 500;

/** The modal window of the screens: centred, or a bottom sheet at phone width. */
export function ScreenWindow(inputs: ScreenWindowInputs) {
  const form = useIsPhoneWidth() ? WindowForm.BOTTOM_SHEET : WindowForm.CENTER;
  return (
    <WindowSurroundings form={form}>
      <WindowOfForm form={form} {...inputs} />
    </WindowSurroundings>
  );
}

/**
 * Both forms are one drawer. So what the seller has typed stays when the main window is made narrow
 * or wide. The centred form leaves out the drawer's marks, and with them its sliding and its place.
 */
function WindowOfForm({ form, ...inputs }: ScreenWindowInputs & { readonly form: WindowForm }) {
  const { isOpen, onOpenChange, windowHeight = WindowHeight.FIT_CONTENT } = inputs;
  const isCenter = form === WindowForm.CENTER;
  const isClosingHeld = useIsWindowClosingHeld();
  const isTouchScreen = useIsTouchScreen();
  const opener = useFocusBeforeOpening(isOpen);
  const panel = useRef<HTMLDivElement>(null);
  const title = useRef<HTMLHeadingElement>(null);
  const openedAt = useRef(0);
  useLayoutEffect(() => {
    if (isOpen) openedAt.current = performance.now();
  }, [isOpen]);
  const isOfOpening = (press: Event) => press.timeStamp - openedAt.current < DOUBLE_CLICK_MS;
  const pressedInsideAt = useRef(Number.NEGATIVE_INFINITY);
  useEffect(() => (isOpen ? dropRestOfDoubleClick : undefined), [isOpen]);
  const descriptionId = useId();
  const initialFocus =
    inputs.initialFocus ?? (isCenter ? WindowInitialFocus.FIRST_CONTROL : WindowInitialFocus.TITLE);

  /** A swiped sheet stays where the finger left it when the caller does not close it. */
  const returnSheetIfKeptOpen = () => {
    if (panel.current?.dataset.state === 'open') panel.current.style.removeProperty('transform');
  };

  return (
    <Drawer
      open={isOpen}
      onOpenChange={(opens) => {
        if (opens || !isClosingHeld) onOpenChange(opens);
      }}
      dismissible={!isClosingHeld}
      handleOnly={isCenter}
      repositionInputs={false}
      onRelease={(_event, staysOpen) => {
        if (!staysOpen) requestAnimationFrame(returnSheetIfKeptOpen);
      }}
    >
      <DrawerContent
        ref={panel}
        // While it disappears, its overlay catches the presses.
        inert={!isOpen}
        overlayClassName="z-window"
        aria-describedby={inputs.description ? descriptionId : undefined}
        onOpenAutoFocus={(event) => {
          if (panel.current) openerOfPanel.set(panel.current, opener);
          if (initialFocus !== WindowInitialFocus.TITLE) return;
          event.preventDefault();
          title.current?.focus();
        }}
        onCloseAutoFocus={(event) => {
          const isFocusElsewhere = focusedElement() !== null;
          const presentOpener = presentOpenerOf(opener);
          if (!isFocusElsewhere && !presentOpener) return;
          event.preventDefault();
          if (!isFocusElsewhere && presentOpener) returnFocusTo(presentOpener);
        }}
        onClickCapture={(event) => {
          if (event.detail < 2 || !isOfOpening(event.nativeEvent)) return;
          event.preventDefault();
          event.stopPropagation();
        }}
        onPointerDownCapture={({ timeStamp }) => {
          pressedInsideAt.current = timeStamp;
        }}
        onPointerDownOutside={(event) => {
          const { originalEvent: press } = event.detail;
          // The first press may have made the window smaller.
          const isSecondPress = press.timeStamp - pressedInsideAt.current < DOUBLE_CLICK_MS;
          // Who closes a toast, or a menu that the window opened, does not mean the window.
          const isOnToast =
            event.target instanceof Element && event.target.closest('[data-sonner-toaster]');
          const isUnderMenu = panel.current?.matches(':has(~ [data-radix-popper-content-wrapper])');
          if (isOnToast || isUnderMenu || isSecondPress || isOfOpening(press)) {
            event.preventDefault();
          }
        }}
        {...(isCenter && {
          'data-vaul-drawer': undefined,
          'data-vaul-drawer-direction': undefined,
        })}
        className={cn(
          'z-window',
          isCenter
            ? 'inset-0 m-auto h-fit max-h-[85dvh] w-[90vw] overflow-hidden rounded-2xl data-[state=closed]:animate-disappear data-[state=open]:animate-appear'
            : windowHeight === WindowHeight.FIXED_TALL && 'h-[92dvh] max-h-[92dvh]!',
          isCenter && windowHeight === WindowHeight.FIXED_TALL && 'h-[min(85dvh,45rem)]',
          isCenter && inputs.centerWindowClassName,
        )}
      >
        <div
          data-window-head=""
          className={cn(
            'flex shrink-0 items-baseline gap-2.5 pb-2',
            isCenter ? 'px-6 pt-5' : 'px-4 pt-3',
            inputs.showsCloseMark && 'pr-14',
          )}
        >
          {inputs.titleLeading && (
            <div data-window-title-leading="" className="shrink-0 self-center">
              {inputs.titleLeading}
            </div>
          )}
          <DrawerTitle
            ref={title}
            tabIndex={-1}
            data-window-title=""
            className={cn('min-w-0 text-base outline-hidden', phraseWrappingTextClass)}
          >
            {inputs.title}
          </DrawerTitle>
          {inputs.titleAside && (
            <div
              data-window-title-aside=""
              className="shrink-0 text-xs whitespace-nowrap text-ink-faint tabular-nums"
            >
              {inputs.titleAside}
            </div>
          )}
        </div>
        <div
          data-window-body=""
          // With a mouse, a drag in the body selects text; the head and the handle move the sheet.
          data-vaul-no-drag={isTouchScreen ? undefined : ''}
          className={cn(
            // The room above keeps the focus ring of a first control from being cut off.
            'min-h-0 flex-1 overflow-y-auto overscroll-contain pt-1 select-text [&:not(:has([data-window-action-row],[data-deciding-operation-band]))]:pb-6',
            // A field that takes the focus does not stay under the action row.
            'has-[[data-window-action-row]]:scroll-pb-24',
            isCenter ? 'px-6' : 'px-4',
          )}
        >
          {inputs.description && (
            <DrawerDescription
              id={descriptionId}
              className={cn(
                'leading-6 text-pretty whitespace-pre-wrap text-ink-soft',
                phraseWrappingTextClass,
              )}
            >
              {wholeCounts(inputs.description)}
            </DrawerDescription>
          )}
          {inputs.children}
        </div>
        {inputs.showsCloseMark && (
          <button
            type="button"
            data-window-close-mark=""
            aria-label={WINDOW_CLOSE_LABEL}
            disabled={isClosingHeld}
            onClick={() => onOpenChange(false)}
            className={cn(
              buttonQuietClass,
              'absolute p-0',
              isCenter ? 'top-3.5 right-3.5 size-9' : 'top-3.5 right-2 size-11',
            )}
          >
            <XIcon aria-hidden="true" className="size-5" />
          </button>
        )}
      </DrawerContent>
    </Drawer>
  );
}

/** At the closing: the second press of a double click would reach what lay below the window. */
function dropRestOfDoubleClick(): void {
  const listening = new AbortController();
  const dropOrEnd = (event: MouseEvent) => {
    if (event.detail < 2) {
      listening.abort();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
  };
  addEventListener('click', dropOrEnd, { capture: true, signal: listening.signal });
}

const openerOfPanel = new WeakMap<Element, HTMLElement | null>();

/** A window may have been opened from another one, which closed: then what that one was opened from. */
function presentOpenerOf(opener: HTMLElement | null): HTMLElement | null {
  if (!opener || opener.isConnected) return opener;
  const panel = opener.closest('[data-slot=drawer-content]');
  return presentOpenerOf((panel && openerOfPanel.get(panel)) ?? null);
}

/** What had the focus when the window opened, also when a field in it takes the focus by itself. */
function useFocusBeforeOpening(isOpen: boolean): HTMLElement | null {
  const [seen, setSeen] = useState<{ isOpen: boolean; focused: HTMLElement | null }>({
    isOpen: false,
    focused: null,
  });
  if (seen.isOpen !== isOpen) {
    setSeen({ isOpen, focused: isOpen ? focusedElement() : seen.focused });
  }
  return seen.focused;
}

function focusedElement(): HTMLElement | null {
  const element = document.activeElement;
  return element instanceof HTMLElement && element !== document.body ? element : null;
}
