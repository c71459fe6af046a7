import {
  buttonBaseClass,
  buttonPrimaryClass,
  buttonPrimaryDangerClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';

export enum WindowForm {
  CENTER = 'center',
  BOTTOM_SHEET = 'sheet',
}

export enum WindowHeight {
  FIT_CONTENT = 'FIT_CONTENT',
  /** A fixed tall window whose body scrolls. */
  FIXED_TALL = 'FIXED_TALL',
}

export enum WindowInitialFocus {
  TITLE = 'title',
  FIRST_CONTROL = 'first-control',
}

export enum WindowDismissLook {
  OUTLINED = 'outlined',
  QUIET = 'quiet',
}

export enum OperationWindowWidth {
  STANDARD = 'STANDARD',
  WIDE = 'WIDE',
}

/** The dismiss button of every window that asks something. */
export const WINDOW_DISMISS_LABEL = 'やめる';
export const WINDOW_CLOSE_LABEL = '閉じる';

export const windowSecondaryButtonClass = `${buttonSecondaryClass} ${buttonSizeClass.large}`;
export const windowPrimaryButtonClass = `${buttonPrimaryClass} ${buttonSizeClass.large}`;
/** Confirms an operation that destroys. */
export const windowDangerFillButtonClass = `${buttonPrimaryDangerClass} ${buttonSizeClass.large}`;
export const windowQuietDismissButtonClass = `${buttonBaseClass} ${buttonSizeClass.large} font-medium text-ink-soft hover:bg-fill`;

export function windowDismissButtonClassOf(look: WindowDismissLook | undefined): string {
  return look === WindowDismissLook.QUIET
    ? windowQuietDismissButtonClass
    : windowSecondaryButtonClass;
}
