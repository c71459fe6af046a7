/** The sheet or window before all others. Null while none is open. */
export function uppermostDrawer(): Element | null {
  return (
    [...document.querySelectorAll('[data-slot=drawer-content][data-state=open]')].at(-1) ?? null
  );
}

/** As the seller's Escape key does: what may not be closed now stays. */
export function closeDrawer(drawer: Element): void {
  drawer.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
}
