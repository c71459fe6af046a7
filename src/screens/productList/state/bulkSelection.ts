import {
  type ProductListSort,
  ProductListSortField,
} from '#screens/catalogue/productList/productListConditions.ts';
import {
  type ProductListQuery,
  productListQueryIdentity,
} from '#screens/catalogue/productList/productListQuery.ts';

export enum BulkSelectionScope {
  CHECKED_PRODUCTS = 'CHECKED_PRODUCTS',
  /** Every product that matches, on all pages, without a list of their ids. */
  ALL_MATCHING = 'ALL_MATCHING',
}

/** What the seller has chosen in the product list. It outlives paging and sorting. */
export type BulkSelection = {
  /** Tells the conditions that the list had. */
  readonly conditionsIdentity: string;
  readonly scope: BulkSelectionScope;
  /** In the order in which they were ticked. */
  readonly checkedProductIds: readonly number[];
  /** Where a range starts that is ticked with the shift key. */
  readonly rangeStartProductId: number | null;
};

export enum BulkSelectionBandForm {
  HIDDEN = 'hidden',
  QUIET = 'quiet',
  SELECTING = 'selecting',
}

export type BulkSelectionBandFacts = {
  readonly hasOperations: boolean;
  readonly isPhoneWidth: boolean;
  readonly isPhoneSelecting: boolean;
  readonly selectedCount: number;
};

export type PageCheckState = boolean | 'indeterminate';

export function emptyBulkSelectionFor({ conditions }: ProductListQuery): BulkSelection {
  return {
    conditionsIdentity: productListQueryIdentity({ conditions, sort: ANY_SORT }),
    scope: BulkSelectionScope.CHECKED_PRODUCTS,
    checkedProductIds: [],
    rangeStartProductId: null,
  };
}

/** A selection ends when the list gets other conditions. */
export function bulkSelectionFor(selection: BulkSelection, query: ProductListQuery): BulkSelection {
  const empty = emptyBulkSelectionFor(query);
  return selection.conditionsIdentity === empty.conditionsIdentity ? selection : empty;
}

export function toggleProductCheck(
  selection: BulkSelection,
  {
    productId,
    isRangeExtended,
    pageProductIds,
  }: {
    readonly productId: number;
    readonly isRangeExtended: boolean;
    readonly pageProductIds: readonly number[];
  },
): BulkSelection {
  if (!isProductCheckEditable(selection)) return selection;
  const { checkedProductIds, rangeStartProductId } = selection;
  const start = pageProductIds.indexOf(rangeStartProductId ?? Number.NaN);
  const end = pageProductIds.indexOf(productId);
  const isRange = isRangeExtended && start >= 0 && end >= 0;
  const affectedIds = isRange
    ? pageProductIds.slice(Math.min(start, end), Math.max(start, end) + 1)
    : [productId];
  return {
    ...selection,
    checkedProductIds: checkedProductIds.includes(productId)
      ? without(checkedProductIds, affectedIds)
      : withAlso(checkedProductIds, affectedIds),
    rangeStartProductId: productId,
  };
}

export function pageCheckStateOf(
  { checkedProductIds, scope }: BulkSelection,
  pageProductIds: readonly number[],
): PageCheckState {
  if (scope === BulkSelectionScope.ALL_MATCHING) return pageProductIds.length > 0;
  const checkedIds = new Set(checkedProductIds);
  const checkedCount = pageProductIds.filter((id) => checkedIds.has(id)).length;
  if (checkedCount === 0) return false;
  return checkedCount === pageProductIds.length || 'indeterminate';
}

export function togglePageCheck(
  selection: BulkSelection,
  pageProductIds: readonly number[],
): BulkSelection {
  if (!isProductCheckEditable(selection)) return selection;
  const { checkedProductIds } = selection;
  return {
    ...selection,
    checkedProductIds:
      pageCheckStateOf(selection, pageProductIds) === true
        ? without(checkedProductIds, pageProductIds)
        : withAlso(checkedProductIds, pageProductIds),
    rangeStartProductId: null,
  };
}

export function selectAllMatchingProducts(selection: BulkSelection): BulkSelection {
  return { ...clearBulkSelection(selection), scope: BulkSelectionScope.ALL_MATCHING };
}

export function clearBulkSelection({ conditionsIdentity }: BulkSelection): BulkSelection {
  return {
    conditionsIdentity,
    scope: BulkSelectionScope.CHECKED_PRODUCTS,
    checkedProductIds: [],
    rangeStartProductId: null,
  };
}

export function isProductChecked(
  { checkedProductIds, scope }: BulkSelection,
  productId: number,
): boolean {
  return scope === BulkSelectionScope.ALL_MATCHING || checkedProductIds.includes(productId);
}

export function isProductCheckEditable({ scope }: BulkSelection): boolean {
  return scope === BulkSelectionScope.CHECKED_PRODUCTS;
}

export function selectedProductCountOf(
  { checkedProductIds, scope }: BulkSelection,
  totalCount: number,
): number {
  return scope === BulkSelectionScope.ALL_MATCHING ? totalCount : checkedProductIds.length;
}

export function isSelectionCheckShown({
  hasOperations,
  isPhoneSelecting,
  isPhoneWidth,
}: BulkSelectionBandFacts): boolean {
  return hasOperations && (!isPhoneWidth || isPhoneSelecting);
}

export function bulkSelectionBandFormOf(facts: BulkSelectionBandFacts): BulkSelectionBandForm {
  if (!isSelectionCheckShown(facts)) return BulkSelectionBandForm.HIDDEN;
  return facts.isPhoneWidth || facts.selectedCount > 0
    ? BulkSelectionBandForm.SELECTING
    : BulkSelectionBandForm.QUIET;
}

const ANY_SORT: ProductListSort = {
  sortField: ProductListSortField.CREATED_AT,
  isDescending: false,
};

function withAlso(ids: readonly number[], added: readonly number[]): readonly number[] {
  return [...new Set([...ids, ...added])];
}

function without(ids: readonly number[], removed: readonly number[]): readonly number[] {
  const removedIds = new Set(removed);
  return ids.filter((id) => !removedIds.has(id));
}
