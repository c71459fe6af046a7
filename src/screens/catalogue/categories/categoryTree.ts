import {
  type MatchingChoices,
  matchingChoicesOf,
  type SearchableChoice,
} from '#screens/catalogue/choices/searchableChoices.ts';
import {
  type CategoryOption,
  categoryPathSentenceOf,
  categoryTextsOf,
  unknownCategoryLabelOf,
} from './categoryPaths.ts';

export enum CategoryTreeLineKind {
  BRANCH = 'BRANCH',
  LEAF = 'LEAF',
}

/** The names that lead to a place of the tree. */
export type CategoryTreePlace = readonly string[];

export const CATEGORY_TREE_ROOT_PLACE: CategoryTreePlace = [];

export type CategoryTreeLine =
  | {
      readonly kind: CategoryTreeLineKind.BRANCH;
      readonly categoryName: string;
      readonly place: CategoryTreePlace;
    }
  | {
      readonly kind: CategoryTreeLineKind.LEAF;
      readonly categoryName: string;
      readonly categoryId: string;
    };

/** A name that is both a category and the head of deeper ones gives a line for each. */
export function categoryTreeLinesOf(
  categoryOptions: readonly CategoryOption[],
  place: CategoryTreePlace,
): readonly CategoryTreeLine[] {
  const lineByIdentity = new Map<string, CategoryTreeLine>();
  for (const { categoryId, categoryPath } of categoryOptions) {
    const categoryName = categoryPath[place.length];
    if (categoryName === undefined || place.some((name, level) => categoryPath[level] !== name)) {
      continue;
    }
    const line: CategoryTreeLine =
      categoryPath.length === place.length + 1
        ? { kind: CategoryTreeLineKind.LEAF, categoryName, categoryId }
        : { kind: CategoryTreeLineKind.BRANCH, categoryName, place: [...place, categoryName] };
    const identity = JSON.stringify(line);
    if (!lineByIdentity.has(identity)) lineByIdentity.set(identity, line);
  }
  return [...lineByIdentity.values()];
}

/** The tree opens where the chosen category is listed. */
export function categoryTreePlaceOfChosen(
  categoryOptions: readonly CategoryOption[],
  chosenId: string | null,
): CategoryTreePlace {
  const option = optionOf(categoryOptions, chosenId);
  return option ? parentCategoryTreePlaceOf(option.categoryPath) : CATEGORY_TREE_ROOT_PLACE;
}

export function parentCategoryTreePlaceOf(place: CategoryTreePlace): CategoryTreePlace {
  return place.slice(0, -1);
}

type ChosenCategorySummary = {
  readonly pathSentence: string;
  readonly leafName: string | null;
  readonly parentPathSentence: string | null;
  readonly isInOptions: boolean;
};

export function chosenCategorySummaryOf(
  categoryOptions: readonly CategoryOption[],
  chosenId: string | null,
): ChosenCategorySummary | null {
  if (!chosenId) return null;
  const option = optionOf(categoryOptions, chosenId);
  const path = option?.categoryPath ?? [];
  return {
    pathSentence: categoryPathSentenceOf(path) || unknownCategoryLabelOf(chosenId),
    leafName: path.at(-1) ?? null,
    parentPathSentence: parentPathSentenceOf(path),
    isInOptions: option !== undefined,
  };
}

export function searchedCategoryChoicesOf(
  categoryOptions: readonly CategoryOption[],
  searchText: string,
): MatchingChoices {
  return matchingChoicesOf(categoryOptions.map(categoryTreeChoiceOf), searchText);
}

export function categoryTreeChoiceOf({
  categoryId,
  categoryPath,
}: CategoryOption): SearchableChoice {
  return {
    choiceValue: categoryId,
    label: categoryPath.at(-1) ?? unknownCategoryLabelOf(categoryId),
    supplementText: parentPathSentenceOf(categoryPath),
    groupLabel: null,
  };
}

type MatchingCategory = {
  readonly categoryId: string;
  readonly label: string;
  readonly fullPathText: string | null;
};

export function matchingCategoriesOf(
  categoryOptions: readonly CategoryOption[],
  searchText: string,
): { readonly matchingCount: number; readonly shownCategories: readonly MatchingCategory[] } {
  const { matchingCount, shownChoices } = matchingChoicesOf(
    categoryOptions.map(({ categoryId, categoryPath }) => {
      const category = { categoryId, ...categoryTextsOf(categoryId, categoryPath) };
      return {
        choiceValue: categoryId,
        label: category.fullPathText ?? '',
        supplementText: null,
        groupLabel: null,
        category,
      };
    }),
    searchText,
  );
  return { matchingCount, shownCategories: shownChoices.map(({ category }) => category) };
}

function optionOf(
  categoryOptions: readonly CategoryOption[],
  categoryId: string | null,
): CategoryOption | undefined {
  return categoryOptions.find((option) => option.categoryId === categoryId);
}

function parentPathSentenceOf(path: readonly string[]): string | null {
  return path.length > 1 ? categoryPathSentenceOf(parentCategoryTreePlaceOf(path)) : null;
}
