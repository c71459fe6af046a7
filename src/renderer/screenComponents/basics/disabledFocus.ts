/**
 * For `onBlur` of what is disabled while something is being saved. The browser takes the focus of a
 * disabled control away; it comes back unless the seller has gone on to another control.
 */
export function keepFocusOverDisabling(event: { readonly currentTarget: HTMLElement }): void {
  if (event.currentTarget.matches(':disabled')) focusOnceEnabled(event.currentTarget);
}

/** Gives the focus back to a control that may have been disabled since. */
export function returnFocusTo(control: HTMLElement): void {
  const isDisabled = control.matches(':disabled');
  // A disabled control keeps the focus for a moment only, but the next Tab goes on from it.
  control.toggleAttribute('disabled', false);
  control.focus();
  control.toggleAttribute('disabled', isDisabled);
  if (isDisabled) focusOnceEnabled(control);
}

function focusOnceEnabled(control: HTMLElement): void {
  const watching = new MutationObserver(() => {
    watching.disconnect();
    if (document.activeElement === document.body) control.focus();
  });
  watching.observe(control, { attributeFilter: ['disabled'] });
}
