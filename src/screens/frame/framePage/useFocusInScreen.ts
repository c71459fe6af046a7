import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useLocation, useNavigationType } from 'react-router';

/**
 * The screen that goes may take the focus with it. Then the keyboard goes on in the new screen: back on a
 * former one at the link through which the seller had left, and after a step to the next product at the
 * button of the next step.
 */
export function useFocusInScreen(area: RefObject<HTMLElement | null>): void {
  const { key, pathname } = useLocation();
  const hasGoneBack = useNavigationType() === 'POP';
  // By location, the link that was pressed there last.
  const [links] = useState(() => new Map<string, string>());
  const stepButton = useRef<string | null>(null);

  useEffect(() => {
    const remember = ({ target }: Event) => {
      const pressed = target instanceof Element ? target : null;
      const path = pressed?.closest('a')?.getAttribute('href');
      if (path) links.set(key, `a[href=${JSON.stringify(path)}]`);
      const label = pressed?.closest('nav button')?.ariaLabel;
      stepButton.current = label ? `nav button[aria-label=${JSON.stringify(label)}]` : null;
    };
    const screen = area.current;
    screen?.addEventListener('click', remember);
    return () => screen?.removeEventListener('click', remember);
  }, [area, key, links]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: with every screen, not with its own steps
  useLayoutEffect(() => {
    const screen = area.current;
    const focused = document.activeElement;
    if (!screen || (focused !== document.body && focused !== screen)) return;
    screen.focus({ preventScroll: true });
    const selector = hasGoneBack ? links.get(key) : stepButton.current;
    return selector ? focusOnceDrawn(screen, selector) : undefined;
  }, [area, pathname]);
}

/** Gives what ends the waiting. */
function focusOnceDrawn(screen: HTMLElement, selector: string): () => void {
  const focusControl = () => {
    if (document.activeElement === screen) screen.querySelector<HTMLElement>(selector)?.focus();
    else watching.disconnect();
  };
  const watching = new MutationObserver(focusControl);
  watching.observe(screen, { childList: true, subtree: true });
  focusControl();
  return () => watching.disconnect();
}
