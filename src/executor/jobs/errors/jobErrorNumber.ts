import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { PROGRAMMING_MISTAKE_GUIDE, UNDELIVERED_REPORT_GUIDE } from './jobCustomerGuides.ts';

/** Selvio tries again by itself. */
const LISTED_LATER_GUIDE =
  '未確定: お客様の画面の文は、出品の失敗を画面に出す段で決める。しばらくすると、Selvio が出品をやり直すので、お客様の操作は要らない。続くと問い合わせを受けたら、通信の具合と、その商品の画像が Selvio の商品の画面で開けるかを確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す';

export const JobErrorNumber = {
  SALES_LIST_SPEC_DECLARED_TWICE: {
    number: 'E-JOB-001',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideSalesListReadingIntervals: {platformCode} の売れた一覧 {listKind} の宣言が {declarationCount} つある（宣言はフリマと一覧の種類ごとに 1 つ）',
    howToFix: 'サーバの宣言をそのまま渡す。重なるのは、受け取りか写しの誤り',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  SALES_LIST_OF_ACCOUNT_APPEARS_TWICE: {
    number: 'E-JOB-002',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideSalesListReadingPlan: アカウント {platformAccountId} の売れた一覧 {listKind} が {appearanceCount} つある',
    howToFix: 'アカウントと一覧の種類ごとに、読みの様子を 1 つだけ持つ',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  JOB_ADDED_TO_QUEUE_TWICE: {
    number: 'E-JOB-101',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'addJobsToQueue: 仕事 {jobIdentity} が、待ち・進行中・足すものを合わせて {appearanceCount} つある',
    howToFix: '待ちか進行中の仕事がある一覧は、計画する前に外す。1 回に同じ仕事を 2 つ足さない',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  FINISHED_JOB_NOT_IN_PROGRESS: {
    number: 'E-JOB-102',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'finishJob: 終える仕事 {jobIdentity} が進行中でない',
    howToFix: '始めた仕事を、フリマの呼び出しが終わったときに 1 回だけ終える',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  JOB_POPULATION_NOT_READ: {
    number: 'E-JOB-180',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'withJobPopulationReadingWatched: アカウント {platformAccountId} の、やることの数（{population}）をサーバから読めなかった（答え {answerKind}）。0 件とも成功とも数えない',
    howToFix:
      'つながりと、その受け口のサーバの記録を確かめる。次の回に読み直すので、続くときだけ見る',
    customerGuide:
      '未確定: Selvio が次の回に読み直すので、1 回の失敗では画面に出さない。やり直しが続いて解決しない場合は（同じ仕事が 3 回以上・10 分以上失敗）、画面の上に「Selvio が裏で行っている処理（売れた一覧の確認など）がうまくいっていません。解決しない場合は、エラー番号（E-JOB-180）を添えてお問い合わせください。」と番号を出す（決め 127）。問い合わせを受けたら、通信の具合を確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す',
  },
  SALES_LIST_NOT_READ_FROM_PLATFORM: {
    number: 'E-JOB-181',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'jobAttemptOfSalesListPageReading: フリマの売れた一覧のページを読めなかった（認証の失敗を除く）。続く失敗の知らせに使う番号で、1 回ごとには記録しない',
    howToFix:
      '端末の記録で、読めない一覧と失敗の種類を見る。答えが変わったなら、アダプタの読みを、取っておいたページと見比べる',
    customerGuide:
      '未確定: やり直しが続いて解決しない場合は、E-JOB-180 と同じ案内を画面に出す（決め 127）。問い合わせを受けたら、フリマの売れた一覧が開けるかを確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す',
  },
  LISTING_RESULT_REPORT_NOT_DELIVERED: {
    number: 'E-JOB-182',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'jobAttemptOfListingReportResponse: 出品できた報告がサーバに届かなかったか、サーバが 5xx を返した。報告は送信箱に残り、送り直す',
    howToFix: 'つながりとサーバの記録を確かめる。後の送り直しで届く',
    customerGuide:
      '未確定: やり直しが続いて解決しない場合は、E-JOB-180 と同じ案内を画面に出す（決め 127）。問い合わせを受けたら、通信の具合を確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す',
  },
  PERSISTENT_JOB_FAILURE_NOTICE_STARTED: {
    number: 'E-JOB-183',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'PersistentJobFailures: アカウント {platformAccountId} の仕事 {jobName} の失敗が続き、番号 {errorNumber} の知らせを出し始めた',
    howToFix: '出した番号の直し方を読む。この記録は、いつ、どの仕事で知らせが始まったかを残す',
    customerGuide: '未確定: お客様の画面には出さない（お客様に見えるのは添えた番号のほう）',
  },
  CONTINUED_JOB_NOT_IN_PROGRESS: {
    number: 'E-JOB-201',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'returnJobToQueueToContinue: 続けるために戻す仕事 {jobIdentity} が進行中でない',
    howToFix: '進行中の間に 1 回だけ戻す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  CLAIMABLE_TASK_COUNT_APPEARS_TWICE: {
    number: 'E-JOB-202',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideTaskSendingJobsToQueue: 確認の答えに、アカウント {platformAccountId} の {taskKind} の数が {appearanceCount} つある',
    howToFix: '確認の答えの数をそのまま渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  UNSTOPPED_READ_WITHOUT_READ_STARTED_AT: {
    number: 'E-JOB-301',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideActionAfterSalesListPage: サーバが最初のページを受けて続きを求めたのに、読み始めの時刻が無い（続きの位置 {nextPagePosition}）',
    howToFix:
      'サーバか答えの写しを直す。読み始めの時刻が無いと、次のページが新しい読みの最初のページとして断られる',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  PRODUCT_IMAGE_NOT_FETCHED_FOR_LISTING: {
    number: 'E-JOB-401',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'decideActionAfterListingTaskSending: 商品の画像を Selvio の画像の置き場から取れなかった。フリマには何も送らず、一時的な失敗として返した',
    howToFix:
      '端末の記録で画像のパスと答えを見る。期限の切れた署名付きの URL（403）なら、使う直前に取り直していない',
    customerGuide: LISTED_LATER_GUIDE,
  },
  LISTING_WARNING_NOT_MATCHING_RESPONSE_TRIAGE: {
    number: 'E-JOB-402',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideActionAfterListingTaskSending: 出品の答えの意味 {meaning}（{errorNumber}）と、警告の中身の有無（{hasReceivedWarning}）が合わない',
    howToFix: 'アダプタは、意味が WARNING のときだけ警告の中身（receivedWarning）を渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  CONFIRMED_REFUSAL_WINDOW_NOT_POSITIVE_INTEGER: {
    number: 'E-JOB-403',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideStepBeforeCreationRequest: 同じ送信の印を断ると分かっている時間（{confirmedRefusalWindowMilliseconds}）が、1 以上の整数のミリ秒でない',
    howToFix:
      'アダプタの duplicateSubmissionRefusal の宣言をそのまま渡す（メルカリは 30 分、1800000）。印の無いフリマは null にする',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  SENT_LISTING_NOT_FOUND: {
    number: 'E-JOB-404',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'DelayedListingSearches: 前に送った出品の要求の答えが無く、出品中と売れた一覧を 10 分たってから見ても出品が無かった。出品の予定を返した',
    howToFix:
      'つながり具合と、フリマの答えの遅れを見る。次に受け持ったときに、そのときの内容で出品する',
    customerGuide: LISTED_LATER_GUIDE,
  },
  VARIATION_TO_SYNC_APPEARS_TWICE: {
    number: 'E-JOB-501',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decidePageSyncSending: 反映する種類 {variationId} が {appearanceCount} つある。何も送らない',
    howToFix: 'サーバの種類を 1 つずつ写す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  VARIATION_READ_TWICE: {
    number: 'E-JOB-502',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{functionName}: {readingName}に、種類 {variationId} が {appearanceCount} つある',
    howToFix: 'アダプタは、フリマの種類 1 つを種類の ID 1 つに当てる',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  QUANTITY_NOT_READ_ON_PAGE_WITH_QUANTITY: {
    number: 'E-JOB-503',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decidePageSyncSending: 数量のあるページなのに、送る前の読みに種類 {variationId} の数量が無い',
    howToFix:
      '数量のあるページでは、種類ごとに数量を渡す。ページに無い種類は読みに入れず、0 と数える',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  FAILED_SENDING_WITHOUT_SIDE: {
    number: 'E-JOB-504',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'decideStepAfterSendingFailure: 送れなかった側（failedSendingSides）が空',
    howToFix:
      '側の無い計画では何も送らない。送った部分の側を渡す（終えると下げるは守る側、上げる・内容・再開は売る側）',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  ADDED_VARIATIONS_NOT_MATCHING_PLAN: {
    number: 'E-JOB-505',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideStepAfterSending: 足したとされた種類（{returnedVariationIds}）が、足す計画の種類（{plannedVariationIds}）と違う',
    howToFix: '足した種類すべてのフリマの ID を読み返せたときだけ、足したと報告する',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  VARIATION_TO_ADD_NOT_IN_CONTENT: {
    number: 'E-JOB-506',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'decidePageSyncSending: 足す種類（{variationIds}）が、送る内容に無い',
    howToFix: 'サーバがページに無い種類を送る内容に入れているか、写しが落としていないかを確かめる',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  PAGE_SYNC_WARNING_NOT_MATCHING_RESPONSE_TRIAGE: {
    number: 'E-JOB-507',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideStepAfterSendingFailure: 反映の答えの意味 {meaning}（{errorNumber}）と、警告の中身の有無（{hasReceivedWarning}）が合わない',
    howToFix: 'アダプタの sendPageSync は、意味が WARNING のときだけ警告の中身を渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  PRODUCT_IMAGE_NOT_FETCHED_FOR_PAGE_SYNC: {
    number: 'E-JOB-508',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'PageSyncTaskSending: 送る内容の画像を Selvio のサーバから取れなかったので、売る側を送らなかった（守る側があれば、それだけ送って送り直しを頼む）',
    howToFix: '端末の記録で、商品と画像のパスと答えを見る。画像の URL は送る直前に取り直す',
    customerGuide:
      '未確定: お客様の画面の文は、反映の失敗を画面に出す段で決める。売れた後に数量を下げる・取り下げるなどの反映は先に送り、写真を含む内容の反映だけをしばらくすると、Selvio がやり直すので、お客様の操作は要らない。続くと問い合わせを受けたら、通信の具合と、その商品の画像が Selvio の商品の画面で開けるかを確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す',
  },
  IMAGES_TO_SEND_NOT_MATCHING_PLAN: {
    number: 'E-JOB-509',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'imagesToSendOnPageOf: 送る計画の画像のパスは {imagePathCount} 枚なのに、渡された画像は {imageCount} 枚',
    howToFix:
      'sendPageSync の前に、計画の画像のパスで商品の画像を読む。画像の無い編集を送ると、全部を置き換えるフリマでは写真が消える',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  KEPT_LISTING_FIELD_NOT_OBSERVED: {
    number: 'E-JOB-510',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'decidePageSyncSending: 出品中のページの値を残す項目を、送る直前の読みで読めなかったので、内容を反映しなかった（売れた後の取り下げなどは送る）',
    howToFix:
      'アダプタの送る直前の読み（observedListingFields）が、その項目を読んでいるかを確かめる',
    customerGuide:
      '設定されている配送方法を読み取れませんでした。\n商品ページで{フリマの名前}の配送方法を選択して保存してください。\n解決しない場合は、エラー番号（E-JOB-510）を添えてお問い合わせください。',
  },
  PAGE_STILL_OPEN_AFTER_ENDING: {
    number: 'E-JOB-511',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'decideStepAfterSending: フリマは取り下げを受けたのに、読み直すと出品中のままだった（1 回すぐに送り直した後も）。終えたとせず、一時的な失敗として返した',
    howToFix: '次の回にまた送る。続くときは、取り下げの答えと、受けたとみなす読みを確かめる',
    customerGuide:
      '{フリマの名前}で出品を取り下げようとしましたが、まだ出品中のままでした。\nSelvio がもう一度取り下げます。\nしばらくたっても出品中のままの場合は、{フリマの名前}でこの出品を削除してください。\n解決しない場合は、エラー番号（E-JOB-511）を添えてお問い合わせください。',
  },
  REPORT_DROPPED_OVER_OUTBOX_LIMIT: {
    number: 'E-JOB-601',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      'addListingSuccessReport: 送信箱が上限（{outboxLimit} 件）を超え、いちばん古い報告を届かないまま落とした（受け持ち {claimId}、出品 {externalItemId}、出品スイッチ {listingSwitchIds}）',
    howToFix:
      '報告がサーバに届かない訳を調べる。落とした出品は結果不明になり、照合が探す。だめなら、この記録の ID からサーバに記録する',
    customerGuide: UNDELIVERED_REPORT_GUIDE,
  },
  REPORT_REJECTED_BY_SERVER: {
    number: 'E-JOB-602',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      'applyReportResponse: サーバが出品できた報告を断り（HTTP {httpStatus}）、送信箱から消した（受け持ち {claimId}、出品 {externalItemId}、出品スイッチ {listingSwitchIds}）',
    howToFix:
      '400 は報告の形の食い違い、403 は別の売り手で入った端末から、404 は受け口のパスの誤り',
    customerGuide: UNDELIVERED_REPORT_GUIDE,
  },
  DIFFERENT_REPORT_FOR_SAME_CLAIM: {
    number: 'E-JOB-603',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      'addListingSuccessReport: 同じ受け持ち {claimId} の報告がもうあり、中身の違う後の報告を落とした（出品 {externalItemId}、出品スイッチ {listingSwitchIds}）',
    howToFix: '1 つの受け持ちで 2 つ出品していないかをフリマで確かめ、していれば片方を取り下げる',
    customerGuide: UNDELIVERED_REPORT_GUIDE,
  },
  OUTBOX_NOT_WRITTEN_TO_DEVICE_STORAGE: {
    number: 'E-JOB-604',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      'ListingReportDelivery: 送信箱を端末の保存に書けなかった（受け持ち {claimId}、出品 {externalItemId}）。最初の送信が届かないと、報告を失う',
    howToFix: '端末の保存（空き、権限、壊れ）を確かめる。失った報告の出品 ID はこの記録にある',
    customerGuide: UNDELIVERED_REPORT_GUIDE,
  },
  STORED_OUTBOX_PART_NOT_IN_SHAPE: {
    number: 'E-JOB-605',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      'readListingReportOutbox: 保存した送信箱の一部（{storedPart}）の形が違うので落とした',
    howToFix: '保存を書いたもの（別の版、手での書き換え）を調べる',
    customerGuide: UNDELIVERED_REPORT_GUIDE,
  },
  LISTING_SUCCESS_REPORT_NOT_IN_REPORT_SHAPE: {
    number: 'E-JOB-606',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'requireListingSuccessReportShape: 出品できた報告（受け持ち {claimId}）の {fieldName} が報告の形でない（{fieldValue}）',
    howToFix: '出品 ID が分かってから、受け持ちの ID と時刻と出した種類で報告を作る',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  /** Nothing raises it; its number stays taken. */
  RESEND_WINDOW_NOT_POSITIVE_INTEGER: {
    number: 'E-JOB-607',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '送り直せる期間（{resendWindowMilliseconds}）が、1 以上の整数のミリ秒でない',
    howToFix: 'フリマの宣言の期間を、整数のミリ秒で渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  FIRST_CREATION_REQUEST_TIME_NOT_WRITTEN: {
    number: 'E-JOB-608',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'FirstCreationRequestTimes: 出品の予定 {listingTaskId} の出品の要求の時刻か題を、端末の保存に書けなかったので、出品の要求を送らなかった',
    howToFix: '端末の保存を確かめる。フリマで二重に出品していないかも見る',
    customerGuide:
      'この PC に出品の記録を残せなかったため、二重に出品しないよう送信を見合わせました。ディスクの空きをご確認ください。空きができると、Selvio が自動で出品し直します。',
  },
  FIRST_CREATION_REQUEST_TIMES_NOT_IN_SHAPE: {
    number: 'E-JOB-609',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'FirstCreationRequestTimes: 保存した出品の要求の時刻の形が違う。上書きせず、どの出品の予定も送ったか分からないとして、送らずに結果不明と報告する（出品の予定 {listingTaskId}）',
    howToFix:
      '保存を書いたものを調べる。出品を確かめた後に、保存「selvio.endstate.firstCreationRequestTimes.v1」を消す',
    customerGuide:
      '未確定: お客様の画面には出さない。「出品が進まない」と問い合わせを受けたら、エラー番号と起きた日時と Selvio の版を聞いて開発に渡す',
  },
  INTERVAL_JOB_APPEARS_TWICE: {
    number: 'E-JOB-701',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'attachIntervalJobStates: 間隔ごとの仕事 {jobIdentity} が {appearanceCount} つある',
    howToFix: '仕事の種類とアカウントごとに 1 つ渡す（intervalJobOf）',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  FINISHED_INTERVAL_JOB_NOT_STARTED: {
    number: 'E-JOB-702',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'finishIntervalJobRun: 終える間隔ごとの仕事 {jobIdentity} が、待ちでも進行中でもない',
    howToFix: 'decideIntervalJobsToStart が返した回を、1 回だけ終える',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  BROUGHT_FORWARD_INTERVAL_JOB_UNKNOWN: {
    number: 'E-JOB-703',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'bringIntervalJobForward・bringIntervalJobForwardUnlessFailing: 早める間隔ごとの仕事 {jobIdentity} が、今の仕事の中に無い',
    howToFix: 'intervalJobOf で仕事の名を作り、今ある仕事だけを早める',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  RECONCILE_PAGE_APPEARS_TWICE: {
    number: 'E-JOB-801',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'selectPageLookups: 照合するページに、出品 {externalItemId} が {appearanceCount} つある',
    howToFix: 'サーバのページをそのまま渡す（アカウントと出品 ID ごとに 1 つ）',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  RECONCILE_DECLARATION_OUT_OF_RANGE: {
    number: 'E-JOB-802',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{functionName}: {fieldName} の値 {fieldValue} が範囲（{allowedRange}）の外',
    howToFix: 'サーバの宣言の値と端末の決めた期間を、そのまま渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  UNCERTAIN_LISTING_SENT_TITLE_BLANK: {
    number: 'E-JOB-803',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'findCandidatesByTitle: 結果不明の出品の予定 {listingTaskId} の送った題が、空白を整えると空になる（題の無い出品がすべて候補になってしまう）',
    howToFix: 'サーバの、送る内容の題をそのまま渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  UNCERTAIN_LISTING_SEARCH_WITHOUT_LISTS: {
    number: 'E-JOB-804',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'findCandidatesByTitle: 結果不明の出品の予定 {listingTaskId} を探す一覧が 1 つも無い（読まずに 0 件と数えてしまう）',
    howToFix: 'そのフリマで探す一覧をすべて読んでから呼ぶ',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  SENT_LISTING_SEARCH_MALFORMED: {
    number: 'E-JOB-805',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '{functionName}: {fieldName} の値「{fieldValue}」の形が違う（正しい形: {correctForm}）',
    howToFix:
      '出品の時刻は早い端を先に（1 点なら pointListedTimeOf）、幅は 0 以上の整数の秒で、時刻はサーバの答えのまま渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  IMAGE_MARK_PARTS_MALFORMED: {
    number: 'E-JOB-806',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'imageMarkOf: 出品の予定の ID（{listingTaskId}）か乱数の部分（{randomHexLength} 字）が、画像の印の形でない',
    howToFix: 'サーバの出品の予定の ID の文字と、128 ビットの乱数をそのまま渡す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  LISTING_DETAIL_READING_REFUSED: {
    number: 'E-JOB-807',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'ListingTaskSending: 出品の予定 {listingTaskId} を探す間に、出品 {externalItemId} の時刻か画像の印を読めなかった（{errorNumber}、{meaning}）。残りは読まず、結果不明として探すのをやめた',
    howToFix: 'もとの番号を引く。続くときは、端末の記録の HTTP の状態を見る',
    customerGuide:
      '未確定: お客様の画面には出さない（結果不明の出品は「出品できたか分かりません」の通知で知らせる）。「出品できたか分かりません」が続くと問い合わせを受けたら、エラー番号と起きた日時を聞いて開発に渡す',
  },
  LISTING_CONTENT_NOT_SENDABLE: {
    number: 'E-JOB-901',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'decideListingToCreate: 出品の予定 {listingTaskId} の送る内容が送れない（{notSendableFields}）。終わりの失敗として報告し、何も送らない',
    howToFix: 'サーバがこのような予定を渡していないか、写しが項目を落としていないかを確かめる',
    customerGuide:
      '未確定: お客様の画面の文は、出品の失敗を画面に出す段で決める。Selvio のプログラムの誤りなので、エラー番号と起きた日時と商品を聞いて開発に渡す（商品の題・商品の状態・価格・配送の設定が入っているかも確かめてもらう）',
  },
  PLATFORM_ADAPTER_ABSENT: {
    number: 'E-JOB-902',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '{componentName}: フリマ {platformCode}（アカウント {platformAccountId}）のアダプタが無い',
    howToFix: '組み立てた部品にアダプタを足す。サーバのコードと違うなら写しの誤り',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  LISTING_RESENT_BEFORE_CREATION_REQUEST: {
    number: 'E-JOB-903',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'ListingTaskSending: 出品の予定 {listingTaskId} の、出品の要求の前に終わった試みに、送り直し（{resendKind}）が決まった',
    howToFix: 'decideActionAfterListingTaskSending は、要求の前の失敗に送り直しを返さない',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  SALE_INTAKE_OF_PLATFORM_WITHOUT_LOOKUP: {
    number: 'E-JOB-904',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'SaleIntakeConfirmationRun: 売れた知らせ {saleIntakeId} のフリマ {platformCode} に、売れたかを確かめる口が無い。報告せず、期限が切れるとサーバに戻る',
    howToFix: 'サーバは、2 回目の確かめの要らないフリマの知らせを渡さない。要るなら口を足す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  JOB_KIND_WITHOUT_RUNNER: {
    number: 'E-JOB-905',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'JobExecutor: 待ち行列が始めた仕事 {jobIdentity}（{jobKind}）をする部品が無い',
    howToFix: '部品のある種類の仕事だけを待ち行列に入れるか、部品を足す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  CROSS_LISTING_SOURCE_WITHOUT_MARK_READING: {
    number: 'E-JOB-906',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'ListingTaskSending: サーバは出品の予定 {listingTaskId} のフリマ {platformCode} を同時掲載の元とするのに、アダプタに同時掲載の印の読みが無い。同時掲載は分からないとして報告した',
    howToFix: 'アダプタに読みを足すか、サーバでそのフリマの同時掲載の先を外す',
    customerGuide:
      '未確定: お客様の画面には出さない。Selvio のプログラムの誤りで、同時掲載先のフリマへの同じ商品の出品が、元のフリマの出品が終わるまで始まらない。「同時掲載先のフリマに出品されない」と問い合わせを受けたら、エラー番号と起きた日時と商品を聞いて開発に渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
