import { expect, test } from 'vitest';
import {
  ariaSortOf,
  CardTableForm,
  CardTablePlace,
  CardTableShownIn,
  CardTableSortDirection,
  CardTableSwitchWidth,
  cardPlacesOf,
  cardTableFormOf,
  hasCardDetails,
  LinedSeparatorStart,
  linedSeparatorStartOf,
} from './cardTablePolicy.ts';

const { NARROW, WIDE } = CardTableSwitchWidth;

test.each([
  [null, WIDE, CardTableForm.TABLE],
  [0, NARROW, CardTableForm.TABLE],
  [319.5, NARROW, CardTableForm.CARD],
  [767, WIDE, CardTableForm.CARD],
  [768, WIDE, CardTableForm.TABLE],
])('a box %s px wide with %s is a %s', (boxWidth, switchWidth, form) => {
  expect(cardTableFormOf(boxWidth, switchWidth)).toBe(form);
});

test('columns of the table alone leave no trace in a card', () => {
  const places = cardPlacesOf([
    { place: CardTablePlace.PHOTO, shownIn: CardTableShownIn.TABLE_ONLY },
    { place: CardTablePlace.DETAIL, shownIn: CardTableShownIn.TABLE_ONLY },
    { place: CardTablePlace.TITLE, shownIn: CardTableShownIn.CARD_ONLY },
    { place: CardTablePlace.BODY },
  ]);
  expect(places).toEqual([CardTablePlace.TITLE, CardTablePlace.BODY]);
  expect(hasCardDetails(places)).toBe(false);
  expect(linedSeparatorStartOf(places)).toBe(LinedSeparatorStart.PLACEMENT_GUTTER);
});

test.each([
  [false, null, undefined],
  [true, null, 'none'],
  [true, CardTableSortDirection.ASCENDING, 'ascending'],
  [true, CardTableSortDirection.DESCENDING, 'descending'],
])('sortable %s, sorted %s announces %s', (isSortable, direction, ariaSort) => {
  expect(ariaSortOf(isSortable, direction)).toBe(ariaSort);
});
