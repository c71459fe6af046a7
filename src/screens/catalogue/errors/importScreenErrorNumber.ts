import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const NOT_READ_BY_MISTAKE_GUIDE =
  'Selvio の誤りで、フリマの出品を読み込めませんでした。エラー番号をお知らせください。';

/** Retired numbers stay and are never reused. */
export const ImportScreenErrorNumber = {
  IMPORT_STARTING_NOT_CONNECTED: {
    number: 'E-SCREEN-751',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '取り込みを始める口か、フリマの性質を読む口が、取り込み画面のサーバの口に無い（サーバに取り込みを始める受け口がまだ無い）',
    howToFix: 'サーバに受け口とフリマの性質の答えを足し、口の 2 つの操作をつなぐ',
    customerGuide: '未確定: 取り込み・紐付けは、この画面ではまだ使えません。',
  },
  SNAPSHOT_REFRESH_NOT_CONNECTED: {
    number: 'E-SCREEN-752',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'Selvio の中の取り込み画面なのに、出品の一覧を読み直す口が無い（窓の橋に、仕事をする窓への頼みが無い。古い橋）',
    howToFix:
      'Selvio を新しくする。橋に頼みの口があるなら、取り込み画面の口を組む所で、一覧を読み直す口を作る',
    customerGuide:
      'フリマの出品の一覧を読み直せませんでした。前回読んだ一覧を出しています。Selvio を起動し直してください。',
  },
  LISTING_VARIATIONS_NOT_READ: {
    number: 'E-SCREEN-753',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '{platformCode} の出品 {externalItemId} の種類を読めていない（読む口が無い、読み終わっていない、ログインしていない、読みが失敗した、のどれか）',
    howToFix: 'ログインしているかと、出品の種類を読む口が仕事をする窓につながっているかを確かめる',
    customerGuide:
      '出品の種類を読み込めませんでした。フリマにログインしているかを確かめて、再度お試しください。',
  },
  AWAITING_CONFIRMATIONS_NOT_CONNECTED: {
    number: 'E-SCREEN-754',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '確認を待っている取り込み（読んだ数量、在庫、数量 0 の種類）を読む口が、取り込み画面のサーバの口に無い',
    howToFix: 'サーバに、確認を待っている取り込みの受け口を足し、口の操作をつなぐ',
    customerGuide: '未確定: 確認を待っている取り込みは、この画面ではまだ出せません。',
  },
  UNSEARCHABLE_PAGE_URL: {
    number: 'E-SCREEN-756',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '探す言葉が、商品 ID を読めない公開ページの URL だった（URL の番号が商品 ID と違うフリマは、URL では探さない）',
    howToFix: '商品名か商品 ID で探してもらう',
    customerGuide: 'この URL からは商品 ID を読み込めません。商品名か商品 ID で探してください。',
  },
  BUNDLE_WITH_TWO_VARIATION_LISTINGS: {
    number: 'E-SCREEN-757',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'planBundle: まとめる組に、1 ページに複数の種類を載せるフリマの出品が {variationListingCount} つある。どの種類と在庫を使うか決まらない（サーバも断る）',
    howToFix: 'どれか 1 つを組から外してもらう',
    customerGuide:
      '1 ページに複数の種類を載せるフリマの出品は、1 つの組に 1 つまでです。どれか 1 つを組から外してください。',
  },
  LINK_VARIATION_NOT_CHOSEN: {
    number: 'E-SCREEN-758',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'settleLinkVariations: つなぐ種類を選んでいない問いがある（フリマの種類 {externalVariantId}）',
    howToFix: 'つなぐ種類を選んでもらう（つなぐ商品に無い種類は、先に種類を足す）',
    customerGuide:
      '紐付ける種類を選んでください。紐付ける商品に無い種類は、先に種類を追加してから選んでください。',
  },
  LINK_VARIATION_CHOSEN_TWICE: {
    number: 'E-SCREEN-759',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'settleLinkVariations: 商品の種類 {variationId} を、フリマの 2 つの種類に選んでいる',
    howToFix: '種類ごとに違う種類を選んでもらう',
    customerGuide: '同じ種類を 2 つに選んでいます。種類ごとに違う種類を選んでください。',
  },
  RESTOCK_QUANTITY_NOT_ENTERED: {
    number: 'E-SCREEN-760',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'settleRestockAnswers: 「在庫を入れて出品を続ける」を選んだのに、入れる在庫の数が 1 以上の整数でない（入れた値 {enteredStock}）',
    howToFix: '入れる在庫の数を 1 以上の整数で入れてもらう',
    customerGuide: '入れる在庫の数を 1 以上で入力してください。',
  },
  BUNDLE_VARIATION_NOT_ASSIGNED: {
    number: 'E-SCREEN-761',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'settleBundleAssignments: まとめる組の出品 {listingSnapshotId} に当てる種類を選んでいない',
    howToFix: '組のほかの出品ごとに、種類の元の出品のどの種類に当てるかを選んでもらう',
    customerGuide: '出品ごとに、当てる種類を選んでください。',
  },
  CONFIRMATION_NOT_ANSWERED: {
    number: 'E-SCREEN-762',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'settleConfirmationAnswer: 読んだ後の確認 {importRequestId} の問いに、まだ答えていないものがある',
    howToFix: '全部の問いに答えてもらう（答えるまで取り込みは待ったまま残る）',
    customerGuide: 'すべての問いに答えてください。',
  },
  LINK_PRODUCT_NOT_CHOSEN: {
    number: 'E-SCREEN-763',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '廃止: 紐付けると決めた出品 {listingSnapshotId} に、紐付ける商品を選んでいない',
    howToFix: '似ている商品から 1 つ選ぶか、新しい商品にするか、取り込まないことにしてもらう',
    customerGuide: '紐付ける商品を 1 つ選んでください。',
  },
  LINK_NEEDS_ONE_BY_ONE: {
    number: 'E-SCREEN-764',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      'linkReadinessOf: 出品 {externalItemId} は、種類を尋ねずに紐付けられない（フリマが 1 ページに複数の種類を載せるか、商品の種類が 1 つでない）',
    howToFix: 'この出品を外し、取り込み画面のその行から 1 件で紐付けてもらう',
    customerGuide: '種類を選ぶ必要があるので、この出品は 1 件ずつ紐付けてください。',
  },
  BUNDLE_NEEDS_ONE_BY_ONE: {
    number: 'E-SCREEN-765',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened:
      '廃止: 出品 {listingSnapshotId} の組に、1 ページに複数の種類を載せるフリマの出品があり、種類を当てる必要がある（今は「同一商品です」を押すと、種類を当てる窓が開く）',
    howToFix: '廃止した番号。使い回さない',
    customerGuide: '種類を選ぶ必要があるので、この出品は 1 件ずつまとめてください。',
  },
  EXECUTOR_ANSWER_NOT_READ: {
    number: 'E-SCREEN-766',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '仕事をする窓への頼みの結果を読めない（取り次ぎの結果か答えの形が違うか、送る口が投げた）',
    howToFix:
      'ホストの取り次ぎと、仕事をする窓の答え方が、どちらも約束の形の答えを作っているかを確かめる',
    customerGuide: NOT_READ_BY_MISTAKE_GUIDE,
  },
  SNAPSHOT_REFRESH_ONLY_ON_PC: {
    number: 'E-SCREEN-767',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'ブラウザの画面なので、出品の一覧を読み直す口が無い（一覧を読むのはメイン PC だけ）',
    howToFix: '直すことは無い。メイン PC が次に読むと新しくなる',
    customerGuide:
      '未確定: フリマの出品の一覧は、メイン PC の Selvio が前回読んだものです。メイン PC の Selvio が次に読んだら新しくなります。',
  },
  REVIEW_DRAFT_NOT_KEPT: {
    number: 'E-SCREEN-768',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '同じ物かを見直す画面の答えの下書きを、この端末の保存に書けないか読めない（保存が使えないか、いっぱい）',
    howToFix:
      '窓の保存の空きと、プライベートな窓でないかを確かめる。見直しは続くが、閉じると答えが消える',
    customerGuide:
      '未確定: 決めた答えを、この端末に残せませんでした。閉じると、決めた答えが消えます。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
