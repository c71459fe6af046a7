import type { PlatformCode } from '../listings/listing.ts';

export type Size = {
  readonly sizeId: string;
  readonly name: string;
  readonly groupName: string | null;
};

type SizeGroup = {
  readonly id: number;
  readonly name: string;
  readonly categoryIds: readonly string[];
  /** By type and id. */
  readonly types: Readonly<Record<string, Readonly<Record<string, string>>>>;
};

const CLOTHES = { name: '洋服のサイズ', categoryIds: ['2'] };
const SHOES = { name: '靴のサイズ', categoryIds: ['6'] };
const NO_TYPE = '-';

const GROUPS: Partial<Record<PlatformCode, readonly SizeGroup[]>> = {
  MERCARI: [
    { ...CLOTHES, id: 1, types: { [NO_TYPE]: { 101: 'S', 102: 'M', 103: 'L', 104: 'XL' } } },
    { ...SHOES, id: 2, types: { [NO_TYPE]: { 201: '26cm', 202: '26.5cm', 203: '27cm' } } },
  ],
  RAKUMA: [
    {
      ...CLOTHES,
      id: 2,
      types: {
        メンズ: { 11: 'S', 12: 'M', 13: 'L', 14: 'XL' },
        レディース: { 21: 'S', 22: 'M', 23: 'L' },
      },
    },
    { ...SHOES, id: 3, types: { [NO_TYPE]: { 31: '26cm', 32: '26.5cm', 33: '27cm' } } },
  ],
};

/** Rakuma wants a size for everything. */
const RAKUMA_WITHOUT_SIZE: Size = { sizeId: '1', name: 'サイズなし', groupName: null };

/** Those that a thing of the category can have on the marketplace. */
export function sizesOf(code: PlatformCode, categoryId: string): readonly Size[] {
  const sizes = (GROUPS[code] ?? [])
    .filter(({ categoryIds }) => categoryIds.includes(categoryId))
    .flatMap(({ types }) => Object.entries(types))
    .flatMap(([typeName, names]) =>
      Object.entries(names).map(([sizeId, name]) => ({
        sizeId,
        name,
        groupName: typeName === NO_TYPE ? null : typeName,
      })),
    );
  return code === 'RAKUMA' ? [...sizes, RAKUMA_WITHOUT_SIZE] : sizes;
}

/** Where there is nothing to choose. */
export function onlySizeOf(code: PlatformCode, categoryId: string): string | undefined {
  const [only, ...others] = categoryId === '' ? [] : sizesOf(code, categoryId);
  return others.length === 0 ? only?.sizeId : undefined;
}

export function rakumaSizeGroupIdOf(categoryId: string): string | null {
  const group = GROUPS.RAKUMA?.find(({ categoryIds }) => categoryIds.includes(categoryId));
  return group ? String(group.id) : null;
}

export function rakumaSizeMaster() {
  const { name, sizeId } = RAKUMA_WITHOUT_SIZE;
  return [
    { id: 1, name, hidden: true, size_types: [sizeTypeOf(NO_TYPE, { [sizeId]: name })] },
    ...(GROUPS.RAKUMA ?? []).map((group) => ({
      id: group.id,
      name: group.name,
      hidden: false,
      size_types: Object.entries(group.types).map(([type, names]) => sizeTypeOf(type, names)),
    })),
  ];
}

function sizeTypeOf(name: string, names: Readonly<Record<string, string>>) {
  return {
    name,
    sizes: Object.entries(names).map(([id, sizeName]) => ({ id: Number(id), name: sizeName })),
  };
}
