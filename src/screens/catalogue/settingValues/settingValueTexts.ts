import type { SettingChoice } from '#screens/catalogue/choices/settingChoiceField.ts';
import { HashtagLayout, INHERIT_SETTING } from './settingValues.ts';

// The tables hold their values in the order in which they are offered.

export const SHIPPING_PAYER_TEXTS = {
  [INHERIT_SETTING]: '共通の既定に従う',
  SELLER: '送料込み（出品者負担）',
  BUYER: '着払い（購入者負担）',
} as const;

export const SHIPPING_DURATION_TEXTS = {
  [INHERIT_SETTING]: '共通の既定に従う',
  WITHIN_1_2_DAYS: '1〜2日で発送',
  WITHIN_2_3_DAYS: '2〜3日で発送',
  WITHIN_4_7_DAYS: '4〜7日で発送',
} as const;

export const SHIPPING_ORIGIN_TEXTS = {
  [INHERIT_SETTING]: '共通の既定に従う',
  UNDECIDED: '未定',
  HOKKAIDO: '北海道',
  AOMORI: '青森県',
  IWATE: '岩手県',
  MIYAGI: '宮城県',
  AKITA: '秋田県',
  YAMAGATA: '山形県',
  FUKUSHIMA: '福島県',
  IBARAKI: '茨城県',
  TOCHIGI: '栃木県',
  GUNMA: '群馬県',
  SAITAMA: '埼玉県',
  CHIBA: '千葉県',
  TOKYO: '東京都',
  KANAGAWA: '神奈川県',
  NIIGATA: '新潟県',
  TOYAMA: '富山県',
  ISHIKAWA: '石川県',
  FUKUI: '福井県',
  YAMANASHI: '山梨県',
  NAGANO: '長野県',
  GIFU: '岐阜県',
  SHIZUOKA: '静岡県',
  AICHI: '愛知県',
  MIE: '三重県',
  SHIGA: '滋賀県',
  KYOTO: '京都府',
  OSAKA: '大阪府',
  HYOGO: '兵庫県',
  NARA: '奈良県',
  WAKAYAMA: '和歌山県',
  TOTTORI: '鳥取県',
  SHIMANE: '島根県',
  OKAYAMA: '岡山県',
  HIROSHIMA: '広島県',
  YAMAGUCHI: '山口県',
  TOKUSHIMA: '徳島県',
  KAGAWA: '香川県',
  EHIME: '愛媛県',
  KOCHI: '高知県',
  FUKUOKA: '福岡県',
  SAGA: '佐賀県',
  NAGASAKI: '長崎県',
  KUMAMOTO: '熊本県',
  OITA: '大分県',
  MIYAZAKI: '宮崎県',
  KAGOSHIMA: '鹿児島県',
  OKINAWA: '沖縄県',
} as const;

export const AUTO_RELIST_TEXTS = { ENABLED: 'する', DISABLED: 'しない' } as const;

export const HASHTAG_LAYOUT_TEXTS: Readonly<Record<HashtagLayout, string>> = {
  [HashtagLayout.VERTICAL]: '縦（1 行に 1 つ）',
  [HashtagLayout.HORIZONTAL]: '横（空白で区切って 1 行）',
};

/** A newer server may send values that a table lacks. */
export const UNKNOWN_SETTING_VALUE_TEXT = 'このバージョンでは表示できない値';

type SettingValueTexts = Readonly<Record<string, string>>;

export function settingTextOf(texts: SettingValueTexts, value: string): string {
  return (Object.hasOwn(texts, value) ? texts[value] : null) ?? UNKNOWN_SETTING_VALUE_TEXT;
}

/** For use inside a sentence. Takes a decided payer, never one that follows a default. */
export function shortShippingValueTextOf(
  settingName: 'payer' | 'duration' | 'originPrefecture',
  value: string,
): string {
  return settingTextOf(SHORT_TEXTS_BY_SHIPPING_SETTING[settingName], value);
}

/** One choice per text, and at the end the current value when the texts lack it. */
export function choicesFromTexts<Value extends string>(
  texts: Readonly<Record<NoInfer<Value>, string>>,
  currentValue: Value,
): readonly SettingChoice<Value>[] {
  const choices = Object.entries<string>(texts).map(([settingValue, label]) => ({
    settingValue: settingValue as Value, // the table has no other keys
    label,
  }));
  return Object.hasOwn(texts, currentValue)
    ? choices
    : [...choices, { settingValue: currentValue, label: currentValue }];
}

const SHORT_TEXTS_BY_SHIPPING_SETTING = {
  payer: { SELLER: '送料込み', BUYER: '着払い' },
  duration: SHIPPING_DURATION_TEXTS,
  originPrefecture: SHIPPING_ORIGIN_TEXTS,
};
