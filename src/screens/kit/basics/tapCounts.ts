const DOUBLE_TAP_MILLISECONDS = 500;
/** A finger does not meet the same place twice. */
const SAME_PLACE_PIXELS = 32;

/**
 * A phone calls every tap the first click. From now on the click of a tap tells in its `detail` which one of
 * a row it is, as that of a mouse does: a second press must not reach what the first has put in its place.
 */
export function countTapsAsClicks(): void {
  let latest: PointerEvent | null = null;
  let count = 0;
  const options = { capture: true };
  addEventListener(
    'pointerdown',
    (press) => {
      count = latest && isNextInRow(latest, press) ? count + 1 : 1;
      latest = press;
    },
    options,
  );
  // The finger scrolls.
  addEventListener('pointercancel', () => (latest = null), options);
  addEventListener(
    'click',
    (click) => {
      // A keyboard's click has no number.
      if (latest?.pointerType !== 'touch' || click.detail === 0) return;
      Object.defineProperty(click, 'detail', { value: Math.max(count, click.detail) });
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
