import { expect, test } from 'vitest';
import { CategoryInferenceKind } from '#jobs/categoryInference/categoryInferenceKinds.ts';
import { chosenCategoryTextOf, shownPathTextOf } from './categoryPaths.ts';
import {
  CategoryInferenceDecisionReason,
  CategoryInferenceState,
  categorySuggestionDisplayOf,
  categoryTreeOpeningHandlerOf,
  suggestedCategoryChoicesOf,
} from './categorySuggestion.ts';
import {
  categoryTreeLinesOf,
  categoryTreePlaceOfChosen,
  chosenCategorySummaryOf,
  matchingCategoriesOf,
  searchedCategoryChoicesOf,
} from './categoryTree.ts';

const OPTIONS = [
  { categoryId: '1', categoryPath: ['靴', 'メンズ'] },
  { categoryId: '2', categoryPath: ['靴', 'メンズ', 'ブーツ'] },
  { categoryId: '3', categoryPath: ['靴', 'メンズ', 'サンダル'] },
  { categoryId: '4', categoryPath: ['靴', 'レディース'] },
  { categoryId: '5', categoryPath: ['靴', 'レディース'] },
  { categoryId: '6', categoryPath: ['その他'] },
];

test.each([
  [[], ['靴 >', 'その他 6']],
  [['靴'], ['メンズ 1', 'メンズ >', 'レディース 4', 'レディース 5']],
  [
    ['靴', 'メンズ'],
    ['ブーツ 2', 'サンダル 3'],
  ],
  [['服'], []],
])('the tree at %j lists %j', (place, lines) => {
  expect(
    categoryTreeLinesOf(OPTIONS, place).map((line) =>
      line.kind === 'LEAF' ? `${line.categoryName} ${line.categoryId}` : `${line.categoryName} >`,
    ),
  ).toEqual(lines);
});

test.each([
  ['3', ['靴', 'メンズ'], '靴 › メンズ › サンダル', '靴 › メンズ', true],
  ['6', [], 'その他', null, true],
  ['9', [], '不明なカテゴリ（ID 9）', null, false],
])('the chosen category %s', (id, place, pathSentence, parentPathSentence, isInOptions) => {
  expect(categoryTreePlaceOfChosen(OPTIONS, id)).toEqual(place);
  expect(chosenCategorySummaryOf(OPTIONS, id)).toMatchObject({
    pathSentence,
    parentPathSentence,
    isInOptions,
  });
});

test('a search finds a category by any level of its path', () => {
  expect(searchedCategoryChoicesOf(OPTIONS, 'ブーツ 靴').shownChoices).toEqual([
    { choiceValue: '2', label: 'ブーツ', supplementText: '靴 › メンズ', groupLabel: null },
  ]);
  expect(matchingCategoriesOf(OPTIONS, 'ﾒﾝｽﾞ')).toMatchObject({
    matchingCount: 3,
    shownCategories: [{ categoryId: '1', fullPathText: '靴 > メンズ' }, {}, {}],
  });
  expect(shownPathTextOf(['a', 'b', 'c', 'd', 'e'])).toBe('c > d > e');
  expect(chosenCategoryTextOf(OPTIONS, '3')?.text).toBe('靴 > メンズ > サンダル');
});

const INFERENCE = {
  categoryInferenceKind: CategoryInferenceKind.TITLE,
  categoryInferenceState: CategoryInferenceState.NOT_INFERRED,
  categoryInferenceDecisionReason: CategoryInferenceDecisionReason.INPUT_CHANGED,
  inferredCategories: [],
  resolvedCategories: [],
  isWaitingForLogin: false,
};
const { NO_INFERENCE_INPUT, NO_CANDIDATES_FOR_SAME_INPUT, HAS_CATEGORY } =
  CategoryInferenceDecisionReason;

test.each([
  [{}, '', 'おすすめカテゴリを調べています…'],
  [{}, ' 12 ', undefined],
  [
    { categoryInferenceDecisionReason: NO_INFERENCE_INPUT },
    '',
    'タイトルを入れると、おすすめカテゴリを調べます。',
  ],
  [
    {
      categoryInferenceDecisionReason: NO_CANDIDATES_FOR_SAME_INPUT,
      categoryInferenceKind: CategoryInferenceKind.IMAGE,
    },
    '',
    '候補が見つかりませんでした。カテゴリを入力してください。写真を変えると、もう一度調べます。',
  ],
  [{ categoryInferenceDecisionReason: HAS_CATEGORY }, '', undefined],
  [
    { categoryInferenceDecisionReason: HAS_CATEGORY, isWaitingForLogin: true },
    '',
    'ログインすると、おすすめカテゴリを調べます。',
  ],
  [{ categoryInferenceKind: null, isWaitingForLogin: true }, '', undefined],
])('without candidates (%#)', (change, enteredCategoryText, text) => {
  const display = categorySuggestionDisplayOf({
    categoryInference: { ...INFERENCE, ...change },
    enteredCategoryText,
    isProductActive: true,
  });
  expect('text' in display ? display.text : undefined).toBe(text);
});

test('candidates show beside an entered category, and one that is no option cannot be chosen', () => {
  const facts = {
    categoryInference: {
      ...INFERENCE,
      inferredCategories: [
        { categoryId: '2', categoryPath: ['靴', 'メンズ', 'ブーツ'] },
        { categoryId: '9', categoryPath: null },
      ],
      resolvedCategories: [{ categoryId: '6', categoryPath: ['その他'] }],
    },
    enteredCategoryText: ' 2 ',
  };
  const display = categorySuggestionDisplayOf({ ...facts, isProductActive: true });
  expect(display).toMatchObject({
    candidates: [
      { categoryId: '2', isEntered: true },
      { categoryId: '9', label: '不明なカテゴリ（ID 9）', isEntered: false },
    ],
  });
  expect(suggestedCategoryChoicesOf(OPTIONS, display)).toMatchObject([
    { choiceValue: '2', label: 'ブーツ' },
    { choiceValue: '9', supplementText: '選べるカテゴリにありません', isUnchoosable: true },
  ]);
  expect(categorySuggestionDisplayOf({ ...facts, isProductActive: false }).kind).toBe('HIDDEN');
});

test('opening the tree hurries the executor only while the seller waits for it', () => {
  const asked: string[] = [];
  const port = { bringCategoryInferenceForward: (code: string) => void asked.push(code) };
  const displayOf = (enteredCategoryText: string) =>
    categorySuggestionDisplayOf({
      categoryInference: INFERENCE,
      enteredCategoryText,
      isProductActive: true,
    });
  categoryTreeOpeningHandlerOf(port, 'RAKUMA', displayOf(''))?.();
  expect(asked).toEqual(['RAKUMA']);
  expect(categoryTreeOpeningHandlerOf(port, 'RAKUMA', displayOf('2'))).toBeUndefined();
  expect(categoryTreeOpeningHandlerOf(undefined, 'RAKUMA', displayOf(''))).toBeUndefined();
});
