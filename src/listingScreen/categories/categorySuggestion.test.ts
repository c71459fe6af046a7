import { expect, test } from 'vitest';
import { CategoryInferenceKind } from '#jobs/categoryInference/categoryInferenceKinds.ts';
import {
  type CategoryInference,
  CategoryInferenceDecisionReason,
  CategoryInferenceState,
  CategorySuggestionDisplayKind,
  categorySuggestionDisplayOf,
} from './categorySuggestion.ts';

const { HIDDEN, CANDIDATES, SEARCHING, AWAITING_LOGIN } = CategorySuggestionDisplayKind;
const plate = { categoryId: '1', categoryPath: ['食器', '皿'] };

test.each<[string, Partial<CategoryInference>, string, CategorySuggestionDisplayKind]>([
  ['still being looked for', {}, '', SEARCHING],
  ['not offered once a category is entered', {}, '1', HIDDEN],
  ['shown all the same when there are some', { resolvedCategories: [plate] }, '1', CANDIDATES],
  ['waiting for the login first', { isWaitingForLogin: true }, '', AWAITING_LOGIN],
  ['nothing to wait for', { isWaitingForLogin: true, categoryInferenceKind: null }, '', HIDDEN],
])('recommended categories: %s', (_, inference, enteredCategoryText, kind) => {
  const display = categorySuggestionDisplayOf({
    categoryInference: {
      categoryInferenceKind: CategoryInferenceKind.IMAGE,
      categoryInferenceState: CategoryInferenceState.NOT_INFERRED,
      categoryInferenceDecisionReason: CategoryInferenceDecisionReason.INPUT_CHANGED,
      inferredCategories: [],
      resolvedCategories: [],
      isWaitingForLogin: false,
      ...inference,
    },
    enteredCategoryText,
    isProductActive: true,
  });
  expect(display.kind).toBe(kind);
});
