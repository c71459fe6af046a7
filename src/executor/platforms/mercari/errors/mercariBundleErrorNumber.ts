import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const PROGRAM_FAULT = {
  category: ErrorCategory.CALLER_MISTAKE,
  customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
} as const;

export const MercariBundleErrorNumber = {
  NOTICE_LIST_POSITION_EMPTY: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-180',
    whatHappened: 'お知らせの一覧の続きの位置が空の文字',
    howToFix: '最初のページは null、続きは前のページで返された空でない位置を渡す',
  },
  BUNDLE_REQUEST_ID_EMPTY: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-181',
    whatHappened: '{functionName} に渡されたまとめ買いの依頼の ID が空の文字',
    howToFix: 'お知らせから読んだ依頼の ID を変えずに渡す',
  },
  BUNDLE_ACCEPT_PRICE_NOT_POSITIVE_INTEGER: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-182',
    whatHappened: 'まとめ買いを受ける価格 {price} が 1 以上の整数でない',
    howToFix: '円の整数を渡す',
  },
  BUNDLE_ACCEPT_SHIPPING_ORIGIN_UNKNOWN: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-183',
    whatHappened: 'まとめ買いの発送元の地域 {originPrefecture} が、メルカリの地域の表に無い',
    howToFix: '都道府県か UNDECIDED を渡す。INHERIT は、サーバが渡す前に上の設定で決める',
  },
  BUNDLE_ACCEPT_SHIPPING_METHOD_EMPTY: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-184',
    whatHappened: 'まとめ買いの配送方法が空の文字',
    howToFix: 'メルカリの配送方法の番号を渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
