import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const ListingScreenErrorNumber = {
  ACCOUNT_ADDITION_DECLINE_WARNING: {
    number: 'E-SCREEN-956',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '出品者が、ログイン中のフリマのアカウントを追加しないと答えた（失敗ではなく、断る前に確かめる窓の文）',
    howToFix: '直す所は無い。窓には番号を出さない',
    customerGuide:
      '未確定: このアカウントを追加しないと、Selvio はこのアカウントの出品を管理できず、二重に購入されるおそれがあります。同時出品中の商品があれば、手動でご対応ください。',
  },
  CREATED_PRODUCT_DESTINATIONS_NOT_CHOSEN: {
    number: 'E-SCREEN-008',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '写真からの投稿の後、商品 {unchosenProductCount} 件の最初の出品先を決められなかった（利用するフリマを読めないか、出品設定を作り終わらなかった）',
    howToFix: '出品者が商品の画面で出品先を選ぶ',
    customerGuide: '出品先を選べなかった商品があります。商品の画面で出品先を選んでください。',
  },
  PHOTO_MISSING: {
    number: 'E-SCREEN-001',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '並べた写真が無い（{photoCount} 枚）のに投稿が押された',
    howToFix: '商品は 1 枚から 20 枚の写真で作る',
    customerGuide: '写真を 1 枚以上選んでください。',
  },
  TOO_MANY_PHOTOS: {
    number: 'E-SCREEN-002',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '廃止: 写真が 20 枚より多い（{photoCount} 枚）',
    howToFix: 'この番号は使わない。写真を上げる画面は E-SCREEN-602 と E-SCREEN-603 を使う',
    customerGuide: '写真は 20 枚までです。',
  },
  PRICE_MALFORMED: {
    number: 'E-SCREEN-003',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '廃止: 価格「{priceText}」が 0 から 2147483647 の整数でない',
    howToFix: 'この番号は使わない',
    customerGuide: '価格は数字で入力してください。',
  },
  NAME_TOO_LONG: {
    number: 'E-SCREEN-004',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '廃止: 商品名が {nameLength} 文字で、130 文字を超えている',
    howToFix: 'この番号は使わない。商品の画面は E-SCREEN-452 を使う',
    customerGuide: '商品名は 130 文字までです。',
  },
  DESCRIPTION_TOO_LONG: {
    number: 'E-SCREEN-005',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '廃止: 商品説明が {descriptionLength} 文字で、4000 文字を超えている',
    howToFix: 'この番号は使わない。商品の画面は E-SCREEN-453 を使う',
    customerGuide: '商品説明は 4000 文字までです。',
  },
  LISTING_FIELD_NOT_INTEGER: {
    number: 'E-SCREEN-006',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '数で保存する出品項目 {fieldName} の「{enteredText}」が、半角か全角の数字だけの 0 以上の整数でない',
    howToFix: '出品者が数字で入力し直す',
    customerGuide: 'この項目は数字で入力してください。',
  },
  LISTING_FIELD_NOT_DATE: {
    number: 'E-SCREEN-885',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '日付で保存する出品項目 {fieldName} の「{enteredText}」が、YYYY-MM-DD の日付でない',
    howToFix: '出品者が日付を選び直す',
    customerGuide: 'この項目は日付を選んで入力してください。',
  },
  LISTING_FIELD_CANDIDATES_NONE: {
    number: 'E-SCREEN-007',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '出品項目 {fieldName} の選択肢の元が無い（一覧にも宣言にも選択肢が無いか、候補を探す口が無い）',
    howToFix:
      'サーバのフリマの宣言と一覧に、この項目の選択肢があるかを確かめる。自由な入力では代えない',
    customerGuide:
      'この項目は、選択肢を表示できないため、ここでは変更できません。時間をおいてから、開き直してください。解決しない場合は、エラー番号（E-SCREEN-007）を添えてお問い合わせください。',
  },
  SERVER_NOT_REACHED: {
    number: 'E-SCREEN-101',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '画面がサーバに送った要求が届かなかった（接続できない、時間切れ、番号の無い 5xx）',
    howToFix: '通信とサーバの状態を確かめる',
    customerGuide: [
      'サーバに接続できませんでした。',
      '通信状態を確かめてから、再度お試しください。',
      '解決しない場合は、エラー番号（E-SCREEN-101）を添えてお問い合わせください。',
    ].join('\n'),
  },
  PHOTOS_TOO_LARGE: {
    number: 'E-SCREEN-102',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: 'サーバの手前で、要求の本文が大きすぎると断られた（HTTP 413）',
    howToFix: '写真を小さくするか、枚数を減らして送る',
    customerGuide: [
      '写真のサイズが大きすぎるため、送信できませんでした。',
      '写真を小さくするか枚数を減らしてから、再度お試しください。',
      '解決しない場合は、エラー番号（E-SCREEN-102）を添えてお問い合わせください。',
    ].join('\n'),
  },
  DEVICE_ID_NOT_PASSED: {
    number: 'E-SCREEN-103',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '起動する側から端末の ID が渡らず、商品の画面をサーバにつなげなかった',
    howToFix: '窓の起動の引数に端末の ID があるかを確かめる',
    customerGuide:
      'この PC の端末の ID が Selvio の起動から渡っていません。Selvio を起動し直してください。',
  },
  TOO_MANY_REQUESTS: {
    number: 'E-SCREEN-104',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: 'サーバの手前で、要求が多すぎると断られた（HTTP 429）',
    howToFix: '時間をおいて送る。画面が同じ要求を続けて送っていないかを確かめる',
    customerGuide: [
      '短い間に操作が続いたため、一時的に受け付けられませんでした。',
      '少し時間をおいてから、再度お試しください。',
      '解決しない場合は、エラー番号（E-SCREEN-104）を添えてお問い合わせください。',
    ].join('\n'),
  },
  SKU_TOO_LONG: {
    number: 'E-SCREEN-601',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '{productPosition} 番目の商品の SKU が、前後の空白を除いて {skuLength} 文字で、64 文字を超えている',
    howToFix: '出品者が SKU を短くする',
    customerGuide: 'SKU は 64 文字までです。',
  },
  LINEUP_FULL: {
    number: 'E-SCREEN-602',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '並べた写真が上限の {maxPhotoCount} 枚に達し、{overflowCount} 枚を並べなかった',
    howToFix: '投稿した後に、残りの写真を選ぶ',
    customerGuide:
      '写真は一度に 200 枚まで並べられます。入らなかった写真は、投稿した後に選んでください。',
  },
  PRODUCT_TOO_MANY_PHOTOS: {
    number: 'E-SCREEN-603',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '{productPosition} 番目の商品の写真が {photoCount} 枚で、1 つの商品の 20 枚を超えている',
    howToFix: '区切りを入れて、商品を分ける',
    customerGuide: '1 つの商品の写真は 20 枚までです。区切りを入れて分けてください。',
  },
  DUPLICATE_PHOTO_NOT_LINED_UP: {
    number: 'E-SCREEN-604',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '選んだ写真のうち {duplicateCount} 枚は、ファイル名・大きさ・更新日時が同じ写真が既にあるので並べなかった',
    howToFix: '直す所は無い',
    customerGuide: '同じ写真が既に並んでいるので、並べませんでした。',
  },
  NON_PHOTO_FILE_NOT_LINED_UP: {
    number: 'E-SCREEN-659',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '選んだファイルのうち {nonPhotoFileCount} 個は、画像の種類でも HEIC・HEIF の拡張子でもないので並べなかった',
    howToFix: 'JPEG・PNG・HEIC の写真を選ぶ',
    customerGuide:
      '写真ではないファイルは並べませんでした。JPEG・PNG・HEIC の写真を選んでください。',
  },
  PHOTO_PREVIEW_FAILED: {
    number: 'E-SCREEN-605',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '写真 {photoIdentity} の見本を作れなかった（HEIC の変換か、画像の読み込みの失敗）',
    howToFix: '直さなくても投稿できる',
    customerGuide: 'この写真は表示できませんが、投稿はできます。',
  },
  PHOTO_UNREADABLE: {
    number: 'E-SCREEN-606',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '選んだ写真 {photoName} を読み込めなかった（断られた、30 秒たっても読めない、0 バイト）',
    howToFix: '出品者が写真を選び直す',
    customerGuide: '読み込めなかった写真があります。再度選んでください。',
  },
  MARKET_RESEARCH_PLATFORM_CALL_FAILED: {
    number: 'E-SCREEN-821',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '相場の調べ（{platformCode} の画像検索）で、フリマから成功の答えが無かった',
    howToFix: 'お知らせに添えたフリマの失敗の番号で調べる',
    customerGuide:
      'フリマから相場を読み込めませんでした。時間をおいてから、再度お試しください。続く場合は、設定の画面でフリマのログインを確かめるか、1 枚目の写真を替えてお試しください。',
  },
  BRAND_LIST_PLATFORM_CALL_FAILED: {
    number: 'E-SCREEN-871',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '{platformCode} のブランドの一覧の読み込みで、フリマから成功の答えが無かった',
    howToFix: 'お知らせに添えたフリマの失敗の番号で調べる',
    customerGuide:
      '{フリマの名前}からブランドの候補を読み込めませんでした。時間をおいてから、商品の画面を開き直してください。続く場合は、設定の画面でフリマのログインをご確認ください。',
  },
  BRAND_LIST_READING_NOT_FINISHED: {
    number: 'E-SCREEN-872',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'ブランドの一覧を読む口が投げた（{failure}）',
    howToFix: '口は、どの失敗も投げずに値で返す',
    customerGuide:
      'ブランドの候補を読み込めませんでした。商品の画面を開き直してください。解決しない場合は、エラー番号（E-SCREEN-872）を添えてお問い合わせください。',
  },
  MARKET_RESEARCH_PHOTO_NOT_SHRUNK: {
    number: 'E-SCREEN-822',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '相場を調べる写真（種類 {contentType}）を、長い辺 {maxPhotoLongEdge} ピクセルの JPEG に縮められなかった',
    howToFix: 'この端末で開ける種類の写真を 1 枚目にする',
    customerGuide:
      '写真を読み込めなかったため、相場を調べられませんでした。別の写真を 1 枚目にして、再度お試しください。',
  },
  MARKET_RESEARCH_PHOTO_NOT_READY: {
    number: 'E-SCREEN-823',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '相場を調べる写真が無い（写真の無い商品か、{productPosition} 番目の商品の 1 枚目が読み込み中か読めない）',
    howToFix: '写真を入れるか、読み込みが終わってから調べる',
    customerGuide:
      '調べる写真がありません。写真を入れるか、写真の読み込みが終わってから、再度お試しください。',
  },
  MARKET_RESEARCH_NOT_FINISHED: {
    number: 'E-SCREEN-826',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '相場の窓の処理（{step}）が投げた（{failureText}）',
    howToFix: '相場を調べる口は、どの失敗も投げずに値で返す',
    customerGuide:
      '相場を調べる途中で止まりました。再度お試しください。解決しない場合は、エラー番号（E-SCREEN-826）を添えてお問い合わせください。',
  },
  PRODUCT_IMAGE_FILE_NOT_SAVED: {
    number: 'E-SCREEN-607',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '受け取った写真を、ファイル {fileName} として保存できなかった',
    howToFix: '保存先の空きと権限を確かめる',
    customerGuide: '写真を保存できませんでした。再度お試しください。',
  },
  PHOTO_POSTING_INTERRUPTED_BEFORE_CREATION: {
    number: 'E-SCREEN-608',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '始めた写真の投稿 {postingId} が、この窓で動いておらず、商品 {productCount} 件を作っていない',
    howToFix: '写真は残していないので、出品者が同じ写真を選び直して投稿する',
    customerGuide:
      '前回の写真の投稿が途中で終わり、商品 {productCount} 件（{productNames}）の作成が終わっていません。前回と同じ写真を同じ組み合わせで選び直して投稿してください。作成済みの商品は二重に作成されません。',
  },
  PHOTO_POSTING_INTERRUPTED_WITH_PHOTOS_KEPT: {
    number: 'E-SCREEN-613',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '写真の投稿が途中で終わり、残っていた写真を並べ直した。商品 {productCount} 件を作っていない',
    howToFix: '出品者が、並んでいる写真をそのまま投稿する',
    customerGuide:
      '前回の写真の投稿が途中で終わり、商品 {productCount} 件の作成が終わっていません。写真は並べてあるので、そのまま投稿してください。作成済みの商品は二重に作成されません。',
  },
  PHOTO_POSTING_AI_GENERATION_RESUMED: {
    number: 'E-SCREEN-609',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'AI での作成を頼む前に途切れた投稿の続きを、開いたときに頼み、商品 {productCount} 件に商品名と説明が入った',
    howToFix: '直す所は無い',
    customerGuide:
      '前回の写真の投稿で AI での作成が終わっていなかった商品 {productCount} 件の商品名と説明を、AI で作成しました。',
  },
  PHOTO_POSTING_FINISHED_AWAY_WITH_FAILURES: {
    number: 'E-SCREEN-610',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '出品者が写真を上げる画面を離れている間に投稿が終わり、商品 {productCount} 件を作れなかった',
    howToFix: '写真を上げる画面で、作れなかった商品の理由を見る',
    customerGuide:
      '写真からの商品の作成が終わりました。作成できなかった商品が {productCount} 件あります。「出品」の画面でご確認ください。',
  },
  PHOTO_POSTING_FINISHED_AWAY_WITH_NOTICES: {
    number: 'E-SCREEN-612',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '出品者が写真を上げる画面を離れている間に投稿が終わり、商品はすべて作れたが、お知らせが残っている',
    howToFix: '写真を上げる画面で、お知らせを見る',
    customerGuide: '写真からの商品の作成が終わりました。「出品」の画面にお知らせがあります。',
  },
  PHOTO_POSTING_MEMORY_FAILED: {
    number: 'E-SCREEN-611',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '写真の投稿の控えが {operationName} で投げた',
    howToFix: 'この窓の保存領域の空きを確かめる。投稿は、控えが無いものとして続く',
    customerGuide: '画面には出さない（記録だけ）。投稿は続きます。',
  },
  RELINK_TARGET_NOT_CHOSEN: {
    number: 'E-SCREEN-741',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '紐付け直しの窓で、紐付け先を選んでいない種類の行がある（外した行を含む）',
    howToFix: '出品者がすべての行で選ぶ。サーバも断る',
    customerGuide: 'すべての種類の紐付け先を選んでください。',
  },
  RELINK_TARGETS_OVERLAP: {
    number: 'E-SCREEN-742',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '紐付け直しの窓で、出品に載っている 2 つ以上の行が、同じ種類を選んでいる（外した行は数えない）',
    howToFix: '出品者が行ごとに別の種類を選ぶ。サーバも断る',
    customerGuide: '出品の種類ごとに、別々の種類を選んでください。',
  },
  RELINK_SOURCE_LISTING_NOT_CHOSEN: {
    number: 'E-SCREEN-743',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '廃止: 紐付け直しの窓で、元の商品をこのフリマに出すかのどちらも選んでいなかった（今は「出品しない」を先に選んである）',
    howToFix: '廃止した番号。使い回さない',
    customerGuide: '元の商品をこのフリマに出すかを選んでください。',
  },
  SPLIT_STOCK_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-873',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '切り離しの窓の、新しい商品の在庫が 0 以上の整数でない',
    howToFix: '出品者が数字で入力し直す',
    customerGuide: '新しい商品の在庫は、0 以上の数字で入力してください。',
  },
  SPLIT_STOCK_ABOVE_LIMIT: {
    number: 'E-SCREEN-874',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '切り離しの窓の、新しい商品の在庫が 2147483647 を超えている',
    howToFix: '出品者が小さい数で入力し直す',
    customerGuide: '新しい商品の在庫が大きすぎます。数量をご確認のうえ、再度入力してください。',
  },
  SPLIT_SOURCE_STOCK_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-875',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '切り離しの窓の、この商品（元の商品）の在庫が 0 以上の整数でない',
    howToFix: '出品者が数字で入力し直す',
    customerGuide: 'この商品の在庫は、0 以上の数字で入力してください。',
  },
  SPLIT_SOURCE_STOCK_ABOVE_LIMIT: {
    number: 'E-SCREEN-876',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '切り離しの窓の、この商品（元の商品）の在庫が 2147483647 を超えている',
    howToFix: '出品者が小さい数で入力し直す',
    customerGuide: 'この商品の在庫が大きすぎます。数量をご確認のうえ、再度入力してください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const ProductContentScreenErrorNumber = {
  VARIATION_NAME_REQUIRED: {
    number: 'E-SCREEN-451',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '使っている種類が {variationCount} つあるのに、種類 {variationId} の名前が空',
    howToFix: '種類が 2 つ以上なら、すべてに名前を入れる。サーバも断る',
    customerGuide: '種類が 2 つ以上のときは、全ての種類に名前を入力してください。',
  },
  PRODUCT_NAME_TOO_LONG: {
    number: 'E-SCREEN-452',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '商品名が {enteredLength} 文字で、130 文字を超えている',
    howToFix: '出品者が短くする',
    customerGuide: '商品名は 130 文字までです。',
  },
  DESCRIPTION_TOO_LONG: {
    number: 'E-SCREEN-453',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '商品説明が {enteredLength} 文字で、4000 文字を超えている',
    howToFix: '出品者が短くする',
    customerGuide: '商品説明は 4000 文字までです。',
  },
  VARIATION_NAME_TOO_LONG: {
    number: 'E-SCREEN-454',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '種類 {variationId} の名前が {enteredLength} 文字で、64 文字を超えている',
    howToFix: '出品者が短くする',
    customerGuide: '種類名は 64 文字までです。',
  },
  SKU_CODE_TOO_LONG: {
    number: 'E-SCREEN-455',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '種類 {variationId} の SKU が {enteredLength} 文字で、64 文字を超えている',
    howToFix: '出品者が短くする',
    customerGuide: 'SKU は 64 文字までです。',
  },
  JAN_CODE_TOO_LONG: {
    number: 'E-SCREEN-456',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '種類 {variationId} の JAN が {enteredLength} 文字で、32 文字を超えている',
    howToFix: '出品者が短くする',
    customerGuide: 'JAN は 32 文字までです。',
  },
  IMAGE_LIMIT_EXCEEDED: {
    number: 'E-SCREEN-457',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '商品の画像は {maximumImageCount} 枚までなので、{refusedFileCount} 枚を追加しなかった',
    howToFix: '使わない画像を削除してから追加する',
    customerGuide: '画像は 20 枚までです。入らない画像は追加していません。',
  },
  AI_GENERATION_FAILED: {
    number: 'E-SCREEN-458',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '商品の AI での作成の状態が FAILED（5 分たっても終わらない作成も、サーバが失敗とする）',
    howToFix: '出品者が作り直すか、入力する',
    customerGuide: 'AI で商品名と説明を作れませんでした。商品名と説明を入力してください。',
  },
  AI_INSTRUCTION_TOO_LONG: {
    number: 'E-SCREEN-459',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: 'AI への指示が {enteredLength} 文字で、300 文字を超えている',
    howToFix: '出品者が短くする。サーバも断る',
    customerGuide: '指示は 300 字までです。',
  },
  AI_GENERATION_NOT_DONE_AFTER_PHOTO_UPLOAD: {
    number: 'E-SCREEN-460',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '写真の投稿の後、{notDoneCount} 件の AI での作成が、結果の無いまま終わった（AI の失敗、サーバに届かない、ほかの断り）',
    howToFix: '出品者が商品の画面で作り直すか、入力する',
    customerGuide:
      'AI で商品名と説明を作れなかった商品があります。商品の画面で作り直すか、入力してください。',
  },
  VARIATION_NAME_DUPLICATED: {
    number: 'E-SCREEN-461',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '種類 {variationId} の名前が、同じ商品のほかの種類と同じ（前後の空白・全角と半角・大文字と小文字の違いは見ない）',
    howToFix: '出品者が別の名前にする。サーバも断る',
    customerGuide: '同じ種類名があります。別の名前にしてください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const ProductStockPriceErrorNumber = {
  APPARENT_STOCK_TEXT_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-551',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '見かけの在庫「{enteredText}」が、空でも、半角か全角の数字の整数でもない（桁の区切りは読む）',
    howToFix: '出品者が数字で入力し直す',
    customerGuide: '見かけの在庫は数字で入力してください。',
  },
  APPARENT_STOCK_ZERO: {
    number: 'E-SCREEN-552',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '見かけの在庫が 0',
    howToFix: '1 以上にするか、使わないなら空にする',
    customerGuide: '見かけの在庫は 1 以上にしてください。使わないときは空にしてください。',
  },
  APPARENT_STOCK_ABOVE_LIMIT: {
    number: 'E-SCREEN-553',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '見かけの在庫「{enteredText}」が 2147483647 を超えている',
    howToFix: '出品者が小さい数で入力し直す',
    customerGuide: '見かけの在庫が大きすぎます。',
  },
  ALLOCATION_QUANTITY_TEXT_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-554',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '詳細設定の出品スイッチ {listingSwitchId} に出す数「{enteredText}」が、半角か全角の数字の 0 から 2147483647 の整数でない',
    howToFix: '出品者が数字で入力し直す',
    customerGuide: '出す数は数字で入力してください。',
  },
  ALLOCATION_QUANTITY_ABOVE_ONE_WITHOUT_QUANTITY: {
    number: 'E-SCREEN-555',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '詳細設定の出品スイッチ {listingSwitchId} は数量の無いフリマなのに、出す数が {enteredQuantity}',
    howToFix: '0 か 1 にする。サーバも断る',
    customerGuide: 'このフリマに出す数は 0 か 1 です。',
  },
  ADDED_VARIATION_NAME_EMPTY: {
    number: 'E-SCREEN-556',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '追加する種類の名前が、前後の空白を除いて空',
    howToFix: '種類が 2 つ以上になるので、名前を入れる',
    customerGuide: '種類名を入力してください。',
  },
  ADDED_VARIATION_NAME_DUPLICATED: {
    number: 'E-SCREEN-559',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '追加する種類の名前が、同じ商品のほかの種類と同じ（前後の空白・全角と半角・大文字と小文字の違いは見ない）',
    howToFix: '出品者が別の名前にする。サーバも断る',
    customerGuide: '同じ種類名があります。別の名前にしてください。',
  },
  ADDED_VARIATION_STOCK_TEXT_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-557',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '追加する種類の在庫「{enteredText}」が、半角か全角の数字の 0 から 2147483647 の整数でない',
    howToFix: '出品者が数字で入力し直す',
    customerGuide: '在庫は数字で入力してください。',
  },
  ADDED_VARIATION_PRICE_TEXT_NOT_WHOLE_NUMBER: {
    number: 'E-SCREEN-558',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '追加する種類の価格「{enteredText}」が、空でも 0 から 2147483647 の整数でもない（前の円記号は読む）',
    howToFix: '出品者が数字で入力し直す。空なら基準価格を使う',
    customerGuide: '価格は数字で入力してください。空にすると基準価格を使います。',
  },
  STOCK_REDUCTION_UNCERTAIN: {
    number: 'E-SCREEN-560',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '在庫を減らす送信の答えが届かなかった（売れても在庫は減るため、読み直した在庫では、減らせたかを決められない）',
    howToFix: '出品者が、読み直した在庫数を見る',
    customerGuide:
      '在庫を減らせたか確かめられませんでした。通信が戻ってから、在庫数をご確認ください。違うときだけ、再度変更してください。',
  },
  PRICE_CHANGE_LINE_PRICE_BELOW_ONE: {
    number: 'E-SCREEN-561',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '価格を確かめる窓の行の、保存後の価格（{priceText}）が 0 円以下',
    howToFix: '出品者が 1 円以上にする',
    customerGuide: '価格は 1 円以上にしてください。',
  },
  PRICE_CHANGE_SETTINGS_NOT_READ: {
    number: 'E-SCREEN-562',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '価格を確かめる窓に要る出品者の設定を、読み直しても読めなかった',
    howToFix:
      '設定を読めるようになってから入力し直す。フリマ別価格を使わないものとみなすと、窓を出さずに価格を変えてしまう',
    customerGuide:
      '設定を読み込めなかったため、価格を保存できませんでした。時間をおいてから、再度価格を入力してください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const ListingTaskScheduleErrorNumber = {
  SCHEDULED_AT_MISSING: {
    number: 'E-SCREEN-545',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '予約時刻の変更の欄が空',
    howToFix: '出品者が日時を入れる。サーバは予約時刻を必須とする',
    customerGuide: '予約時刻を入力してください。',
  },
  SCHEDULED_AT_UNREADABLE: {
    number: 'E-SCREEN-546',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '予約時刻の変更の「{enteredText}」を、日付と時刻として読めない',
    howToFix: '年-月-日T時:分の形で入れる',
    customerGuide: '予約時刻は日付と時刻で入力してください。',
  },
  SCHEDULED_AT_NOT_FUTURE: {
    number: 'E-SCREEN-567',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '予約時刻の変更の「{enteredText}」（日本時間）が、押した時刻より後でない',
    howToFix: '出品者が後の日時にする。送ると、サーバがすぐに出品する',
    customerGuide: '予約時刻は、今より後の日時を選んでください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const ScheduledListingStartErrorNumber = {
  SCHEDULED_TIME_MISSING: {
    number: 'E-SCREEN-547',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '予約して出品する窓の日時が空',
    howToFix: '出品者が日時を入れる',
    customerGuide: '出品する日時を入力してください。',
  },
  SCHEDULED_TIME_UNREADABLE: {
    number: 'E-SCREEN-548',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '予約して出品する窓の「{enteredText}」が、年-月-日T時:分の形でないか、無い日時（2 月 30 日、24 時など）',
    howToFix: '出品者が日時を選び直す',
    customerGuide: '出品する日時は、日付と時刻で入力してください。',
  },
  SCHEDULED_TIME_NOT_FUTURE: {
    number: 'E-SCREEN-549',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '予約して出品する窓の「{enteredText}」が、押した時刻より後でない',
    howToFix: '出品者が後の日時にする。送ると、サーバがすぐに出品する',
    customerGuide: '出品する日時は、今より後の日時を選んでください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const BundleRequestAnswerErrorNumber = {
  BUNDLE_LISTING_READING_ABSENT: {
    number: 'E-SCREEN-991',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'まとめ商品の出品を読む口が無い（ウェブの画面か、古い窓の橋）',
    howToFix: 'Selvio のアプリで開く。アプリで起きたら、窓の橋に口があるかを確かめる',
    customerGuide:
      'この画面では、まとめ商品の出品を読み込めません。Selvio のアプリで開いてください。',
  },
  BUNDLE_LISTING_NOT_READ: {
    number: 'E-SCREEN-992',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'まとめ商品の候補の出品 {externalItemId} を、フリマから読めなかった',
    howToFix: 'お知らせに添えたフリマの失敗の番号で調べる',
    customerGuide:
      'まとめ商品の出品を読み込めませんでした。フリマにログインしているかを確かめて、再度お試しください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const UncertainListingLinkErrorNumber = {
  SELLING_LIST_PLATFORM_CALL_FAILED: {
    number: 'E-SCREEN-571',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '出品 {externalItemId} の URL の ID を探すための、出品中の一覧を読めなかった',
    howToFix: 'お知らせに添えたフリマの失敗の番号で調べる',
    customerGuide:
      '{フリマの名前}の出品中の一覧を読み込めなかったため、紐付けできませんでした。時間をおいてから、再度お試しください。続く場合は、設定の画面で{フリマの名前}のログインをご確認ください。',
  },
  LINK_ALREADY_IN_PROGRESS: {
    number: 'E-SCREEN-572',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '出品の予定 {listingTaskId} を紐付ける出品の URL の ID を読んでいる間に、次の紐付けが押された',
    howToFix: '前の紐付けが終わってから押す',
    customerGuide:
      '前に選んだ出品を紐付ける処理がまだ終わっていないため、処理を完了できませんでした。時間をおいてから、画面を読み直してください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const ProductCommentsScreenErrorNumber = {
  PRODUCT_COMMENTS_ONLY_ON_PC: {
    number: 'E-SCREEN-861',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '実行器に頼めない画面（スマホやタブレットのウェブの画面）で、商品の画面が開かれた',
    howToFix: 'メイン PC の Selvio で開く',
    customerGuide: 'コメントは、メイン PC の Selvio の商品の画面で読めます。',
  },
  PRODUCT_COMMENTS_PLATFORM_CALL_FAILED: {
    number: 'E-SCREEN-862',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '出品の公開コメントを、フリマから読めなかった',
    howToFix: 'お知らせに添えたフリマの失敗の番号で調べる',
    customerGuide:
      'フリマからコメントを読み込めませんでした。「再読み込み」を押してください。続く場合は、設定の画面でフリマのログインをご確認ください。',
  },
  PRODUCT_COMMENT_REPLY_STILL_WAITING: {
    number: 'E-SCREEN-863',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '返信の一括 {bulkOperationId} は始まったが、決めた回数を読み直しても（約 5 分）結果が決まらない',
    howToFix: 'メイン PC の Selvio が動いているかと、フリマのログインを確かめる',
    customerGuide:
      'コメントの送信を受け付けましたが、まだ送れていません。メイン PC の Selvio が動いているかとフリマのログインをご確認ください。結果は一括の履歴で確かめられます。',
  },
  PRODUCT_COMMENT_REPLY_UNCERTAIN: {
    number: 'E-SCREEN-864',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '返信の結果が UNCERTAIN（送った後の答えが失われ、確かめても同じ本文が見つからない）',
    howToFix: '出品者が、読み直したコメントに載っているかを見る',
    customerGuide:
      'コメントを送れたか確かめられませんでした。コメントを読み直したので、送ったコメントが載っているかをご確認ください。載っていなければ、再度送ってください。',
  },
  PRODUCT_COMMENTS_NOT_FINISHED: {
    number: 'E-SCREEN-865',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '商品の画面のコメントの処理（{step}）が投げた（{failureText}）',
    howToFix: 'コメントの口は、どの失敗も投げずに値で返す',
    customerGuide:
      'コメントの処理が途中で止まりました。「再読み込み」を押してから、再度お試しください。解決しない場合は、エラー番号（E-SCREEN-865）を添えてお問い合わせください。',
  },
  PRODUCT_COMMENT_DELETION_PLATFORM_CALL_FAILED: {
    number: 'E-SCREEN-866',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '公開コメントの削除で、フリマから成功の答えが無かった',
    howToFix: 'お知らせに添えたフリマの失敗の番号で調べる',
    customerGuide:
      'フリマでコメントを削除できませんでした。コメントを読み直したので、残っているかをご確認ください。',
  },
  PRODUCT_COMMENT_DELETION_STILL_WAITING: {
    number: 'E-SCREEN-867',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '公開コメントの削除を実行器が受け付けたが、決めた回数を読み直しても（約 5 分）結果が決まらない',
    howToFix: 'メイン PC の Selvio の記録で、削除の進みを確かめる',
    customerGuide:
      'コメントの削除を受け付けましたが、まだ終わっていません。時間をおいてから、「再読み込み」を押して、削除されたかをご確認ください。',
  },
  PRODUCT_COMMENT_REPLY_NOT_SENT: {
    number: 'E-SCREEN-868',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '返信が、送れた・理由のある失敗・不明のどれでもない状態（{state}）で終わった',
    howToFix: '一括の履歴で結果を見てから、送り直す',
    customerGuide:
      'コメントを送信できませんでした。結果は一括の履歴で確かめられます。再度送る場合は、内容を確かめてから送ってください。',
  },
  PRODUCT_COMMENT_PAGES_CHANGED: {
    number: 'E-SCREEN-869',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '返信を送るかを出品者に聞いている間に、商品の開いている出品が変わった（別の端末での再出品など）',
    howToFix: '今の出品のコメントを見てから、必要なら書き直す',
    customerGuide:
      '返事を確かめている間に、コメントのあった出品が変わりました（再出品・取り下げなど）。返事は送っていません。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
