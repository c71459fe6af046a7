import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

const INBOX_READING_GUIDE =
  '未確定: お客様の画面の文は、通知ボックスの表示を作る段で決める。Selvio が次の回（2 分後。続けて失敗したら最長 60 分後）に、前に読んだ所から読み直すので、お客様の操作は要らない（まとめ依頼を読み飛ばさない）。「まとめ依頼が Selvio に出ない」と問い合わせを受けたら、そのフリマにログインしているかと通信の具合を確かめてもらい、エラー番号と起きた日時を聞いて開発に渡す';
const PROGRAM_ERROR_GUIDE =
  '未確定: お客様の画面の文は、端末の仕事の計画を作るときに決める。Selvio のプログラムの誤りなので、お客様に直してもらうことは無い。エラー番号と起きた日時を聞いて開発に渡す';
const LOGIN_GUIDE =
  'そのフリマにログインしてもらう（設定のフリマとアカウントの頁）。ログインの後に、メッセージの画面で読み直すか、もう一度送ってもらう。';
const NOT_YET_GUIDE =
  'このフリマの取引メッセージは、まだ Selvio では読めない・返せない。「フリマで開く」からフリマの取引の画面で読んで返してもらう。';
const CHECK_BEFORE_RESENDING_GUIDE =
  '送れたか分からないので、もう一度送る前に、フリマの取引の画面で送れたかを確かめてもらう（もう一度送ると相手に同じ文が 2 回届くことがある）。';
const NOT_SENT_TWICE_GUIDE =
  '送れたか分からないので、フリマの取引の画面で送れたかを確かめてもらう。Selvio で同じ文をもう一度「送る」で押しても 2 回は送らない（届いていなければ、フリマの取引の画面から送ってもらう）。';
const NOT_SENT_GUIDE =
  '送っていないので、フリマの取引の画面から送ってもらう。続くときはエラー番号と起きた日時を聞いて開発に渡す（この PC の Selvio の保存を確かめる）。';

