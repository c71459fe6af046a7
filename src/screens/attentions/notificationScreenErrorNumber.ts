import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** Retired numbers stay and are never reused. */
export const NotificationScreenErrorNumber = {
  NOTIFICATION_LIST_NOT_CONNECTED: {
    number: 'E-SCREEN-801',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '廃止: 画面に、通知の一覧を読む口が無かった',
    howToFix: '廃止した番号。使い回さない（今は通知の口がサーバから一覧を読む）',
    customerGuide: '通知の一覧は、この画面ではまだ出せません。',
  },
  INBOX_NOT_CONNECTED: {
    number: 'E-SCREEN-802',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '廃止: 画面に、取引メッセージと問い合わせを読む口が無かった',
    howToFix: '廃止した番号。使い回さない（メッセージの画面の仕事。新しくつなぐときは新しい番号）',
    customerGuide: '取引メッセージと問い合わせは、この画面ではまだ出せません。',
  },
  PUBLIC_COMMENTS_NOT_CONNECTED: {
    number: 'E-SCREEN-803',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '廃止: 画面に、公開コメントを読み、書き、消す口が無かった',
    howToFix: '廃止した番号。使い回さない（新しくつなぐときは新しい番号）',
    customerGuide: '公開コメントは、この画面ではまだ使えません。',
  },
  MARKET_RESEARCH_NOT_CONNECTED: {
    number: 'E-SCREEN-804',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '廃止: 画面に、画像で似た商品を探す相場調査の口が無かった',
    howToFix: '廃止した番号。使い回さない（新しくつなぐときは新しい番号）',
    customerGuide: '相場調査は、この画面ではまだ使えません。',
  },
  NOTIFICATION_QUESTION_SETTLED: {
    number: 'E-SCREEN-811',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'NotificationAnswerWindow: 通知の対応の対象（{subjectKind} {subjectId}）が、読み直した商品 {productId} の要対応に無い（ほかの画面か別の PC で対応したか、状況が変わった）',
    howToFix:
      'アプリの誤りではない。一覧を読み直すと片付いた通知は消える。消えずに残るなら、サーバの通知の片付けと要対応の求め方が食い違っている',
    customerGuide:
      '未確定: この通知は、もう対応の必要がありません（ほかの画面か別のパソコンで対応したか、状況が変わりました）。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
