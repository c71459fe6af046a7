// All lengths are in pixels; tops and bottoms are edges in the window.

export const LIST_BOX_BOTTOM_GAP = 8;
export const LIST_BOX_MINIMUM_HEIGHT = 240;
/** A row of which no more than this is seen counts as hidden. */
export const PRODUCT_PEEK_TOLERANCE = 4;

type Edges = { readonly top: number; readonly bottom: number };

/** Fills the window down to what stands below the list. */
export function listBoxHeightOf({
  viewportHeight,
  listBoxTop,
  belowListBoxHeight,
}: {
  readonly viewportHeight: number;
  readonly listBoxTop: number;
  readonly belowListBoxHeight: number;
}): number {
  const room = viewportHeight - listBoxTop - Math.max(0, belowListBoxHeight) - LIST_BOX_BOTTOM_GAP;
  return Math.max(LIST_BOX_MINIMUM_HEIGHT, room);
}

/** Null while the list has no height. */
export function offscreenSelectedProductsOf(
  selectedCount: number,
  viewport: Edges,
  rows: readonly (Edges & { readonly isSelected: boolean })[],
): { readonly count: number; readonly firstHiddenProductPosition: number | null } | null {
  if (viewport.bottom <= viewport.top) return null;
  const isHidden = (row: Edges) =>
    row.bottom <= viewport.top + PRODUCT_PEEK_TOLERANCE ||
    row.top >= viewport.bottom - PRODUCT_PEEK_TOLERANCE;
  const seenCount = rows.filter((row) => row.isSelected && !isHidden(row)).length;
  const firstHidden = rows.findIndex((row) => row.isSelected && isHidden(row));
  return {
    // Selected products on other pages count as well.
    count: Math.max(0, selectedCount - seenCount),
    firstHiddenProductPosition: firstHidden < 0 ? null : firstHidden,
  };
}

export function listBoxScrollTopCenteringProductOf({
  currentScrollTop,
  viewport,
  product,
}: {
  readonly currentScrollTop: number;
  readonly viewport: Edges;
  readonly product: Edges;
}): number {
  const middleOf = ({ top, bottom }: Edges) => (top + bottom) / 2;
  return Math.max(0, Math.round(currentScrollTop + middleOf(product) - middleOf(viewport)));
}
