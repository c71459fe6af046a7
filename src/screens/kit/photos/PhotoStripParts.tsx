import { ImagePlusIcon, type LucideIcon, SmartphoneIcon } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';

// The strip stands in the place of the product overview and changes its form at 35rem of it.

/** Scrolls sideways, and in a narrow overview from edge to edge of the screen. */
export const PHOTO_SHAPE_STRIP_CLASS =
  '-mx-4 flex gap-2 overflow-x-auto px-4 py-1 [scrollbar-width:none] @min-[35rem]/overview:mx-0 @min-[35rem]/overview:px-0';

export const PHOTO_STRIP_LIST_CLASS = `${PHOTO_SHAPE_STRIP_CLASS} snap-x scroll-px-4 @min-[35rem]/overview:grid @min-[35rem]/overview:grid-cols-6 @min-[35rem]/overview:overflow-x-visible`;

export const PHOTO_STRIP_TILE_CLASS =
  'w-[5.5rem] shrink-0 snap-start @min-[35rem]/overview:w-auto @min-[35rem]/overview:min-w-0';

export const PHOTO_POSITION_MARK_CLASS =
  'pointer-events-none absolute top-1 left-1 flex min-h-5 min-w-5 items-center justify-center rounded-full bg-ink/70 px-1 text-2xs font-bold text-white tabular-nums @min-[35rem]/overview:top-0.5 @min-[35rem]/overview:left-0.5';

export const PHOTO_ADDITION_TILE_CLASS = `flex aspect-square items-center justify-center rounded-lg border-[1.5px] border-dashed border-mark text-ink-soft transition duration-100 hover:border-ink-faint hover:bg-fill hover:text-ink motion-safe:active:scale-98 disabled:pointer-events-none disabled:opacity-40 ${focusRingClass}`;

/** The chosen tile while its large photo is open. */
export const CHOSEN_PHOTO_TILE_BORDER_CLASS = 'border-accent';

/** A wide overview shows the large photo all the time. */
export const CHOSEN_PHOTO_TILE_BORDER_WHILE_CLOSED_CLASS =
  'border-line @min-[35rem]/overview:border-accent';

export function CoverPhotoMark() {
  return (
    <span data-cover-photo-mark="" className={PHOTO_POSITION_MARK_CLASS}>
      1
    </span>
  );
}

export function PhotoAdditionFace({ label }: { readonly label: string }) {
  return <TileFace icon={ImagePlusIcon} label={label} />;
}

export function MobilePhotoUploadFace() {
  return <TileFace icon={SmartphoneIcon} label="スマホ" />;
}

function TileFace({ icon: Icon, label }: { readonly icon: LucideIcon; readonly label: string }) {
  return (
    <span className="flex flex-col items-center gap-1 text-xs whitespace-nowrap @min-[35rem]/overview:gap-0.5 @min-[35rem]/overview:text-[0.625rem] @min-[35rem]/overview:leading-none">
      <Icon aria-hidden="true" className="size-[1.375rem]" />
      {label}
    </span>
  );
}

/** Shows the large photo: always in a wide overview, in a narrow one while it is open. */
export function WideOrOpenedArea({
  isOpen,
  onClose,
  closeLabel,
  children,
}: {
  readonly isOpen: boolean;
  readonly onClose: () => void;
  readonly closeLabel: string;
  readonly children: ReactNode;
}) {
  // The close button goes with the area and would take the keyboard focus along.
  const focusedBeforeOpening = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (isOpen) focusedBeforeOpening.current = document.activeElement;
  }, [isOpen]);
  return (
    <div
      data-wide-or-opened-area=""
      className={cn(!isOpen && 'hidden', '@min-[35rem]/overview:block')}
    >
      {children}
      <button
        type="button"
        onClick={() => {
          onClose();
          if (focusedBeforeOpening.current instanceof HTMLElement) {
            focusedBeforeOpening.current.focus({ preventScroll: true });
          }
        }}
        className={cn(buttonQuietClass, 'min-h-11 w-full @min-[35rem]/overview:hidden')}
      >
        {closeLabel}
      </button>
    </div>
  );
}
