import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const RakumaReconcileErrorNumber = {
  RECONCILE_LIST_PAGE_POSITION_MALFORMED: {
    number: 'E-RECONCILE-641',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readReconcileListPage: 続きの位置が、2 以上のページの番号でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  LOOKUP_URL_ID_MISSING: {
    number: 'E-RECONCILE-642',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'lookUpPage: ページの URL の ID（urlId）が無い（商品 {externalItemId}）',
    howToFix: 'サーバが、照会するラクマのページには URL の ID を必ず付けて送る',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const RakumaDraftPageSyncErrorNumber = {
  DRAFT_OF_LISTING_UNKNOWN: {
    number: 'E-ADAPTER-320',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '再開する出品の下書きを覚えていないか、覚えた下書きが一覧に無いので、何も送らなかった',
    howToFix: '照合が下書きを開いて覚えるのを待つ',
    customerGuide:
      '未確定: ラクマの出品を再開できませんでした。\nラクマの下書きを確かめています。時間がたっても再開されない場合は、ラクマの下書きから出品し直してください。\n解決しない場合は、エラー番号（E-ADAPTER-320）を添えてお問い合わせください。',
  },
  DRAFT_REMAINED_AFTER_DELETION: {
    number: 'E-ADAPTER-321',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened: '下書きの削除を送った後も、読み直した一覧に下書きが残っている',
    howToFix: '次の試みが、送る前に一覧を読み直す',
    customerGuide:
      '未確定: ラクマの下書きを削除できませんでした。\nSelvio がもう一度削除します。\n解決しない場合は、ラクマの下書きを削除し、エラー番号（E-ADAPTER-321）を添えてお問い合わせください。',
  },
  URL_ID_UNKNOWN_FOR_ENDING: {
    number: 'E-ADAPTER-323',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '取り下げるページの URL の ID がまだ無く、下書きも分からないので、出品も下書きも削除しなかった',
    howToFix: '照合が下書きを覚えるか、サーバが URL の ID を埋めるのを待つ',
    customerGuide:
      '未確定: ラクマの出品を取り下げできませんでした。ラクマの下書きと出品を確かめています。時間がたっても取り下げされない場合は、ラクマで出品か下書きを削除してください。解決しない場合は、エラー番号（E-ADAPTER-323）を添えてお問い合わせください。',
  },
  CONTENT_WAITING_FOR_URL_ID: {
    number: 'E-ADAPTER-324',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '内容を反映するページの URL の ID が無いので、何も送らなかった',
    howToFix: '出品が再開され、サーバが URL の ID を埋めるのを待つ',
    customerGuide:
      '未確定: ラクマで下書きにしている間は、変更した内容をラクマに反映できません。ラクマで出品を再開すると、Selvio が反映します。解決しない場合は、エラー番号（E-ADAPTER-324）を添えてお問い合わせください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const RakumaCategoryInferenceErrorNumber = {
  PHOTO_WITHOUT_BYTES: {
    number: 'E-ADAPTER-313',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'inferCategoriesFromImage: 写真の中身が 0 バイトなので、何も送らなかった',
    howToFix: '取れた写真だけを渡し、ほかは取れなかった写真として数える',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const RakumaPlatformMessagesErrorNumber = {
  INBOX_VIEW_POSITION_NOT_CLICK_VALUE: {
    number: 'E-ADAPTER-340',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'readInboxView: 続きの位置が数字だけでない（{nextPagePosition}）',
    howToFix: '前の答えの nextPagePosition をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  TRADE_URL_ID_NOT_HASH: {
    number: 'E-ADAPTER-341',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readTradeMessageThread: 取引の URL の ID が 16 桁以上の 16 進数でない（{urlId}）',
    howToFix: '一覧で読んだ取引の urlId を渡す。商品の番号では別のページが開く',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  SELLER_ACCOUNT_ID_EMPTY: {
    number: 'E-ADAPTER-342',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readTradeMessageThread: 出品者の ID（sellerExternalAccountId）が空なので、自分のメッセージを見分けられない',
    howToFix: 'ログインの確かめで読んだ、フリマのアカウントの ID を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const RakumaTradeMessageErrorNumber = {
  TRADE_URL_ID_NOT_HASH: {
    number: 'E-ADAPTER-350',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'openTradeMessageForm: 取引の URL の ID が 16 桁以上の 16 進数でない（{urlId}）',
    howToFix: '一覧で読んだ取引の urlId を渡す。商品の番号では別のページが開く',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  LOGIN_PAGE_REACHED: {
    number: 'E-ADAPTER-351',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened: '取引の画面を開くとログインの画面になった。送信のボタンは押していない',
    howToFix: 'お客様にラクマへログインし直してもらう',
    customerGuide:
      '未確定: ラクマのログインが切れていたため、送信しませんでした。Selvio でラクマに再ログインしてから、再度送信してください。',
  },
  MESSAGE_BODY_EMPTY: {
    number: 'E-ADAPTER-352',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '送るメッセージが空か空白だけなので、何も送らなかった',
    howToFix: '文のあるメッセージを送る',
    customerGuide: '未確定: 送るメッセージが空のため、送信しませんでした。',
  },
  MESSAGE_BODY_TOO_LONG: {
    number: 'E-ADAPTER-353',
    category: ErrorCategory.USER_CORRECTABLE_INPUT,
    whatHappened: '送るメッセージが 250 文字を超えるので、何も送らなかった',
    howToFix: '250 文字以内（UTF-16 の単位で数える）のメッセージを送る',
    customerGuide:
      '未確定: ラクマの取引メッセージは 250 文字までのため、送信しませんでした。250 文字以内にしてから、再度送信してください。',
  },
  COMMENT_FORM_ABSENT: {
    number: 'E-ADAPTER-354',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened: '取引の画面に、コメントの欄か送信のボタンが無かった。送信のボタンは押していない',
    howToFix: 'ラクマの取引の画面が変わっていないかを確かめる',
    customerGuide:
      '未確定: ラクマの取引画面に送信欄が見つからないため、送信しませんでした。ラクマの取引画面をご確認ください。解決しない場合は、エラー番号（E-ADAPTER-354）を添えてお問い合わせください。',
  },
  COMMENT_POSTING_NOT_OBSERVED: {
    number: 'E-ADAPTER-355',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '送信のボタンを 1 回押したが、待つ間にメッセージの行が増えなかった。送れている見込みがある',
    howToFix: '送り直さない。取引の画面で、届いたかを確かめてもらう',
    customerGuide:
      '未確定: 送信できたか確認できませんでした。ラクマの取引画面で届いたかをご確認ください。届いていないときは、ラクマの取引画面から送ってください（届いているときに送り直すと、相手に同じ文が 2 回届きます）。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const RakumaImportReadingErrorNumber = {
  LISTING_NOT_IN_SELLING_LIST: {
    number: 'E-ADAPTER-360',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      '取り込む出品 {externalItemId} が、最後まで読んだ出品中と取引中の一覧にも、下書きにも無かった',
    howToFix: '売却済み・削除済みのどちらか。取り込みの仕事は、出品が無いと報告する',
    customerGuide:
      '未確定: お客様の画面の文は、取り込み画面の段で決める。ラクマの出品中の一覧にも下書きにも、その出品がありませんでした。売れた・削除した出品は取り込めません',
  },
  SELLING_LIST_SEARCH_PAGE_LIMIT_REACHED: {
    number: 'E-ADAPTER-361',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      '出品中の一覧を {pageLimit} ページ読んでも終わりに着かず、取り込む出品 {externalItemId} も無かった',
    howToFix: '一覧の終わりの見分け方が変わっていないかを確かめる',
    customerGuide:
      '未確定: お客様の画面の文は、取り込み画面の段で決める。ラクマの出品の一覧を最後まで読めなかったので、時間をおいてから、再度取り込んでください',
  },
  SELLING_LIST_PAGE_POSITION_MALFORMED: {
    number: 'E-ADAPTER-362',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readSellingListPage: 続きの位置が「SELLING:」と 2 以上のページの番号でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  DRAFT_LIST_NOT_ASSURED_WHOLE: {
    number: 'E-ADAPTER-364',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened:
      '取り込む出品 {externalItemId} が見つからず、下書きの一覧は {listedDraftCount} 件で、全部とは限らない',
    howToFix: '時間をおいて、取り込みをやり直す',
    customerGuide:
      '未確定: ラクマの下書きを全部は確かめられなかったので、取り込みを少し後にやり直します。時間がたっても取り込まれない場合は、ラクマで出品を再開してから取り込んでください。解決しない場合は、エラー番号（E-ADAPTER-364）を添えてお問い合わせください。',
  },
  LISTING_IDENTIFIER_PAGE_POSITION_MALFORMED: {
    number: 'E-ADAPTER-363',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readListingIdentifierPage: 続きの位置が、2 以上のページの番号でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
