import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const ProductListScreenErrorNumber = {
  PRICE_FILTER_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-301',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'commitPriceFilter で、価格の絞り込みの文字「{enteredText}」を 0 以上の整数として読めなかった',
    howToFix: '欄に数字だけを入れてもらう',
    customerGuide: '価格は数字で入力してください。',
  },
  PRICE_FILTER_REVERSED: {
    number: 'E-SCREEN-302',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'commitPriceFilter で、下の端 {lowestPrice} 円が上の端 {highestPrice} 円より大きかった',
    howToFix: 'どちらかの金額を直してもらう。端を入れ替えない',
    customerGuide: '「円以上」は「円以下」より小さい金額にしてください。',
  },
  PRICE_FILTER_ABOVE_LIMIT: {
    number: 'E-SCREEN-303',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: 'commitPriceFilter で、文字「{enteredText}」が 2147483647 円を超えた',
    howToFix: '小さい金額を入れてもらう',
    customerGuide: '価格が大きすぎます。小さい金額にしてください。',
  },
  LIKE_COUNT_FILTER_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-341',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'commitMinimumLikeCount で、いいねの数の文字「{enteredText}」を 0 以上の整数として読めなかった',
    howToFix: '欄に数字だけを入れてもらう',
    customerGuide: 'いいねの数は数字で入力してください。',
  },
  LIKE_COUNT_FILTER_ABOVE_LIMIT: {
    number: 'E-SCREEN-342',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: 'commitMinimumLikeCount で、文字「{enteredText}」が 2147483647 を超えた',
    howToFix: '小さい数を入れてもらう',
    customerGuide: 'いいねの数が大きすぎます。小さい数にしてください。',
  },
  STOCK_SORT_REFUSED: {
    number: 'E-SCREEN-311',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'sortReplacingRefusedSort で、在庫の順（sort_field=TOTAL_STOCK）の読みをサーバが形の誤り（E-API-001、sort_field）として断った',
    howToFix: '在庫の順を知る版のサーバにつなぐ。画面は新着順に戻して読み直す',
    customerGuide:
      '在庫の順は現在ご利用いただけないため、新着順で表示しています。時間をおいてから、再度並び順を選択してください。',
  },
} as const satisfies Readonly<Record<string, ErrorNumberEntry>>;

