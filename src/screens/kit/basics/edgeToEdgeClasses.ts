// The sections of a screen. On a narrow screen they run from edge to edge, over the 1rem of room that a
// screen has at its sides; from 50rem of the container "screen" they are cards.

/** Reaches to the edges of a narrow screen. */
export const fullBleedOnNarrowPlacementClass = '-mx-4 @wide/screen:mx-0';

export const edgeToEdgeSectionClass = `${fullBleedOnNarrowPlacementClass} bg-white @wide/screen:rounded-xl @wide/screen:border @wide/screen:border-line @wide/screen:shadow-xs`;

/** From 50rem the look of `surfaceHeaderClass`. */
export const edgeToEdgeSectionHeadingClass =
  'min-h-7 px-4 py-1.5 text-xs font-semibold text-ink-faint ' +
  '@wide/screen:pt-4 @wide/screen:pb-2 @wide/screen:text-sm @wide/screen:tracking-tight ' +
  '@wide/screen:text-ink-soft';

/** The box of the section's rows. */
export const edgeToEdgeSectionRowsClass = 'border-y border-line @wide/screen:border-y-0';
