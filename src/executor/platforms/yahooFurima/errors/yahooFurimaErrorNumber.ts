import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const YahooFurimaAdapterErrorNumber = {
  LISTING_WITH_VARIANT_COUNT_OTHER_THAN_ONE: {
    number: 'E-ADAPTER-401',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'listingCreationBodyOf: 出品する商品のバリエーションが 1 つでない（{variantCount}）',
    howToFix: 'Yahoo!フリマにはバリエーションが無い。1 つのバリエーションの内容を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  SALES_LIST_NOT_YAHOO_FURIMA_HISTORY: {
    number: 'E-ADAPTER-402',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readSalesListPage: Yahoo!フリマの HISTORY でない売れた一覧（{platformCode} の {listKind}）を頼まれた',
    howToFix: 'Yahoo!フリマの売れた一覧は HISTORY だけを宣言する',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  NEXT_PAGE_POSITION_NOT_OFFSET: {
    number: 'E-ADAPTER-403',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readSalesListPage: 続きの位置が、0 以上の整数を先頭に 0 を付けずに書いた文字でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  PAGE_SYNC_SENDING_NOT_SUPPORTED: {
    number: 'E-ADAPTER-404',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'sendPageSync: 送れない形を頼まれた（ページの操作 {pageOperationToSend}・数量 {quantityCount} 件・足すバリエーション {addedVariationCount} 件・消すバリエーション {removedVariationCount} 件）',
    howToFix: 'Yahoo!フリマには、出品の取り下げ（END）と内容の反映だけを頼む',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  /** Retired: never raised, and its number is not used again. */
  PAGE_SYNC_IMAGES_NOT_SENDABLE: {
    number: 'E-ADAPTER-405',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '廃止した番号（反映する内容に画像が {imageCount} 枚ある）',
    howToFix: '画像は、出品の内容を置き換える直前に送る',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  CONTENT_VALUE_NOT_IN_CODE_TABLE: {
    number: 'E-ADAPTER-406',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'yahooFurimaContentEditOf: {contentItemName} の値 {contentValue} が Yahoo!フリマのコードの表に無い',
    howToFix: 'UNSET と INHERIT は、サーバで値を決めてから渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  CONTENT_ITEM_NOT_SENDABLE: {
    number: 'E-ADAPTER-407',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'yahooFurimaContentEditOf: ページが受け取れない内容がある（バリエーション {variationCount} 件・項目 {variationItemNames}）',
    howToFix: 'バリエーションは 1 つで、その項目は価格（PRICE）だけを渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  LISTING_FIELDS_TO_EDIT_MALFORMED: {
    number: 'E-ADAPTER-408',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'yahooFurimaContentEditOf: 出品の項目 {fieldName} の値 {fieldValue} を送れる形でない',
    howToFix: '出品の設定の項目を、出品するときと同じ形で渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  LISTING_EDITED_ONLY_IN_PLATFORM_APP: {
    number: 'E-ADAPTER-420',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'sendPageSync: フリマのアプリでだけ選べる配送方法の出品なので、内容を反映しなかった（取り下げは送る）',
    howToFix: 'お客様に、フリマのアプリから編集してもらう',
    customerGuide:
      '未確定: おまかせ配送など、{フリマの名前}のアプリでだけ選べる配送方法の出品は、Selvio から編集できないため、変更を{フリマの名前}に反映していません。\n{フリマの名前}のアプリから編集してください。\n解決しない場合は、エラー番号（E-ADAPTER-420）を添えてお問い合わせください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const YahooFurimaCategoryInferenceErrorNumber = {
  TITLE_WITHOUT_TEXT: {
    number: 'E-ADAPTER-409',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'inferCategoriesFromTitle: 商品名が空か空白だけ（{titleLength} 文字）なので、何も送らなかった',
    howToFix: '商品名のある商品だけ、カテゴリの推論を頼む',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const YahooFurimaReconcileErrorNumber = {
  NEXT_PAGE_POSITION_NOT_OFFSET: {
    number: 'E-RECONCILE-661',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readReconcileListPage: 続きの位置が、0 以上の整数を先頭に 0 を付けずに書いた文字でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const YahooFurimaImportErrorNumber = {
  NEXT_PAGE_POSITION_NOT_OFFSET: {
    number: 'E-ADAPTER-460',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readSellingListPage: 続きの位置が、0 以上の整数を先頭に 0 を付けずに書いた文字でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const YahooFurimaPlatformMessagesErrorNumber = {
  INBOX_VIEW_POSITION_NOT_OFFSET: {
    number: 'E-ADAPTER-480',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readInboxView: 続きの位置が、0 以上の整数を先頭に 0 を付けずに書いた文字でない（{nextPagePosition}）',
    howToFix:
      '前の答えの nextPagePosition をそのまま渡す。最初のページは null を渡す（空の位置で読むと、同じ取引が 2 回並ぶ）',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  TRADE_ITEM_ID_EMPTY: {
    number: 'E-ADAPTER-481',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readTradeMessageThread: 取引の商品の ID（externalItemId）が空なので、取引のページを開けない',
    howToFix: '一覧で読んだ取引の商品の ID を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  SELLER_ACCOUNT_ID_EMPTY: {
    number: 'E-ADAPTER-482',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readTradeMessageThread: 出品者の ID（sellerExternalAccountId）が空なので、自分のメッセージを見分けられない',
    howToFix: 'ログインの確かめで読んだ、フリマのアカウントの ID を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
