/** An Escape that only ends an input method's composition does not close what lies over the screen. */
export function keepOpenWhileComposing(event: KeyboardEvent): void {
  if (event.isComposing) event.preventDefault();
}
