// The review of listings that may be the same item. Its forms change at 48rem of the screen.

export const REVIEW_SIDE_PADDING_CLASS = 'px-4 @pane/screen:px-6';

export const REVIEW_QUESTION_PADDING_CLASS = 'p-4 @pane/screen:p-6';

export const PAIR_CARD_GRID_CLASS = `grid grid-cols-1 gap-3 @pane/screen:grid-cols-3 @min-[64rem]/screen:grid-cols-5 ${REVIEW_SIDE_PADDING_CLASS}`;

/** Inside a card: two photos with the texts beside or below them. */
export const PAIR_CARD_SHAPE_CLASS =
  'grid grid-cols-[auto_minmax(0,1fr)] content-start gap-3 @pane/screen:grid-cols-[minmax(0,1fr)] @pane/screen:gap-2';

export const PAIR_PHOTO_SIZE_CLASS =
  'w-[4.75rem] self-start @pane/screen:w-full @pane/screen:min-w-0 @pane/screen:flex-1';

/** Leaves the corner to the mark of a chosen card. */
export const PAIR_TEXT_AREA_CLASS = 'min-w-0 pr-7 @pane/screen:pr-0';

export const PAIR_TITLE_LINES_CLASS = 'line-clamp-3 @pane/screen:line-clamp-2';

export const REVIEW_QUESTION_LAYOUT_CLASS =
  'grid grid-cols-[minmax(0,1fr)] @pane/screen:grid-cols-[20rem_minmax(0,1fr)]';

/** A screen of its own for what stands in it, so that the listings take their narrow form. */
export const REVIEW_LISTING_COLUMN_CLASS =
  '@container/screen hidden max-h-[70vh] overflow-y-auto border-r border-line @pane/screen:block';

export const QUESTION_PHOTO_SIZE_CLASS = 'w-full max-w-40';
