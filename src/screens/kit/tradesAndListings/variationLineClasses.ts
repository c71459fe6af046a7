import { buttonBaseClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass, focusRingClass } from '#screens/kit/basics/controlClasses.ts';

// The variations of a product: cards in a narrow place, from 38rem of the place a table with a row of
// column heads. Line and heads name the same areas, so that both take the classes of the places below.

/** `--more-width`, the menu's own, keeps the heads in line with the lines: they have no menu. */
export const VARIATION_LINES_PLACE_BOX_CLASS =
  '@container/variation-lines w-full [--more-width:2.75rem] pointer-fine:[--more-width:2rem]';

export const VARIATION_LINES_PLACE_CLASS = `${VARIATION_LINES_PLACE_BOX_CLASS} flex flex-col`;

export const VARIATION_LINE_CLASS =
  'border-b border-line py-3 first:pt-0 last:border-b-0 @min-[38rem]/variation-lines:py-2 @min-[38rem]/variation-lines:first:pt-2';

const cardWithPhotoClass =
  'grid items-center gap-x-3 gap-y-2 grid-cols-[4rem_minmax(0,1fr)_auto] [grid-template-areas:"photo_name_more"_"photo_fields_fields"_"._link_link"]';
const cardWithoutPhotoClass =
  'grid items-center gap-x-3 gap-y-2 grid-cols-[minmax(0,1fr)_auto] [grid-template-areas:"name_more"_"fields_fields"]';

const tableWithPhotoClass =
  '@min-[38rem]/variation-lines:grid-cols-[minmax(4.5rem,7rem)_2.5rem_minmax(0,1fr)_8.5rem_7.5rem_minmax(var(--more-width),auto)] @min-[38rem]/variation-lines:[grid-template-areas:"name_photo_link_price_stock_more"]';
const tableWithoutPhotoClass =
  '@min-[38rem]/variation-lines:grid-cols-[minmax(4.5rem,1fr)_8.5rem_7.5rem_minmax(var(--more-width),auto)] @min-[38rem]/variation-lines:[grid-template-areas:"name_price_stock_more"]';
const tableWithPhotoTextClass =
  '@min-[38rem]/variation-lines:gap-x-2 @min-[38rem]/variation-lines:grid-cols-[minmax(5rem,4fr)_2.5rem_minmax(4rem,5fr)_8.5rem_7.5rem_minmax(4rem,3fr)_minmax(var(--more-width),auto)] @min-[38rem]/variation-lines:[grid-template-areas:"name_photo_link_price_stock_sku_more"]';
const tableWithoutPhotoTextClass =
  '@min-[38rem]/variation-lines:gap-x-2 @min-[38rem]/variation-lines:grid-cols-[minmax(5rem,2fr)_8.5rem_7.5rem_minmax(4rem,1fr)_minmax(var(--more-width),auto)] @min-[38rem]/variation-lines:[grid-template-areas:"name_price_stock_sku_more"]';

export const VARIATION_LINE_WITH_PHOTO_GRID_CLASS = `${cardWithPhotoClass} ${tableWithPhotoClass}`;
export const VARIATION_LINE_WITHOUT_PHOTO_GRID_CLASS = `${cardWithoutPhotoClass} ${tableWithoutPhotoClass}`;
export const VARIATION_LINE_WITH_PHOTO_TEXT_GRID_CLASS = `${cardWithPhotoClass} ${tableWithPhotoTextClass}`;
export const VARIATION_LINE_WITHOUT_PHOTO_TEXT_GRID_CLASS = `${cardWithoutPhotoClass} ${tableWithoutPhotoTextClass}`;
export const VARIATION_LINE_NAME_ONLY_GRID_CLASS =
  'grid items-center gap-x-3 gap-y-2 grid-cols-[minmax(0,1fr)_auto] [grid-template-areas:"name_more"]';

const headClass = 'hidden gap-x-3 text-xs text-ink-faint @min-[38rem]/variation-lines:grid';

