export const TOUCH_SCREEN_MEDIA_QUERY = '(pointer: coarse)';

export type FocusedControl = {
  readonly tagName: string;
  /** Null without the attribute. */
  readonly inputType: string | null;
  readonly isContentEditable: boolean;
};

const NON_TEXT_INPUT_TYPES: ReadonlySet<string> = new Set([
  'button',
  'checkbox',
  'color',
  'file',
  'hidden',
  'image',
  'radio',
  'range',
  'reset',
  'submit',
]);

/** No page is told of the keyboard, but a touch screen shows one for every text field. */
export function isOnScreenKeyboardAssumed({
  isTouchScreen,
  focusedControl,
}: {
  readonly isTouchScreen: boolean;
  readonly focusedControl: FocusedControl | null;
}): boolean {
  return isTouchScreen && isTextInputControl(focusedControl);
}

export function isTextInputControl(control: FocusedControl | null): boolean {
  if (!control) return false;
  if (control.isContentEditable) return true;
  switch (control.tagName.toUpperCase()) {
    case 'TEXTAREA':
      return true;
    case 'INPUT':
      return !NON_TEXT_INPUT_TYPES.has(control.inputType?.toLowerCase() ?? 'text');
    default:
      return false;
  }
}
