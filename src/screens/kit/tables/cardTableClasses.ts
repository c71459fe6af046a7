import {
  CardTableBoxLook,
  CardTableDensity,
  CardTableForm,
  CardTableItemLook,
  CardTablePlace,
  CardTableYielding,
  LinedSeparatorStart,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';

export type CardTableLook = {
  readonly form: CardTableForm;
  readonly itemLook: CardTableItemLook;
  readonly density: CardTableDensity;
  readonly boxLook: CardTableBoxLook;
  readonly hasItemLines: boolean;
  readonly hasSelection: boolean;
  readonly separatorStart: LinedSeparatorStart;
  /** A table for a narrow box; other tables keep a cell on one line and scroll. */
  readonly hasWrappingCells: boolean;
};

export type CardTableClasses = {
  readonly box: string;
  readonly table: string;
  readonly header: string;
  readonly headCell: string;
  readonly body: string;
  /** A row that stands for a subject. */
  readonly item: string;
  readonly pressableItem: string;
  readonly selectionCell: string;
  readonly cellOf: Readonly<Record<CardTablePlace, string>>;
  readonly yieldingCellOf?: Readonly<Record<CardTableYielding, string>>;
  readonly toggleCell: string;
  /** The one cell of a row that shows no subject. */
  readonly wholeRowCell: string;
};

export function cardTableClassesOf(look: CardTableLook): CardTableClasses {
  if (look.form === CardTableForm.TABLE) return tableClassesOf(look);
  const classes =
    look.itemLook === CardTableItemLook.LINED_WITH_PHOTO
      ? linedCardClassesOf(look.separatorStart)
      : boxedCardClasses;
  return { ...classes, box: cn(classes.box, 'overflow-x-clip') };
}

const insideFocusClass =
  'outline-accent -outline-offset-2 focus-visible:outline-2 not-focus-visible:outline-none';

function tableClassesOf({
  density,
  boxLook,
  hasItemLines,
  hasSelection,
  hasWrappingCells,
}: CardTableLook): CardTableClasses {
  const isCompact = density === CardTableDensity.COMPACT;
  const cell = cn(
    'px-3 align-middle',
    !hasWrappingCells && 'whitespace-nowrap',
    isCompact ? 'py-1.5' : 'py-3',
  );
  return {
    box:
      boxLook === CardTableBoxLook.FRAMED
        ? // Room above, so that a focused row does not hide under a head that stays.
          'overflow-auto scroll-pt-11 rounded-xl border border-line bg-white shadow-xs'
        : 'overflow-x-auto',
    // Separate borders stay with a head that sticks.
    table: 'w-full border-separate border-spacing-0 text-sm',
    header: '',
    headCell: cn(
      'px-3 text-left align-middle text-xs font-medium whitespace-nowrap text-ink-soft [&>[role=checkbox]]:block',
      isCompact ? 'h-10' : 'h-11',
      hasItemLines && 'border-b',
    ),
    body: '',
    item: cn(
      'transition-colors duration-100 hover:bg-hover aria-selected:bg-accent-ground',
      // With a star for the cells, Chromium would restyle the whole page for each tip, menu or window.
      hasItemLines && '*:border-b [&:last-child>:is(td,th)]:border-b-0',
      // Looking for a tick in each row takes a third of the time in which a large table is drawn.
      isCompact && hasSelection && compactTickedItemClass,
    ),
    pressableItem: cn('cursor-pointer hover:bg-fill', insideFocusClass),
    selectionCell: cn(
      cell,
      'w-px pr-0 [&>[role=checkbox]]:block',
      isCompact && compactSelectionCellClass,
    ),
    cellOf: {
      [CardTablePlace.HEADING]: cell,
      [CardTablePlace.BODY]: cell,
      [CardTablePlace.DETAIL]: cell,
      [CardTablePlace.PHOTO]: cell,
      [CardTablePlace.TITLE]: cell,
      [CardTablePlace.FIGURES]: cell,
      [CardTablePlace.MARKS]: cell,
      [CardTablePlace.NOTE]: cell,
      [CardTablePlace.ACTIONS]: cell,
    },
    yieldingCellOf: {
      [CardTableYielding.FIRST]: '@max-[68rem]/table:hidden',
      [CardTableYielding.SECOND]: '@max-[60rem]/table:hidden',
    },
    toggleCell: '',
    wholeRowCell: cn(cell, 'whitespace-normal'),
  };
}

// Faint text is too faint on the ground of a ticked row.
const compactTickedItemClass =
  'has-[[data-card-selection]_[aria-checked=true]]:bg-accent-line/40 ' +
  'has-[[data-card-selection]_[aria-checked=true]]:hover:bg-accent-line/55 ' +
  'has-[[data-card-selection]_[aria-checked=true]]:*:border-accent-line ' +
  'has-[[data-card-selection]_[aria-checked=true]]:[--color-ink-faint:var(--color-ink-soft)]';

/** The check box answers a press anywhere in its cell. */
const compactSelectionCellClass =
  'relative pr-3 has-[[aria-checked=true]]:shadow-[inset_3px_0_var(--color-accent)] ' +
  '[&_[role=checkbox]]:static [&_[role=checkbox]]:after:inset-0 [&_[role=checkbox]]:after:size-full ' +
  '[&_[role=checkbox]]:after:translate-none';

const cardHeaderClass =
  'block [&>tr]:flex [&>tr]:flex-wrap [&>tr]:items-center [&>tr]:gap-x-3 [&>tr]:gap-y-2 [&>tr:has(button,input)]:pb-3';

/** Among cards only the heads that can be pressed are of use. */
const cardHeadCellClass =
  'flex items-center gap-2 text-left text-xs font-medium text-ink-faint [&:not(:has(button,input))]:hidden ' +
  'after:font-normal after:content-[attr(data-card-label)]';

const labelledLineClass =
  'flex w-full items-baseline justify-between gap-4 text-right wrap-anywhere ' +
  'before:shrink-0 before:text-left before:text-xs before:text-ink-faint before:content-[attr(data-card-label)]';

const boxedCardClasses: CardTableClasses = {
  box: '',
  table: 'block text-sm',
  header: cardHeaderClass,
  headCell: cardHeadCellClass,
  body: 'flex flex-col gap-3',
  item: 'flex flex-wrap items-baseline gap-x-3 gap-y-2 rounded-xl border border-line bg-white p-4',
  pressableItem: cn('cursor-pointer hover:bg-hover active:bg-fill', insideFocusClass),
  selectionCell: 'empty:hidden',
  cellOf: {
    [CardTablePlace.HEADING]: 'order-1 wrap-anywhere [&:is(th)]:font-medium',
    [CardTablePlace.BODY]: cn('order-2', labelledLineClass),
    [CardTablePlace.DETAIL]: cn('order-3', labelledLineClass),
    [CardTablePlace.PHOTO]: 'order-2 w-full',
    [CardTablePlace.TITLE]: 'order-2 w-full wrap-anywhere',
    [CardTablePlace.FIGURES]: 'order-2 w-full wrap-anywhere',
    [CardTablePlace.MARKS]: 'order-2 w-full wrap-anywhere',
    [CardTablePlace.NOTE]: 'order-2 w-full wrap-anywhere',
    [CardTablePlace.ACTIONS]: 'order-4 flex w-full justify-end',
  },
  toggleCell: 'order-5 -mb-2 flex w-full justify-center',
  wholeRowCell: 'block w-full',
};

function linedCardClassesOf(separatorStart: LinedSeparatorStart): CardTableClasses {
  const hasPhoto = separatorStart === LinedSeparatorStart.AFTER_PHOTO;
  const textCell = cn(
    'min-w-0 wrap-anywhere not-first:mt-1 has-[>[data-card-value]:empty]:hidden',
    hasPhoto && 'col-start-2',
  );
  const labelledLine = cn(textCell, labelledLineClass);
  // An element of a cell may cover the whole card; what has this class stays above it.
  const aboveCover = 'relative z-1';
  return {
    box: '-mx-4 bg-white',
    table: 'block text-sm',
    header: cn(cardHeaderClass, 'px-4 [&>tr:has(button,input)]:pt-3'),
    headCell: cardHeadCellClass,
    body: 'block',
    item: cn(
      'relative grid bg-white px-4 py-3 hover:bg-hover aria-selected:bg-accent-ground',
      'has-[[data-card-place=TITLE]_:is(a,button,label):active]:bg-fill',
      'after:absolute after:right-0 after:bottom-0 after:h-px after:bg-line last:after:hidden',
      // The fifth row takes what a photo is taller than the text.
      hasPhoto
        ? 'grid-cols-[5rem_minmax(0,1fr)] grid-rows-[repeat(4,auto)_1fr] gap-x-3 after:left-27'
        : 'grid-cols-[minmax(0,1fr)] after:left-4',
    ),
    pressableItem: cn('cursor-pointer active:bg-fill', insideFocusClass),
    selectionCell: cn(aboveCover, 'justify-self-start', hasPhoto && 'col-start-1 row-start-1 m-1'),
    cellOf: {
      [CardTablePlace.PHOTO]: 'col-start-1 row-span-5 row-start-1',
      [CardTablePlace.HEADING]: textCell,
      [CardTablePlace.TITLE]: textCell,
      [CardTablePlace.FIGURES]: textCell,
      [CardTablePlace.MARKS]: textCell,
      [CardTablePlace.NOTE]: textCell,
      [CardTablePlace.BODY]: labelledLine,
      [CardTablePlace.DETAIL]: labelledLine,
      [CardTablePlace.ACTIONS]: cn(textCell, aboveCover, 'justify-self-end'),
    },
    toggleCell: cn(textCell, aboveCover, 'justify-self-center'),
    wholeRowCell: 'block w-full px-4 py-3',
  };
}