export const InboxErrorNumber = {
  INBOX_LIST_PAGE_POSITION_REPEATED: {
    number: 'E-INBOX-001',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'アカウント {platformAccountId} の一覧 {listKind} で、フリマが次のページとして、もう読んだ位置（{nextPagePosition}）をまた示した。読み続けると同じページを回り続けるので、読めなかったとした',
    howToFix:
      '一覧の答えの次の位置の項目を本物の答えと見比べ、アダプタのページの読みが正しい項目から次の位置を取っているかを確かめる',
    customerGuide: INBOX_READING_GUIDE,
  },
  BUNDLE_REQUEST_READING_ABSENT: {
    number: 'E-INBOX-002',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '{platformCode} の一覧がまとめ依頼（{externalBundleRequestId}）を知らせたが、アダプタの受信箱の読みに bundleRequestReading が無い',
    howToFix: 'まとめ依頼の知らせを返すアダプタは、同じ inboxReading にまとめ依頼の読みも付ける',
    customerGuide: PROGRAM_ERROR_GUIDE,
  },
  INBOX_READ_POSITIONS_NOT_DELIVERED: {
    number: 'E-INBOX-003',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'アカウント {platformAccountId} の前に読んだ位置をサーバから読めなかった（届かないか答えが無い）ので、一覧を読まなかった',
    howToFix: 'つながりとサーバの記録を確かめる。次の回に読み直すので、続くときだけ見る',
    customerGuide: INBOX_READING_GUIDE,
  },
  INBOX_READ_REPORT_NOT_DELIVERED: {
    number: 'E-INBOX-004',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'アカウント {platformAccountId} の報告（まとめ依頼 {bundleRequestCount} 件と読んだ位置）がサーバに届かなかった。位置は進んでいないので、次の回に同じ所から読み、同じ依頼を報告する',
    howToFix: 'つながりとサーバの記録を確かめる。続くときだけ見る',
    customerGuide: INBOX_READING_GUIDE,
  },
  INBOX_READ_FAILED: {
    number: 'E-INBOX-005',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      'アカウント {platformAccountId} の受信箱の読みが {outcomeKind} で終わった（もとの番号 {causeErrorNumber}）。何も報告せず、位置も進んでいないので、次の回（最長 60 分後）に前の位置から読み直す',
    howToFix:
      'もとの番号を引く（E-INBOX-001、003、004、アダプタの表、サーバの表）。1 つのアカウントで続くときだけ、ログインとつながりとサーバの記録を確かめる',
    customerGuide: INBOX_READING_GUIDE,
  },
  BUNDLE_REQUEST_LEFT_OUT: {
    number: 'E-INBOX-006',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '{platformCode} のまとめ依頼 {externalBundleRequestId} を読めなかった（もとの番号 {causeErrorNumber}）。購入者が取り消したか、もう受けられない依頼なので、これだけを除いて、後の依頼を報告した',
    howToFix:
      'もとの番号を引く。同じ番号が続くときは、まとめ依頼の答えを本物と見比べ、アダプタの読みとフリマの答えの表を確かめる',
    customerGuide: INBOX_READING_GUIDE,
  },
  INBOX_VIEW_FAILED_UNEXPECTEDLY: {
    number: 'E-INBOX-063',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'アカウントの受信箱の読みが思わぬ失敗をしたので、そのアカウントだけを読めなかったとした。失敗は仕事の失敗の記録にある',
    howToFix: '失敗の記録を見て、アダプタの受信箱の口を直す',
    customerGuide: NOT_YET_GUIDE,
  },
  PLATFORM_MESSAGES_LOGIN_REQUIRED: {
    number: 'E-INBOX-050',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'アカウント {platformAccountId} のフリマ {platformCode} にログインしていない（ログインの確かめで、そのアカウントだと分かっていない）ので、受信箱もやり取りも読まず、取引メッセージも送らなかった',
    howToFix:
      'お客様がそのフリマにログインする（設定のフリマとアカウント）。ログインしているなら、確かめたアカウントの記録を見る',
    customerGuide: LOGIN_GUIDE,
  },
  PLATFORM_MESSAGES_ACCOUNT_NOT_CONFIRMED: {
    number: 'E-INBOX-051',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '確認の答えにアカウント {platformAccountId} が無い（手放したか、初めの確認の前）ので、フリマを呼ばなかった',
    howToFix: '画面は受信箱を読み直し、答えにあるアカウントだけを頼む',
    customerGuide:
      'メッセージの画面の右上の読み直すボタンを押してもらう。続くときはエラー番号と起きた日時を聞いて開発に渡す。',
  },
  TRADE_MESSAGE_THREAD_READING_ABSENT: {
    number: 'E-INBOX-052',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '{platformCode} のアダプタに tradeMessageThreadReading が無いので、やり取りを読まなかった',
    howToFix: '測ったうえでやり取りの読みを付ける。それまで画面は「フリマで開く」へ導く',
    customerGuide: NOT_YET_GUIDE,
  },
  TRADE_MESSAGE_SENDING_ABSENT: {
    number: 'E-INBOX-053',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '{platformCode} のアダプタに tradeMessage が無いので、何も送らず、待ち行列にも入れなかった',
    howToFix: '受信箱の答えが返せないと言うフリマには、画面は返す欄を出さない',
    customerGuide: NOT_YET_GUIDE,
  },
  TRADE_MESSAGE_BODY_EMPTY: {
    number: 'E-INBOX-054',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '送る文が空白と改行だけなので、何も送らず、待ち行列にも入れなかった',
    howToFix: '欄が空の間、画面は「送る」を押せないままにする',
    customerGuide: '返すメッセージを入力してから「送る」を押してもらう。',
  },
  TRADE_MESSAGE_SENDING_DROPPED: {
    number: 'E-INBOX-055',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '送信 {sendingId} の取引メッセージが、送る前に待ち行列から外れた（ログアウトしたアカウントの仕事は始めずに外す）ので、送っていない',
    howToFix: 'ログインを確かめ、お客様がもう一度送る（送っていないので、2 回届くことはない）',
    customerGuide: LOGIN_GUIDE,
  },
  TRADE_MESSAGE_SENDING_FAILED_UNEXPECTEDLY: {
    number: 'E-INBOX-056',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'アカウント {platformAccountId} のアダプタの送信が、思わぬ失敗をした。要求が出た後かもしれないので、送れたか分からない（UNCERTAIN）とした。失敗は仕事の失敗の記録にある',
    howToFix:
      'お客様は、もう一度送る前にフリマの取引の画面で確かめる。アダプタの取引メッセージの口を直す',
    customerGuide: CHECK_BEFORE_RESENDING_GUIDE,
  },
  TRADE_MESSAGE_SENDING_UNKNOWN: {
    number: 'E-INBOX-057',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '送信 {sendingId} を受け付けた記録が、この PC に無い（覚えにも保存にも無い。消した、7 日より前、新しい 1000 件の外、ほかの PC に頼んだ、のどれか）ので、送れたか分からない。同じ ID でまた頼むと、新しい送信になる',
    howToFix:
      'お客様は、もう一度送る前に取引の画面で確かめる。受け付けの保存と、メインの PC をいつ替えたかを見る',
    customerGuide: CHECK_BEFORE_RESENDING_GUIDE,
  },
  DIRECT_WRITE_WITHOUT_WAITING_TRADE_MESSAGE: {
    number: 'E-INBOX-058',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '待ち行列が始めた書き込み {jobIdentity}（アカウント {platformAccountId}）に当たる、待っている取引メッセージが無い。何も送っていない',
    howToFix:
      'この書き込みを待ち行列に入れるのは取引メッセージの頼みだけ。同じ仕事が 2 回始まっていないか、待ち行列の記録を見る',
    customerGuide: PROGRAM_ERROR_GUIDE,
  },
  TRADE_MESSAGE_SENDING_RESULT_FORGOTTEN: {
    number: 'E-INBOX-059',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '送信 {sendingId} は受け付けの保存にあるが、結果が無い（受け付けた後に窓を作り直した、保存が待ちのまま、保存を読めない、のどれか）ので、送れたか分からない。また頼んでも待ち行列に入れない',
    howToFix:
      'お客様は取引の画面で確かめる（もう一度「送る」を押しても 2 回は送らない）。窓をいつ作り直したかと、保存の失敗を見る',
    customerGuide: NOT_SENT_TWICE_GUIDE,
  },
  TRADE_MESSAGE_SENDING_NOT_KEPT: {
    number: 'E-INBOX-060',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '送信 {sendingId} の受け付けを保存できなかった（書けない、保存が失敗した、保存の形が崩れている）ので、何も送らず、待ち行列にも入れなかった。保存せずに送ると、窓を作り直した後に 2 回送りうる',
    howToFix: 'その時刻の保存の失敗（空き、失敗、E-INBOX-061）を見る。形の崩れた保存は開発が消す',
    customerGuide: NOT_SENT_GUIDE,
  },
  ACCEPTED_TRADE_MESSAGE_SENDINGS_NOT_IN_SHAPE: {
    number: 'E-INBOX-061',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '取引メッセージの受け付けの保存が崩れている。前の ID が分からないので、上書きせず、送信 {sendingId} の受け付けも結果も保存しなかった',
    howToFix:
      'この保存を書くのは取引メッセージの受け付けだけ。崩れた保存は開発が消す（前の ID は忘れる）',
    customerGuide: NOT_SENT_GUIDE,
  },
  TRADE_MESSAGE_SENDING_STATE_NOT_KEPT: {
    number: 'E-INBOX-062',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '送信 {sendingId} の結果 {sendingStateKind} を受け付けの保存に書けなかった。この窓の覚えにだけあり、窓を作り直した後は E-INBOX-059 になる',
    howToFix: 'その時刻の保存の失敗（空き）を見る',
    customerGuide: NOT_SENT_TWICE_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
