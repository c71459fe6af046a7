import { BULK_OPERATION_GUIDE } from '#executor/jobs/errors/jobCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const BulkOperationJobErrorNumber = {
  BULK_OPERATION_ITEM_SENDING_REFUSED: {
    number: 'E-JOB-150',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '一括操作 {bulkOperationId} の明細を、サーバが {serverErrorNumber} で断った（お客様の明細でない、この口では送らない種類など、送り直しても同じ断り）。この一括操作は、次に起動するまで送らない',
    howToFix:
      'サーバの「途中の一括操作」の答えで 1 件ずつ送るとした種類と、明細を送る口が受ける種類が合っているかと、残りの明細の答えにほかのお客様の明細が混ざっていないかを確かめる',
    customerGuide: BULK_OPERATION_GUIDE,
  },
  BULK_PRICE_CHANGE_PARAMETERS_UNREADABLE: {
    number: 'E-JOB-151',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '一括の価格変更 {bulkOperationId} の指定の {fieldName} が、端末の読めない形（{seenValueText}）だった。この一括操作の明細は、次に起動するまで送らない',
    howToFix: 'サーバの指定の書き方と、端末の読み方（readBulkPriceChangeParameters）を合わせる',
    customerGuide: BULK_OPERATION_GUIDE,
  },
  BULK_PRICE_CHANGE_PRODUCT_ABSENT: {
    number: 'E-JOB-152',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '廃止: 一括の価格変更 {bulkOperationId} の明細 {bulkOperationItemId} の商品 {productId} が無かった。今は価格の変更を添えずに送り、サーバが飛ばす',
    howToFix: '廃止: もう出ない。この番号は使い回さない',
    customerGuide: BULK_OPERATION_GUIDE,
  },
  BULK_PRICE_CHANGE_ITEM_WITHOUT_PRODUCT: {
    number: 'E-JOB-153',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '廃止: 一括の価格変更 {bulkOperationId} の明細 {bulkOperationItemId} に商品が無かった。今は価格の変更を添えずに送り、サーバが飛ばす',
    howToFix: '廃止: もう出ない。この番号は使い回さない',
    customerGuide: BULK_OPERATION_GUIDE,
  },
  BULK_PRICE_CHANGE_NOT_SETTLED: {
    number: 'E-JOB-154',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '一括の価格変更 {bulkOperationId} の明細 {bulkOperationItemId} を、商品を読み直し価格を計算し直して {attemptCount} 回送ったが、書くときには価格が変わっていたとサーバが断り続けた。この回は残したまま、次の明細に進んだ',
    howToFix:
      '15 秒後の次の回に、読み直してまた送る。続くときは、ほかの PC やスマホが商品の価格を変え続けていないかと、端末の読む価格とサーバの比べる価格が食い違っていないかを調べる',
    customerGuide:
      '未確定: お客様の画面の文は、一括操作の進み具合の帯を作る段で決める。しばらくすると、Selvio が同じ商品をもう一度読み直して価格を変えるので、お客様の操作は要らない。続くと問い合わせを受けたら、ほかの PC やスマホで同じ商品の価格を変え続けていないかを聞き、エラー番号と起きた日時を聞いて開発に渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
