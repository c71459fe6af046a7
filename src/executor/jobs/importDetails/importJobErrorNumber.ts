import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const SELLING_LIST_GUIDE =
  '未確定: お客様の画面の文は、取り込み画面を作る段で決める。取り込み画面は前回読めた出品の一覧のまま表示し、このフリマの一覧を最後まで読めなかったと警告を出す。取り込み画面の「読み直す」をもう一度押してもらい、続くと問い合わせを受けたら、エラー番号と、フリマと、出品中の出品のおおよその数と、起きた日時を聞いて開発に渡す';
const IMPORT_DETAILS_GUIDE =
  '未確定: お客様の画面の文は、取り込みの結果を画面に出す段で決める。しばらくすると、Selvio が出品の詳細を読み直すので、お客様の操作は要らない（読み直しの上限の回数に達すると、その出品は取り込めなかったとして取り込み画面の選択に残る）。続くと問い合わせを受けたら、フリマの出品の画面で説明と写真が見えるかを確かめてもらい、エラー番号と、フリマの出品の URL と、起きた日時を聞いて開発に渡す';
const PROGRAM_ERROR_GUIDE =
  '未確定: お客様の画面の文は、端末の仕事の計画を作るときに決める。Selvio のプログラムの誤りなので、お客様に直してもらうことは無い。エラー番号と起きた日時を聞いて開発に渡す';

export const ImportJobErrorNumber = {
  SELLING_LIST_PAGE_LIMIT_REACHED: {
    number: 'E-IMPORT-901',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '出品中の一覧が、アダプタの宣言したページの上限までに終わらなかったので、写しを置き換えずに読みをやめた',
    howToFix:
      'アダプタの pageLimit × 1 ページの件数が、お客様の出品の数に足りない。いちばん大きな一覧を測って上限を上げる。途中までの読みを全部とみなさない',
    customerGuide: SELLING_LIST_GUIDE,
  },
  SELLING_LIST_WITHOUT_NEW_LISTINGS: {
    number: 'E-IMPORT-902',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '次のページが、もう見た出品だけだった。同じページがまた返ったのと見分けられないので、写しを置き換えずに読みをやめた',
    howToFix:
      'アダプタのページの読みが、フリマの示した次の位置を渡しているかを確かめる（Yahoo!フリマの nextOffset は送った offset のままなので、次は offset に返った件数を足した値）',
    customerGuide: SELLING_LIST_GUIDE,
  },
  SNAPSHOT_REPLACEMENT_NOT_DELIVERED: {
    number: 'E-IMPORT-903',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '出品中の一覧を最後まで読んだが、写しの置き換えがサーバに届かなかった（写しは前のまま。同じ読みは送り直さない）',
    howToFix: 'サーバの記録とつながり具合を確かめる。取り込み画面で読み直すと、また送る',
    customerGuide: SELLING_LIST_GUIDE,
  },
  SNAPSHOT_REFRESH_JOB_LEFT_QUEUE: {
    number: 'E-IMPORT-904',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '写しを読み直す仕事が、終わる前に待ち行列から外れた（ログインしていない、ログインが切れた、思わぬ失敗のどれか。失敗は仕事の失敗の記録に残る）',
    howToFix:
      'フリマのログインを確かめ、ログインの後に読み直す。ログインしているなら、仕事の失敗の記録を見る',
    customerGuide:
      '未確定: お客様の画面の文は、取り込み画面を作る段で決める。そのフリマに Selvio でログインしていないので一覧を読まなかった。再ログインしてから取り込み画面の「読み直す」を押してもらう',
  },
  SELLING_LIST_READING_ABSENT: {
    number: 'E-IMPORT-905',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: 'アダプタに sellingListPageReading が無いので、写しを読み直さなかった',
    howToFix: 'アダプタに出品中の一覧のページの読みを付ける',
    customerGuide:
      '未確定: お客様の画面の文は、取り込み画面を作る段で決める。このフリマの出品はまだ Selvio の取り込み画面から取り込めない',
  },
  SELLING_LIST_TOTAL_NOT_REACHED: {
    number: 'E-IMPORT-906',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '出品中の一覧の終わりまで読んだが、見た出品（同じ ID は 1 件）が、フリマの示した総数（totalListingCount）に足りないので、写しを置き換えなかった',
    howToFix:
      'ページの読みが位置を要求に入れているかを確かめる。1 回だけなら、読む間に売れたずれで、読み直せば直る。続くなら、2 つのページに出る ID と、総数の数え方（Yahoo!オークションの totalResultsAvailable）を確かめる',
    customerGuide: SELLING_LIST_GUIDE,
  },
  SNAPSHOT_REPLACEMENT_BODY_TOO_LARGE: {
    number: 'E-IMPORT-907',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '出品中の一覧を最後まで読んだが、報告がサーバの本文の上限（8 MiB）を超えた（出品が多すぎる）',
    howToFix: '測った大きさから本文の上限を上げるか、1 回の読みを分けて送る',
    customerGuide:
      '未確定: 出品の数が多すぎて一覧を読み直せませんでした。前回読んだ一覧を出しています。再ログインしても直りません。エラー番号をサポートにお知らせください',
  },
  IMPORTED_DESCRIPTION_NOT_READ: {
    number: 'E-IMPORT-911',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '出品の説明を読めなかったので、商品を作らず、一時的な失敗として報告した（説明の無い商品は作らない）',
    howToFix:
      'アダプタの readImportDetail が、本物の答えの説明の項目を読んでいるかを確かめる。本当に説明の無い出品なら、取り込みの決まりで決める',
    customerGuide: IMPORT_DETAILS_GUIDE,
  },
  IMPORTED_LISTING_WITHOUT_IMAGE_URLS: {
    number: 'E-IMPORT-912',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '出品の詳細に写真の URL が無かったので、一時的な失敗として報告した（出品には写真が 1 枚以上あり、サーバは写真の無い詳細を断る）',
    howToFix: '詳細の読みが、本物の答えの写真の項目を読んでいるかを確かめる',
    customerGuide: IMPORT_DETAILS_GUIDE,
  },
  IMPORTED_IMAGE_NOT_READ: {
    number: 'E-IMPORT-913',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '写真の URL の中身を読めなかったので、残りの写真を読まず、一時的な失敗として報告した（写真の欠けた商品は作らない）',
    howToFix: '写真を取る記録で、URL の期限が切れるか、認証が要るかを確かめる',
    customerGuide: IMPORT_DETAILS_GUIDE,
  },
  IMPORT_REQUEST_LEASE_LOST_BEFORE_IMAGE_READING: {
    number: 'E-IMPORT-914',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '詳細を読んだ後、写真を読む前に、取り込みの受け持ちを失った（延ばすのを断られたか、延ばせないまま切れた）ので、写真を読まず、一時的な失敗として報告した',
    howToFix:
      'サーバとのつながりと、ほかの PC が同じ取り込みを受け持ったか（メインの PC の切り替え）を確かめる',
    customerGuide: IMPORT_DETAILS_GUIDE,
  },
  IMPORT_DETAIL_READING_ABSENT: {
    number: 'E-IMPORT-915',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'platformCode={platformCode}（アカウント {platformAccountId}）のアダプタに importDetailReading が無いので、受け持たずに終えた',
    howToFix:
      'アダプタに出品の詳細の読みを付ける。付くまで、このフリマの取り込みは待ったままになる',
    customerGuide: PROGRAM_ERROR_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