export const VARIATION_LINE_WITH_PHOTO_HEAD_CLASS = `${headClass} ${tableWithPhotoClass}`;
export const VARIATION_LINE_WITHOUT_PHOTO_HEAD_CLASS = `${headClass} ${tableWithoutPhotoClass}`;
export const VARIATION_LINE_WITH_PHOTO_TEXT_HEAD_CLASS = `${headClass} ${tableWithPhotoTextClass}`;
export const VARIATION_LINE_WITHOUT_PHOTO_TEXT_HEAD_CLASS = `${headClass} ${tableWithoutPhotoTextClass}`;

export const VARIATION_LINE_FIELDS_CLASS =
  'grid grid-cols-2 gap-3 [grid-area:fields] @min-[38rem]/variation-lines:contents';
export const VARIATION_LINE_NAME_ONLY_FIELDS_CLASS =
  'col-span-full row-start-2 flex flex-wrap items-end gap-3 *:w-[8.5rem]';

export const VARIATION_LINE_PRICE_PLACE_CLASS =
  'flex min-w-0 flex-col gap-1 @min-[38rem]/variation-lines:[grid-area:price]';
export const VARIATION_LINE_STOCK_PLACE_CLASS =
  'flex min-w-0 flex-col gap-1 @min-[38rem]/variation-lines:[grid-area:stock]';

export const VARIATION_LINE_NAME_CLASS =
  'min-w-0 text-base font-semibold wrap-anywhere [grid-area:name] @min-[38rem]/variation-lines:text-sm @min-[38rem]/variation-lines:font-medium';

/** In the table the column heads show it. Name-only lines have none and take `fieldLabelClass`. */
export const VARIATION_LINE_FIELD_LABEL_CLASS = `${fieldLabelClass} @min-[38rem]/variation-lines:sr-only`;

export const VARIATION_LINE_NAME_FIELD_PLACE_CLASS =
  'hidden min-w-0 [grid-area:name] @min-[38rem]/variation-lines:block';
export const VARIATION_LINE_SKU_FIELD_PLACE_CLASS =
  'hidden min-w-0 [grid-area:sku] @min-[38rem]/variation-lines:block';

export const SHOWN_IN_VARIATION_TABLE_CLASS = 'hidden @min-[38rem]/variation-lines:block';
export const SHOWN_IN_VARIATION_CARDS_CLASS = '@min-[38rem]/variation-lines:hidden';

// For notes on how the texts of the variations are sent.
const notesClass = 'flex-col gap-1 text-xs text-ink-faint';

export const VARIATION_TEXT_SENDING_NOTES_CLASS = `hidden pt-2 ${notesClass} @min-[38rem]/variation-lines:flex`;
export const VARIATION_TEXT_SENDING_NOTES_IN_FOLD_CLASS = `flex ${notesClass}`;
export const VARIATION_TEXT_SENDING_NOTES_IN_CARD_FOLD_CLASS = `flex ${notesClass} @min-[38rem]/variation-lines:hidden`;

export const VARIATION_PHOTO_COVER_CLASS = `relative size-16 self-start overflow-clip rounded-lg border border-line transition duration-100 [grid-area:photo] motion-safe:active:scale-95 @min-[38rem]/variation-lines:size-10 @min-[38rem]/variation-lines:self-center ${focusRingClass}`;

export const VARIATION_PHOTO_COUNT_CLASS =
  'absolute right-0 bottom-0 min-w-4 rounded-tl-md bg-ink/70 px-1 text-center text-2xs font-bold text-white tabular-nums';

export const VARIATION_PHOTO_PRODUCT_IMAGES_CLASS =
  'absolute inset-x-0 bottom-0 bg-ink/70 text-center text-2xs text-white @min-[38rem]/variation-lines:sr-only';

export const VARIATION_ADDITION_OPENING_CLASS = cn(
  buttonBaseClass,
  'mt-2 min-h-12 w-full border border-dashed border-mark font-medium text-ink-soft hover:bg-hover hover:text-ink active:bg-fill pointer-coarse:min-h-12 pointer-fine:min-h-10',
  '@min-[38rem]/variation-lines:w-auto @min-[38rem]/variation-lines:self-start @min-[38rem]/variation-lines:border-solid @min-[38rem]/variation-lines:border-line-strong @min-[38rem]/variation-lines:px-3 pointer-fine:@min-[38rem]/variation-lines:min-h-8',
);
