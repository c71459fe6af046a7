import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** The errors below are thrown before the request that they are about is sent. */
const PROGRAM_FAULT = {
  category: ErrorCategory.CALLER_MISTAKE,
  customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
} as const;

export const MercariAdapterErrorNumber = {
  SALES_LIST_PAGE_POSITION_MALFORMED: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-101',
    whatHappened:
      '売れた商品の一覧の続きの位置が、売り手の番号・コロン・max_pager_id（どちらも数字）でない（{nextPagePosition}）',
    howToFix:
      'メルカリのアダプターが前のページで返した位置を、変えずに渡す。最初のページは位置を渡さない',
  },
  LISTING_TO_CREATE_VARIANT_COUNT_NOT_ONE: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-102',
    whatHappened: 'メルカリに出品する商品のバリエーションが {variantCount} 件ある',
    howToFix: 'メルカリの出品の価格は 1 つなので、バリエーションを 1 件だけ渡す',
  },
  PAGE_SYNC_PLAN_NOT_SENDABLE: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-103',
    whatHappened:
      'メルカリのページに送れない計画（在庫 {quantityCount} 件・足すバリエーション {addedVariationCount} 件・外すバリエーション {removedVariationCount} 件）',
    howToFix: 'メルカリのページには、取り下げ・再開・内容だけを送る',
  },
  TOKEN_REFRESH_NOT_DECLARED: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-104',
    whatHappened: 'メルカリのトークンの更新が呼ばれた',
    howToFix:
      'トークンは、401 を受けたセッションが 1 度だけ更新する。更新の手段が NONE のフリマでは呼ばない',
  },
  SHIPPING_ORIGIN_PREFECTURE_UNKNOWN: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-105',
    whatHappened: '発送元の地域 {originPrefecture} が、メルカリの地域の表に無い',
    howToFix: '都道府県か UNDECIDED を渡す。INHERIT は、渡す前に上の設定で決める',
  },
  PLATFORM_CODE_NOT_MERCARI: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-106',
    whatHappened: 'メルカリのアダプターの {functionName} が、フリマ {platformCode} で呼ばれた',
    howToFix: 'フリマに合うアダプターを呼ぶ',
  },
  CONTENT_VALUE_NOT_IN_CODE_TABLE: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-107',
    whatHappened: 'ページに送る内容の値 {contentItemName}={contentValue} が、メルカリの表に無い',
    howToFix: '決まった値を渡す。UNSET や INHERIT は、渡す前に決める',
  },
  CONTENT_ITEM_NOT_SENDABLE: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-108',
    whatHappened:
      'メルカリのページに送れない内容（バリエーション {variationCount} 件、項目 {variationItemNames}）',
    howToFix: 'バリエーションは 1 件まで、その項目は価格だけを渡す',
  },
  /** Retired: never raised, and its number is not used again. */
  PAGE_SYNC_IMAGES_NOT_SENDABLE: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-109',
    whatHappened: '廃止した番号（メルカリのページに画像を送れない）',
    howToFix: '画像は送れるようになった',
  },
  LISTING_FIELDS_TO_EDIT_MALFORMED: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-110',
    whatHappened: 'ページに送る出品項目 {fieldName} の値が正しくない（{fieldValue}）',
    howToFix: '空でない文字（attributes は一覧）を渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
