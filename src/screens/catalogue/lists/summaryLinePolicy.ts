import type { ScreenHistoryStacking } from './listBesidePagePolicy.ts';

export enum SummaryTone {
  PLAIN = 'plain',
  ATTENTION = 'attention',
  DANGER = 'danger',
}

export enum SummaryOpeningKind {
  SCREEN = 'screen',
  OUTSIDE = 'outside',
  PRESS = 'press',
  IN_PLACE = 'in-place',
}

/** What a press on a line does. */
export type SummaryOpening =
  | {
      readonly kind: SummaryOpeningKind.SCREEN;
      readonly screenPath: string;
      /** Asked at the moment the line is followed; `STACKED` when absent. */
      readonly historyStackingAtOpening?: () => ScreenHistoryStacking;
    }
  | { readonly kind: SummaryOpeningKind.OUTSIDE; readonly onPress: () => void }
  | { readonly kind: SummaryOpeningKind.PRESS; readonly onPress: () => void }
  | {
      readonly kind: SummaryOpeningKind.IN_PLACE;
      readonly isOpen: boolean;
      readonly onOpenChange: (isOpen: boolean) => void;
      /** Title of the sheet in which the detail opens at phone width. */
      readonly sheetTitle: string;
    };

export enum SummaryDestinationMark {
  INSIDE = 'inside',
  OUTSIDE = 'outside',
  EXPANDS = 'expands',
  COLLAPSES = 'collapses',
}

/** The values of `aria-current`. */
export enum SummaryCurrentMark {
  PAGE = 'page',
  SELECTED = 'true',
}

export enum SummaryPlacement {
  BESIDE_LABEL = 'beside-label',
  BESIDE_LABEL_WRAPPING = 'beside-label-wrapping',
  BELOW_LABEL_ON_NARROW = 'below-label-on-narrow',
  BELOW_LABEL_TWO_LINES = 'below-label-two-lines',
}

export enum SummaryListFrame {
  BOXED = 'boxed',
  FLUSH = 'flush',
  PANEL = 'panel',
}

export enum SummaryLineShape {
  BOXED = 'boxed',
  FLUSH_PHONE = 'flush-phone',
  FLUSH_WIDE = 'flush-wide',
  PANEL = 'panel',
}

export function isSummaryDetailInSheet(opening: SummaryOpening, isPhoneWidth: boolean): boolean {
  return opening.kind === SummaryOpeningKind.IN_PLACE && isPhoneWidth;
}

export function summaryDestinationMarkOf(
  opening: SummaryOpening,
  isPhoneWidth: boolean,
): SummaryDestinationMark {
  switch (opening.kind) {
    case SummaryOpeningKind.OUTSIDE:
      return SummaryDestinationMark.OUTSIDE;
    case SummaryOpeningKind.SCREEN:
    case SummaryOpeningKind.PRESS:
      return SummaryDestinationMark.INSIDE;
    case SummaryOpeningKind.IN_PLACE:
      if (isPhoneWidth) return SummaryDestinationMark.INSIDE;
      return opening.isOpen ? SummaryDestinationMark.COLLAPSES : SummaryDestinationMark.EXPANDS;
  }
}

export function summaryLineShapeOf(
  frame: SummaryListFrame,
  isPhoneWidth: boolean,
): SummaryLineShape {
  switch (frame) {
    case SummaryListFrame.BOXED:
      return SummaryLineShape.BOXED;
    case SummaryListFrame.PANEL:
      return isPhoneWidth ? SummaryLineShape.BOXED : SummaryLineShape.PANEL;
    case SummaryListFrame.FLUSH:
      return isPhoneWidth ? SummaryLineShape.FLUSH_PHONE : SummaryLineShape.FLUSH_WIDE;
  }
}

export function summaryCurrentMarkOf(
  opening: SummaryOpening,
  isCurrent: boolean,
): SummaryCurrentMark | null {
  if (!isCurrent) return null;
  return opening.kind === SummaryOpeningKind.SCREEN
    ? SummaryCurrentMark.PAGE
    : SummaryCurrentMark.SELECTED;
}
