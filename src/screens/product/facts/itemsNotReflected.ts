import { hasClosingTime } from '#screens/catalogue/product/listingClosingNotices.ts';
import { ContentItem } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { CONTENT_ITEM_LABELS } from '#screens/catalogue/product/productScreenWords.ts';
import { openPageNoticeOf } from './platformCardDisplay.ts';

/** What the marketplace would take over if the product were listed there anew. */
export function itemNamesNotReflectedOf({
  listingPages,
  platformCode,
}: Pick<ListingSetting, 'listingPages' | 'platformCode'>): readonly string[] {
  const { itemsNotReflected = [] } = openPageNoticeOf({ listingPages }, false) ?? {};
  // An auction that refuses a new price is left to its bidders: its price line says so already.
  const isPriceTold = hasClosingTime(platformCode);
  return itemsNotReflected
    .filter((item) => item !== ContentItem.PRICE || !isPriceTold)
    .map((item) => CONTENT_ITEM_LABELS[item]);
}
