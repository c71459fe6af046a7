import { expect, test } from 'vitest';
import { CategoryAttributeMasterName } from '#screens/catalogue/settings/categoryAttributeMasterName.ts';
import {
  CategoryAttributeCatalogReadingKind,
  readCategoryAttributeCatalog,
} from './categoryAttributeCatalogPolicy.ts';
import { categoryAttributeChoicesOfMaster } from './categoryAttributeChoices.ts';
import {
  describeCategoryAttributeDefaults,
  describeSingleValueDefaultChoosing,
  sellerPlatformPreferenceEditOfCategoryAttribute,
} from './categoryAttributeDefaults.ts';

const { MERCARI_ATTRIBUTES, RAKUMA_SIZES, YAHOO_FURIMA_SPECS } = CategoryAttributeMasterName;

const MERCARI = {
  attribute_names: [
    {
      attribute_name: 'カラー',
      genre_name: '共通',
      is_multiple_choice: true,
      attributes: [
        { attribute_id: 'clothes', is_multiple_choice: true },
        { attribute_id: 'tableware', is_multiple_choice: false },
      ],
      choices: [
        { choice_name: '白', choice_ids_by_attribute_id: { clothes: 'c1', tableware: 't1' } },
        { choice_name: '紺', choice_ids_by_attribute_id: { clothes: 'c2' } },
        { choice_name: '茶', choice_ids_by_attribute_id: { tableware: 't3' } },
      ],
    },
  ],
};

const specOf = (id: number, categoryCount: number, others: object = {}) => ({
  id,
  name: `スペック ${id}`,
  values: [
    { id: 11, name: '35' },
    { id: 12, name: '50' },
  ],
  categoryCount,
  selectionType: 'single',
  ...others,
});
const FURIMA = {
  a: specOf(1, 5),
  b: specOf(2, 9, { unit: 'mm', selectionType: 'multiple' }),
  c: specOf(3, 9, { unit: '' }),
};

const sizeGroupOf = (id: number, hidden: boolean) => ({
  id,
  name: `サイズ ${id}`,
  hidden,
  size_types: [
    { name: '-', sizes: [{ id: 21, name: 'フリー' }] },
    { name: 'メンズ', sizes: [{ id: 22, name: 'M' }] },
  ],
});

function attributesOf(masterName: CategoryAttributeMasterName, master: unknown) {
  return categoryAttributeChoicesOfMaster(masterName, master) ?? [];
}

test('attributes stand in the order of their master, those of most categories first', () => {
  const labels = attributesOf(YAHOO_FURIMA_SPECS, FURIMA).map(({ label }) => label);
  expect(labels).toStrictEqual(['スペック 2（mm）', 'スペック 3', 'スペック 1']);
  const sizes = attributesOf(RAKUMA_SIZES, [sizeGroupOf(1, true), sizeGroupOf(2, false)]);
  expect(sizes.map(({ valueChoices }) => valueChoices)).toStrictEqual([
    [
      { valueId: '21', label: 'フリー', choiceGroupLabel: null },
      { valueId: '22', label: 'M', choiceGroupLabel: 'メンズ' },
    ],
  ]);
});

test.each([
  [RAKUMA_SIZES, [sizeGroupOf(1, true)]],
  [YAHOO_FURIMA_SPECS, { a: specOf(1, 5), b: specOf(2, 5, { values: [{ id: '11', name: '' }] }) }],
  [
    MERCARI_ATTRIBUTES,
    {
      attribute_names: MERCARI.attribute_names.map((named) => ({
        ...named,
        attributes: named.attributes.slice(1),
      })),
    },
  ],
])('a master of %s with nothing to choose or a wrong entry is not read', (masterName, master) => {
  expect(categoryAttributeChoicesOfMaster(masterName, master)).toBeNull();
});

test.each([
  [MERCARI_ATTRIBUTES, MERCARI, ['白', '紺', '茶'], { clothes: ['c1', 'c2'], tableware: ['t1'] }],
  [MERCARI_ATTRIBUTES, MERCARI, ['紺'], { clothes: ['c2'] }],
  [YAHOO_FURIMA_SPECS, FURIMA, ['12', '11'], { 2: [12, 11] }],
  [RAKUMA_SIZES, [sizeGroupOf(2, false)], ['22'], { 2: '22' }],
])('%s: a choice is stored as its marketplace wants it', (masterName, master, chosen, stored) => {
  const [attributeDefault] = attributesOf(masterName, master);
  if (!attributeDefault) throw new Error('no attribute');
  const edit = sellerPlatformPreferenceEditOfCategoryAttribute(
    { size: '1', category_attributes: { unknown: ['x'] } },
    { attributeDefault, chosenValueIds: chosen },
  );
  expect(edit).toStrictEqual({
    defaultListingFields: { size: '1', category_attributes: { unknown: ['x'], ...stored } },
  });

  const fields = { size: '1', category_attributes: stored };
  const described = describeCategoryAttributeDefaults([attributeDefault], fields);
  expect(described).toMatchObject({
    attributeDefaults: [{ chosenValueIds: expect.arrayContaining(chosen.slice(0, 2)) }],
    valuesNotInMaster: [],
  });
  const choose = (chosenValueIds: readonly string[]) =>
    sellerPlatformPreferenceEditOfCategoryAttribute(fields, { attributeDefault, chosenValueIds });
  expect(choose(chosen)).toBeNull();
  expect(choose([])).toStrictEqual({ defaultListingFields: { size: '1' } });
});

test('of what is stored, only what the master has is shown', () => {
  const [, single] = attributesOf(YAHOO_FURIMA_SPECS, FURIMA);
  if (!single) throw new Error('no attribute');
  const { attributeDefaults, valuesNotInMaster } = describeCategoryAttributeDefaults([single], {
    category_attributes: { 3: [99, 12, 11], 7: 'x' },
  });
  expect(attributeDefaults.map(describeSingleValueDefaultChoosing)).toMatchObject([
    { chosenValue: '12', chosenText: '50' },
  ]);
  expect(valuesNotInMaster).toStrictEqual([
    { attributeId: '3', storedValue: 99 },
    { attributeId: '7', storedValue: 'x' },
  ]);
  expect(
    describeCategoryAttributeDefaults([single], { category_attributes: 'x' }).valuesNotInMaster,
  ).toStrictEqual([{ attributeId: null, storedValue: 'x' }]);
});

const declarationOf = (category_attribute_master_name?: string | null) => ({
  platforms: [{ platform_code: 'RAKUMA', category_attribute_master_name }],
});
const { NOT_DECLARED, READ, UNREADABLE } = CategoryAttributeCatalogReadingKind;

test.each([
  [declarationOf('rakuma_sizes'), [sizeGroupOf(1, false)], READ],
  [declarationOf('rakuma_sizes'), null, UNREADABLE],
  [declarationOf(), null, UNREADABLE],
  [declarationOf(null), null, NOT_DECLARED],
  [declarationOf('ebay_aspects'), null, NOT_DECLARED],
  [null, null, UNREADABLE],
])(
  'what a marketplace declares decides what is read, case %#',
  async (declarations, master, kind) => {
    const port = {
      readPlatformDeclarations: async () => ({ isRead: true as const, declarations }),
      readCategoryAttributeMaster: async () => {
        if (!master) throw new Error('gone');
        return { isRead: true as const, master };
      },
    };
    expect(await readCategoryAttributeCatalog(port, 'RAKUMA')).toMatchObject({ kind });
  },
);
