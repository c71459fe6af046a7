import { AttentionKind } from '../attentions/attentionKinds.ts';
import type { Attention } from '../product/productDetail.ts';
import { ProductListSortField, ProductListTab } from './productListConditions.ts';
import type { ProductListQuery } from './productListQuery.ts';

// What waits for the seller comes with any page of the product list, so the smallest is read.
export const SELLER_ATTENTION_READING_QUERY: ProductListQuery = {
  conditions: {
    tab: ProductListTab.ALL,
    platformConditions: {},
    search: null,
    priceFilter: null,
    tagId: null,
    stockCondition: null,
  },
  sort: { sortField: ProductListSortField.CREATED_AT, isDescending: true },
};
export const SELLER_ATTENTION_READING_PAGING = { offset: 0, limit: 1 } as const;

/** On which the main PC is logged out, and has something to do. */
export function loginWaitingAccountIdsOf(
  sellerAttentions: readonly Pick<Attention, 'kind' | 'platformAccountId'>[] | undefined,
): ReadonlySet<number> {
  const waiting = sellerAttentions?.filter(({ kind }) => kind === AttentionKind.WAITING_FOR_LOGIN);
  return new Set(waiting?.flatMap(({ platformAccountId }) => platformAccountId ?? []));
}
