import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { PROGRAMMING_MISTAKE_GUIDE, RECONCILE_WATCH_GUIDE } from './jobCustomerGuides.ts';

export const ReconcileErrorNumber = {
  UNDECLARED_RECONCILE_LIST_REQUESTED: {
    number: 'E-RECONCILE-501',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'reconcileListPageReadingOf: アダプタが読まない一覧 {listKind} の照合を頼まれた（読む一覧: {declaredListKinds}）',
    howToFix:
      'declaredReconcileListKindsOf の一覧だけを読む。サーバが返した照合の一覧の種類も確かめる',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  RECONCILE_LIST_ASSIGNED_TWICE: {
    number: 'E-RECONCILE-510',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'startReconcileRound: アカウント {platformAccountId} の一覧 {listKind} の照合が {assignmentCount} つある（読む位置は 1 つ）',
    howToFix: '確認の答えの照合を、アカウントごとに分けてそのまま渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  RECONCILE_ASSIGNMENT_OF_OTHER_ACCOUNT: {
    number: 'E-RECONCILE-511',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'startReconcileRound: アカウント {platformAccountId} の照合に、別のアカウント {assignedAccountId} の一覧 {listKind} がある',
    howToFix: '照合を platformAccountId で分け、自分のものだけを渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  RECONCILE_SLICE_WITHOUT_ROUND: {
    number: 'E-RECONCILE-512',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'runNextReconcileSlice: アカウント {platformAccountId} の照合が始まっていない',
    howToFix: 'startReconcileRound が STARTED を返したアカウントだけで、ROUND_FINISHED まで呼ぶ',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  RECONCILE_READING_ABSENT: {
    number: 'E-RECONCILE-513',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'ReconcileRun: {platformCode}（アカウント {platformAccountId}）のアダプタに reconcileReading が無い',
    howToFix: '照合の読みのあるフリマのアカウントだけで照合を頼む',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  UNCERTAIN_LISTING_TASK_WITHOUT_SENT_TITLE: {
    number: 'E-RECONCILE-514',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideUncertainListingSearchReports: 結果不明の出品の予定 {listingTaskId} の送った題が空なので、一覧で探さなかった',
    howToFix:
      'サーバの照合するページの答えに、送る内容の題があるかを確かめる。題の無い予定は、お客様が決める',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  WATCHED_TRADE_NOT_READ: {
    number: 'E-RECONCILE-515',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'readWatchedTrades: アカウント {platformAccountId} の見守る取引 {externalSaleId} の様子を読めなかった（もとの番号 {causeErrorNumber}）。サーバは取引中のまま見守り、次の照合でまた読む',
    howToFix: 'もとの番号を引く。1 つの取引だけ続くときは、その取引のページを見る',
    customerGuide: RECONCILE_WATCH_GUIDE,
  },
  TRADES_IN_PROGRESS_LIST_NOT_READ: {
    number: 'E-RECONCILE-516',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'readWatchedTrades: アカウント {platformAccountId} の取引中の一覧を読めなかった（もとの番号 {causeErrorNumber}）ので、見守る取引を上限まで 1 つずつ読んだ',
    howToFix: 'もとの番号を引く。続くときは、取引中の一覧を、取っておいた答えと見比べる',
    customerGuide: RECONCILE_WATCH_GUIDE,
  },
  DRAFT_SEARCH_WITHOUT_DRAFTS_ASSIGNMENT: {
    number: 'E-RECONCILE-517',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'roundAfterDraftSearchStep: アカウント {platformAccountId} の照合に下書きの一覧（DRAFTS）が無いのに、下書き探しの進みを書こうとした',
    howToFix: 'decideNextReconcileStep の SEARCH_DRAFTS の後だけで呼ぶ',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  RECONCILE_JOB_WITHOUT_RECONCILE_READING: {
    number: 'E-RECONCILE-951',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'ReconcileRoundJob.runReconcileJobOf: 照合の読みの無いフリマ {platformCode}（アカウント {platformAccountId}）の照合の仕事が始まった。サーバに頼まずに失敗として終えた',
    howToFix:
      'reconcileIntervalJobsOf には、照合の読みのあるフリマ（reconcilingPlatformCodes）だけを渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
