import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** What the accounting screen finds out by itself; the server's failures have numbers of their own. */
export const AccountingScreenErrorNumber = {
  SETTLEMENT_IMPORT_ONLY_ON_PC: {
    number: 'E-SCREEN-851',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '会計の画面がブラウザで開いている。明細を取り込む仕事をする窓は、アプリにしか無い',
    howToFix:
      '直すことは無い。ブラウザの画面は、取り込み済みの明細を読むだけ。メイン PC のアプリで会計の画面を開いてもらう',
    customerGuide:
      '明細の取り込みはメイン PC の Selvio で行います。メイン PC の Selvio で会計の画面を開くと取り込みます。',
  },
  TAX_EXPORT_FILE_NOT_SAVED: {
    number: 'E-SCREEN-852',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'saveTaxExportFiles: 申告ソフト向けの CSV {fileName} を PC に保存できなかった（base64 をバイトに戻せないか、保存が失敗した）',
    howToFix:
      'サーバの csv_files が base64 の文かを確かめ、記録で createTaxExportFileSaving が失敗した理由を見る',
    customerGuide: 'CSV を保存できませんでした。再度「CSV を出力する」を押してください。',
  },
  EXECUTOR_REQUEST_SENDING_ABSENT: {
    number: 'E-SCREEN-853',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'アプリの会計の画面なのに、仕事をする窓に頼む口が無い（窓の橋が、メインの画面に頼みの口を渡していない）',
    howToFix:
      '窓の橋が頼みの口をメインの画面に渡し、アプリの画面の土台がそこから頼む口を作っているかを確かめる',
    customerGuide: '明細の取り込みを始められませんでした。Selvio を起動し直してください。',
  },
  TAX_CSV_SETTING_SERVER_PORT_THREW: {
    number: 'E-SCREEN-857',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '「CSV の科目と摘要」の窓で、設定を読む・保存する・既定に戻す・名前を登録か削除する口が、答えずに投げた（届かないときも NOT_REACHED と答える約束）',
    howToFix: '口が、通信の失敗と読めない答えを値にして返しているかを確かめ、記録で投げた物を見る',
    customerGuide: '科目と摘要の設定を保存できませんでした。窓を閉じて、再度お試しください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
