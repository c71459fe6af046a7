import * as z from 'zod/mini';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { SearchableChoice } from '#screens/catalogue/choices/searchableChoices.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { type CategoryOption, categoryTextsOf } from './categoryPaths.ts';
import { categoryTreeChoiceOf } from './categoryTree.ts';

/** Why the server does or does not have categories inferred now. */
export enum CategoryInferenceDecisionReason {
  NO_INFERENCE_ROUTE = 'NO_INFERENCE_ROUTE',
  HAS_CATEGORY = 'HAS_CATEGORY',
  NO_INFERENCE_INPUT = 'NO_INFERENCE_INPUT',
  NOT_INFERRED_YET = 'NOT_INFERRED_YET',
  INPUT_CHANGED = 'INPUT_CHANGED',
  NO_CANDIDATES_FOR_SAME_INPUT = 'NO_CANDIDATES_FOR_SAME_INPUT',
  HAS_CANDIDATES = 'HAS_CANDIDATES',
}

const recommendedCategories = listOf(
  record({ categoryId: z.string(), categoryPath: z.nullable(listOf(z.string())) }),
);

/** The categories that the marketplace recommends for a listing setting. */
export const categoryInference = record({
  categoryInferenceKind: z.pipe(
    z.enum({ ...CategoryInferenceKind, NONE: 'NONE' as const }),
    z.transform((kind) => (kind === 'NONE' ? null : kind)),
  ),
  categoryInferenceDecisionReason: z.enum(CategoryInferenceDecisionReason),
  inferredCategories: recommendedCategories,
  /** Offered only when there are no inferred ones. */
  resolvedCategories: recommendedCategories,
  isWaitingForLogin: z.boolean(),
});
export type CategoryInference = RecordOf<typeof categoryInference>;

export enum CategorySuggestionDisplayKind {
  HIDDEN = 'HIDDEN',
  CANDIDATES = 'CANDIDATES',
  SEARCHING = 'SEARCHING',
  AWAITING_INPUT = 'AWAITING_INPUT',
  AWAITING_LOGIN = 'AWAITING_LOGIN',
  NO_CANDIDATES = 'NO_CANDIDATES',
}

export type CategorySuggestionDisplay =
  | { readonly kind: CategorySuggestionDisplayKind.HIDDEN }
  | {
      readonly kind: CategorySuggestionDisplayKind.CANDIDATES;
      readonly candidates: readonly {
        readonly categoryId: string;
        readonly label: string;
        readonly fullPathText: string | null;
        readonly isEntered: boolean;
      }[];
    }
  | { readonly kind: TextDisplayKind; readonly text: string };

type TextDisplayKind = Exclude<
  CategorySuggestionDisplayKind,
  CategorySuggestionDisplayKind.HIDDEN | CategorySuggestionDisplayKind.CANDIDATES
>;

export function categorySuggestionDisplayOf({
  categoryInference,
  enteredCategoryText,
  isProductActive,
}: {
  readonly categoryInference: CategoryInference | null;
  readonly enteredCategoryText: string;
  readonly isProductActive: boolean;
}): CategorySuggestionDisplay {
  if (categoryInference === null || !isProductActive) return HIDDEN;
  const { inferredCategories, resolvedCategories, categoryInferenceKind } = categoryInference;
  const enteredId = enteredCategoryText.trim();
  const categories = inferredCategories.length > 0 ? inferredCategories : resolvedCategories;
  if (categories.length > 0) {
    return {
      kind: CategorySuggestionDisplayKind.CANDIDATES,
      candidates: categories.map(({ categoryId, categoryPath }) => ({
        categoryId,
        ...categoryTextsOf(categoryId, categoryPath),
        isEntered: categoryId === enteredId,
      })),
    };
  }
  const kind = categoryInference.isWaitingForLogin
    ? CategorySuggestionDisplayKind.AWAITING_LOGIN
    : KIND_BY_DECISION_REASON[categoryInference.categoryInferenceDecisionReason];
  return enteredId !== '' || kind === null || categoryInferenceKind === null
    ? HIDDEN
    : { kind, text: displayTextOf(kind, categoryInferenceKind) };
}

/** Only while `SEARCHING` does the seller wait for what the executor would find. */
export function shouldBringCategoryInferenceForwardOnTreeOpened(
  display: CategorySuggestionDisplay,
): boolean {
  return display.kind === CategorySuggestionDisplayKind.SEARCHING;
}

export function categoryTreeOpeningHandlerOf(
  port: { readonly bringCategoryInferenceForward: (platformCode: string) => void } | undefined,
  platformCode: string,
  display: CategorySuggestionDisplay,
): (() => void) | undefined {
  return port && shouldBringCategoryInferenceForwardOnTreeOpened(display)
    ? () => port.bringCategoryInferenceForward(platformCode)
    : undefined;
}

export function categorySuggestionHeadingOf(kind: CategoryInferenceKind | null): string {
  switch (kind) {
    case null:
      return 'おすすめ';
    case CategoryInferenceKind.IMAGE:
      return 'おすすめ（写真から）';
    case CategoryInferenceKind.TITLE:
      return 'おすすめ（商品名から）';
  }
}

export function suggestedCategoryChoicesOf(
  categoryOptions: readonly CategoryOption[],
  display: CategorySuggestionDisplay,
): readonly SearchableChoice[] {
  if (display.kind !== CategorySuggestionDisplayKind.CANDIDATES) return [];
  return display.candidates.map(({ categoryId, label }) => {
    const option = categoryOptions.find((one) => one.categoryId === categoryId);
    return option
      ? categoryTreeChoiceOf(option)
      : {
          choiceValue: categoryId,
          label,
          supplementText: '選べるカテゴリにありません',
          groupLabel: null,
          isUnchoosable: true,
        };
  });
}

const HIDDEN: CategorySuggestionDisplay = { kind: CategorySuggestionDisplayKind.HIDDEN };

const KIND_BY_DECISION_REASON: Readonly<
  Record<CategoryInferenceDecisionReason, TextDisplayKind | null>
> = {
  NOT_INFERRED_YET: CategorySuggestionDisplayKind.SEARCHING,
  INPUT_CHANGED: CategorySuggestionDisplayKind.SEARCHING,
  NO_INFERENCE_INPUT: CategorySuggestionDisplayKind.AWAITING_INPUT,
  NO_CANDIDATES_FOR_SAME_INPUT: CategorySuggestionDisplayKind.NO_CANDIDATES,
  NO_INFERENCE_ROUTE: null,
  HAS_CATEGORY: null,
  HAS_CANDIDATES: null,
};

function displayTextOf(kind: TextDisplayKind, inferenceKind: CategoryInferenceKind): string {
  const inputWord = inferenceKind === CategoryInferenceKind.IMAGE ? '写真' : 'タイトル';
  switch (kind) {
    case CategorySuggestionDisplayKind.SEARCHING:
      return 'おすすめカテゴリを調べています…';
    case CategorySuggestionDisplayKind.AWAITING_INPUT:
      return `${inputWord}を入れると、おすすめカテゴリを調べます。`;
    case CategorySuggestionDisplayKind.AWAITING_LOGIN:
      return 'ログインすると、おすすめカテゴリを調べます。';
    case CategorySuggestionDisplayKind.NO_CANDIDATES:
      return `候補が見つかりませんでした。カテゴリを入力してください。${inputWord}を変えると、もう一度調べます。`;
  }
}
