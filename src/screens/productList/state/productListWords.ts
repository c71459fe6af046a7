import { OUT_OF_STOCK_BADGE } from '#screens/catalogue/product/listingStandings.ts';
import {
  PlatformListingCondition,
  type ProductListSort,
  ProductListSortField,
  ProductListTab,
  ProductSearchScope,
  ProductStockCondition,
} from '#screens/catalogue/productList/productListConditions.ts';
import type { BadgeTone } from '#screens/kit/conditions/StatusBadge.tsx';
import { ProductMark } from './productMarks.ts';

export const PRODUCT_LIST_TITLE = '商品一覧';

export const PRODUCT_LIST_SEARCH_WORDS = {
  searchField: '検索',
  /** For a real keyboard. One on the screen has a search key. */
  searchFieldHint: '検索（Enter で探す）',
  tablist: '商品一覧のタブ',
  any: 'すべて',
  filterOpening: '絞り込み',
  filterSheetTitle: '絞り込みと並び替え',
  sortHeading: '並び替え',
  sortLine: '並び順',
  platformHeading: 'フリマごとの出品',
  stockPriceTagHeading: '在庫・価格・タグ',
  stockLine: '在庫',
  priceLine: '価格',
  tagLine: 'タグ',
  likeCountLine: 'いいね',
  likeCountSuffix: '件以上',
  searchScopeHeading: '検索する欄',
  searchScopeLine: '探す欄',
  clearAllConditions: '条件をすべて外す',
  clearAllTags: 'すべて外す',
  appliedConditionsLabel: '今の絞り込み',
  clearSearchText: '検索の文字を消す',
  closeSheet: '閉じる',
  unnamedTag: 'タグ',
  attentionHeading: '要対応',
  attentionLine: '要対応の商品',
  attentionOnly: '要対応だけ',
  attentionProductsLine: '商品の要対応',
  attentionOnlyShowing: '要対応だけを見る',
  displayHeading: '表示',
  platformPriceDisplayLine: 'フリマ別に価格表示',
  platformPickerName: 'フリマ',
  platformPickerAccessibleName: '出品中のフリマで絞り込み',
  allPlatforms: 'すべて',
  sortPickerAccessibleName: '並び順',
  topPickersLabel: '並び順とフリマ',
} as const;

export const PRODUCT_LIST_SELECTION_WORDS = {
  startSelecting: '選択',
  finishSelecting: 'やめる',
  clearSelection: '選択を外す',
  operationsLabel: '選んだ商品の操作',
  selectingHeadLabel: '選択中の商品',
  otherOperations: 'その他',
  otherOperationsTitle: 'その他の操作',
  chooseProductsFirst: '商品を選んでから押してください',
} as const;

export const PRODUCT_LIST_TABS: readonly {
  readonly tab: ProductListTab;
  readonly label: string;
}[] = [
  { tab: ProductListTab.ALL, label: 'すべて' },
  { tab: ProductListTab.UNLISTED, label: '未出品' },
  { tab: ProductListTab.RESERVED, label: '予約済み' },
  { tab: ProductListTab.ON_SALE, label: '販売中' },
  { tab: ProductListTab.OUT_OF_STOCK, label: OUT_OF_STOCK_BADGE.label },
  { tab: ProductListTab.TRASH, label: 'ゴミ箱' },
];

export const NEWEST_SORT_CHOICE_ID = 'newest';

export const PRODUCT_LIST_SORT_CHOICES: readonly {
  readonly choiceId: string;
  readonly label: string;
  readonly sort: ProductListSort;
}[] = [
  sortChoice(NEWEST_SORT_CHOICE_ID, '新着順', ProductListSortField.CREATED_AT, true),
  sortChoice('oldest', '古い順', ProductListSortField.CREATED_AT, false),
  sortChoice('price-descending', '価格が高い順', ProductListSortField.PRICE, true),
  sortChoice('price-ascending', '価格が安い順', ProductListSortField.PRICE, false),
  sortChoice('stock-descending', '在庫が多い順', ProductListSortField.TOTAL_STOCK, true),
  sortChoice('stock-ascending', '在庫が少ない順', ProductListSortField.TOTAL_STOCK, false),
  sortChoice('updated', '最近更新した順', ProductListSortField.UPDATED_AT, true),
  sortChoice('name-ascending', '商品名順', ProductListSortField.NAME, false),
  sortChoice('name-descending', '商品名の逆順', ProductListSortField.NAME, true),
  sortChoice('likes-descending', 'いいね順', ProductListSortField.LIKE_COUNT, true),
];

export const SEARCH_SCOPE_LABELS: Readonly<Record<ProductSearchScope, string>> = {
  [ProductSearchScope.ALL]: 'すべて',
  [ProductSearchScope.NAME]: '商品名',
  [ProductSearchScope.DESCRIPTION]: '説明',
  [ProductSearchScope.MEMO]: 'メモ',
  [ProductSearchScope.SKU_JAN]: 'SKU・JAN',
};

export const STOCK_CONDITION_LABELS: Readonly<Record<ProductStockCondition, string>> = {
  [ProductStockCondition.IN_STOCK]: '在庫あり',
  [ProductStockCondition.OUT_OF_STOCK]: '在庫なし',
};

export const PLATFORM_CONDITION_LABELS: Readonly<Record<PlatformListingCondition, string>> = {
  [PlatformListingCondition.LISTED]: '出品中',
  [PlatformListingCondition.NOT_LISTED]: '出品していない',
};
export const ANY_PLATFORM_CONDITION_LABEL = '問わない';

export const PRODUCT_MARK_BADGES: Readonly<
  Record<ProductMark, { readonly label: string; readonly tone: BadgeTone }>
> = {
  [ProductMark.LISTING_MISSED]: { label: '出品もれ', tone: 'warning' },
  [ProductMark.AI_GENERATION_RUNNING]: { label: 'AIが商品情報を生成しています', tone: 'info' },
  [ProductMark.AI_GENERATION_FAILED]: { label: 'AI推論に失敗しました', tone: 'danger' },
};

export const PHOTO_UPLOAD_GUIDE_LABEL = '写真を上げる';
export const IMPORT_GUIDE_LABEL = '出品を取り込む';
export const SELECT_PAGE_CARD_LABEL = 'このページを全部選ぶ';
export const UNSELECTED_PLATFORM_LISTINGS_HINT_LABEL = '利用していないフリマの出品';

function sortChoice(
  choiceId: string,
  label: string,
  sortField: ProductListSortField,
  isDescending: boolean,
) {
  return { choiceId, label, sort: { sortField, isDescending } };
}
