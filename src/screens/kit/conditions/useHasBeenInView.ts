import { type RefCallback, useCallback, useState } from 'react';

/** Whether the seller has come to an element, which gets the `ref`. For what costs a request to show. */
export function useHasBeenInView<Watched extends Element>(): {
  readonly hasBeenInView: boolean;
  readonly ref: RefCallback<Watched>;
} {
  const [hasBeenInView, setHasBeenInView] = useState(false);
  const ref = useCallback((element: Watched) => {
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      setHasBeenInView(true);
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { hasBeenInView, ref };
}
