import type { ProductListSort } from '#screens/catalogue/productList/productListConditions.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import { NEWEST_SORT_CHOICE_ID, PRODUCT_LIST_SORT_CHOICES } from '../state/productListWords.ts';

export const SORT_CHOICES = PRODUCT_LIST_SORT_CHOICES.map(({ choiceId, label }) => ({
  value: choiceId,
  label,
}));

export function sortChoiceIdOf({ sortField, isDescending }: ProductListSort): string {
  const choice = PRODUCT_LIST_SORT_CHOICES.find(
    ({ sort }) => sort.sortField === sortField && sort.isDescending === isDescending,
  );
  return choice?.choiceId ?? NEWEST_SORT_CHOICE_ID;
}

export function sortOfChoiceId(choiceId: string): ProductListSort {
  const choice = PRODUCT_LIST_SORT_CHOICES.find((one) => one.choiceId === choiceId);
  return choice?.sort ?? INITIAL_PRODUCT_LIST_SCREEN_STATE.sort;
}
