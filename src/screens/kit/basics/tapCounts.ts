const DOUBLE_TAP_MILLISECONDS = 500;
/** A finger does not meet the same place twice. */
const SAME_PLACE_PIXELS = 32;

/**
 * A phone calls every tap the first click. From now on the click of a tap tells in its `detail` which one of
 * a row it is, as that of a mouse does. And the second press of a double one reaches nothing that the first
 * has put in its place: the keyboard goes, and the navigation comes to where the button was.
 */
export function countTapsAsClicks(): void {
  let latest: PointerEvent | null = null;
  let count = 0;
  let firstPressed: PressedControl | null = null;
  const options = { capture: true };
  addEventListener(
    'pointerdown',
    (press) => {
      count = latest && isNextInRow(latest, press) ? count + 1 : 1;
      latest = press;
      if (count === 1) firstPressed = null;
    },
    options,
  );
  // The finger scrolls.
  addEventListener('pointercancel', () => (latest = null), options);
  addEventListener(
    'click',
    (click) => {
      // A keyboard's click has no number.
      if (click.detail === 0) return;
      if (latest?.pointerType === 'touch') {
        Object.defineProperty(click, 'detail', { value: Math.max(count, click.detail) });
      }
      const pressed = pressedControlOf(click.target);
      if (click.detail === 1) firstPressed = pressed;
      if (!firstPressed || isSameForSeller(firstPressed, pressed)) return;
      click.preventDefault();
      click.stopImmediatePropagation();
    },
    options,
  );
}

function isNextInRow(before: PointerEvent, press: PointerEvent): boolean {
  const distance = Math.hypot(press.clientX - before.clientX, press.clientY - before.clientY);
  return (
    press.timeStamp - before.timeStamp < DOUBLE_TAP_MILLISECONDS && distance < SAME_PLACE_PIXELS
  );
}

type PressedControl = { readonly element: Element | null; readonly name: string };

function pressedControlOf(target: EventTarget | null): PressedControl {
  const pressed = target instanceof Element ? target.closest(CONTROLS) : null;
  const element = pressed instanceof HTMLLabelElement ? pressed.control : pressed;
  return { element, name: element?.getAttribute('aria-label') ?? element?.textContent ?? '' };
}

/** The step to the next product is drawn anew at each press, and may be pressed on and on. */
function isSameForSeller(first: PressedControl, pressed: PressedControl): boolean {
  return first.name === pressed.name && (first.name !== '' || first.element === pressed.element);
}

const CONTROLS = 'a, button, input, label, select, textarea, [role]';
