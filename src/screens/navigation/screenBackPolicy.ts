export enum ScreenBackButtonLook {
  TOP_BAND = 'topBand',
  HEADING_BAND = 'headingBand',
}

export enum ScreenBackDestinationKind {
  /** One step back in the window's history. */
  PREVIOUS_SCREEN = 'previousScreen',
  PARENT_SCREEN = 'parentScreen',
}

/** The key that the router gives to the location with which the window opened. */
const FIRST_LOCATION_KEY = 'default';

export function screenBackDestinationOf({
  locationKey,
  historyIndex,
}: {
  readonly locationKey: string;
  /** Null where it can't be read. */
  readonly historyIndex: number | null;
}): ScreenBackDestinationKind {
  const hasPreviousScreen =
    historyIndex === null ? locationKey !== FIRST_LOCATION_KEY : historyIndex > 0;
  return hasPreviousScreen
    ? ScreenBackDestinationKind.PREVIOUS_SCREEN
    : ScreenBackDestinationKind.PARENT_SCREEN;
}

type PressedKey = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

/** In a text, the same keys move the cursor or choose what is being composed. */
export function isScreenBackShortcutPress(
  { key, altKey, ctrlKey, metaKey, shiftKey }: PressedKey,
  {
    isInTextEditingPlace,
    isComposingText,
  }: { readonly isInTextEditingPlace: boolean; readonly isComposingText: boolean },
): boolean {
  const isShortcut = key === 'ArrowLeft' && altKey && !ctrlKey && !metaKey && !shiftKey;
  return isShortcut && !isInTextEditingPlace && !isComposingText;
}

/** Whether the mouse's own back button was pressed. */
export function isScreenBackMouseButton(button: number): boolean {
  return button === 3;
}
