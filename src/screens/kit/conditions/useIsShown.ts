import { type RefObject, useEffect, useRef } from 'react';

/** For what goes on after an answer has come: the seller may have left by then. */
export function useIsShown(): Readonly<RefObject<boolean>> {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return isShown;
}
