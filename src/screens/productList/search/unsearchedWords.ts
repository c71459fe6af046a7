import { createContext } from 'react';
import type { ProductListScreenState } from '#screens/catalogue/productList/productListScreenState.ts';

/**
 * Whether the search field holds words that the list hasn't been searched for. Apart from the list's
 * context, so that the first letter doesn't draw the whole table anew.
 */
export const UnsearchedWords = createContext(false);

export function hasUnsearchedWords({
  committedSearchWords,
  searchInput,
}: Pick<ProductListScreenState, 'committedSearchWords' | 'searchInput'>): boolean {
  return searchInput.trim() !== committedSearchWords.trim();
}
