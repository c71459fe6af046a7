import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * Holds the value of the latest drawing, for timers and listeners that outlive the drawing in which
 * they were registered.
 */
export function useLatestValue<Value>(value: Value): Readonly<RefObject<Value>> {
  const holder = useRef(value);
  useLayoutEffect(() => {
    holder.current = value;
  });
  return holder;
}
