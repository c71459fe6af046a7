import type { FocusEvent, KeyboardEvent } from 'react';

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

/**
 * For a number that is saved as its field is left: who has pressed Enter takes it for saved, and goes on to
 * another application.
 */
export function leaveFieldByEnter(event: KeyboardEvent<HTMLInputElement>): void {
  const field = event.currentTarget;
  keepEnterInsideField(event, () => field.blur());
}

/** For a press that goes on with what was typed. On an iPhone, it leaves the focus in the field. */
export function leaveFocusedField(): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && activeElement.matches('input, textarea')) {
    activeElement.blur();
  }
}

/** Where the seller last pressed or typed. On an iPhone, a press on a button leaves the focus in the field. */
let lastTouched: EventTarget | null = null;
if ('document' in globalThis) {
  for (const touch of ['pointerdown', 'keydown']) {
    const remember = ({ target }: Event) => {
      lastTouched = target;
    };
    document.addEventListener(touch, remember, { capture: true });
  }
}

/**
 * Whether the seller went on to something else. When another application takes the focus, or a window that an
 * answer opens, they may have typed 631 of 6319.
 */
export function isFieldLeftBySeller({ currentTarget, relatedTarget }: FocusEvent): boolean {
  if (!document.hasFocus()) return false;
  const reachedWindow = relatedTarget?.closest('[role=dialog], [role=alertdialog]');
  const isFocusTaken = reachedWindow && !reachedWindow.contains(currentTarget);
  return !isFocusTaken || !(lastTouched instanceof Node && currentTarget.contains(lastTouched));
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
