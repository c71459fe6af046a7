import type { PlatformCode } from '../listings/listing.ts';

export type Category = {
  readonly categoryId: string;
  /** From the top category down. */
  readonly path: readonly string[];
};

const MERCARI = categoriesOf({
  1: 'キッチン・食器 > 食器 > マグカップ',
  2: 'ファッション > メンズ > コート',
  3: 'キッチン・食器 > 食器 > 皿',
  4: '本・雑誌・漫画 > 本 > 文学・小説',
  5: 'カメラ > フィルムカメラ',
  6: 'ファッション > メンズ > スニーカー',
});

/** The same id stands for the same kind of thing everywhere, which real marketplaces don't grant. */
export const CATEGORIES: Readonly<Record<PlatformCode, readonly Category[]>> = {
  MERCARI,
  MERCARI_SHOPS: MERCARI,
  RAKUMA: categoriesOf({
    1: 'インテリア・住まい・小物 > キッチン・食器',
    2: 'メンズ > ジャケット・アウター',
    3: 'インテリア・住まい・小物 > 日用品',
    4: '本・音楽・ゲーム > 本',
    5: 'スマホ・家電・カメラ > カメラ',
    6: 'メンズ > 靴・シューズ',
  }),
  YAHOO_AUCTION: categoriesOf({
    1: '住まい、インテリア > 食器 > マグカップ',
    2: 'ファッション > メンズファッション > コート',
    3: '住まい、インテリア > 食器 > 皿',
    4: '本、雑誌 > 文学、小説',
    5: '家電、AV、カメラ > カメラ、光学機器 > フィルムカメラ',
    6: 'ファッション > メンズシューズ > スニーカー',
  }),
  YAHOO_FURIMA: categoriesOf({
    1: '住まい、インテリア > 雑貨',
    2: 'メンズ、レディース > ファッション',
    3: '住まい、インテリア > キッチン、食器',
    4: 'ホビー、カルチャー > 本、雑誌',
    5: '家電、スマホ、カメラ > カメラ',
    6: 'メンズ、レディース > 靴',
  }),
};

/** As Rakuma's forms need them: with their parents, which can't be chosen themselves. */
export function rakumaCategoryMaster() {
  const parents = [...new Set(CATEGORIES.RAKUMA.map(({ path }) => path[0]))];
  const parentIdOf = (name: string | undefined) => (parents.indexOf(name) + 1) * 10;
  return [
    ...parents.map((name) => ({ id: parentIdOf(name), name, parentId: null })),
    ...CATEGORIES.RAKUMA.map(({ categoryId, path }) => ({
      id: Number(categoryId),
      name: path.at(-1),
      parentId: parentIdOf(path[0]),
    })),
  ];
}

function categoriesOf(pathTexts: Readonly<Record<string, string>>): readonly Category[] {
  return Object.entries(pathTexts).map(([categoryId, pathText]) => ({
    categoryId,
    path: pathText.split(' > '),
  }));
}
