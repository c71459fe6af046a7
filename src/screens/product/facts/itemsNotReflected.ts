import { ContentItem } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { CONTENT_ITEM_LABELS } from '#screens/catalogue/product/productScreenWords.ts';
import { openPageNoticeOf } from './platformCardDisplay.ts';

/** What the marketplace would take over if the product were listed there anew. */
export function itemNamesNotReflectedOf(
  listingSetting: Pick<ListingSetting, 'listingPages'>,
): readonly string[] {
  const { itemsNotReflected = [] } = openPageNoticeOf(listingSetting, false) ?? {};
  return itemsNotReflected
    .filter((item) => item !== ContentItem.PRICE)
    .map((item) => CONTENT_ITEM_LABELS[item]);
}
