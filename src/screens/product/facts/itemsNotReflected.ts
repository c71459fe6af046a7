import { ContentItem } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { CONTENT_ITEM_LABELS } from '#screens/catalogue/product/productScreenWords.ts';
import { openPageNoticeOf } from './platformCardDisplay.ts';

type ListedSetting = Pick<ListingSetting, 'listingPages'>;

/** What the marketplace would take over if the product were listed there anew. */
export function itemNamesNotReflectedOf(listingSetting: ListedSetting): readonly string[] {
  return itemsRefusedBy(listingSetting)
    .filter((item) => item !== ContentItem.PRICE)
    .map((item) => CONTENT_ITEM_LABELS[item]);
}

/** The only price that a marketplace refuses is that of an auction for bids alone, where no change waits. */
export function isPriceLeftToBids(listingSetting: ListedSetting): boolean {
  return itemsRefusedBy(listingSetting).includes(ContentItem.PRICE);
}

const itemsRefusedBy = (listingSetting: ListedSetting): readonly ContentItem[] =>
  openPageNoticeOf(listingSetting, false)?.itemsNotReflected ?? [];
