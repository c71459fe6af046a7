export const PRODUCT_LIST_PAGE_SIZE = 50;

export type ProductListPaging = {
  /** From 1, like the positions. */
  readonly pageNumber: number;
  readonly pageCount: number;
  readonly firstPosition: number;
  readonly lastPosition: number;
  /** Null when there is no such page. */
  readonly previousOffset: number | null;
  readonly nextOffset: number | null;
};

export function productListPageNavigationOf(offset: number, totalCount: number): ProductListPaging {
  const nextOffset = offset + PRODUCT_LIST_PAGE_SIZE;
  return {
    pageNumber: Math.floor(offset / PRODUCT_LIST_PAGE_SIZE) + 1,
    pageCount: pageCountOf(totalCount),
    firstPosition: totalCount === 0 ? 0 : offset + 1,
    lastPosition: Math.min(nextOffset, totalCount),
    previousOffset: offset === 0 ? null : Math.max(0, offset - PRODUCT_LIST_PAGE_SIZE),
    nextOffset: nextOffset < totalCount ? nextOffset : null,
  };
}

/** A page that has gone gives way to the last one. */
export function offsetWithinTotal(offset: number, totalCount: number): number {
  return offset < totalCount ? offset : (pageCountOf(totalCount) - 1) * PRODUCT_LIST_PAGE_SIZE;
}

function pageCountOf(totalCount: number): number {
  return Math.max(1, Math.ceil(totalCount / PRODUCT_LIST_PAGE_SIZE));
}
