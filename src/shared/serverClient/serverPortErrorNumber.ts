import {
  ErrorCategory,
  type ErrorNumberEntry,
  SelvioError,
  UNCONFIRMED_GUIDE_PREFIX,
} from '#shared/errors/numberedError.ts';

/** A report that did not reach the server and is to be sent again. */
export class ServerReportUndeliveredError extends SelvioError {
  override readonly name: string = 'ServerReportUndeliveredError';
}

export const ServerPortErrorNumber = {
  SERVER_ANSWER_NOT_MATCHING_CONTRACT: callerMistake(
    'E-SERVERPORT-001',
    'サーバの答え（操作 {operationId}、HTTP {httpStatus}）が約束の形でない: {mismatch}',
    'サーバと端末の約束の版を見比べ、食い違う方を直す',
  ),
  TERMINAL_ID_NOT_SERVER_ID: callerMistake(
    'E-SERVERPORT-002',
    '操作 {operationId} の {idName}「{terminalId}」が、サーバの ID（1 以上の整数）でない',
    'サーバの答えから terminalIdOf で作った ID を渡す',
  ),
  REPORT_NOT_ACCEPTED_BY_ENDPOINT: undeliveredReport(
    'E-SERVERPORT-003',
    '操作 {operationId} の受け口が、{reportShape} の報告を受けない',
    '報告の形と受け口の約束を見比べる。報告は残し、次の回に送り直す',
  ),
  SALES_LIST_READ_END_NOT_DELIVERED: undeliveredReport(
    'E-SERVERPORT-004',
    '売れた一覧の読みの終わり（操作 {operationId}、{endKind}、アカウント {platformAccountId}、一覧 {listKind}）を {attemptCount} 回送ったが届かなかった（最後の答え {lastAnswer}）',
    'サーバにつながるかを確かめる。次の回の読みが送り直す',
  ),
  JOB_KIND_NOT_PAGE_SYNC_CLAIM: callerMistake(
    'E-SERVERPORT-005',
    'ページの同期のやることを、同期でない仕事の種類で取ろうとした',
    '守る側か売る側の、ページの同期の仕事の種類を渡す',
  ),
  SALE_CONFIRMATION_REPORT_NOT_DELIVERED: undeliveredReport(
    'E-SERVERPORT-006',
    '売れた商品の確認の結果がサーバに届かなかった',
    'サーバにつながるかを確かめる。やることのリースが切れた後に、もう一度取って確かめる',
  ),

  SCREEN_ANSWER_NOT_MATCHING_CONTRACT: callerMistake(
    'E-SERVERPORT-101',
    '画面の操作へのサーバの答え（操作 {operationId}、HTTP {httpStatus}）が約束の形でない: {mismatch}',
    'サーバと端末の約束の版を見比べ、食い違う方を直す',
  ),
  SERVER_BASE_URL_NOT_SET: callerMistake(
    'E-SERVERPORT-102',
    'Selvio のサーバの URL が決まっていない',
    'SELVIO_API_BASE_URL にサーバの URL を付けて起動する',
  ),
  SERVER_BASE_URL_MALFORMED: callerMistake(
    'E-SERVERPORT-103',
    'Selvio のサーバの URL が http:// か https:// で始まる URL でない',
    'SELVIO_API_BASE_URL を正しい URL にして起動する',
  ),
  SERVER_CONTRACT_NOT_DECLARED: callerMistake(
    'E-SERVERPORT-105',
    'つないだサーバが、この端末と話せる約束の版を名乗らない',
    'SELVIO_API_BASE_URL を、約束の版を名乗るサーバの URL にして起動する',
  ),

  BULK_LISTING_FIRST_SCHEDULED_AT_NOT_TIME: callerMistake(
    'E-SERVERPORT-201',
    '一括の出品の、最初の商品を出品する日時が日時でない',
    '日時として読める値だけを渡す',
  ),
  PRODUCT_LISTING_SCHEDULED_AT_NOT_TIME: {
    ...callerMistake(
      'E-SERVERPORT-202',
      '商品を出品する日時が日時でない',
      '日時として読める値だけを渡す',
    ),
    customerGuide: `${UNCONFIRMED_GUIDE_PREFIX}商品の画面に「出品する日時をご確認ください」とこのエラー番号を出す`,
  },

  IMPORT_DETAILS_IMAGE_COUNT_OUT_OF_RANGE: callerMistake(
    'E-SERVERPORT-400',
    '取り込む商品の写真が 1 枚から 20 枚でない',
    '写真を 1 枚から 20 枚にして報告する',
  ),
  INBOX_READ_POSITIONS_EMPTY: callerMistake(
    'E-SERVERPORT-500',
    '受信箱をどこまで読んだかの報告に、位置が 1 つも無い',
    '位置があるときだけ報告する',
  ),
  INBOX_READ_POSITION_LIST_KIND_REPEATED: callerMistake(
    'E-SERVERPORT-501',
    '受信箱をどこまで読んだかの報告に、同じ一覧の種類が 2 度ある',
    '一覧の種類ごとに位置を 1 つにして報告する',
  ),
  SETTLEMENT_IMPORT_BODY_REFUSED_BEFORE_SERVER: undeliveredReport(
    'E-SERVERPORT-601',
    '売上の明細の報告を、サーバの手前の受け手が大きすぎると断った（HTTP 413）',
    '同じ報告は送り直さない。1 度に送る明細を減らす',
  ),
  CATEGORY_INFERENCE_TARGET_INPUT_NOT_MATCHING_KIND: callerMistake(
    'E-SERVERPORT-631',
    'カテゴリの推測の種類 {categoryInferenceKind} に、出品の設定 {listingSettingId} の材料（写真 {imagePathCount} 枚、タイトル {hasTitle}）が合わない',
    'サーバが推測の種類に合う材料を答えているかを見る',
  ),
  LEASE_EXTENSION_ENDPOINT_ABSENT: callerMistake(
    'E-SERVERPORT-750',
    'やることの種類 {taskKind}（{taskId}）には、リースを延ばす受け口が無い',
    'リースを延ばせる種類のやることだけを延ばす',
  ),

  UNKNOWN_ATTENTION_KIND: callerMistake(
    'E-SERVERPORT-801',
    'サーバの答えに、この版の知らない注意の種類がある',
    '注意の種類の表に加える',
  ),
  UNKNOWN_NEEDS_SETTING_TEXT: callerMistake(
    'E-SERVERPORT-802',
    'サーバの答えに、この版の知らない「設定が必要」の種類か理由がある',
    '「設定が必要」の表に加える',
  ),
  UNKNOWN_BULK_OPERATION_KIND: callerMistake(
    'E-SERVERPORT-811',
    '操作 {operationId} の答えに、この版の知らない一括操作の種類「{serverOperationKindText}」がある',
    '一括操作の種類の表に加える',
  ),
  PRODUCT_DETAIL_NOT_MATCHING_PRODUCT_VIEW: callerMistake(
    'E-SERVERPORT-821',
    '商品の詳細の答えに出てくる出品スイッチかフリマが、同じ答えの商品の表示に無い',
    'サーバの商品の詳細の答えを直す',
  ),
  BULK_PAGE_ENDING_NOT_CONFIRMED: callerMistake(
    'E-SERVERPORT-831',
    '出品を終える一括操作を、確かめないまま送ろうとした',
    'お客様に確かめてから送る',
  ),
  BULK_STOCK_QUANTITY_OUT_OF_RANGE: callerMistake(
    'E-SERVERPORT-832',
    '一括で変える在庫の数が、決めた範囲に無い',
    '画面の入力の検査を通った数だけを渡す',
  ),
  BULK_SHIPPING_METHOD_VALUE_BLANK: callerMistake(
    'E-SERVERPORT-833',
    '一括で変える配送の方法が空である',
    '選んだ方法だけを渡す',
  ),
  BULK_SHIPPING_SETTINGS_EMPTY: callerMistake(
    'E-SERVERPORT-834',
    '一括で変える配送の設定が 1 つも無い',
    '変える設定があるときだけ送る',
  ),
  BULK_TAG_NAME_IN_BOTH_LISTS: callerMistake(
    'E-SERVERPORT-835',
    '一括で付けるタグと外すタグに、同じ名前がある',
    '同じ名前は片方だけに入れる',
  ),
  BULK_TAGS_AND_MEMO_NOTHING_TO_CHANGE: callerMistake(
    'E-SERVERPORT-836',
    'タグとメモの一括の変更に、変えるものが無い',
    '変えるものがあるときだけ送る',
  ),
  TAX_CSV_LINE_SETTING_NOT_SENDABLE: callerMistake(
    'E-SERVERPORT-837',
    '税の CSV の行の設定（{journalLineRole}、{nameKind}）を送れる形にできない',
    '画面の入力の検査を通った設定だけを渡す',
  ),
} as const satisfies Record<string, ErrorNumberEntry>;

type ErrorNumber = ErrorNumberEntry['number'];

function callerMistake(
  number: ErrorNumber,
  whatHappened: string,
  howToFix: string,
): ErrorNumberEntry {
  return {
    number,
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened,
    howToFix,
    customerGuide: `${UNCONFIRMED_GUIDE_PREFIX}お客様の画面には出さない（端末の仕事が記録に残し、次の回にやり直す）。Selvio のプログラムの食い違いなので、お客様に直してもらうことは無い。「出品や取り下げが進まない」と問い合わせを受けたら、エラー番号と起きた日時と Selvio の版を聞いて開発に渡す`,
  };
}

function undeliveredReport(
  number: ErrorNumber,
  whatHappened: string,
  howToFix: string,
): ErrorNumberEntry {
  return {
    number,
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened,
    howToFix,
    customerGuide: `${UNCONFIRMED_GUIDE_PREFIX}お客様の画面には出さない（サーバに届けなかった報告は、やることのリースが切れた後にサーバが取り直させる）。「取り下げや在庫の反映が遅れる」と問い合わせを受けたら、エラー番号と起きた日時と Selvio の版を聞いて開発に渡す`,
  };
}
