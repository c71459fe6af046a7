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

/**
 * What a page for the variation of this name says in its field "size". Null where the chosen one holds: no name tells
 * a size, as with colours, or only the seller knows whether this one is for men or for women.
 */
export function sizeOnPageOf(
  code: PlatformCode,
  categoryId: string,
  name: string,
  { chosenSizeId, namesOfProduct }: SizesOfProduct,
): string | { readonly kind: 'NONE' } | null {
  const sizes = sizesOf(code, categoryId);
  const groupName = sizes.find(({ sizeId }) => sizeId === chosenSizeId)?.groupName;
  const sameKind = groupName ? sizes.filter((one) => one.groupName === groupName) : sizes;
  const sizesIn = (text: string) =>
    sameKind.filter((one) => wordsOf(text).includes(withoutUnit(one.name)));
  const [own, ...others] = sizesIn(name);
  if (own && others.length === 0) return own.sizeId;
  if (others.some((one) => one.groupName !== own?.groupName)) return null;
  // The marketplace doesn't know this one's size, and the chosen one is another's.
  if (!namesOfProduct.some((one) => sizesIn(one).length > 0)) return null;
  return code === 'RAKUMA' ? RAKUMA_WITHOUT_SIZE.sizeId : { kind: 'NONE' };
}

type SizesOfProduct = {
  readonly chosenSizeId: string;
  readonly namesOfProduct: readonly string[];
};

/** "黒 L", "BK-L" and "Lサイズ" have the word "L". "XL", "3L", "L&B" and "L-2B" don't, nor is "MEN'S" an "S". */
function wordsOf(name: string): readonly string[] {
  const text = withoutUnit(name.normalize('NFKC'));
  return [text, ...(text.match(MODEL_OR_WORD) ?? [])];
}

const MODEL_OR_WORD =
  /\p{Script=Latin}-\p{Number}+|[\p{Script=Latin}\p{Number}.]+(?:['’&][\p{Script=Latin}\p{Number}.]+)*/gu;

/** "26.5", "26.5 cm" and "26.5cm" are one size. */
const withoutUnit = (size: string): string => size.replace(/\s*cm/i, '');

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
