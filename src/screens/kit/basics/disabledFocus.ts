/**
 * The browser takes the focus away from a control that is disabled, as many are while something is being
 * saved. It comes back with the enabling, unless the seller has gone on to another control.
 */
export function keepFocusOverDisabling(): void {
  document.addEventListener('focusout', ({ target }) => {
    if (target instanceof HTMLElement && target.matches(':disabled')) focusOnceEnabled(target);
  });
}

/** Gives the focus back, without scrolling, to a control that may have been disabled since. */
export function returnFocusTo(control: HTMLElement): void {
  const isDisabled = control.matches(':disabled');
  // A disabled control keeps the focus for a moment only, but the next Tab goes on from it.
  control.toggleAttribute('disabled', false);
  control.focus({ preventScroll: true });
  control.toggleAttribute('disabled', isDisabled);
}

function focusOnceEnabled(control: HTMLElement): void {
  const watching = new MutationObserver((changes) => {
    const enabled = changes.flatMap(({ target }) =>
      target instanceof HTMLElement && !target.matches(':disabled') ? [target] : [],
    );
    // A control that has come to its end stays disabled, such as "down" on the last line.
    const next = enabled.find((one) => one === control) ?? enabled[0];
    if (!next) return;
    watching.disconnect();
    if (document.activeElement === document.body) next.focus({ preventScroll: true });
  });
  const neighbours = control.parentElement ?? control;
  watching.observe(neighbours, { subtree: true, attributeFilter: ['disabled'] });
}
