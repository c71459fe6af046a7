import { flushSync } from 'react-dom';

/**
 * Closes a menu and then runs what was chosen in it. By then the focus is on the menu's button again,
 * so that a window which the choice opens gives it back to that button.
 */
export function runFromMenu(
  closeMenu: () => void,
  menuButton: HTMLElement | null,
  run: () => void,
): void {
  flushSync(closeMenu);
  menuButton?.focus({ preventScroll: true });
  run();
}
