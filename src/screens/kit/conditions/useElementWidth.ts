import { type RefObject, useLayoutEffect, useState } from 'react';

/**
 * The width of an element in pixels, with its fraction; null in the first drawing. The next drawing,
 * with the measured width, comes before anything is shown.
 */
export function useElementWidth(element: Readonly<RefObject<HTMLElement | null>>): number | null {
  const [width, setWidth] = useState<number | null>(null);
  useLayoutEffect(() => {
    const measured = element.current;
    if (!measured) return;
    const measure = () => setWidth(layoutWidthOf(measured));
    measure();
    if (!globalThis.ResizeObserver) return;
    const observer = new ResizeObserver(measure);
    observer.observe(measured);
    return () => observer.disconnect();
  }, [element]);
  return width;
}

/** Unlike the bounding box, not changed by the scaling with which a window appears. */
function layoutWidthOf(element: HTMLElement): number {
  return Number.parseFloat(getComputedStyle(element).width) || 0;
}
