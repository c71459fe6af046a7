import type { PlatformCode } from '../listings/listing.ts';

export type NamedValue = {
  readonly value: string;
  readonly name: string;
  readonly supplement: string | null;
  /** Null where it fits every category. */
  readonly categoryIds: readonly string[] | null;
};

const NAMINONE = { name: 'ナミノネ', supplement: 'Naminone', categoryIds: ['2', '6'] };
const TOORIAME = { name: 'トオリアメ', supplement: null, categoryIds: ['1', '2', '3'] };
const KOHARU = { name: 'コハル窯', supplement: 'Koharu', categoryIds: ['1', '3'] };
const ASAGIRI = { name: 'アサギリ光学', supplement: 'ASAGIRI', categoryIds: ['5'] };

export const BRANDS: Readonly<Record<PlatformCode, readonly NamedValue[]>> = {
  MERCARI: [
    { ...NAMINONE, value: '1' },
    { ...TOORIAME, value: '2' },
    { ...KOHARU, value: '3' },
    { ...ASAGIRI, value: '4' },
  ],
  MERCARI_SHOPS: [
    { ...NAMINONE, value: 'brand-1' },
    { ...TOORIAME, value: 'brand-2' },
  ],
  RAKUMA: [
    { ...NAMINONE, value: '7' },
    { ...ASAGIRI, value: '8' },
    // Two makers share the name.
    { ...KOHARU, value: '9' },
    { ...KOHARU, value: '10', supplement: 'こはる' },
  ],
  YAHOO_AUCTION: [],
  YAHOO_FURIMA: [
    { ...NAMINONE, value: '101' },
    { ...TOORIAME, value: '102' },
    { ...ASAGIRI, value: '104' },
  ],
};

/** The products that the Flea Market knows by themselves. */
export const YAHOO_FURIMA_CATALOG: readonly NamedValue[] = [
  {
    name: 'アサギリ AF-50',
    supplement: 'アサギリ光学 フィルムカメラ',
    categoryIds: ['5'],
    value: 'af50',
  },
  {
    name: 'アサギリ 50mm F1.8',
    supplement: 'アサギリ光学 レンズ',
    categoryIds: ['5'],
    value: 'af50-18',
  },
  { name: '雨の日の図書室', supplement: '文庫', categoryIds: ['4'], value: 'book-1' },
];
