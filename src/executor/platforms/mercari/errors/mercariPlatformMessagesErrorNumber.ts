import { PROGRAM_FAULT_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** The errors below are thrown before anything is sent. */
const PROGRAM_FAULT = {
  category: ErrorCategory.CALLER_MISTAKE,
  customerGuide: PROGRAM_FAULT_CUSTOMER_GUIDE,
} as const;

export const MercariPlatformMessagesErrorNumber = {
  TRADE_ITEM_ID_EMPTY: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-120',
    whatHappened: '取引のメッセージを読む商品の ID が空の文字',
    howToFix: '受信箱の知らせの取引を変えずに渡す',
  },
  SELLER_ACCOUNT_ID_EMPTY: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-121',
    whatHappened: '取引のメッセージを読む売り手のアカウントの ID が空の文字',
    howToFix: 'ログインの確認で読んだアカウントを渡す。ログインしていないアカウントでは読まない',
  },
  INBOX_VIEW_POSITION_EMPTY: {
    ...PROGRAM_FAULT,
    number: 'E-ADAPTER-122',
    whatHappened: '受信箱の続きの位置が空の文字',
    howToFix: '最初のページは null、続きは前のページで返された空でない位置を渡す',
  },
} as const satisfies Record<string, ErrorNumberEntry>;
