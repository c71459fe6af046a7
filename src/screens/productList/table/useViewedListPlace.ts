import { type RefObject, useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { useLocation } from 'react-router';
import {
  type ProductListQuery,
  productListQueryIdentity,
} from '#screens/catalogue/productList/productListQuery.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import {
  isProductScreenPathname,
  type ProductLine,
  scrollTopPlacingTopProductOf,
  type ViewedPlaceKeeping,
  type ViewedPlaceMemory,
  ViewedPlaceRestoringKind,
  viewedListPlaceOf,
  viewedPlaceRestoringOf,
} from '../state/viewedListPlace.ts';

const MOVING_EVENTS = ['wheel', 'touchstart', 'keydown', 'pointerdown'] as const;

/** For the screen's page. Null until a page of the list was read. */
export function useViewedPlaceKeeping(
  memory: ViewedPlaceMemory,
  lastRead: { readonly query: ProductListQuery; readonly offset: number } | null,
): ViewedPlaceKeeping | null {
  const { key: listVisitIdentity } = useLocation();
  const isMoved = useRef(false);
  const isListMovedBySeller = useCallback(() => isMoved.current, []);
  useEffect(() => {
    const tellMoved = () => {
      isMoved.current = true;
    };
    for (const name of MOVING_EVENTS) {
      window.addEventListener(name, tellMoved, { capture: true, passive: true });
    }
    return () => {
      for (const name of MOVING_EVENTS) window.removeEventListener(name, tellMoved, true);
    };
  }, []);
  const query = lastRead?.query;
  const offset = lastRead?.offset ?? 0;
  return useMemo(
    () =>
      query
        ? {
            memory,
            listVisitIdentity,
            listQueryIdentity: productListQueryIdentity(query),
            offset,
            isListMovedBySeller,
          }
        : null,
    [memory, listVisitIdentity, query, offset, isListMovedBySeller],
  );
}

/** For the list: remembers where the seller opens a product, and goes back there once. */
export function useViewedListPlaceKept(
  listBox: Readonly<RefObject<HTMLElement | null>>,
  isListBoxReady: boolean,
  list: {
    readonly productIdsOnPage: readonly number[];
    readonly keeping: ViewedPlaceKeeping | null;
  },
): void {
  const latestList = useLatestValue(list);
  useEffect(() => {
    const rememberPlace = (event: MouseEvent) => {
      const { keeping, productIdsOnPage } = latestList.current;
      if (!keeping || !listBox.current || !opensProductHere(event)) return;
      const area = scrollingAreaOf(listBox.current);
      if (!area) return;
      const { memory, isListMovedBySeller: _, ...page } = keeping;
      memory.rememberViewedPlace(
        viewedListPlaceOf({
          ...page,
          scrollTop: area.scrollTop,
          viewTop: viewTopOf(area),
          productLines: productLinesOf(listBox.current, productIdsOnPage),
        }),
      );
    };
    // In the capture phase, before the link acts and the list goes.
    document.addEventListener('click', rememberPlace, true);
    return () => document.removeEventListener('click', rememberPlace, true);
  }, [listBox, latestList]);

  const isRestoringDone = useRef(false);
  const { keeping, productIdsOnPage } = list;
  useLayoutEffect(() => {
    if (isRestoringDone.current || !isListBoxReady || !keeping || !listBox.current) return;
    isRestoringDone.current = true;
    const restoring = viewedPlaceRestoringOf(keeping.memory.takeViewedPlace(), {
      ...keeping,
      productIdsOnPage,
      isListMovedBySeller: keeping.isListMovedBySeller(),
    });
    const area = scrollingAreaOf(listBox.current);
    if (!area) return;
    switch (restoring.kind) {
      case ViewedPlaceRestoringKind.NOT_RESTORED:
        return;
      case ViewedPlaceRestoringKind.TO_SCROLL_POSITION:
        area.scrollTop = restoring.scrollTop;
        return;
      case ViewedPlaceRestoringKind.TO_TOP_PRODUCT: {
        const line = productLinesOf(listBox.current, productIdsOnPage).find(
          (one) => one.productId === restoring.productId,
        );
        if (!line) return;
        area.scrollTop = scrollTopPlacingTopProductOf({
          scrollTop: area.scrollTop,
          productLineTop: line.top,
          viewTop: viewTopOf(area),
          topProductDepth: restoring.topProductDepth,
        });
      }
    }
  }, [listBox, isListBoxReady, keeping, productIdsOnPage]);

  // Another page begins at its top, not where the seller has read the one before to its end.
  const shownPage = keeping && `${keeping.offset} ${keeping.listQueryIdentity}`;
  const pageBefore = useRef(shownPage);
  useLayoutEffect(() => {
    const isFirst = pageBefore.current === null || pageBefore.current === shownPage;
    pageBefore.current = shownPage;
    if (!isFirst && listBox.current) scrollingAreaOf(listBox.current)?.scrollTo({ top: 0 });
  }, [listBox, shownPage]);
}

/** With a modifier key, a press opens another window or means something else. */
function opensProductHere(event: MouseEvent): boolean {
  const isPlainPress =
    event.button === 0 && !event.metaKey && !event.ctrlKey && !event.shiftKey && !event.altKey;
  const link = event.target instanceof Element ? event.target.closest('a') : null;
  return isPlainPress && link !== null && isProductScreenPathname(link.pathname);
}

/** A table scrolls in its box, cards scroll with the screen. */
function scrollingAreaOf(listBox: HTMLElement): Element | null {
  return listBox.dataset.cardTableForm === 'TABLE'
    ? listBox.querySelector('[data-slot=table-container]')
    : (listBox.closest('[data-framed-screen-area]') ?? document.scrollingElement);
}

function viewTopOf(area: Element): number {
  return area === document.scrollingElement ? 0 : area.getBoundingClientRect().top + area.clientTop;
}

/** None when the rows aren't those of the products. */
function productLinesOf(
  listBox: HTMLElement,
  productIdsOnPage: readonly number[],
): readonly ProductLine[] {
  const rows = [...listBox.querySelectorAll('tbody > tr')];
  if (rows.length !== productIdsOnPage.length) return [];
  return productIdsOnPage.flatMap((productId, position) => {
    const edges = rows[position]?.getBoundingClientRect();
    return edges ? [{ productId, top: edges.top, bottom: edges.bottom }] : [];
  });
}
