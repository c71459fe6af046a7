import {
  PROGRAMMING_MISTAKE_GUIDE,
  SETTLEMENT_RELOGIN_GUIDE,
  SETTLEMENT_REPAIR_GUIDE,
  SETTLEMENT_RETRY_GUIDE,
} from '#executor/jobs/errors/jobCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const SettlementImportErrorNumber = {
  SOURCE_BODY_SHA256_MALFORMED: {
    number: 'E-SETTLEMENTIMPORT-001',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '売上の明細の読みが返した sourceBodySha256（{sourceBodySha256}）が、小文字の 16 進数 64 桁ではない',
    howToFix: 'アダプタは、読んだ順の本文から sourceBodySha256Of で求めた値を、そのまま返す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  READ_PERIOD_MALFORMED: {
    number: 'E-SETTLEMENTIMPORT-002',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '売上の明細の読みが返した期間 {periodFrom}〜{periodTo} が、実在する YYYY-MM-DD の日付 2 つではないか、始まりが終わりより後になっている',
    howToFix:
      'アダプタは、本当に読んだ最初と最後の日（日本時間）を返す。月ごとに読む時は、読んだ最初の月の 1 日と、頼まれた最後の日を返す（月末を返すと、次の取り込みがまだ来ていない日から始まり、売上を見落とす）',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  SOURCE_SETTLEMENT_NOT_COLUMNS: {
    number: 'E-SETTLEMENTIMPORT-003',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '売上の明細の {settlementPosition} 番目（0 から数える）が、列の名前と値の組ではない（{settlementShape}）',
    howToFix:
      'アダプタは、1 行ごとに、列の名前（CSV の見出しか JSON の項目の名前）と値の組を返す。読めない行があれば、答えの形が変わったとして読みを失敗にする',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  SOURCE_LOGGED_OUT_ON_THIS_DEVICE: {
    number: 'E-SETTLEMENTIMPORT-005',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'この PC で、売上の明細を読むフリマにログインしていないので、取り込まなかった（仕事が待つ間にログインが切れた時も）',
    howToFix:
      'お客様が再ログインして、会計画面を開き直すか「もう一度取り込む」を押すと取り込む。プログラムの直しは要らない',
    customerGuide: SETTLEMENT_RELOGIN_GUIDE,
  },
  SETTLEMENT_SOURCE_SPEC_ABSENT: {
    number: 'E-SETTLEMENTIMPORT-006',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'サーバに、このフリマの売上の明細の宣言が無い',
    howToFix: 'フリマの明細の形を測り、サーバの宣言と端末の明細の読みの両方ができるまで、このまま',
    customerGuide:
      '未確定: お客様の画面の文は「このフリマの売上の明細は取れません」（導出値-180）。そのフリマの売上の明細は Selvio ではまだ取れないので、フリマの画面で確かめてもらう',
  },
  REACHABLE_RANGE_UNMEASURED: {
    number: 'E-SETTLEMENTIMPORT-007',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '初めての取り込み（かアカウントが替わった後の取り込み）で、どこまでさかのぼって読めるかを測っていないので、取り込まなかった（黙って短い期間だけを読むと、前の売上が抜けたことに気付けない）',
    howToFix: 'どこまでさかのぼって読めるかと、その外を読んだ時の答えを測り、サーバに宣言する',
    customerGuide: SETTLEMENT_REPAIR_GUIDE,
  },
  SOURCE_ACCOUNT_ABSENT: {
    number: 'E-SETTLEMENTIMPORT-008',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '売上の明細を読むフリマに、使っているアカウントが無い（確認の答えに無い）ので、取り込まなかった',
    howToFix: 'ログインすると、そのアカウントを使う。プログラムの直しは要らない',
    customerGuide: SETTLEMENT_RELOGIN_GUIDE,
  },
  SETTLEMENT_IMPORT_JOB_WITHOUT_PLAN: {
    number: 'E-SETTLEMENTIMPORT-009',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '待ち行列が始めたアカウント {platformAccountId} の売上の明細の取り込みに、計画が無い',
    howToFix:
      '売上の明細を取り込む仕事は、requestSettlementImportNow が計画を置いてから待ち行列に入れる',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  SETTLEMENT_REPORT_NOT_DELIVERED: {
    number: 'E-SETTLEMENTIMPORT-010',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '売上の明細を最後まで読んだが、報告がサーバに届かなかった（何も保存していない）',
    howToFix:
      'お客様が「もう一度取り込む」を押す（サーバは同じ明細を 2 度保存しない）。続くなら、サーバを確かめる',
    customerGuide: SETTLEMENT_RETRY_GUIDE,
  },
  SETTLEMENT_ROWS_REJECTED: {
    number: 'E-SETTLEMENTIMPORT-011',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '形が変わった明細があり、サーバの突き合わせが保存を断った（断った数が 1 以上）。取り込んだ最後の日は進めない',
    howToFix:
      'サーバの計測で断った行を見つけ、宣言か明細の読みを直す。次の取り込みが同じ期間を読み直す',
    customerGuide: SETTLEMENT_REPAIR_GUIDE,
  },
  IMPORT_HISTORY_NOT_DELIVERED: {
    number: 'E-SETTLEMENTIMPORT-012',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'サーバから取り込みの履歴を読めなかったので、どのフリマの売上の明細も取り込まなかった（期間の始まりを決められない）',
    howToFix: 'お客様が「もう一度取り込む」を押す。続くなら、サーバを確かめる',
    customerGuide: SETTLEMENT_RETRY_GUIDE,
  },
  SETTLEMENT_READING_ABSENT: {
    number: 'E-SETTLEMENTIMPORT-013',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'サーバは売上の明細を宣言しているが、{platformCode} のアダプタに settlementSourceReading が無い',
    howToFix: 'executor の組み立てに、そのフリマの明細の読みを付ける',
    customerGuide: SETTLEMENT_REPAIR_GUIDE,
  },
  SETTLEMENT_IMPORT_FAILED_UNEXPECTEDLY: {
    number: 'E-SETTLEMENTIMPORT-014',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '思わぬ失敗（番号の付いた失敗か、明細の読みやサーバの口が約束に反して投げた失敗）で、報告せずに取り込みが終わった。失敗は仕事の失敗の記録に残る',
    howToFix: '記録に残った失敗が名指す所を直す',
    customerGuide: SETTLEMENT_REPAIR_GUIDE,
  },
  EXECUTOR_STOPPED_BEFORE_SETTLEMENT_IMPORT: {
    number: 'E-SETTLEMENTIMPORT-015',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'executor が止まった（アプリの終了など）ので、待っていた取り込みを始めずに終えた。止まった後の頼みも同じ',
    howToFix: 'お客様がアプリを起動し直し、会計画面を開くか「もう一度取り込む」を押すと取り込む',
    customerGuide: SETTLEMENT_RETRY_GUIDE,
  },
  ORDERED_DATES_OUTSIDE_REPORT_LIMITS: {
    number: 'E-SETTLEMENTIMPORT-016',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '購入日の報告の、購入日（{orderedDateCount}）と読めなかった明細（{unreadCount}）の合計が 1〜200 の外なので、送らなかった',
    howToFix: '購入日か読めなかった明細が 1 つでもある時だけ報告し、1 回に読む数を 200 以下に保つ',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  ORDERED_DATE_SLICE_WITHOUT_READING: {
    number: 'E-SETTLEMENTIMPORT-017',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '購入日の読みを始めていないアカウント {platformAccountId} に、続きの読みを頼んだ',
    howToFix: 'isReadingOrderedDatesOf が true のアカウントにだけ readNextSliceOf を呼ぶ',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
