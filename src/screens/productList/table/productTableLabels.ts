export const TABLE_COLUMN_LABELS = {
  coverImage: '画像',
  name: '商品名',
  platformMarks: 'フリマ',
  totalStock: '在庫',
  sku: 'SKU',
  reaction: '反応',
  productState: '状態',
} as const;

export const PLATFORM_MARK_LIST_LABEL = 'フリマごとの出品の状態';

export const CARD_COLUMN_LABELS = {
  photo: '写真',
  title: '商品名',
  figures: '価格と在庫',
  marks: PLATFORM_MARK_LIST_LABEL,
  note: '手を打つこと',
} as const;

export const PLATFORM_PRICE_LINES_LABEL = 'フリマ別の価格';
export const PRICE_BY_VARIATION_TEXT = '種類ごと';
export const CLEAR_ALL_CONDITIONS_LABEL = '条件をすべて外す';
