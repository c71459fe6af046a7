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
  const [focusedControl, setFocusedControl] = useState(() =>
    focusedControlOf(document.activeElement),
  );
  useEffect(() => {
    const follow = ({ target }: FocusEvent) => setFocusedControl(focusedControlOf(target));
    // From one field to the next, the keyboard stays.
    const leave = ({ relatedTarget }: FocusEvent) =>
      setFocusedControl(focusedControlOf(relatedTarget));
    addEventListener('focusin', follow);
    addEventListener('focusout', leave);
    return () => {
      removeEventListener('focusin', follow);
      removeEventListener('focusout', leave);
    };
  }, []);
  return isOnScreenKeyboardAssumed({ isTouchScreen, focusedControl });
}

function focusedControlOf(target: EventTarget | null): FocusedControl | null {
  return target instanceof HTMLElement
    ? {
        tagName: target.tagName,
        inputType: target.getAttribute('type'),
        isContentEditable: target.isContentEditable,
      }
    : null;
}
