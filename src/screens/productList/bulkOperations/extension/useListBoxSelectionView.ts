import { useCallback, useLayoutEffect, useState } from 'react';
import {
  listBoxScrollTopCenteringProductOf,
  offscreenSelectedProductsOf,
} from '#screens/productList/table/listBoxGeometry.ts';

type ListBoxSelectionView = {
  /** What of the list box is seen, in pixels. Null before it is measured. */
  readonly innerWidth: number | null;
  readonly offscreen: ReturnType<typeof offscreenSelectedProductsOf>;
};

const UNMEASURED: ListBoxSelectionView = { innerWidth: null, offscreen: null };

/** Where the selected products stand in the list box around the band. */
export function useListBoxSelectionView(
  /** In the head of the table. Null while nothing needs to be measured. */
  band: HTMLElement | null,
  /** In the order of the page. */
  selectedFlags: readonly boolean[],
  selectedCount: number,
): ListBoxSelectionView & { readonly revealFirstHiddenProduct: () => void } {
  const [view, setView] = useState(UNMEASURED);
  useLayoutEffect(() => {
    const places = placesAround(band);
    if (!places) {
      setView(UNMEASURED);
      return;
    }
    const { box } = places;
    const measure = () => {
      const measured: ListBoxSelectionView = {
        innerWidth: box.clientWidth,
        offscreen: offscreenSelectedProductsOf(
          selectedCount,
          viewportOf(places),
          rowsOf(box).map((row, position) => {
            const { bottom, top } = row.getBoundingClientRect();
            return { top, bottom, isSelected: selectedFlags[position] ?? false };
          }),
        ),
      };
      // The same view draws nothing anew while the seller scrolls.
      setView((before) =>
        JSON.stringify(before) === JSON.stringify(measured) ? before : measured,
      );
    };
    measure();
    let frame: number | null = null;
    const measureInNextFrame = () => {
      frame ??= requestAnimationFrame(() => {
        frame = null;
        measure();
      });
    };
    box.addEventListener('scroll', measureInNextFrame, { passive: true });
    const observer = globalThis.ResizeObserver && new ResizeObserver(measureInNextFrame);
    observer?.observe(box);
    return () => {
      box.removeEventListener('scroll', measureInNextFrame);
      observer?.disconnect();
      if (frame !== null) cancelAnimationFrame(frame);
    };
  }, [band, selectedFlags, selectedCount]);

  const hiddenPosition = view.offscreen?.firstHiddenProductPosition ?? null;
  const revealFirstHiddenProduct = useCallback(() => {
    const places = placesAround(band);
    const row = places && hiddenPosition !== null && rowsOf(places.box)[hiddenPosition];
    if (!places || !row) return;
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    places.box.scrollTo({
      top: listBoxScrollTopCenteringProductOf({
        currentScrollTop: places.box.scrollTop,
        viewport: viewportOf(places),
        product: row.getBoundingClientRect(),
      }),
      behavior: isStill ? 'auto' : 'smooth',
    });
  }, [band, hiddenPosition]);
  return { ...view, revealFirstHiddenProduct };
}

type Places = { readonly box: HTMLElement; readonly head: HTMLElement };

function placesAround(band: HTMLElement | null): Places | null {
  const box = band?.closest<HTMLElement>('[data-slot=table-container]');
  const head = band?.closest('th');
  return box && head ? { box, head } : null;
}

/** The head stays over the rows. */
function viewportOf({ box, head }: Places) {
  return {
    top: head.getBoundingClientRect().bottom,
    bottom: box.getBoundingClientRect().top + box.clientTop + box.clientHeight,
  };
}

function rowsOf(box: HTMLElement): readonly HTMLElement[] {
  return [...box.querySelectorAll<HTMLElement>('tbody > tr')];
}
