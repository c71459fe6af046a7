import { useLayoutEffect, useRef } from 'react';

/**
 * Where what is opened takes the list's place, it also takes the focus. Going back gives the focus to
 * what it was opened with.
 */
export function useFocusOfPanes<List extends HTMLElement>(isOpened: boolean) {
  const listPane = useRef<List>(null);
  const openedPane = useRef<HTMLDivElement>(null);
  const opener = useRef<HTMLElement>(null);
  const wasOpened = useRef(isOpened);
  useLayoutEffect(() => {
    if (wasOpened.current === isOpened) return;
    wasOpened.current = isOpened;
    const left = isOpened ? listPane.current : openedPane.current;
    if (!left || left.checkVisibility({ visibilityProperty: true })) return;

    const focused = document.activeElement;
    const isFocusInLeft = focused instanceof HTMLElement && left.contains(focused);
    if (isOpened) opener.current = isFocusInLeft ? focused : null;
    if (!isFocusInLeft && focused !== document.body) return;
    // What was opened may have left the list since.
    const listControl = opener.current?.isConnected ? opener.current : listPane.current;
    const next = isOpened ? openedPane.current : listControl;
    next?.focus({ preventScroll: true });
  }, [isOpened]);
  return { listPane, openedPane };
}
