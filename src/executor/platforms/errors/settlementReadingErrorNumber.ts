import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const HOW_TO_FIX =
  'サーバの取り込みの記録と今日から作った日本の日付「YYYY-MM-DD」を、初めが終わりより後にならないように渡す';

export const MercariSettlementReadingErrorNumber = {
  READING_PERIOD_MALFORMED: {
    number: 'E-SETTLEMENTIMPORT-101',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'メルカリの精算を読む期間が、実在する日付「YYYY-MM-DD」でないか、初めが終わりより後（{periodFrom} 〜 {periodTo}）',
    howToFix: HOW_TO_FIX,
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const MercariShopsSettlementReadingErrorNumber = {
  READING_PERIOD_MALFORMED: {
    number: 'E-SETTLEMENTIMPORT-201',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'メルカリShops の精算を読む期間が「YYYY-MM-DD」の形でないか、初めが終わりより後（{periodFrom} 〜 {periodTo}）。売上の報告の期間は YYYYMMDD で送る',
    howToFix: HOW_TO_FIX,
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const AucpaySettlementReadingErrorNumber = {
  READING_PERIOD_MALFORMED: {
    number: 'E-SETTLEMENTIMPORT-401',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'オークペイの精算を読む期間が「YYYY-MM-DD」（月は 01 〜 12）でないか、初めが終わりより後（{periodFrom} 〜 {periodTo}）。オークペイは月ごとに読むので、この期間は読めない',
    howToFix: HOW_TO_FIX,
    customerGuide:
      '未確定: お客様の画面の文は、会計画面のフリマごとの欄を作る段で決める。Selvio のプログラムの誤りなので、お客様に直してもらうことは無い。エラー番号と、取り込もうとしたフリマと、起きた日時を聞いて開発に渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
