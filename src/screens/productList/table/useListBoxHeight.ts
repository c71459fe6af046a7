import { type RefObject, useLayoutEffect, useState } from 'react';
import { listBoxHeightOf } from './listBoxGeometry.ts';

/** The height with which the list ends at the bottom of the window. Null before it is measured. */
export function useListBoxHeight(listBox: Readonly<RefObject<HTMLElement | null>>): number | null {
  const [height, setHeight] = useState<number | null>(null);
  useLayoutEffect(() => {
    const area = listBox.current?.closest('[data-framed-screen-area]') ?? null;
    const measure = () => {
      const box = listBox.current;
      if (!box) return;
      const { top, bottom } = box.getBoundingClientRect();
      const parentBottom = box.parentElement?.getBoundingClientRect().bottom ?? bottom;
      // Below the screen a narrow frame has its tabs.
      const areaBottom = area?.getBoundingClientRect().bottom ?? Number.POSITIVE_INFINITY;
      setHeight(
        listBoxHeightOf({
          viewportHeight: Math.min(window.innerHeight, areaBottom),
          // The list's top while nothing is scrolled.
          listBoxTop: top + (area?.scrollTop ?? 0),
          belowListBoxHeight: parentBottom - bottom,
        }),
      );
    };
    measure();
    window.addEventListener('resize', measure);
    const observer =
      globalThis.ResizeObserver && new ResizeObserver(() => requestAnimationFrame(measure));
    // A band that comes or goes above the list resizes one of these elements.
    for (let around = listBox.current?.parentElement; around; around = around.parentElement) {
      observer?.observe(around);
    }
    return () => {
      window.removeEventListener('resize', measure);
      observer?.disconnect();
    };
  }, [listBox]);
  return height;
}
