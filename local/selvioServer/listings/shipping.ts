import { z } from 'zod';

const PREFECTURES = [
  'HOKKAIDO',
  'AOMORI',
  'IWATE',
  'MIYAGI',
  'AKITA',
  'YAMAGATA',
  'FUKUSHIMA',
  'IBARAKI',
  'TOCHIGI',
  'GUNMA',
  'SAITAMA',
  'CHIBA',
  'TOKYO',
  'KANAGAWA',
  'NIIGATA',
  'TOYAMA',
  'ISHIKAWA',
  'FUKUI',
  'YAMANASHI',
  'NAGANO',
  'GIFU',
  'SHIZUOKA',
  'AICHI',
  'MIE',
  'SHIGA',
  'KYOTO',
  'OSAKA',
  'HYOGO',
  'NARA',
  'WAKAYAMA',
  'TOTTORI',
  'SHIMANE',
  'OKAYAMA',
  'HIROSHIMA',
  'YAMAGUCHI',
  'TOKUSHIMA',
  'KAGAWA',
  'EHIME',
  'KOCHI',
  'FUKUOKA',
  'SAGA',
  'NAGASAKI',
  'KUMAMOTO',
  'OITA',
  'MIYAZAKI',
  'KAGOSHIMA',
  'OKINAWA',
] as const;

export const shippingPayer = z.enum(['INHERIT', 'SELLER', 'BUYER']);
export const shippingDuration = z.enum([
  'INHERIT',
  'WITHIN_1_2_DAYS',
  'WITHIN_2_3_DAYS',
  'WITHIN_4_7_DAYS',
]);
export const shippingOriginPrefecture = z.enum(['INHERIT', 'UNDECIDED', ...PREFECTURES]);

/** Who pays, how soon and from where. What is not said here is said where it is inherited from. */
export const shippingFields = z.object({
  payer: shippingPayer.default('INHERIT'),
  duration: shippingDuration.default('INHERIT'),
  originPrefecture: shippingOriginPrefecture.default('INHERIT'),
});

export type Shipping = z.infer<typeof shippingFields>;
