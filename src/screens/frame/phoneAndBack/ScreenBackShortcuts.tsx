import { type ReactNode, useEffect, useState } from 'react';
import {
  type ScreenBackActions,
  ScreenBackActionsProvider,
} from '#screens/navigation/screenBack.tsx';
import {
  isScreenBackMouseButton,
  isScreenBackShortcutPress,
} from '#screens/navigation/screenBackPolicy.ts';

/** Lets the keyboard and the mouse press the back button that was placed last. */
export function ScreenBackShortcuts({ children }: { readonly children: ReactNode }) {
  const [actions] = useState<ScreenBackActions>(() => new Map());
  useEffect(() => {
    const goBack = (event: Event) => {
      const action = [...actions.values()].at(-1);
      if (!action || event.defaultPrevented) return;
      event.preventDefault();
      // In an open window nothing happens: the button lies below it, and what is typed there would be lost.
      if (!isInWindow(event.target)) action();
    };
    const goBackByKey = (event: KeyboardEvent) => {
      const circumstances = {
        isInTextEditingPlace: isInTextEditingPlace(event.target),
        // Some input methods tell it by the key code alone.
        isComposingText: event.isComposing || event.keyCode === 229,
      };
      if (isScreenBackShortcutPress(event, circumstances)) goBack(event);
    };
    const goBackByMouse = (event: MouseEvent) => {
      if (isScreenBackMouseButton(event.button)) goBack(event);
    };
    addEventListener('keydown', goBackByKey);
    addEventListener('mouseup', goBackByMouse);
    return () => {
      removeEventListener('keydown', goBackByKey);
      removeEventListener('mouseup', goBackByMouse);
    };
  }, [actions]);
  return <ScreenBackActionsProvider value={actions}>{children}</ScreenBackActionsProvider>;
}

function isInWindow(target: EventTarget | null): boolean {
  return (
    target instanceof Element && target.closest('[role=dialog], [data-window-overlay]') !== null
  );
}

function isInTextEditingPlace(target: EventTarget | null): boolean {
  const places = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';
  return target instanceof Element && target.closest(places) !== null;
}
