import type { ConditionToSend, ShippingToSend } from '#executor/jobs/shared/listingTaskRecords.ts';

type CodeTable = ReadonlyMap<string, string>;

export const MERCARI_ITEM_CONDITION_BY_CONDITION: CodeTable = new Map<ConditionToSend, string>([
  ['NEW', '1'],
  ['LIKE_NEW', '2'],
  ['NO_VISIBLE_DAMAGE', '3'],
  ['SLIGHT_DAMAGE', '4'],
  ['DAMAGE', '5'],
  ['POOR', '6'],
]);

export const MERCARI_SHIPPING_PAYER_BY_PAYER: CodeTable = new Map<ShippingToSend['payer'], string>([
  ['SELLER', '2'],
  ['BUYER', '1'],
]);

export const MERCARI_SHIPPING_DURATION_BY_DURATION: CodeTable = new Map<
  ShippingToSend['duration'],
  string
>([
  ['WITHIN_1_2_DAYS', '1'],
  ['WITHIN_2_3_DAYS', '2'],
  ['WITHIN_4_7_DAYS', '3'],
]);

/** In the order of Mercari's area codes, which begin at 1. */
const PREFECTURES = `
  HOKKAIDO 北海道 AOMORI 青森県 IWATE 岩手県 MIYAGI 宮城県 AKITA 秋田県 YAMAGATA 山形県
  FUKUSHIMA 福島県 IBARAKI 茨城県 TOCHIGI 栃木県 GUNMA 群馬県 SAITAMA 埼玉県 CHIBA 千葉県
  TOKYO 東京都 KANAGAWA 神奈川県 NIIGATA 新潟県 TOYAMA 富山県 ISHIKAWA 石川県 FUKUI 福井県
  YAMANASHI 山梨県 NAGANO 長野県 GIFU 岐阜県 SHIZUOKA 静岡県 AICHI 愛知県 MIE 三重県
  SHIGA 滋賀県 KYOTO 京都府 OSAKA 大阪府 HYOGO 兵庫県 NARA 奈良県 WAKAYAMA 和歌山県
  TOTTORI 鳥取県 SHIMANE 島根県 OKAYAMA 岡山県 HIROSHIMA 広島県 YAMAGUCHI 山口県
  TOKUSHIMA 徳島県 KAGAWA 香川県 EHIME 愛媛県 KOCHI 高知県 FUKUOKA 福岡県 SAGA 佐賀県
  NAGASAKI 長崎県 KUMAMOTO 熊本県 OITA 大分県 MIYAZAKI 宮崎県 KAGOSHIMA 鹿児島県 OKINAWA 沖縄県
`
  .trim()
  .split(/\s+/);

const areaCodesOf = (names: readonly string[]): [string, string][] =>
  names.map((name, index) => [name, String(index + 1)]);

export const MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE: CodeTable = new Map([
  ...areaCodesOf(PREFECTURES.filter((_name, index) => index % 2 === 0)),
  ['UNDECIDED', '99'],
]);

const FROM_AREA_BY_PREFECTURE_NAME: CodeTable = new Map(
  areaCodesOf(PREFECTURES.filter((_name, index) => index % 2 === 1)),
);

export const conditionOfMercariItemCondition = reverseLookupOf(MERCARI_ITEM_CONDITION_BY_CONDITION);
export const shippingPayerOfMercariCode = reverseLookupOf(MERCARI_SHIPPING_PAYER_BY_PAYER);
export const shippingDurationOfMercariCode = reverseLookupOf(MERCARI_SHIPPING_DURATION_BY_DURATION);
export const originPrefectureOfMercariShippingFromArea = reverseLookupOf(
  MERCARI_SHIPPING_FROM_AREA_BY_PREFECTURE,
);

/** An address of the seller that is registered on Mercari. */
export type OriginAddress = {
  readonly addressId: string;
  readonly prefectureName: string | null;
};

export function shippingFromAreaOfOriginAddress(
  originAddress: OriginAddress | null,
): string | null {
  return FROM_AREA_BY_PREFECTURE_NAME.get(originAddress?.prefectureName ?? '') ?? null;
}

/** Null for a code that the table lacks. */
function reverseLookupOf(table: CodeTable): (code: string | null) => string | null {
  const nameByCode = new Map([...table].map(([name, code]) => [code, name]));
  return (code) => (code === null ? null : (nameByCode.get(code) ?? null));
}
