import { ErrorCategory, type ErrorNumberEntry, SelvioError } from '#shared/errors/numberedError.ts';

/** The numbered errors of assembling the executor and of what the screens ask it. */
export const AssemblyErrorNumber = {
  RAKUMA_LISTING_MASTER_NOT_READ: {
    number: 'E-ASSEMBLY-001',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'ラクマのカテゴリとサイズの一覧を読めず、実行器を組めなかった（{failure}）',
    howToFix: 'サーバの一覧の受け口を確かめる。実行器は 30 秒後に組み直す',
    customerGuide:
      '未確定: お客様の画面には出さない（実行器は組めるまで 30 秒ごとに組み直す）。「ラクマにだけ出品されない」「どのフリマにも出品が進まない」と問い合わせを受けたら、エラー番号と起きた日時を聞いて開発に渡す',
  },
  MERCARI_SHIPPING_CLASS_MASTER_NOT_READ: {
    number: 'E-ASSEMBLY-002',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'メルカリの配送サイズの一覧を読めなかった（{failure}）',
    howToFix: 'サーバの一覧の受け口を確かめる。要る出品のたびに読み直す',
    customerGuide:
      '未確定: お客様の画面には出さない（たのメル便の出品・編集の失敗 E-ADAPTER-133 として見える）。「メルカリのたのメル便だけ出品が進まない」と問い合わせを受けたら、エラー番号と起きた日時を聞いて開発に渡す',
  },
  EXECUTOR_NOT_ASSEMBLED_FOR_REQUEST: {
    number: 'E-ASSEMBLY-101',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '実行器を組む前に、画面の頼みが来た',
    howToFix: '実行器が組めてから、もう一度頼む',
    customerGuide:
      'Selvio のサーバから設定を読めていません。時間をおいてから、画面を開き直してください。',
  },
  EXECUTOR_NOT_RUNNING_FOR_REQUEST: {
    number: 'E-ASSEMBLY-102',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '実行器が動いていないときに、画面の頼みが来た',
    howToFix: 'この PC をメイン PC にしてから、もう一度頼む',
    customerGuide:
      'この PC はメイン PC として動いていません。メイン PC の Selvio で開いてください。メイン PC なら起動の途中なので、少し待ってから開き直してください。',
  },
  EXECUTOR_REQUEST_NOT_UNDERSTOOD: {
    number: 'E-ASSEMBLY-103',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '受け取った頼みの形を読めない',
    howToFix: '頼む側の値を、頼みの種類の形に合わせる',
    customerGuide:
      'Selvio の誤りで、フリマの出品を読み込めませんでした。エラー番号をお知らせください。',
  },
  EXECUTOR_REQUEST_FAILED_UNEXPECTEDLY: {
    number: 'E-ASSEMBLY-104',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '画面の頼みに答える途中で、思いがけない失敗をした',
    howToFix: '実行器の窓の記録にある失敗を直す',
    customerGuide:
      'Selvio の誤りで、フリマの出品を読み込めませんでした。エラー番号をお知らせください。',
  },
  ACCOUNT_NOT_CONFIRMED_FOR_VARIATIONS: {
    number: 'E-ASSEMBLY-105',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '種類を読むアカウントが、最後の確認の答えにない',
    howToFix: '次の確認が終わってから、もう一度頼む',
    customerGuide: 'このアカウントをまだ確かめていません。時間をおいてから、再度お試しください。',
  },
  VARIATIONS_READING_ABSENT_FOR_PLATFORM: {
    number: 'E-ASSEMBLY-106',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'このフリマには、出品の種類を読む口がない',
    howToFix: '種類を読めるフリマの出品だけを頼む',
    customerGuide:
      'Selvio の誤りで、出品の種類を読み込めませんでした。エラー番号をお知らせください。',
  },
  SNAPSHOT_REFRESH_ROUND_NOT_KEPT: {
    number: 'E-ASSEMBLY-107',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '頼んだ読み直しを、実行器が覚えていない',
    howToFix: '画面を開き直して、読み直しをもう一度頼む',
    customerGuide:
      '読み直しの途中で Selvio の中の読む所が作り直されました。画面を開き直してください。',
  },
  EXECUTOR_NOT_STARTED_IN_WINDOW: {
    number: 'E-ASSEMBLY-108',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '実行器の窓が、実行器を始めなかった',
    howToFix: '端末の ID とサーバの接続先を確かめて、起動し直す',
    customerGuide: 'フリマの出品を読む準備ができていません。Selvio を起動し直してください。',
  },
  ACCOUNT_NOT_CONFIRMED_FOR_BUNDLE_LISTING_DETAILS: {
    number: 'E-ASSEMBLY-111',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'まとめ商品の出品を読むアカウントが、最後の確認の答えにない',
    howToFix: '次の確認が終わってから、もう一度頼む',
    customerGuide: 'このアカウントをまだ確かめていません。時間をおいてから、再度お試しください。',
  },
  PAGE_LOOKUP_ABSENT_FOR_BUNDLE_LISTING_DETAILS: {
    number: 'E-ASSEMBLY-112',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'このフリマには、出品のページを 1 つ読む口がない',
    howToFix: 'ページを読めるフリマの出品だけを頼む',
    customerGuide:
      'Selvio の誤りで、まとめ商品の出品を読み込めませんでした。エラー番号をお知らせください。',
  },
  BUNDLE_LISTING_DETAILS_NOT_IN_LOOKUP: {
    number: 'E-ASSEMBLY-113',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '読んだページに出品の内容がないか、公開中・停止中・売り切れのどれでもない',
    howToFix: 'ほかの出品を選んでもらう',
    customerGuide:
      'この出品の内容を読み込めませんでした（出品が終わっているか、内容を読めないフリマです）。ほかの出品を選んでください。',
  },
  PLATFORM_NOT_LOGGED_IN_FOR_MARKET_RESEARCH: {
    number: 'E-ASSEMBLY-121',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '相場を調べるフリマに、ログイン中のアカウントがない',
    howToFix: 'フリマにログインしてもらう',
    customerGuide:
      'このフリマにログインしていないため、相場を調べられませんでした。設定の画面でログインしてから、再度お試しください。',
  },
  MARKET_RESEARCH_ABSENT_FOR_PLATFORM: {
    number: 'E-ASSEMBLY-122',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'このフリマには、相場を調べる口がない',
    howToFix: '相場を調べられるフリマだけを頼む',
    customerGuide: 'このフリマでは、相場を調べられません。',
  },
  ACCOUNT_NOT_CONFIRMED_FOR_PUBLIC_COMMENTS: {
    number: 'E-ASSEMBLY-131',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'コメントのアカウントが、最後の確認の答えにない',
    howToFix: '次の確認が終わってから、もう一度頼む',
    customerGuide:
      'この出品のアカウントをまだ確かめられていないため、コメントを読み込めませんでした。時間をおいてから、「再読み込み」を押してください。',
  },
  PUBLIC_COMMENT_ABSENT_FOR_PLATFORM: {
    number: 'E-ASSEMBLY-132',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'このフリマには、コメントを扱う口がない',
    howToFix: 'コメントを扱えるフリマの出品だけを頼む',
    customerGuide: 'このフリマでは、Selvio からコメントを読み込めません。',
  },
  LOGIN_REQUIRED_FOR_PUBLIC_COMMENT_DELETION: {
    number: 'E-ASSEMBLY-133',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'ログインしていないアカウントのコメントを消すよう頼まれた',
    howToFix: 'フリマにログインしてもらう',
    customerGuide:
      'フリマにログインしていないため、コメントを削除できませんでした。設定の画面でログインしてから、再度お試しください。',
  },
  PUBLIC_COMMENT_DELETION_NOT_STARTED: {
    number: 'E-ASSEMBLY-134',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '受けたコメントの削除が、始まる前に待ちの列から外れた',
    howToFix: 'フリマにログインしてから、もう一度消してもらう',
    customerGuide:
      'フリマのログインが切れたため、コメントを削除しませんでした。設定の画面でログインしてから、再度お試しください。',
  },
  PUBLIC_COMMENT_DELETION_RESULT_UNKNOWN: {
    number: 'E-ASSEMBLY-135',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'コメントの削除の結果を、実行器が知らない',
    howToFix: 'コメントを読み直して確かめる',
    customerGuide:
      'コメントを削除できたか確かめられませんでした。コメントを読み直したので、削除されているかをご確認ください。',
  },
  PLATFORM_NOT_LOGGED_IN_FOR_BRAND_LIST: {
    number: 'E-ASSEMBLY-141',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'ブランドの一覧を読むフリマに、ログイン中のアカウントがない',
    howToFix: 'フリマにログインしてもらう',
    customerGuide:
      'このフリマにログインしていないため、ブランドの候補を読み込めませんでした。設定の画面でログインしてから、商品の画面を開き直してください。',
  },
  BRAND_LIST_READING_ABSENT_FOR_PLATFORM: {
    number: 'E-ASSEMBLY-142',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'このフリマには、ブランドの一覧を読む口がない',
    howToFix: 'ブランドの一覧を読めるフリマだけを頼む',
    customerGuide:
      'このフリマでは、ブランドの候補を読み込めません。解決しない場合は、エラー番号（E-ASSEMBLY-142）を添えてお問い合わせください。',
  },
  LOGIN_BEING_CHECKED_FOR_MARKET_RESEARCH: {
    number: 'E-ASSEMBLY-143',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '相場を調べるフリマのログインを確かめている途中',
    howToFix: '確かめ終わってから、もう一度頼む',
    customerGuide:
      'このフリマのログインを確かめているため、相場を調べられませんでした。時間をおいてから、再度お試しください。',
  },
  ACCOUNT_NOT_CONFIRMED_FOR_LISTING_URL_ID: {
    number: 'E-ASSEMBLY-151',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '出品の URL を読むアカウントが、最後の確認の答えにない',
    howToFix: '次の確認が終わってから、もう一度頼む',
    customerGuide:
      'このアカウントの確認がまだ済んでいません。時間をおいてから、再度お試しください。',
  },
  LISTING_NOT_IN_SELLING_LIST_FOR_URL_ID: {
    number: 'E-ASSEMBLY-152',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '出品中の一覧を最後まで読んだが、この出品がない',
    howToFix: '公開中の出品を選び直してもらう',
    customerGuide:
      'この出品は、{フリマの名前}で公開中の出品の中に見つからないため、紐付けできませんでした。{フリマの名前}で公開中かをご確認のうえ、再度お選びください。',
  },
  SELLING_LIST_NOT_READ_TO_END_FOR_URL_ID: {
    number: 'E-ASSEMBLY-153',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '出品中の一覧を最後まで読めなかった',
    howToFix: '時間をおいて、もう一度頼む',
    customerGuide:
      '{フリマの名前}の出品中の一覧を最後まで読み込めなかったため、紐付けできませんでした。時間をおいてから、再度お試しください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

/** A part that the executor is assembled from could not be read. */
export class AssemblyPartNotReadError extends SelvioError {
  override readonly name = 'AssemblyPartNotReadError';

  constructor(
    entry:
      | typeof AssemblyErrorNumber.RAKUMA_LISTING_MASTER_NOT_READ
      | typeof AssemblyErrorNumber.MERCARI_SHIPPING_CLASS_MASTER_NOT_READ,
    failureText: string,
  ) {
    super(entry, { failure: failureText });
  }
}
