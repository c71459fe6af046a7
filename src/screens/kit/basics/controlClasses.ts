/** The ground of cards and sections. */
export const surfaceClass = 'rounded-xl border border-line bg-white shadow-xs';

/** So that the focus ring of the first and the last line is not cut off at the corners of its list. */
export const lineCornersClass =
  '*:first:rounded-t-[inherit] *:last:rounded-b-[inherit] [&>li>:only-child]:rounded-[inherit]';

/** A surface of lines that can be pressed. */
export const linedSurfaceClass = `${surfaceClass} divide-y divide-line overflow-clip ${lineCornersClass}`;

/** The heading text at the top of a surface. */
export const surfaceHeaderClass =
  'px-4 pt-4 pb-2 text-sm font-semibold tracking-tight text-ink-soft';

export const fieldLabelClass = 'text-xs text-ink-faint';

/**
 * The look of text fields and selects. Takes a height from `controlSizeClass` or `selectSizeClass`,
 * or one of its own.
 */
export const controlClass =
  'rounded-lg border border-mark bg-white text-ink [--frame-width:1px] outline-none ' +
  'transition-[border-color,box-shadow] duration-100 hover:border-ink-faint ' +
  'focus:border-accent focus:ring-3 focus:ring-accent/20 ' +
  'pointer-coarse:min-h-11 pointer-coarse:text-base';

/** The room inside a control; with small text 1.75rem or 2rem tall, frame included. */
export const controlSizeClass = {
  small: 'px-2 py-[calc(--spacing(1)-var(--frame-width))] text-sm',
  medium: 'px-3 py-[calc(--spacing(1.5)-var(--frame-width))] text-sm',
} as const;

export const selectSizeClass = {
  small: 'h-7 pr-7 pl-2 text-sm',
  medium: 'h-8 pr-8 pl-3 text-sm',
} as const;

/** A select that stands beside the name of what it sets. */
export const selectBesideNameWidthClass = 'min-w-[min(12.5rem,100%)] max-w-full';

/** The keyboard focus of everything that can be pressed. */
export const focusRingClass =
  'outline-hidden focus-visible:ring-2 focus-visible:ring-accent focus-visible:ring-offset-2';

/** The keyboard focus where a ring around it would be cut off, as in the lines of a list. */
export const focusRingInsideClass =
  'outline-hidden focus-visible:ring-2 focus-visible:ring-accent focus-visible:ring-inset';

/** A chosen card or line. */
export const accentSelectedClass = 'border-accent ring-3 ring-accent/15';

/** Text that must break between phrases, also inside a box that set another rule. */
export const phraseWrappingTextClass = 'wrap-break-word [word-break:auto-phrase]';

/** A faint line that keeps the edge of a white photo visible. */
export const photoEdgeClass = 'outline -outline-offset-1 outline-ink/8';

/** Holds a search field with its magnifier and its clear button. */
export const searchFieldBoxClass = 'relative min-w-0';

export const searchFieldClass =
  `${controlClass} h-9 w-full pr-9 pl-9 text-sm ` +
  'pointer-coarse:h-11 pointer-coarse:pr-11 [&::-webkit-search-cancel-button]:hidden';

export const searchFieldIconClass =
  'pointer-events-none absolute top-1/2 left-2.5 size-4 -translate-y-1/2 text-ink-faint';

export const searchFieldClearButtonClass = `absolute top-0 right-0 flex size-9 items-center justify-center rounded-lg pointer-coarse:size-11 ${focusRingClass}`;

/** The disc in the clear button; holds a cross. */
export const searchFieldClearMarkClass =
  'flex size-4 items-center justify-center rounded-full bg-mark text-white [&>svg]:size-2.5 [&>svg]:stroke-3';
