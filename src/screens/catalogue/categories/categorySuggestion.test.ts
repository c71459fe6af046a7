import { expect, test } from 'vitest';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import {
  CategoryInferenceDecisionReason,
  categorySuggestionDisplayOf,
  categoryTreeOpeningHandlerOf,
  suggestedCategoryChoicesOf,
} from './categorySuggestion.ts';

const BOOTS = { categoryId: '2', categoryPath: ['靴', 'メンズ', 'ブーツ'] };
const OTHERS = { categoryId: '6', categoryPath: ['その他'] };

const INFERENCE = {
  categoryInferenceKind: CategoryInferenceKind.TITLE,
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
      inferredCategories: [BOOTS, { categoryId: '9', categoryPath: null }],
      resolvedCategories: [OTHERS],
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
  expect(suggestedCategoryChoicesOf([BOOTS, OTHERS], display)).toMatchObject([
    { choiceValue: '2', label: 'ブーツ' },
    { choiceValue: '9', supplementText: '選べるカテゴリにありません', isUnchoosable: true },
  ]);
  expect(categorySuggestionDisplayOf({ ...facts, isProductActive: false }).kind).toBe('HIDDEN');

  const categoryInference = { ...INFERENCE, resolvedCategories: [OTHERS] };
  expect(
    categorySuggestionDisplayOf({ ...facts, categoryInference, isProductActive: true }),
  ).toMatchObject({ candidates: [{ categoryId: '6' }] });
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
