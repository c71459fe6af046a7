import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** What the bulk operation screen refuses or leaves out. Retired numbers stay and are never reused. */
export const BulkOperationScreenErrorNumber = {
  BULK_LISTING_SPREADING_INCOMPLETE: {
    number: 'E-SCREEN-351',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readBulkListingSchedule: 1 回の件数（{productsPerScheduledTimeText}）と間隔（{schedulingIntervalMinutesText}）の片方だけが入っている。サーバの BulkListingSchedule も片方だけでは分けない',
    howToFix: 'お客様に、両方を入れるか、両方とも空にしてもらう',
    customerGuide: '「1 回の件数」と「間隔」は両方入れるか、両方とも空にしてください。',
  },
  BULK_LISTING_FIRST_TIME_MISSING: {
    number: 'E-SCREEN-352',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readBulkListingSchedule: 1 回の件数と間隔が入っているが、最初の時刻が空で、分け始める時刻が無い',
    howToFix: 'お客様に最初の時刻も入れてもらう。最初の時刻・1 回の件数・間隔はそろえて入れる',
    customerGuide: '「1 回の件数」と「間隔」を使うときは、「最初の時刻」も入力してください。',
  },
  BULK_LISTING_FIRST_TIME_UNREADABLE: {
    number: 'E-SCREEN-353',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readBulkListingSchedule: 最初の時刻の文字 {firstScheduledAtText} が日付と時刻でない。日時の欄の形「年-月-日T時:分」で読む',
    howToFix: 'お客様に日付と時刻を入れ直してもらう',
    customerGuide: '「最初の時刻」は日付と時刻で入力してください。',
  },
  BULK_LISTING_SPREADING_NOT_POSITIVE_WHOLE_NUMBER: {
    number: 'E-SCREEN-354',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readBulkListingSchedule: {fieldLabel} の文字 {enteredText} が 1 以上の整数でない（0 では分けられない）。読み方は readWholeNumberText（半角か全角の数字と 3 桁ごとのカンマだけ）',
    howToFix: 'お客様に 1 以上の数字を入れ直してもらう',
    customerGuide: '「1 回の件数」と「間隔」は 1 以上の数字で入力してください。',
  },
  BULK_LISTING_SPREADING_ABOVE_LIMIT: {
    number: 'E-SCREEN-355',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readBulkListingSchedule: {fieldLabel} の {enteredText} が上限 {upperLimit} を超える。上限は始める要求の products_per_scheduled_time（10000）と scheduling_interval_minutes（2147483647）の最大値',
    howToFix: 'お客様に小さい数を入れ直してもらう',
    customerGuide: '「1 回の件数」は 10000 件まで、「間隔」は小さい数にしてください。',
  },
  PRODUCT_WAITING_IN_OTHER_BULK_OPERATION: {
    number: 'E-SCREEN-356',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'confirmationOfItemsPlan: 選んだ商品のうち {productCount} 件が、ほかの一括操作で順番を待っている。サーバが外し、名前を products_waiting_in_other_bulk_operation で返した',
    howToFix: 'ほかの一括操作が終わってから、お客様に選び直してもらう',
    customerGuide:
      'ほかの一括操作が終わっていない商品は外します。終わってから、再度お試しください。',
  },
  NO_PLATFORM_CHOSEN: {
    number: 'E-SCREEN-357',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'canStartBulkOperation: 出品か取り下げのフリマが 1 つも選ばれていない（platform_codes が空になる）',
    howToFix: 'お客様にフリマを 1 つ以上選んでもらう。まとめて選ぶボタンでもよい',
    customerGuide: 'フリマを 1 つ以上選んでください。',
  },
  ADOPTION_PRODUCT_UNCHECKED: {
    number: 'E-SCREEN-358',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'setAsideUncheckedProductsOf: おすすめカテゴリを入れられる商品のうち {productCount} 件のチェックをお客様が外した。始めるときに対象から外し、カテゴリを入れない商品に数える',
    howToFix: 'Selvio の誤りではない。入れるときは、お客様にチェックを付け直してもらう',
    customerGuide: 'チェックを外した商品には、カテゴリを入れません。',
  },
  BULK_LISTING_FIRST_TIME_NOT_FUTURE: {
    number: 'E-SCREEN-359',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readBulkListingSchedule: 最初の時刻 {firstScheduledAtText}（日本時間）が、押した時刻以前。サーバは過ぎた時刻を断らずにすぐ出品するので、送っていない。窓を開いている間に過ぎることもある',
    howToFix: 'お客様に後の時刻を選んでもらう。すぐ出品するときは、最初の時刻を空にしてもらう',
    customerGuide: '「最初の時刻」は、今より後の日時を選んでください。',
  },
  BULK_OPERATION_STARTED_BEFORE: {
    number: 'E-SCREEN-360',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'useBulkStart: 同じ商品への同じ変更を、前に開いた窓で送ってあった。答えを受け取れなかったので、同じ creating_request_id で送り、サーバが is_already_started で答えた',
    howToFix:
      'Selvio の誤りではない。もう一度変えるときは、お客様に再度押してもらう（次は新しい一括操作になる）',
    customerGuide:
      'この変更は前に始めていたため、もう一度は行っていません。さらに変えるときは、再度押してください。',
  },
  BULK_OPERATION_PERHAPS_STARTED_IN_PART: {
    number: 'E-SCREEN-361',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'useBulkStart: 選んだ商品の一部に、同じ変更を送って答えを受け取れなかった。商品の組が違うのでサーバは同じ注文と分からず、送ると 2 回変わるかもしれないので、まだ送っていない',
    howToFix:
      'Selvio の誤りではない。お客様に商品の今の値を確かめてもらう。再度押すと新しい一括操作として始める',
    customerGuide:
      '選んだ商品の一部は、前に押したときに変わっているかもしれません。商品一覧で確かめてから、再度押してください。',
  },
  BULK_STOCK_SOLD_MEANWHILE: {
    number: 'E-SCREEN-362',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'useSalesWhileOpen: 在庫の数を指定する窓を開いた後に、対象の商品（{productNames}）が売れた。サーバは数を比べずに書くので、送ると売れた分がまた出品される。まだ送っていない',
    howToFix:
      'Selvio の誤りではない。お客様に今ある数を確かめてもらう。再度押すと、入力した数にする',
    customerGuide:
      '在庫の数を入力している間に売れた商品があります（{productNames}）。今ある数を確かめてから、再度押してください。',
  },
  BULK_STOCK_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-771',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readStockForm: 数の文字 {enteredText} が 0 以上の整数でない（空、ほかの文字、2147483647 を超える数）',
    howToFix: 'お客様に数字を入れ直してもらう',
    customerGuide: '在庫の数は数字で入力してください。',
  },
  BULK_STOCK_STEP_NOT_POSITIVE: {
    number: 'E-SCREEN-772',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readStockForm: 増やすか減らす方法で、数が 0。何も変えない操作は始めない（この方法の stock_quantity は 1 以上）',
    howToFix:
      'お客様に 1 以上を入れ直してもらう。在庫を 0 にするときは、数を決める方法を選んでもらう',
    customerGuide: '増やす数・減らす数は 1 以上で入力してください。',
  },
  BULK_TAG_NAME_TOO_LONG: {
    number: 'E-SCREEN-773',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readTagsAndMemoForm: 足すタグ {tagName} が {upperLimit} 文字を超える（絵文字は 1 文字と数える）。上限は商品の画面の MAX_TAG_NAME_LENGTH（サーバのタグの名前の長さ）',
    howToFix: 'お客様にタグの名前を縮めてもらう',
    customerGuide: 'タグの名前は 512 文字までで入力してください。',
  },
  BULK_TAG_IN_BOTH_LISTS: {
    number: 'E-SCREEN-774',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readTagsAndMemoForm: タグ {tagName} が、足すタグと外すタグの両方にある（サーバの引数の形に合わない）',
    howToFix: 'お客様にどちらかから消してもらう',
    customerGuide: '足すタグと外すタグに、同じタグは入れられません。',
  },
  BULK_NOTHING_TO_CHANGE: {
    number: 'E-SCREEN-775',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '{formName}: 変える項目が 1 つも入っていない（サーバの引数も 1 つ以上を求める）。タグとメモは足すタグ・外すタグ・メモのどれか、配送は 3 つの設定のどれか、価格は基準価格かフリマの価格',
    howToFix: 'お客様に変える項目を 1 つ以上入れてもらう',
    customerGuide: '変える項目を 1 つ以上入力してください。',
  },
  BULK_SHIPPING_METHOD_BLANK: {
    number: 'E-SCREEN-776',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '廃止: 配送方法を決めるのに、配送方法の欄が空だった。欄は選ぶ形に変わり、選ぶまでは知らせずに待つ',
    howToFix: '直す所は無い。この番号はもう出ない',
    customerGuide: '配送方法を入力してください。',
  },
  BULK_CATEGORY_BLANK: {
    number: 'E-SCREEN-777',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '廃止: カテゴリの番号の欄が空だった。欄はカテゴリを選ぶ形に変わり、選ぶまでは知らせずに待つ',
    howToFix: '直す所は無い。この番号はもう出ない',
    customerGuide: 'カテゴリの番号を入力してください。',
  },
  BULK_SINGLE_PLATFORM_NOT_CHOSEN: {
    number: 'E-SCREEN-778',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '{formName}: フリマを 1 つ選ぶ一括操作で、フリマが選ばれていない（platform_code が空になる）。カテゴリ・配送方法・おすすめカテゴリ・自動再出品は、値がフリマごとに違うので 1 つずつ変える',
    howToFix: 'お客様にフリマを 1 つ選んでもらう',
    customerGuide: 'フリマを 1 つ選んでください。',
  },
  BULK_PRICE_AMOUNT_UNREADABLE: {
    number: 'E-SCREEN-779',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readPriceForm: 「金額を指定」の文字 {enteredText} が 1 以上の整数でない（base_price_change.amount は 1 以上。価格は 0 円にできない）',
    howToFix: 'お客様に 1 以上の数字を入れ直してもらう',
    customerGuide: '金額は 1 以上の数字で入力してください。',
  },
  BULK_PRICE_ADJUSTMENT_UNREADABLE: {
    number: 'E-SCREEN-780',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'readPriceForm: 増減の値 {enteredText} を読めない。adjustment_value は整数部 7 桁・小数部 2 桁までで、下げるときは先頭に - を付ける。% は小数 2 桁まで、円は整数',
    howToFix: 'お客様に増減の値を入れ直してもらう',
    customerGuide:
      '増減の値は数字で入力してください（下げるときは先頭に - を付けます。円は整数です）。',
  },
  BULK_CATEGORY_OPTIONS_NONE: {
    number: 'E-SCREEN-791',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'listingFieldOptionsDisplayOf: 選んだフリマのカテゴリの選択肢が空で返った（サーバにそのフリマのカテゴリの表が無い）',
    howToFix: 'お客様に、カテゴリの表があるフリマを選んでもらう',
    customerGuide: '選んだフリマでは、カテゴリを一括で設定できません。',
  },
  BULK_SHIPPING_METHOD_OPTIONS_NONE: {
    number: 'E-SCREEN-792',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'listingFieldOptionsDisplayOf: 選んだフリマの配送方法の選択肢が空で返った（サーバにそのフリマの配送方法の表が無い）',
    howToFix: 'お客様に、配送方法の表があるフリマを選んでもらう',
    customerGuide: '選んだフリマでは、配送方法を一括で変更できません。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
