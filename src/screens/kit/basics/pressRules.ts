import type { KeyboardEvent, MouseEvent } from 'react';

/**
 * Enter in a field of the kit never submits the form around it. An Enter that ends an input method's
 * composition does nothing else either.
 */
export function keepEnterInsideField(event: KeyboardEvent, action?: () => void): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  // Some input methods end a composition with the key code 229 only.
  const isComposing = event.nativeEvent.isComposing || event.keyCode === 229;
  if (!isComposing) action?.();
}

/** For a number of pieces: 5 typed beside the 1 would make 15 of them or 51. */
export function selectAfterPressBeside({ currentTarget }: MouseEvent<HTMLInputElement>): void {
  const { selectionEnd, selectionStart, value } = currentTarget;
  if (selectionEnd === 0 || selectionStart === value.length) currentTarget.select();
}

/** The second press of a double click was meant for what stood here before. */
export function onlyFirstPress(press: () => void) {
  return ({ detail }: { readonly detail: number }) => {
    if (detail < 2) press();
  };
}

export function isOnOffTogglePressable(
  unavailableReason: string | undefined,
  isSending: boolean | undefined,
): boolean {
  return !unavailableReason && isSending !== true;
}
