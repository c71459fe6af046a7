import { BulkOperationChoice } from '#screens/catalogue/bulkOperations/bulkOperationChoices.ts';

type TextByChoice = Readonly<Record<BulkOperationChoice, string>>;

/** In the band over the selected products. */
export const BULK_OPERATION_BUTTON_LABELS: TextByChoice = {
  START_LISTING: '出品',
  WITHDRAW: '出品の取り下げ',
  COPY_LISTING: '複製',
  RELIST: '再出品',
  SEND_COMMENT: 'コメント送信',
  RESCHEDULE: '予約時刻変更',
  SET_PRICE: '価格変更',
  SET_STOCK: '在庫変更',
  SET_CATEGORY: 'カテゴリ',
  SET_SHIPPING: '配送の設定',
  SET_SHIPPING_METHOD: '配送方法',
  SET_AUTO_RELIST: '自動再出品',
  ADOPT_SUGGESTED_CATEGORY: 'おすすめカテゴリ',
  SET_TAGS_AND_MEMO: 'タグ・メモ',
  TRASH: 'ゴミ箱',
  RESTORE_FROM_TRASH: '元に戻す',
  DELETE_FROM_TRASH: '削除',
};

export const BULK_OPERATION_WINDOW_TITLES: TextByChoice = {
  START_LISTING: '選んだ商品を出品',
  WITHDRAW: '選んだ商品の出品を取り下げる',
  COPY_LISTING: '選んだ商品を複製',
  RELIST: '選んだ商品を再出品',
  SEND_COMMENT: '選んだ商品にコメントを送信',
  RESCHEDULE: '選んだ商品の予約時刻を変更',
  SET_PRICE: '選んだ商品の価格を変更',
  SET_STOCK: '選んだ商品の在庫を変更',
  SET_CATEGORY: '選んだ商品のカテゴリを設定',
  SET_SHIPPING: '選んだ商品の配送の設定を変更',
  SET_SHIPPING_METHOD: '選んだ商品の配送方法を変更',
  SET_AUTO_RELIST: '選んだ商品の自動再出品を設定',
  ADOPT_SUGGESTED_CATEGORY: '選んだ商品におすすめカテゴリを入れる',
  SET_TAGS_AND_MEMO: '選んだ商品のタグ・メモを変更',
  TRASH: '選んだ商品をゴミ箱に入れる',
  RESTORE_FROM_TRASH: '選んだ商品を元に戻す',
  DELETE_FROM_TRASH: '選んだ商品を削除',
};

/** On the start button while it can't name a count. */
export const BULK_OPERATION_CONFIRM_LABELS: TextByChoice = {
  START_LISTING: '出品する',
  WITHDRAW: '取り下げる',
  COPY_LISTING: '複製する',
  RELIST: '再出品する',
  SEND_COMMENT: '送信する',
  RESCHEDULE: '変更する',
  SET_PRICE: '価格を変更する',
  SET_STOCK: '在庫を変更する',
  SET_CATEGORY: 'カテゴリを設定する',
  SET_SHIPPING: '配送を変更する',
  SET_SHIPPING_METHOD: '配送方法を変更する',
  SET_AUTO_RELIST: '設定する',
  ADOPT_SUGGESTED_CATEGORY: 'カテゴリを入れる',
  SET_TAGS_AND_MEMO: 'タグ・メモを変更する',
  TRASH: 'ゴミ箱に入れる',
  RESTORE_FROM_TRASH: '元に戻す',
  DELETE_FROM_TRASH: '削除する',
};

