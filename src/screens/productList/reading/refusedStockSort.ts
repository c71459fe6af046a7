import {
  type ProductListSort,
  ProductListSortField,
} from '#screens/catalogue/productList/productListConditions.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfEntry, ProductListScreenErrorNumber } from '../state/errors.ts';

export const STOCK_SORT_REFUSED_NOTICE = noticeOfEntry(
  ProductListScreenErrorNumber.STOCK_SORT_REFUSED,
);

/** A server that can't sort by stock calls the request malformed. Null when nothing is to be replaced. */
export function sortReplacingRefusedSort(
  answer: ServerAnswer,
  { sortField }: ProductListSort,
): ProductListSort | null {
  const isStockSortRefused =
    sortField === ProductListSortField.TOTAL_STOCK &&
    answer.kind === ServerAnswerKind.MALFORMED &&
    answer.malformedParameters.includes('sort_field');
  return isStockSortRefused ? INITIAL_PRODUCT_LIST_SCREEN_STATE.sort : null;
}
