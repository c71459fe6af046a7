import {
  CHANGED_PAGE_CUSTOMER_GUIDE,
  PROGRAM_FAULT_CUSTOMER_GUIDE,
} from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const YahooAuctionAdapterErrorNumber = {
  /** Retired: never raised, and its number is not used again. */
  TOKEN_REFRESH_NOT_DECLARED: {
    number: 'E-ADAPTER-501',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '廃止した番号（{platformCode} のトークンの更新を頼まれた）',
    howToFix: 'ログインは、ヤフオクのトップを見えない窓で開き直して延ばす',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  PLATFORM_CODE_NOT_YAHOO_AUCTION: {
    number: 'E-ADAPTER-502',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{methodName}: ヤフオクでないフリマのコード {platformCode} を渡された',
    howToFix: 'ヤフオクのアダプタには YAHOO_AUCTION だけを渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  VARIANT_NOT_SINGLE_WITH_QUANTITY_ONE: {
    number: 'E-ADAPTER-503',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'createListing: 出品する商品が、数量 1 のバリエーション 1 つでない（{variantCount} 件・数量 {quantities}）',
    howToFix: 'ヤフオクにはバリエーションが無い。数量 1 のバリエーション 1 つの内容を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  SENT_IMAGE_COUNT_OUT_OF_RANGE: {
    number: 'E-ADAPTER-504',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'createListing: 送った画像が 1 から 10 枚でない（{sentImageCount} 枚）',
    howToFix: '出品に使う画像を 1 から 10 枚にする',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  SENT_IMAGE_REFERENCE_UNREADABLE: {
    number: 'E-ADAPTER-505',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'createListing: {displayOrder} 番目の送った画像の参照を読めない',
    howToFix: 'ヤフオクの画像の送信が返した参照をそのまま渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  PAGE_SYNC_NOT_SUPPORTED: {
    number: 'E-ADAPTER-506',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'sendPageSync: 送れない形を頼まれた（ページの操作 {pageOperationToSend}・数量 {quantityCount} 件・内容の反映 {isContentSent}・足すバリエーション {addedVariationCount} 件・消すバリエーション {removedVariationCount} 件）',
    howToFix: 'ヤフオクには、取り下げ（END）か価格の反映の、どちらかだけを頼む',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  NEXT_PAGE_POSITION_UNREADABLE: {
    number: 'E-ADAPTER-507',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{methodName}: 続きの位置が数字だけの文字でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  CONTENT_OTHER_THAN_PRICE_REQUESTED: {
    number: 'E-ADAPTER-508',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'priceToSendOnAuctionPage: 価格のほかの内容を頼まれた（ページの項目 {pageItems}・バリエーション {variationCount} 件・その項目 {variationItems}）',
    howToFix: '出品中のオークションは、1 つのバリエーションの価格（PRICE）だけを変える',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  /** Retired: never raised, and its number is not used again. */
  CLOSED_LISTING_NOT_SHOWN: {
    number: 'E-ADAPTER-509',
    category: ErrorCategory.TRANSIENT_FAILURE,
    whatHappened: '廃止した番号（取り消したオークションが終了一覧にまだ出ていない）',
    howToFix: '取り消したら、待たずに終了一覧から削除する',
    customerGuide: '未確定: お客様には見せない（廃止した番号）',
  },
  TRADE_AUCTION_ID_EMPTY: {
    number: 'E-ADAPTER-510',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readTradeMessageThread: 取引のオークションの ID（externalItemId）が空なので、取引ナビを開けない',
    howToFix: '一覧で読んだ取引のオークションの ID を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  AUCTION_FORM_PRICE_NOT_SENT: {
    number: 'E-ADAPTER-511',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'sendPageSync: オークション形式（開始価格と即決価格が違う・即決価格が無い・入札がある）の出品なので、価格を反映しなかった（取り下げは送る）',
    howToFix: 'お客様に、ヤフオクの画面で価格を変更してもらう',
    customerGuide:
      '未確定: オークション形式（開始価格と即決価格が違う・即決価格が無い・入札がある）の出品の価格は、Selvio から変更できないため、変更を{フリマの名前}に反映していません。\nオークション形式の出品の価格は、{フリマの名前}の画面で変更してください。\n解決しない場合は、エラー番号（E-ADAPTER-511）を添えてお問い合わせください。',
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const YahooAuctionReconcileErrorNumber = {
  ENDED_AUCTION_PAGE_NOT_READ: {
    number: 'E-RECONCILE-681',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'lookUpPage: HTTP 404 のオークションのページに商品があるのに、終わったオークションの値（status・bids・endTime）を読めない',
    howToFix: '__NEXT_DATA__ の形を確かめて、読み方を合わせる。ページが無いとはみなさない',
    customerGuide: CHANGED_PAGE_CUSTOMER_GUIDE,
  },
  AUCTION_START_TIME_NOT_READ: {
    number: 'E-RECONCILE-682',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'readListedTime: HTTP 404 のオークションのページに商品があるのに、開始の日時（startTime）を読めない',
    howToFix: '__NEXT_DATA__ の形を確かめて、読み方を合わせる',
    customerGuide: CHANGED_PAGE_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;

export const YahooAuctionImportReadingErrorNumber = {
  AUCTION_PAGE_NOT_IN_SELLER_VIEW: {
    number: 'E-ADAPTER-560',
    category: ErrorCategory.OPERATION_REFUSED,
    whatHappened:
      'readImportDetail: 出品中のオークションのページに、出品者の印（amISellerInfo）が無い',
    howToFix:
      'ログインの確かめを早める。ログインしていないページからは、自動再出品の残りの回数を読めない',
    customerGuide:
      '未確定: お客様の画面の文は、取り込みの結果を画面に出す段で決める。Selvio がヤフオクのログインを確かめ直してから、出品の詳細を読み直す。ヤフオクに Selvio で再ログインしてもらい、続くと問い合わせを受けたら、エラー番号と、オークションの URL と、起きた日時を聞いて開発に渡す',
  },
  ENDED_PAGE_UNREADABLE: {
    number: 'E-ADAPTER-561',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'readImportDetail: HTTP 404 のオークションのページに商品があるのに、終わったオークションの値（status・bids・endTime）を読めない',
    howToFix: '__NEXT_DATA__ の形を確かめて、読み方を合わせる。出品が無いとはみなさない',
    customerGuide: CHANGED_PAGE_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
