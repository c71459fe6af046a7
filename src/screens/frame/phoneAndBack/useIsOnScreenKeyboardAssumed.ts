import { useEffect, useState } from 'react';
import { useMediaCondition } from '#screens/kit/conditions/useMediaCondition.ts';
import {
  type FocusedControl,
  isOnScreenKeyboardAssumed,
  TOUCH_SCREEN_MEDIA_QUERY,
} from '../navigation/onScreenKeyboardPolicy.ts';

/** Whether a keyboard probably covers the lower half of the window. */
export function useIsOnScreenKeyboardAssumed(): boolean {
  const isTouchScreen = useMediaCondition(TOUCH_SCREEN_MEDIA_QUERY);
  const [focusedControl, setFocusedControl] = useState<FocusedControl | null>(null);
  useEffect(() => {
    let reading: ReturnType<typeof setTimeout>;
    // The press that takes the focus is still going on. If the bands moved now, it would end beside its button.
    const follow = () => {
      clearTimeout(reading);
      reading = setTimeout(() => setFocusedControl(focusedControlOf(document.activeElement)));
    };
    addEventListener('focusin', follow);
    addEventListener('focusout', follow);
    // What had the focus while this was drawn, such as the login's field, may have left without a word.
    follow();
    return () => {
      clearTimeout(reading);
      removeEventListener('focusin', follow);
      removeEventListener('focusout', follow);
    };
  }, []);
  return isOnScreenKeyboardAssumed({ isTouchScreen, focusedControl });
}

function focusedControlOf(target: Element | null): FocusedControl | null {
  return target instanceof HTMLElement
    ? {
        tagName: target.tagName,
        inputType: target.getAttribute('type'),
        isContentEditable: target.isContentEditable,
      }
    : null;
}
