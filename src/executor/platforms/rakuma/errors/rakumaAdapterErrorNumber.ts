import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const RakumaAdapterErrorNumber = {
  VARIANT_COUNT_NOT_ONE: {
    number: 'E-ADAPTER-301',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'createListing: 出品する商品のバリエーションが 1 つでない（{variantCount}）',
    howToFix: 'ラクマにはバリエーションが無い。1 つのバリエーションの内容を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  ORIGIN_PREFECTURE_UNDECIDED: {
    number: 'E-ADAPTER-302',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'createListing: 発送元が都道府県でない（{originPrefecture}）',
    howToFix: 'ラクマの発送元は必須。サーバの必須項目の表で、発送元が決まってから出品を頼む',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  LISTING_MASTER_VALUE_MISSING: {
    number: 'E-ADAPTER-303',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'ラクマのマスタに、{fieldName} の値 {fieldValue} の親カテゴリかサイズの名前が無い',
    howToFix:
      '出品を作る前に findFieldMissingFromMaster で確かめ、サーバのカテゴリとサイズのマスタを新しくする',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  PAGE_SYNC_PART_NOT_SUPPORTED: {
    number: 'E-ADAPTER-304',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'sendPageSync: ラクマのページに無いもの（{unsupportedPart}）を頼まれた',
    howToFix: 'ラクマには、出品の取り下げ・再開と内容の反映だけを頼む',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  /** Retired: never raised, and its number is not used again. */
  TOKEN_REFRESH_NOT_SUPPORTED: {
    number: 'E-ADAPTER-305',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '廃止した番号（ラクマのトークンの更新を頼まれた）',
    howToFix: 'ログインは、見えない窓のページを開き直して保つ',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  SALES_LIST_PAGE_POSITION_MALFORMED: {
    number: 'E-ADAPTER-306',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'readSalesListPage: 続きの位置が、2 以上のページの番号でない（{nextPagePosition}）',
    howToFix: '一覧の読みが返した位置をそのまま渡す。最初のページは null を渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  /** Retired: never raised, and its number is not used again. */
  PAGE_URL_ID_MISSING: {
    number: 'E-ADAPTER-307',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '廃止した番号（{methodName}: 商品 {externalItemId} のページの URL の ID が無い）',
    howToFix: 'URL の ID がまだ無いページは、E-ADAPTER-323 として報告する',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  /** Retired: never raised, and its number is not used again. */
  PAGE_SYNC_IMAGES_NOT_SENDABLE: {
    number: 'E-ADAPTER-308',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '廃止した番号（反映する内容に画像が {imageCount} 枚ある）',
    howToFix: '画像は送ってから、出品の画像と置き換える',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  CONTENT_ITEM_NOT_SENDABLE: {
    number: 'E-ADAPTER-309',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'ページが受け取れない内容がある（バリエーション {variationCount} 件・項目 {variationItemNames}）',
    howToFix: 'バリエーションは 1 つで、その項目は価格（PRICE）だけを渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  CONTENT_VALUE_NOT_IN_CODE_TABLE: {
    number: 'E-ADAPTER-310',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '{contentItemName} の値 {contentValue} がラクマのコードの表に無い',
    howToFix: 'UNSET と INHERIT は、サーバで値を決めてから渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  LISTING_FIELDS_TO_EDIT_MALFORMED: {
    number: 'E-ADAPTER-311',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: '出品の項目 {fieldName} の値 {fieldValue} を送れる形でない',
    howToFix: '出品の設定の項目を、出品するときと同じ形で渡す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  REPLACING_IMAGES_WITHOUT_NEW_IMAGE: {
    number: 'E-ADAPTER-312',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      '新しい画像が無いのに、今の画像 {currentImageCount} 枚を全部置き換えるよう頼まれた（出品の画像が全部消える）',
    howToFix: '新しい画像を 1 枚以上送ってから置き換える。無いときは今の画像を残す',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
  PAGE_SYNC_IMAGES_TO_REPLACE_EMPTY: {
    number: 'E-ADAPTER-330',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened: 'sendPageSync: 反映する内容の画像が 0 枚',
    howToFix: '画像の無い商品は設定が要る。サーバは 0 枚の画像の項目を作らない',
    customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
