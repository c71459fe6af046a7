import type { ListingSetting, PlatformCode } from '../listings/listing.ts';
import { rakumaSizeGroupIdOf } from './sizes.ts';

/** How the listing fields hold what was chosen. */
export type CategoryAttributeForm =
  'ATTRIBUTE_SELECTIONS' | 'SPEC_SELECTIONS' | 'ATTRIBUTE_CHOICE_MAP';

type CategoryAttribute = {
  readonly attributeId: string;
  readonly name: string;
  readonly unit?: string;
  readonly genreName: string;
  readonly isMultiple?: boolean;
  readonly categoryIds: readonly string[];
  /** By id. */
  readonly choices: Readonly<Record<string, string>>;
};

type ListingFields = ListingSetting['listingFields'];

const ALL_CATEGORIES = ['1', '2', '3', '4', '5', '6'];

const ATTRIBUTES: Partial<
  Record<
    PlatformCode,
    { readonly form: CategoryAttributeForm; readonly attributes: readonly CategoryAttribute[] }
  >
> = {
  MERCARI: {
    form: 'ATTRIBUTE_SELECTIONS',
    attributes: [
      {
        attributeId: 'clothes_color',
        name: 'カラー',
        genreName: '共通',
        categoryIds: ['2', '6'],
        choices: { c1: 'ホワイト', c2: 'ブラック', c3: 'ネイビー' },
      },
      {
        attributeId: 'clothes_season',
        name: '季節',
        genreName: 'ファッション',
        isMultiple: true,
        categoryIds: ['2'],
        choices: { s1: '春', s2: '夏', s3: '秋', s4: '冬' },
      },
      {
        attributeId: 'tableware_color',
        name: 'カラー',
        genreName: '共通',
        categoryIds: ['1', '3'],
        choices: { t1: 'ホワイト', t2: 'ブラック', t3: 'ブラウン' },
      },
      {
        attributeId: 'tableware_material',
        name: '素材',
        genreName: 'キッチン・食器',
        categoryIds: ['1', '3'],
        choices: { m1: '陶器', m2: '磁器', m3: 'ガラス' },
      },
    ],
  },
  MERCARI_SHOPS: {
    form: 'ATTRIBUTE_CHOICE_MAP',
    attributes: [
      {
        attributeId: 'attribute_color',
        name: 'カラー',
        genreName: 'カラー',
        categoryIds: ALL_CATEGORIES,
        choices: { color_white: 'ホワイト', color_black: 'ブラック' },
      },
    ],
  },
  YAHOO_FURIMA: {
    form: 'SPEC_SELECTIONS',
    attributes: [
      {
        attributeId: '301',
        name: 'カラー',
        genreName: 'スペック',
        isMultiple: true,
        categoryIds: ['1', '2', '3', '6'],
        choices: { 3001: 'ホワイト系', 3002: 'ブラック系', 3003: 'ブルー系' },
      },
      {
        attributeId: '302',
        name: '焦点距離',
        unit: 'mm',
        genreName: 'スペック',
        categoryIds: ['5'],
        choices: { 3011: '35', 3012: '50' },
      },
    ],
  },
};

export function categoryAttributesOf(
  code: PlatformCode,
  categoryId: string,
): {
  readonly form: CategoryAttributeForm | null;
  readonly attributes: readonly CategoryAttribute[];
} {
  const { attributes = [], form = null } = ATTRIBUTES[code] ?? {};
  const inCategory = attributes.filter(({ categoryIds }) => categoryIds.includes(categoryId));
  return { form, attributes: inCategory };
}

/** Mercari's attributes by name: several categories have one of the same name, each with ids of its own. */
export function mercariAttributeNames() {
  const attributes = ATTRIBUTES.MERCARI?.attributes ?? [];
  return [...Map.groupBy(attributes, ({ name }) => name)].map(([name, ofName]) => {
    const choiceNames = new Set(ofName.flatMap(({ choices }) => Object.values(choices)));
    return {
      attribute_name: name,
      genre_name: ofName[0]?.genreName ?? name,
      is_multiple_choice: ofName.some(({ isMultiple = false }) => isMultiple),
      attributes: ofName.map(({ attributeId, isMultiple = false }) => ({
        attribute_id: attributeId,
        is_multiple_choice: isMultiple,
      })),
      choices: [...choiceNames].map((choiceName) => ({
        choice_name: choiceName,
        choice_ids_by_attribute_id: Object.fromEntries(
          ofName.flatMap(({ attributeId, choices }) =>
            Object.entries(choices)
              .filter(([, one]) => one === choiceName)
              .map(([choiceId]) => [attributeId, choiceId]),
          ),
        ),
      })),
    };
  });
}

export function yahooFurimaSpecMaster() {
  const specs = ATTRIBUTES.YAHOO_FURIMA?.attributes ?? [];
  return Object.fromEntries(
    specs.map(({ attributeId, categoryIds, choices, isMultiple, name, unit }) => [
      attributeId,
      {
        id: Number(attributeId),
        name,
        ...(unit && { unit }),
        values: Object.entries(choices).map(([id, value]) => ({ id: Number(id), name: value })),
        categoryCount: categoryIds.length,
        selectionType: isMultiple ? 'multiple' : 'single',
      },
    ]),
  );
}

/**
 * The seller's defaults stand for every category. Of them, what the chosen one has goes where the
 * marketplace wants it, unless something was chosen for the product.
 */
export function withDefaultAttributes(
  code: PlatformCode,
  { category_attributes: defaults, ...fields }: ListingFields,
): ListingFields {
  if (typeof defaults !== 'object' || defaults === null || Array.isArray(defaults)) return fields;
  const categoryId = String(fields.category_id ?? '');
  if (code === 'RAKUMA') {
    const size = defaults[rakumaSizeGroupIdOf(categoryId) ?? ''];
    return (fields.size ?? '') === '' && size !== undefined ? { ...fields, size } : fields;
  }
  const { attributes, form } = categoryAttributesOf(code, categoryId);
  const isSpecs = form === 'SPEC_SELECTIONS';
  const fieldName = isSpecs ? 'specs' : 'attributes';
  const chosen = fields[fieldName] ?? [];
  if (form === null || form === 'ATTRIBUTE_CHOICE_MAP' || !Array.isArray(chosen)) return fields;
  const isChosen = (id: string) =>
    chosen.some(
      (one) => typeof one === 'object' && one !== null && 'id' in one && String(one.id) === id,
    );
  const added = attributes
    .filter(({ attributeId }) => attributeId in defaults && !isChosen(attributeId))
    .map(({ attributeId }): ListingFields[string] => {
      const choiceIds = defaults[attributeId] ?? [];
      return isSpecs
        ? { id: Number(attributeId), specRefs: choiceIds }
        : { id: attributeId, values: choiceIds };
    });
  return added.length > 0 ? { ...fields, [fieldName]: [...chosen, ...added] } : fields;
}
