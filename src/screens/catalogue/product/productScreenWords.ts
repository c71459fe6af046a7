import { PlatformSetupOffer } from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import {
  type NamedPlatform,
  PLATFORM_FALLBACK_NAME,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import { INHERIT_SETTING } from '#screens/catalogue/settingValues/settingValues.ts';
import {
  SHIPPING_DURATION_TEXTS,
  SHIPPING_ORIGIN_TEXTS,
  SHIPPING_PAYER_TEXTS,
  UNKNOWN_SETTING_VALUE_TEXT,
} from '#screens/catalogue/settingValues/settingValueTexts.ts';
import type { CrossListingSourceWait } from './listingQueries.ts';
import {
  type ContentItem,
  type PageStopCause,
  type PlatformAccountReleaseCause,
  ProductCondition,
  type ShippingNeedsSettingReason,
  type ShippingSettingSource,
} from './listingStateEnums.ts';
import { NEEDS_SETTING_REASON_GUIDES } from './needsSettingReasons.ts';

/** In the order in which the marketplaces stand on the product screen. */
export const LISTING_SCREEN_PLATFORM_CODES: readonly string[] = [
  'MERCARI',
  'MERCARI_SHOPS',
  'RAKUMA',
  'YAHOO_AUCTION',
  'YAHOO_FURIMA',
];

/** In the order in which they are offered. */
export const PRODUCT_CONDITION_LABELS: readonly {
  readonly condition: ProductCondition;
  readonly label: string;
}[] = [
  { condition: ProductCondition.UNSET, label: '未設定' },
  { condition: ProductCondition.NEW, label: '新品、未使用' },
  { condition: ProductCondition.LIKE_NEW, label: '未使用に近い' },
  { condition: ProductCondition.NO_VISIBLE_DAMAGE, label: '目立った傷や汚れなし' },
  { condition: ProductCondition.SLIGHT_DAMAGE, label: 'やや傷や汚れあり' },
  { condition: ProductCondition.DAMAGE, label: '傷や汚れあり' },
  { condition: ProductCondition.POOR, label: '全体的に状態が悪い' },
];

/** Null for an item that hasn't stopped. */
export const STOP_CAUSE_TEXTS: Readonly<Record<PageStopCause, string | null>> = {
  NONE: null,
  SOLD: '売れました',
  EXPIRED: '出品期間が終わりました',
  EXTERNAL: 'フリマの画面で止められました',
  TRADE_CANCELLED: '取引がキャンセルされました',
  BUNDLE_ACCEPTED: 'まとめ買いで止まりました',
  WITHDRAWN: '出品を取り下げました',
  STOCK_OUT: '在庫が 0 になったため取り下げました',
  VARIATION_DELETED: '種類を削除したため取り下げました',
  DUPLICATE: '同じ出品が重なったため取り下げました',
  RELIST: '再出品したため取り下げました',
  AWAITING_STOCK: '在庫待ちのため取り下げました',
  EXCLUDED_BY_ALLOCATION: '詳細設定で出さないため取り下げました',
  CROSS_LISTED: '同時掲載のため取り下げました',
};

export const SETUP_OFFER_LABELS: Readonly<Record<PlatformSetupOffer, string>> = {
  [PlatformSetupOffer.ADD_PLATFORM_ACCOUNT]: 'このアカウントを追加',
  [PlatformSetupOffer.TAKE_OVER_PLATFORM_ACCOUNT]: 'こちらに引き継ぐ',
};

export const DECLINE_ACCOUNT_ADDITION_LABEL = 'いいえ';

/** Told before the seller takes over an account that another Selvio account uses. */
export const TAKEOVER_CONSEQUENCE_TEXTS: readonly string[] = [
  'このアカウントは、ほかの Selvio アカウントで使われています。引き継ぐと、元の側ではこのアカウントの出品が未登録アカウントの出品になります。',
  '未登録アカウントの出品が売れても、元の側の Selvio は気づかず在庫を減らしません。元の側がほかのフリマに同じ商品を出していると、二重に売れることがあります。',
  '避けるには、元の側で先に出品を取り下げてください。',
];

/** Stands on an item of an account that is no longer the seller's. */
export const RELEASE_CAUSE_TEXTS: Readonly<Record<PlatformAccountReleaseCause, string>> = {
  TAKEN_OVER: 'ほかの出品者に引き継がれたアカウントの出品です。',
  SELLER_ACCOUNT_CLOSED: 'Selvio を退会したアカウントの出品です。',
  RELINQUISHED: 'Selvio から解除したアカウントの出品です。',
  DELETED_AT_PROVIDER: 'フリマの側で無くなったアカウントの出品です。',
  UNVERIFIED_AT_MIGRATION:
    '新しいバージョンに移したときに、今のアカウントの出品と確かめられなかった出品です。取り込み画面で紐付け直すと管理に戻せます。',
};

export const CONTENT_ITEM_LABELS: Readonly<Record<ContentItem, string>> = {
  TITLE: '商品名',
  DESCRIPTION: '商品説明',
  IMAGES: '画像',
  CONDITION: '商品の状態',
  LISTING_FIELDS: '出品項目',
  PRICE: '価格',
  VARIATION_NAME: '種類名',
  SKU_CODE: 'SKU',
  JAN_CODE: 'JAN',
  SHIPPING: '配送',
};

export const SHIPPING_SETTING_SOURCE_LABELS: Readonly<Record<ShippingSettingSource, string>> = {
  LISTING_SETTING: 'このフリマの設定',
  PRODUCT: '商品の設定',
  SELLER_PLATFORM_DEFAULT: '既定（このフリマ）',
  SELLER_DEFAULT: '既定',
  PLATFORM_FIXED_VALUE: 'フリマの決まり',
  LAST_SENT_TO_PAGE: '出品中のページ',
};

export const SHIPPING_NEEDS_SETTING_TEXTS: Readonly<Record<ShippingNeedsSettingReason, string>> = {
  SHIPPING_SETTING_MISSING: NEEDS_SETTING_REASON_GUIDES.SHIPPING_SETTING_MISSING.text,
  SHIPPING_SETTING_UNKNOWN_ON_PAGE:
    NEEDS_SETTING_REASON_GUIDES.SHIPPING_SETTING_UNKNOWN_ON_PAGE.text,
  SHIPPING_METHOD_NOT_USABLE_WITH_PAYER:
    NEEDS_SETTING_REASON_GUIDES.SHIPPING_METHOD_NOT_USABLE_WITH_PAYER.text,
  PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER:
    NEEDS_SETTING_REASON_GUIDES.PLATFORM_DEFAULT_SHIPPING_METHOD_NOT_USABLE_WITH_PAYER.text,
};

/** Payers, durations and origins by the server's word. A newer server may send others. */
export const SHIPPING_VALUE_LABELS: Readonly<Record<string, string>> = Object.fromEntries(
  [SHIPPING_PAYER_TEXTS, SHIPPING_DURATION_TEXTS, SHIPPING_ORIGIN_TEXTS]
    .flatMap((texts) => Object.entries(texts))
    .filter(([value]) => value !== INHERIT_SETTING),
);

export const UNKNOWN_SHIPPING_VALUE_LABEL = UNKNOWN_SETTING_VALUE_TEXT;

export const UNKNOWN_FIELD_LABEL_ON_CARD = 'その他の出品項目';

type CodeAndName = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

export function crossListingSourceWaitTextOf(
  { sourcePlatformCode }: CrossListingSourceWait,
  platforms: readonly CodeAndName[],
  declaredPlatforms: readonly CodeAndName[] = [],
): string {
  const platformName =
    sourcePlatformCode === null
      ? PLATFORM_FALLBACK_NAME
      : platformNameOf(sourcePlatformCode, platforms, declaredPlatforms);
  return `${platformName}の出品を待っています`;
}
