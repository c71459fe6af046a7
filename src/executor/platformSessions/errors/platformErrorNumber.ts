import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import {
  CHANGED_PAGE_CUSTOMER_GUIDE,
  PROGRAM_FAULT_CUSTOMER_GUIDE,
} from './adapterCustomerGuides.ts';

const WAITING_CUSTOMER_GUIDE =
  '未確定: お客様の画面の文は、フリマの操作の失敗を画面に出す段で決める。時間をおくと直ることが多く、Selvio がやり直す。続くと問い合わせを受けたら、通信の具合と、そのフリマの画面が開けるかを確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す';

/** The answers of every marketplace that no row of its triage table tells. */
export const PlatformErrorNumber = {
  RESPONSE_NOT_KNOWN: {
    number: 'E-PLATFORM-001',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened: 'フリマの失敗の応答が、知っている失敗のどれにも当たらない',
    howToFix: '記録の応答の手がかりを見て、フリマの失敗の表に行を足す',
    customerGuide: CHANGED_PAGE_CUSTOMER_GUIDE,
  },
  CONNECTION_FAILED: {
    number: 'E-PLATFORM-002',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'フリマにつながらなかった',
    howToFix: '通信の具合を確かめて、時間をおいてからやり直す',
    customerGuide: WAITING_CUSTOMER_GUIDE,
  },
  TIMED_OUT: {
    number: 'E-PLATFORM-003',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'フリマの応答が時間内に返らなかった',
    howToFix: '時間をおいてからやり直す。書き込みの要求は、フリマに届いたかを先に確かめる',
    customerGuide: WAITING_CUSTOMER_GUIDE,
  },
  RATE_LIMITED: {
    number: 'E-PLATFORM-040',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'フリマが呼び出しの上限（HTTP 429）を返した',
    howToFix: '送信を止めている間が過ぎてからやり直す',
    customerGuide: WAITING_CUSTOMER_GUIDE,
  },
  HELD_FOR_RATE_LIMIT: {
    number: 'E-PLATFORM-041',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '呼び出しの上限のために送信を止めているので、要求をフリマに送らなかった',
    howToFix: '送信を止めている間が過ぎてからやり直す',
    customerGuide: WAITING_CUSTOMER_GUIDE,
  },
  CREDENTIALS_NOT_READ: {
    number: 'E-PLATFORM-042',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'フリマのページからログインの鍵を読めず、要求を送らなかった',
    howToFix: 'フリマにログインし直してもらう',
    customerGuide:
      '未確定: お客様の画面の文は、フリマの操作の失敗を画面に出す段で決める。そのフリマに Selvio で再ログインしてもらい、続くと問い合わせを受けたら、エラー番号と起きた日時を聞いて開発に渡す',
  },
  NO_LONGER_TO_SEND: {
    number: 'E-PLATFORM-043',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '順番が来たときに、まだ送るべきだと確かめられなかったので、要求をフリマに送らなかった',
    howToFix: 'サーバが仕事を出し直すのを待つ',
    customerGuide: WAITING_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const AdapterErrorNumber = {
  RESPONSE_CHANGED: {
    number: 'E-ADAPTER-001',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened: 'フリマの成功の応答の本文を、決めた形で読めない',
    howToFix: '記録の応答の手がかりを見て、フリマが変えた所に読み方を合わせる',
    customerGuide: CHANGED_PAGE_CUSTOMER_GUIDE,
  },
  FAILED_RESPONSE_TRIAGED_AS_CHANGED: {
    number: 'E-ADAPTER-002',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '成功でない応答（HTTP {httpStatus}）を、形の変わった成功の応答として渡した',
    howToFix: '200 から 299 以外の応答は triagePlatformExchange に渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const PlatformSessionErrorNumber = {
  TRIAGE_TABLE_MALFORMED: {
    number: 'E-SESSION-010',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{platformCode} の失敗の表が決まりに合わない（{fault}）',
    howToFix: '失敗の表の行を直す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  RESPONSE_OUTSIDE_TRIAGE_TABLE: {
    number: 'E-SESSION-011',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{tablePlatformCode} の失敗の表に、{platformCode} の {endpoint} の応答を渡した',
    howToFix: '要求と同じフリマの表を渡し、要求の口を表の endpoints に載せる',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  BODY_BYTES_NOT_REQUESTED: {
    number: 'E-SESSION-020',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{endpoint} の応答のバイト列を、頼まずに読もうとした',
    howToFix: '要求の shouldReceiveBodyBytes を true にする',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  BODY_BYTES_NOT_RECEIVED: {
    number: 'E-SESSION-021',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{endpoint} の応答に、頼んだバイト列が無い',
    howToFix: '要求を送る所が、応答にバイト列を付けて返す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  OPERATION_UNIT_CLOSED_WITHOUT_OPENING: {
    number: 'E-SESSION-030',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{platformCode} の操作のまとまり（{unitKind}）を、開かずに閉じた',
    howToFix: '開いた操作のまとまりを 1 回だけ閉じる',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const ImageToSendErrorNumber = {
  IMAGE_SIZE_NOT_POSITIVE_INTEGER: {
    number: 'E-IMAGE-001',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '画像の大きさが 1 以上の整数でない（{width} × {height}）',
    howToFix: '画像を読む所が、画素の数をそのまま返す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  WHITE_SQUARE_SIDE_NOT_POSITIVE_INTEGER: {
    number: 'E-IMAGE-002',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '白い正方形の一辺が 1 以上の整数でない（{whiteSquareSideLength}）',
    howToFix: 'フリマの決めた一辺の画素の数を渡す。正方形にしないフリマは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  WHITE_SQUARE_NOT_DRAWN: {
    number: 'E-IMAGE-003',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '送る画像を読めないか、白い正方形を描けなかったので、何も送らなかった',
    howToFix: '商品の画像を開けるかを確かめて、開けない画像を入れ替えてもらう',
    customerGuide:
      '商品の画像に開けないものがあるため、{フリマの名前}に送りませんでした。\n商品の画面で、開けない画像を入れ替えてから、再度お試しください。\n解決しない場合は、エラー番号（E-IMAGE-003）を添えてお問い合わせください。',
  },
  CANVAS_NOT_CREATED: {
    number: 'E-IMAGE-004',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '一辺が {whiteSquareSideLength} 画素の画像を描く場所を作れなかった',
    howToFix: 'メモリの空きを確かめて、時間をおいてからやり直す',
    customerGuide: WAITING_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const ImageMarkErrorNumber = {
  IMAGE_TO_MARK_NOT_JPEG: {
    number: 'E-ADAPTER-331',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '印を付ける画像が JPEG でない',
    howToFix: 'JPEG にした画像を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  IMAGE_MARK_NOT_SHORT_ASCII: {
    number: 'E-ADAPTER-332',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '画像に付ける印が、1 から 64 文字の印字できる ASCII でない（{comment}）',
    howToFix: 'imageMarkOf の作った印を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  COVER_IMAGE_URL_NOT_READ: {
    number: 'E-ADAPTER-333',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '出品の一覧の画像の URL が無いか、元の大きさの画像の URL を作れる形でないので、元の大きさの画像を読まなかった',
    howToFix: '一覧の画像の URL の形を確かめて、読み方を合わせる',
    customerGuide: CHANGED_PAGE_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const MercariReconcileErrorNumber = {
  RECONCILE_LIST_POSITION_MALFORMED: {
    number: 'E-RECONCILE-601',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'メルカリの照合の一覧の続きの位置が、出品者の番号と max_pager_id を「:」でつないだ形でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
