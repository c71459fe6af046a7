import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const NEVER_SHOWN_GUIDE =
  'お客様には出ない（開発版だけの見本の頁と、開発者が書く見本の場面・テストの誤り）。';

/** Errors of the main window's frame. */
export const ScreenFrameErrorNumber = {
  SAMPLE_SCREEN_ABSENT: {
    number: 'E-SCREEN-201',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'findScreenSample: 見本の頁の道の画面の名前「{screenName}」が、見本の目録（SCREEN_SAMPLE_CATALOG）に無い',
    howToFix:
      '画面の名前を確かめる。新しい画面の見本には、見本の場面のファイル（*.samples.tsx）が要る',
    customerGuide: NEVER_SHOWN_GUIDE,
  },
  SAMPLE_SCENE_ABSENT: {
    number: 'E-SCREEN-202',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'findScreenSample: 見本の画面「{screenName}」に、道の場面の名前「{sceneName}」の場面が無い',
    howToFix: '場面の名前を確かめるか、その画面の見本の場面のファイルに sampleScene を 1 行足す',
    customerGuide: NEVER_SHOWN_GUIDE,
  },
  UNSCRIPTED_SCREEN_OPERATION: {
    number: 'E-SCREEN-203',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'createScriptedScreenPort: 画面が、台本に答えの無い操作「{operationName}」を呼んだ',
    howToFix:
      '操作の答えを台本（最初の引数）に足す。場面に無いはずの任意の操作なら、absentOperations に挙げる',
    customerGuide: NEVER_SHOWN_GUIDE,
  },
  STANDARD_SAMPLE_SCENE_MISSING: {
    number: 'E-SCREEN-204',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'findScreenSampleCatalogMistakes: 見本の画面「{screenName}」に、どの画面にもある場面「{sceneName}」が無い',
    howToFix: 'その場面を足す',
    customerGuide: NEVER_SHOWN_GUIDE,
  },
  SAMPLE_DECLARED_TWICE: {
    number: 'E-SCREEN-205',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'findScreenSampleCatalogMistakes: 見本の画面「{screenName}」の場面「{sceneName}」が目録に 2 度ある（後の方は開けない）',
    howToFix: '片方の名前を変えるか消す。画面が 2 度並んでいるなら、後の 1 行を消す',
    customerGuide: NEVER_SHOWN_GUIDE,
  },
  SAMPLE_NAME_MALFORMED: {
    number: 'E-SCREEN-206',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'findScreenSampleCatalogMistakes: 見本の画面「{screenName}」か場面「{sceneName}」の名前が、小文字と数字をハイフンでつないだ形でない',
    howToFix: '「confirm-dialog」や「edge-five-platforms」のような名前に変える',
    customerGuide: NEVER_SHOWN_GUIDE,
  },

  SELVIO_LOGOUT_PLATFORM_LOGIN_LEFT: {
    number: 'E-SCREEN-271',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'logOutOfSelvio: 上の帯の「ログアウト」で、フリマ {platformCodes} のログインの状態を消せなかった（Selvio のログインは終えた）',
    howToFix:
      'フリマごとの訳は、同じフリマの E-SCREEN-656（口が無い）と E-SCREEN-657（消せなかった）を見る。主のプロセスの、プロファイルとセッションを消す記録も読む',
    customerGuide:
      '（フリマの名前）のログイン情報を消せませんでした。これらのフリマは前のアカウントのままログインが残っている可能性があります。',
  },
  SELVIO_LOGOUT_EXECUTOR_NOT_STOPPED: {
    number: 'E-SCREEN-272',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'logOutOfSelvio: 上の帯の「ログアウト」で、主のプロセスが実行器の窓を閉じたと答えなかった（フリマのログインも Selvio のログインも消していない）',
    howToFix:
      '主のプロセスの、ログアウトで閉じる頼みと止める頼みの記録を読む。頼みがメインの画面から来たか、窓の橋に executorWindowForSelvioLogin があるかを確かめる',
    customerGuide:
      '動いている仕事を止められないか、ログイン情報をこの PC から消せないため、ログアウトしていません。時間をおいてから、再度「ログアウト」を押してください。',
  },
  SERVER_UNDER_MAINTENANCE: {
    number: 'E-SCREEN-273',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'ScreenFramePage: サーバがメンテナンス中と答えた（HTTP 503、code が maintenance）ので、画面と帯を隠して 1 か所に知らせを出した',
    howToFix:
      'サーバにメンテナンスの印がある間は正しい。印を外しても続くなら、サーバのメンテナンスの門を調べる',
    customerGuide: 'ただいまメンテナンス中です。終わってから、再度お試しください。',
  },

  PRODUCT_SCREEN_PATH_NOT_PRODUCT_NUMBER: {
    number: 'E-SCREEN-701',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readProductNumberOnPath: 商品の画面の道の「{productNumberOnPath}」が商品の番号でない（どこかの画面が道の文字を自分で組み立てた）',
    howToFix: '道は useProductScreenOpening か productScreenPathOf で作る',
    customerGuide:
      'この商品が見つかりませんでした。\n「商品一覧」の「再読み込み」を押してご確認ください。\n解決しない場合は、エラー番号（E-SCREEN-701）を添えてお問い合わせください。',
  },
  PRODUCT_SCREEN_PATH_FROM_NON_PRODUCT_NUMBER: {
    number: 'E-SCREEN-702',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'productScreenPathOf: 商品の番号でない {productId} から商品の画面の道を作ろうとした',
    howToFix: 'サーバの答えの商品の番号（product_id）を渡す。画面や並びの中の位置を渡さない',
    customerGuide: NEVER_SHOWN_GUIDE,
  },
  PUBLIC_PAGE_NOT_OPENED: {
    number: 'E-SCREEN-704',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'publicPageOpeningOf: 公開の頁（{urlHost}）を開く頼みが行われなかった（{refusalCode}）',
    howToFix:
      'host_not_allowed と protocol_not_allowed なら、ホストと https かどうかを確かめる（開発のサーバの URL は断られる）。OPENER_ABSENT は窓の橋に口が無い、OPENER_THREW は主のプロセスとの通り道が壊れている',
    customerGuide:
      '頁を開けませんでした。再度押しても開けないときは、Selvio を開き直してください（E-SCREEN-704）。問い合わせを受けたら、押した所と Selvio の版を聞いて開発に渡す',
  },
  FIRST_USE_LOGIN_NOT_CONFIRMED: {
    number: 'E-SCREEN-728',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'platformLoginLineGuideOf: 初期設定の②で「ログイン」を押して 5 分たっても、そのフリマの使っているアカウントも、アカウントを加えるかの問いも無い',
    howToFix:
      'ログインの窓でログインを済ませ、もう一度「ログイン」を押す。続くなら、実行器のログインの確認と、ログインの報告へのサーバの答えを調べる',
    customerGuide:
      'ログインを確認できませんでした。ログインの窓でログインを済ませてから、再度「ログイン」を押してください（E-SCREEN-728）。済ませても続くときは、設定の画面の「ログイン」から再ログインしていただく。問い合わせを受けたら、フリマの名前と Selvio の版を聞いて開発に渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
