import type { AttentionKind } from '../attentions/attentionKinds.ts';

/** Where the seller can act on an attention. */
export enum AttentionDestinationKind {
  PLATFORM_SECTION = 'PLATFORM_SECTION',
  MISMATCH_SECTION = 'MISMATCH_SECTION',
  NOTIFICATION_SCREEN = 'NOTIFICATION_SCREEN',
  SETTINGS_SCREEN = 'SETTINGS_SCREEN',
  LOGIN_WINDOW = 'LOGIN_WINDOW',
  /** The attention is answered where it stands. */
  NONE = 'NONE',
}

type AttentionGuide = {
  readonly textOf: (platformName: string) => string;
  readonly destinationKind: AttentionDestinationKind;
};

const { PLATFORM_SECTION, MISMATCH_SECTION, NOTIFICATION_SCREEN, SETTINGS_SCREEN, NONE } =
  AttentionDestinationKind;

export const ATTENTION_GUIDES: Readonly<Record<AttentionKind, AttentionGuide>> = {
  LISTING_FAILED: afterPlatformName('に出品できませんでした', PLATFORM_SECTION),
  WARNING_REPLY_AWAITED: afterPlatformName('の警告の返事を待っています', PLATFORM_SECTION),
  LISTING_RESULT_UNCERTAIN: afterPlatformName('に出品できたか分かりません', PLATFORM_SECTION),
  LISTING_FAILURES_CONTINUING: afterPlatformName('への出品の失敗が続いています', PLATFORM_SECTION),
  CONTENT_SYNC_FAILED: afterPlatformName('に内容を反映できませんでした', PLATFORM_SECTION),
  WITHDRAWAL_FAILED: afterPlatformName('の取り下げができませんでした', PLATFORM_SECTION),
  PLATFORM_PRICE_MISMATCH: afterPlatformName('の価格が Selvio と違います', MISMATCH_SECTION),
  PLATFORM_LISTING_FIELD_MISMATCH: afterPlatformName(
    'の出品項目が Selvio と違います',
    MISMATCH_SECTION,
  ),
  DOUBLE_SALE_UNCONFIRMED: plain('在庫より多く売れました（二重売れ）', NOTIFICATION_SCREEN),
  SALE_CANCELLATION_REPLY_AWAITED: plain(
    '取引がキャンセルされました。在庫を戻すかを選んでください',
    NONE,
  ),
  SALE_INTAKE_UNCONFIRMED: plain('確かめられない売却があります', NOTIFICATION_SCREEN),
  WAITING_FOR_LOGIN: afterPlatformName('にログインしてください', SETTINGS_SCREEN),
  WAITING_FOR_APP_UPDATE: plain('Selvio を新しいバージョンにしてください', NONE),
  SALES_LIST_UNREADABLE: afterPlatformName('の売れた一覧を読み込めません', SETTINGS_SCREEN),
  BUNDLE_REQUEST_REPLY_AWAITED: afterPlatformName('のまとめ依頼に返事をしてください', NONE),
  BUNDLE_PAGE_CONFIRMATION_AWAITED: plain('まとめ依頼の商品をご確認ください', NONE),
  BUNDLE_ACCEPT_FAILED: plain('まとめ依頼の承諾を送信できませんでした', NOTIFICATION_SCREEN),
  BUNDLE_ACCEPT_UNCERTAIN: plain('まとめ依頼の承諾が届いたか分かりません', NOTIFICATION_SCREEN),
};

/** For a kind that this version doesn't know. */
export const UNKNOWN_ATTENTION_GUIDE = plain('対応が要ることがあります', NOTIFICATION_SCREEN);

function afterPlatformName(
  text: string,
  destinationKind: AttentionDestinationKind,
): AttentionGuide {
  return { textOf: (platformName) => platformName + text, destinationKind };
}

function plain(text: string, destinationKind: AttentionDestinationKind): AttentionGuide {
  return { textOf: () => text, destinationKind };
}
