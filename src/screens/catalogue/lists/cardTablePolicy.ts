export enum CardTableForm {
  CARD = 'CARD',
  TABLE = 'TABLE',
}

/** Below this width of its own box, a card table is drawn as cards. */
export enum CardTableSwitchWidth {
  NARROW = 'NARROW',
  WIDE = 'WIDE',
}

/** Where a column's value goes in a card. In a table every place is an ordinary cell. */
export enum CardTablePlace {
  HEADING = 'HEADING',
  BODY = 'BODY',
  /** Like `BODY`, but only while the card is expanded. */
  DETAIL = 'DETAIL',
  PHOTO = 'PHOTO',
  TITLE = 'TITLE',
  FIGURES = 'FIGURES',
  MARKS = 'MARKS',
  NOTE = 'NOTE',
  ACTIONS = 'ACTIONS',
}

export enum CardTableShownIn {
  BOTH = 'BOTH',
  CARD_ONLY = 'CARD_ONLY',
  TABLE_ONLY = 'TABLE_ONLY',
}

/** Which columns leave a table that is too narrow for all of them. */
export enum CardTableYielding {
  FIRST = 'FIRST',
  SECOND = 'SECOND',
}

export enum CardTableDensity {
  REGULAR = 'REGULAR',
  COMPACT = 'COMPACT',
}

export enum CardTableItemLook {
  BOXED = 'BOXED',
  LINED_WITH_PHOTO = 'LINED_WITH_PHOTO',
}

export enum CardTableBoxLook {
  PLAIN = 'PLAIN',
  FRAMED = 'FRAMED',
}

export enum CardTableSortDirection {
  ASCENDING = 'ASCENDING',
  DESCENDING = 'DESCENDING',
}

/** Where the hairline under a lined card starts. */
export enum LinedSeparatorStart {
  AFTER_PHOTO = 'AFTER_PHOTO',
  PLACEMENT_GUTTER = 'PLACEMENT_GUTTER',
}

export const CARD_DETAIL_TOGGLE_TEXTS = { closed: '詳しく見る', expanded: '閉じる' } as const;

/** A box that is not measured yet (null, or no width) is drawn as a table. */
export function cardTableFormOf(
  boxWidth: number | null,
  switchWidth: CardTableSwitchWidth,
): CardTableForm {
  if (boxWidth === null || boxWidth <= 0) return CardTableForm.TABLE;
  return boxWidth < PIXELS_BY_SWITCH_WIDTH[switchWidth] ? CardTableForm.CARD : CardTableForm.TABLE;
}

export function isColumnShownInForm(
  shownIn: CardTableShownIn | undefined,
  form: CardTableForm,
): boolean {
  switch (shownIn) {
    case CardTableShownIn.CARD_ONLY:
      return form === CardTableForm.CARD;
    case CardTableShownIn.TABLE_ONLY:
      return form === CardTableForm.TABLE;
    default:
      return true;
  }
}

export function cardPlacesOf(
  columns: readonly { readonly place: CardTablePlace; readonly shownIn?: CardTableShownIn }[],
): readonly CardTablePlace[] {
  return columns
    .filter((column) => isColumnShownInForm(column.shownIn, CardTableForm.CARD))
    .map((column) => column.place);
}

export function hasCardDetails(cardPlaces: readonly CardTablePlace[]): boolean {
  return cardPlaces.includes(CardTablePlace.DETAIL);
}

export function linedSeparatorStartOf(cardPlaces: readonly CardTablePlace[]): LinedSeparatorStart {
  return cardPlaces.includes(CardTablePlace.PHOTO)
    ? LinedSeparatorStart.AFTER_PHOTO
    : LinedSeparatorStart.PLACEMENT_GUTTER;
}

export function isSelectionHeadDrawnOf(form: CardTableForm, isHeadShownInCard: boolean): boolean {
  return form === CardTableForm.TABLE || isHeadShownInCard;
}

/** The column header's `aria-sort`. */
export function ariaSortOf(
  isSortable: boolean,
  direction: CardTableSortDirection | null,
): 'none' | 'ascending' | 'descending' | undefined {
  if (!isSortable) return undefined;
  if (direction === null) return 'none';
  return direction === CardTableSortDirection.ASCENDING ? 'ascending' : 'descending';
}

export function cardDetailToggleTextOf(isExpanded: boolean): string {
  return isExpanded ? CARD_DETAIL_TOGGLE_TEXTS.expanded : CARD_DETAIL_TOGGLE_TEXTS.closed;
}

/** How many placeholder lines stand in while the subjects are being read. */
export function loadingLineCountOf(itemLook: CardTableItemLook): number {
  return itemLook === CardTableItemLook.LINED_WITH_PHOTO ? 5 : 3;
}

const PIXELS_BY_SWITCH_WIDTH: Readonly<Record<CardTableSwitchWidth, number>> = {
  [CardTableSwitchWidth.NARROW]: 320,
  [CardTableSwitchWidth.WIDE]: 768,
};
