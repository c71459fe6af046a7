import { expect, test } from 'vitest';
import {
  isSummaryDetailInSheet,
  SummaryCurrentMark,
  SummaryDestinationMark,
  SummaryLineShape,
  SummaryListFrame,
  type SummaryOpening,
  SummaryOpeningKind,
  summaryCurrentMarkOf,
  summaryDestinationMarkOf,
  summaryLineShapeOf,
} from './summaryLinePolicy.ts';

const SCREEN: SummaryOpening = { kind: SummaryOpeningKind.SCREEN, screenPath: '/screens/sales' };
const PRESS: SummaryOpening = { kind: SummaryOpeningKind.PRESS, onPress: () => {} };
const OUTSIDE: SummaryOpening = { kind: SummaryOpeningKind.OUTSIDE, onPress: () => {} };
const CLOSED: SummaryOpening = {
  kind: SummaryOpeningKind.IN_PLACE,
  isOpen: false,
  onOpenChange: () => {},
  sheetTitle: '配送',
};
const OPEN: SummaryOpening = { ...CLOSED, isOpen: true };

test.each([
  [SCREEN, SummaryDestinationMark.INSIDE, SummaryDestinationMark.INSIDE],
  [PRESS, SummaryDestinationMark.INSIDE, SummaryDestinationMark.INSIDE],
  [OUTSIDE, SummaryDestinationMark.OUTSIDE, SummaryDestinationMark.OUTSIDE],
  [CLOSED, SummaryDestinationMark.EXPANDS, SummaryDestinationMark.INSIDE],
  [OPEN, SummaryDestinationMark.COLLAPSES, SummaryDestinationMark.INSIDE],
])('%j is marked %s, and %s at phone width', (opening, mark, markAtPhoneWidth) => {
  expect(summaryDestinationMarkOf(opening, false)).toBe(mark);
  expect(summaryDestinationMarkOf(opening, true)).toBe(markAtPhoneWidth);
});

test('only a detail that would unfold goes into a sheet at phone width', () => {
  expect(isSummaryDetailInSheet(OPEN, true)).toBe(true);
  expect(isSummaryDetailInSheet(OPEN, false)).toBe(false);
  expect(isSummaryDetailInSheet(PRESS, true)).toBe(false);
});

test.each([
  [SummaryListFrame.BOXED, SummaryLineShape.BOXED, SummaryLineShape.BOXED],
  [SummaryListFrame.PANEL, SummaryLineShape.PANEL, SummaryLineShape.BOXED],
  [SummaryListFrame.FLUSH, SummaryLineShape.FLUSH_WIDE, SummaryLineShape.FLUSH_PHONE],
])('a %s list has %s lines, and %s ones at phone width', (frame, shape, shapeAtPhoneWidth) => {
  expect(summaryLineShapeOf(frame, false)).toBe(shape);
  expect(summaryLineShapeOf(frame, true)).toBe(shapeAtPhoneWidth);
});

test('a current line tells whether it is a page', () => {
  expect(summaryCurrentMarkOf(SCREEN, true)).toBe(SummaryCurrentMark.PAGE);
  expect(summaryCurrentMarkOf(CLOSED, true)).toBe(SummaryCurrentMark.SELECTED);
  expect(summaryCurrentMarkOf(SCREEN, false)).toBeNull();
});