export const BULK_OPERATION_STARTED_TEXTS: TextByChoice = {
  START_LISTING: '出品を始めました。',
  WITHDRAW: '出品の取り下げを始めました。',
  COPY_LISTING: '複製を始めました。',
  RELIST: '再出品を始めました。',
  SEND_COMMENT: 'コメント送信を始めました。',
  RESCHEDULE: '予約時刻の変更を始めました。',
  SET_PRICE: '価格の変更を始めました。',
  SET_STOCK: '在庫の変更を始めました。',
  SET_CATEGORY: 'カテゴリの設定を始めました。',
  SET_SHIPPING: '配送の設定の変更を始めました。',
  SET_SHIPPING_METHOD: '配送方法の変更を始めました。',
  SET_AUTO_RELIST: '自動再出品の設定を始めました。',
  ADOPT_SUGGESTED_CATEGORY: 'おすすめカテゴリを入れ始めました。',
  SET_TAGS_AND_MEMO: 'タグ・メモの変更を始めました。',
  TRASH: 'ゴミ箱に入れ始めました。',
  RESTORE_FROM_TRASH: '元に戻し始めました。',
  DELETE_FROM_TRASH: '削除を始めました。',
};

export const LISTING_PLANNED_TEXT = '出品を予約しました。';

export const BULK_OPERATION_WINDOW_DESCRIPTIONS: Readonly<
  Partial<Record<BulkOperationChoice, string>>
> = {
  [BulkOperationChoice.WITHDRAW]:
    'チェックを入れたフリマの出品だけを取り下げます。ほかのフリマの出品はそのまま残ります。',
  [BulkOperationChoice.RESCHEDULE]:
    'チェックを入れたフリマの、出品を待っている予約の時刻をまとめて変えます。ほかのフリマの予約はそのまま残ります。',
  [BulkOperationChoice.SET_SHIPPING]:
    '「変えない」以外にした配送の設定だけを、選んだ商品に入れます。',
  [BulkOperationChoice.ADOPT_SUGGESTED_CATEGORY]:
    'カテゴリが空で、おすすめが出ている出品の設定に、おすすめの先頭のカテゴリを入れます。チェックを外した商品には入れません。',
  [BulkOperationChoice.SET_TAGS_AND_MEMO]:
    '選んだ商品のタグとメモを変えます。フリマには送りません。',
  [BulkOperationChoice.TRASH]:
    '選んだ商品をゴミ箱に入れます。商品はゴミ箱から元に戻せます。取り下げた出品は戻りません。出品の予定は戻りません。',
  [BulkOperationChoice.RESTORE_FROM_TRASH]:
    '元に戻した商品は出品されていない状態です。出品するには、商品の画面で「出品する」を押してください。',
  [BulkOperationChoice.DELETE_FROM_TRASH]:
    'ゴミ箱から削除します。この操作は元に戻せません。出品中のフリマがある商品などは削除しません。',
};

/** Over the marketplaces that the seller ticks. */
export const PLATFORM_CHOICE_GROUP_LABELS = {
  [BulkOperationChoice.START_LISTING]: '出品するフリマ',
  [BulkOperationChoice.WITHDRAW]: '取り下げるフリマ',
  [BulkOperationChoice.RELIST]: '再出品するフリマ',
  [BulkOperationChoice.RESCHEDULE]: '予約時刻を変えるフリマ',
} as const;

/** For operations that may end listings, though that is not what they are for. */
export const PAGE_ENDING_TEXTS: Readonly<Partial<Record<BulkOperationChoice, string>>> = {
  [BulkOperationChoice.TRASH]: '出品中の商品は、ゴミ箱に入れると、フリマの出品も終わります。',
  [BulkOperationChoice.SET_STOCK]: '在庫が 0 になった商品は、出品中のフリマの出品が終わります。',
};

/** Mercari Shops deletes a withdrawn product with its likes, so the seller confirms each. */
export const MERCARI_SHOPS_WITHDRAWAL_NOTE =
  'メルカリShopsの出品は、一括では取り下げられません。商品の画面から取り下げてください。';

/** Mercari Shops keeps a sold-out page. Elsewhere nothing is listed again by itself. */
export const MERCARI_SHOPS_RESTOCKING_NOTE =
  'メルカリShopsに残っている出品は、在庫を戻すと販売を再開します。';

/** On the button, and over the window. */
export const APPARENT_STOCK_LABEL = '見かけの在庫を種類ごとに入れる';

export const NAMELESS_PRODUCT_TEXT = '名前の無い商品';
