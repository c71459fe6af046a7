import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { SWITCHOVER_GUIDE } from '../errors/jobCustomerGuides.ts';

/** Errors of an outbox in an earlier form. Nothing raises them any more; their numbers are never reused. */
export const SwitchoverErrorNumber = {
  LEGACY_WRITE_REJECTED_BY_SERVER: {
    number: 'E-SWITCHOVER-101',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened: '前の形の送信箱の、出品できた記録をサーバが断り、落とした',
    howToFix: 'この記録の ID から、サーバの側で出品を記録し直す',
    customerGuide: SWITCHOVER_GUIDE,
  },
  LEGACY_WRITE_NOT_LISTING_RESULT: {
    number: 'E-SWITCHOVER-102',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened: '前の形の送信箱に、出品できた記録と読めないものがあり、送らずに落とした',
    howToFix: 'この記録の ID から、サーバの側で出品を記録し直す',
    customerGuide: SWITCHOVER_GUIDE,
  },
  STORED_LEGACY_OUTBOX_PART_NOT_IN_SHAPE: {
    number: 'E-SWITCHOVER-103',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened: '前の形の送信箱の一部の形が違うので、落とした',
    howToFix: 'この記録の ID から、サーバの側で出品を記録し直す',
    customerGuide: SWITCHOVER_GUIDE,
  },
  LEGACY_PRODUCT_UNIT_WRITE_HELD: {
    number: 'E-SWITCHOVER-104',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened: '前の形の送信箱の、種類の無い商品全体の記録を、送らずに残した',
    howToFix: 'この記録の ID から、サーバの側で出品を記録し直す',
    customerGuide: SWITCHOVER_GUIDE,
  },
  LEGACY_WRITE_WITHOUT_EXTERNAL_ACCOUNT_ID_HELD: {
    number: 'E-SWITCHOVER-105',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened: '前の形の送信箱の、アカウントの ID の無い記録を、送らずに残した',
    howToFix: 'この記録の ID から、サーバの側で出品を記録し直す',
    customerGuide: SWITCHOVER_GUIDE,
  },
  LEGACY_OUTBOX_NOT_WRITTEN: {
    number: 'E-SWITCHOVER-106',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened: '前の形の送信箱を、端末の保存に書き戻せなかった',
    howToFix: 'この記録の ID から、サーバの側で出品を記録し直す',
    customerGuide: SWITCHOVER_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
