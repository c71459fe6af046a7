import { CHANGED_PAGE_CUSTOMER_GUIDE } from '#executor/platformSessions/errors/adapterCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

export const MercariShopsReconcileErrorNumber = {
  EXTERNAL_SALE_ID_NOT_ORDER_DISPLAY_ID: {
    number: 'E-RECONCILE-621',
    category: ErrorCategory.PLATFORM_RESPONSE_IRREGULARITY,
    whatHappened:
      'readTradeState: 見守る取引の番号が「order_」で始まらないか、その後に何も無い。メルカリShopsには何も送らず、サーバはその取引を取引中として見守り続ける',
    howToFix:
      '取引の番号は、売れた一覧が送った注文番号（displayId）。これまでの応答ではいつも「order_」と注文の id だった。別の形なら、メルカリShopsが注文番号を変えた見込み。実際のアカウントで確かめてから、id の取り出し方を直す',
    customerGuide: CHANGED_PAGE_CUSTOMER_GUIDE,
  },
} as const satisfies Readonly<Record<string, ErrorNumberEntry>>;