export const DuplicateProductPairScreenErrorNumber = {
  DUPLICATE_PRODUCT_PAIRS_NOT_READ: {
    number: 'E-SCREEN-931',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'readEveryDuplicateProductPair で、組の読み（GET api/duplicate-product-pairs/）の答えが {answerKind} だった',
    howToFix: '「もう一度」で読み直す。0 組とは出さない',
    customerGuide:
      '同じ品物かもしれない商品を確かめられませんでした。時間をおいてから、再度お試しください。',
  },
  MERGE_BLOCKED_BY_STOCKS_DIFFER: blocked(
    'E-SCREEN-932',
    '2 つの商品の在庫が違う（STOCKS_DIFFER）',
    '在庫が違うため、1 つにできません。商品を開いて在庫をご確認ください。',
  ),
  MERGE_BLOCKED_BY_BOTH_ON_SALE_ON_SAME_ACCOUNT: blocked(
    'E-SCREEN-933',
    '両方の商品に、同じアカウントで出品中のページがある（BOTH_ON_SALE_ON_SAME_ACCOUNT）',
    '同じフリマに両方が出品中のため、1 つにできません。',
  ),
  MERGE_BLOCKED_BY_LISTING_PAGE_HAS_SALES: blocked(
    'E-SCREEN-934',
    '移すページに、在庫を戻していない売れた記録がある（LISTING_PAGE_HAS_SALES）',
    '売れた記録のある出品があるため、1 つにできません。商品の画面の「別の商品に紐付け直す」から移してください。',
  ),
  MERGE_BLOCKED_BY_VARIATION_CHOICE_REQUIRED: blocked(
    'E-SCREEN-935',
    '商品か移すページに、種類が 2 つ以上ある（VARIATION_CHOICE_REQUIRED）',
    '種類のある商品のため、1 つにできません。商品の画面の「別の商品に紐付け直す」から移してください。',
  ),
  MERGE_BLOCKED_BY_BUNDLE_PRODUCT: blocked(
    'E-SCREEN-936',
    'まとめ商品が関わる（BUNDLE_PRODUCT）',
    'まとめ商品が関わるため、1 つにできません。',
  ),
  MERGE_BLOCKED_BY_LISTING_IN_PROGRESS: blocked(
    'E-SCREEN-937',
    '商品が出品の処理中（LISTING_IN_PROGRESS）',
    '出品の処理中のため、1 つにできません。時間をおいてから、再度ご確認ください。',
  ),
  MERGE_BLOCKED_BY_ACCOUNT_CANNOT_SELL: blocked(
    'E-SCREEN-938',
    '移すページのアカウントが今は売れない。利用するフリマから外れたなど（ACCOUNT_CANNOT_SELL）',
    '今は出品できないフリマの出品があるため、1 つにできません。設定をご確認ください。',
  ),
  MERGE_BLOCKED_BY_SEVERAL_LISTING_PAGES_TO_MOVE: blocked(
    'E-SCREEN-940',
    '移すページが 2 つ以上ある。紐付け直しはページごとなので、途中で売れると 2 つの商品が食い違う（SEVERAL_LISTING_PAGES_TO_MOVE）',
    '2 つ以上のフリマの出品を移すため、1 つにできません。商品の画面の「別の商品に紐付け直す」から移してください。',
  ),
  MERGE_BLOCKED_BY_CONDITIONS_DIFFER: blocked(
    'E-SCREEN-941',
    'ページを移すのに、2 つの商品の状態が違う。状態は商品に 1 つなので、移したページの状態が変わる（CONDITIONS_DIFFER）',
    '商品の状態が違うため、1 つにできません。商品を開いて、商品の状態をそろえてください。',
  ),
  MERGE_BLOCKED_BY_PRICES_DIFFER_WITHOUT_PLATFORM_PRICE: blocked(
    'E-SCREEN-942',
    'ページを移すのに、「フリマ別価格を使う」がオフで、価格が違う。移したページの価格が変わる（PRICES_DIFFER_WITHOUT_PLATFORM_PRICE）',
    '価格が違うため、1 つにできません。価格をそろえるか、設定で「フリマ別価格を使う」をオンにしてください。',
  ),
  MERGE_BLOCKED_BY_PAGE_SYNC_IN_PROGRESS: blocked(
    'E-SCREEN-943',
    '移すページの内容を送っている途中。その結果が、送った内容の記録を後から上書きする（PAGE_SYNC_IN_PROGRESS）',
    '出品の内容を送っている途中のため、1 つにできません。時間をおいてから、再度ご確認ください。',
  ),
  MERGE_BLOCKED_BY_IMAGES_UNLIKE_SENT: blocked(
    'E-SCREEN-944',
    '移すページに、まだ送っていない写真の変更がある。写真は商品に 1 組なので、残す商品の写真が送られる（IMAGES_UNLIKE_SENT）',
    '写真の変更がまだフリマに送られていないため、1 つにできません。送り終わるまで時間をおいてから、再度ご確認ください。',
  ),
  MERGING_ANSWER_UNEXPECTED: {
    number: 'E-SCREEN-939',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'nextMergingStepOf で、1 つにする手順の答えが約束と違った（{detail}）',
    howToFix:
      '答えは、移すページの順に紐付け直しを 1 つずつ、その後にゴミ箱へ入れる答えを 1 つ渡す',
    customerGuide:
      '1 つにできませんでした。再度ご確認ください。解決しない場合は、エラー番号（E-SCREEN-939）を添えてお問い合わせください。',
  },
} as const satisfies Readonly<Record<string, ErrorNumberEntry>>;

export function noticeOfEntry({
  customerGuide,
  number,
}: Pick<ErrorNumberEntry, 'customerGuide' | 'number'>): CustomerNotice {
  return { text: customerGuide, errorNumber: number };
}

function blocked(
  number: ErrorNumberEntry['number'],
  reason: string,
  customerGuide: string,
): ErrorNumberEntry {
  return {
    number,
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: `mergeChoiceOffersOf で、1 つにできない向きを出した。${reason}`,
    howToFix: '案内のとおりに売り手が直す。決めるのはサーバなので、画面では避けない',
    customerGuide,
  };
}
