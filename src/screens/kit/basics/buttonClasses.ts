import { focusRingClass } from './controlClasses.ts';

const sharedBaseClass = `inline-flex items-center gap-1.5 rounded-lg text-sm select-none ${focusRingClass} transition duration-100 motion-safe:active:scale-97 disabled:pointer-events-none disabled:opacity-40 pointer-coarse:min-h-11 pointer-coarse:min-w-11 [&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4`;

/** What every button shares. The looks below hold it already. */
export const buttonBaseClass = `${sharedBaseClass} justify-center whitespace-nowrap`;

/** For the looks with a fill or a frame: 1.75rem, 2rem or 2.25rem tall, frame included. */
export const buttonSizeClass = {
  small: 'px-3 py-[calc(--spacing(1)-var(--frame-width))]',
  medium: 'px-3 py-[calc(--spacing(1.5)-var(--frame-width))]',
  large: 'px-4 py-[calc(--spacing(2)-var(--frame-width))]',
} as const;

const framedClass = 'border bg-white [--frame-width:1px]';
const secondaryLookClass = `${framedClass} border-line-strong font-medium text-ink hover:bg-hover active:bg-fill`;

/** The main action of a place. One to a place. */
export const buttonPrimaryClass = `${buttonBaseClass} bg-accent font-medium text-white hover:bg-accent-strong`;

/** A main action that destroys. */
export const buttonPrimaryDangerClass = `${buttonBaseClass} bg-danger font-semibold text-white hover:bg-danger-strong`;

/** The button to reach for first. */
export const buttonSecondaryClass = `${buttonBaseClass} ${secondaryLookClass}`;

export const buttonSecondaryDangerClass = `${buttonBaseClass} ${framedClass} border-danger-line font-medium text-danger hover:bg-danger-ground`;

/** A choice as a whole row. */
export const buttonChoiceRowClass = `${sharedBaseClass} ${secondaryLookClass} justify-start text-left`;

const quietRoomClass = 'px-2 py-1 font-medium';

/** An action of little weight. Brings its own room. */
export const buttonQuietClass = `${buttonBaseClass} ${quietRoomClass} text-ink-soft hover:bg-fill hover:text-ink active:bg-pressed`;

export const buttonQuietDangerClass = `${buttonBaseClass} ${quietRoomClass} text-danger hover:bg-danger-ground`;

/** An action that reads as a link. Brings its own room. */
export const buttonLinkClass = `${buttonBaseClass} ${quietRoomClass} text-accent hover:bg-accent-ground`;

export const buttonPillClass = `inline-flex h-7 max-w-full items-center justify-center gap-1 rounded-full border border-accent/40 px-3 text-xs text-accent transition duration-100 hover:border-accent hover:bg-accent-ground disabled:pointer-events-none disabled:opacity-40 ${focusRingClass}`;

/** An operation that a screen places in the main window's top bar. */
export const topBarOperationClass = `flex min-h-11 min-w-11 items-center justify-center gap-1 rounded-lg px-2 text-sm font-semibold hover:bg-fill active:bg-pressed disabled:pointer-events-none disabled:opacity-40 ${focusRingClass}`;

/** Fills its place below 28rem of the enclosing container. */
export const buttonFullWidthOnNarrowPlacementClass = 'w-full @placement:w-auto';
