import { expect, test } from 'vitest';
import {
  CategoryAttributeListingFieldForm,
  CategoryAttributeSource,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { CategoryAttributeField } from '#screens/server/listingFields/categoryAttributeServers.ts';
import { choosingOfDecidedChecks, choosingOfToggledChoice } from './categoryAttributeChoosing.ts';
import {
  CategoryAttributeFieldsReadingKind,
  CategoryAttributeSectionKind,
  categoryAttributeSectionOf,
} from './categoryAttributeSection.ts';
import {
  chosenChoiceIdsByAttributeOf,
  listingFieldValuesOfChoosing,
} from './categoryAttributeValues.ts';

const { ATTRIBUTE_SELECTIONS, SPEC_SELECTIONS, ATTRIBUTE_CHOICE_MAP } =
  CategoryAttributeListingFieldForm;

test.each([
  [ATTRIBUTE_SELECTIONS, { attributes: null }, ['12'], [{ id: '3', values: ['12'] }]],
  [SPEC_SELECTIONS, {}, ['12', '5'], [{ id: 3, specRefs: [12, 5] }]],
  [
    SPEC_SELECTIONS,
    { specs: ['odd', { id: 3, specRefs: [1] }, { id: 4, specRefs: [2] }, { id: 3 }] },
    ['5'],
    ['odd', { id: 3, specRefs: [5] }, { id: 4, specRefs: [2] }],
  ],
  [SPEC_SELECTIONS, { specs: [{ id: 3, specRefs: [1] }] }, [], null],
  [ATTRIBUTE_CHOICE_MAP, { attributes: { kind: 'NONE' } }, ['12'], { 3: '12' }],
  [ATTRIBUTE_CHOICE_MAP, { attributes: { 4: '1' } }, ['12', '5'], { 3: ['12', '5'], 4: '1' }],
  [ATTRIBUTE_CHOICE_MAP, { attributes: { 3: '1' } }, [], null],
])('%s over %j with %j chosen is stored as %j', (form, stored, chosenChoiceIds, value) => {
  const values = listingFieldValuesOfChoosing(form, stored, { attributeId: '3', chosenChoiceIds });
  expect(Object.values(values)).toEqual([value]);
  expect(chosenChoiceIdsByAttributeOf(form, values).get('3') ?? []).toEqual(chosenChoiceIds);
});

const color: CategoryAttributeField = {
  attributeId: '3',
  attributeName: '色',
  attributeUnit: null,
  isMultipleChoice: false,
  isRequired: true,
  choices: [
    { choiceId: '12', choiceName: '青' },
    { choiceId: '5', choiceName: '赤' },
  ],
};

function linesOf(
  inputs: Partial<Parameters<typeof categoryAttributeSectionOf>[0]>,
  field: Partial<CategoryAttributeField> = {},
) {
  const section = categoryAttributeSectionOf({
    categoryId: '9',
    fieldsReading: {
      kind: CategoryAttributeFieldsReadingKind.READ,
      categoryId: '9',
      fieldsOfCategory: {
        listingFieldForm: ATTRIBUTE_CHOICE_MAP,
        categoryAttributeFields: [{ ...color, ...field }],
      },
    },
    readListingFields: {},
    listingFields: inputs.readListingFields ?? {},
    categoryAttributesToSend: null,
    ...inputs,
  });
  if (section.kind !== CategoryAttributeSectionKind.SHOWN) return section.kind;
  return section.lines.map(({ attributeName, shownValue }) => [
    attributeName,
    shownValue.parts.map((part) => part.text).join(''),
    shownValue.isInChoices,
  ]);
}

test('a detail shows what a listing would send, and at once what was chosen since', () => {
  const categoryAttributesToSend = [
    { attributeId: '3', choiceIds: ['5'], source: CategoryAttributeSource.CATEGORY_STANDARD },
  ];
  expect(linesOf({ categoryAttributesToSend })).toEqual([['色', '赤（標準）', true]]);
  const listingFields = { attributes: { 3: '12' } };
  expect(linesOf({ categoryAttributesToSend, listingFields })).toEqual([['色', '青', true]]);
});

test('a choice that is gone keeps its number, and a unit stands once', () => {
  const unit = { attributeName: '重さ（kg）', attributeUnit: 'kg' };
  const readListingFields = { attributes: { 3: '99' } };
  expect(linesOf({ readListingFields }, unit)).toEqual([
    ['重さ（kg）', '不明な重さ（kg）（ID 99）', false],
  ]);
  expect(linesOf({}, { attributeUnit: 'cm' })).toEqual([['色（cm）', '未設定', true]]);
});

test('the details of another category stay hidden', () => {
  expect(linesOf({ categoryId: '8' })).toBe(CategoryAttributeSectionKind.HIDDEN);
});

test('checks follow the order of the choices and count only when they differ', () => {
  const choices = ['1', '2', '3'].map((choiceValue) => ({
    choiceValue,
    label: choiceValue,
    supplementText: null,
    groupLabel: null,
  }));
  const line = { attributeId: '3', chosenChoiceIds: ['3', 'gone'], choices };
  const checking = choosingOfToggledChoice(line, '1');
  expect(checking.chosenChoiceIds).toEqual(['1', '3']);
  expect(choosingOfDecidedChecks(line, checking)).toBe(checking);
  const reordered = { attributeId: '3', chosenChoiceIds: ['gone', '3'] };
  expect(choosingOfDecidedChecks(line, reordered)).toBeNull();
});
