import * as z from 'zod/mini';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

export const CATEGORY_PATH_SEPARATOR = ' > ';
/** A label shows the last names of a path. */
export const SHOWN_CATEGORY_PATH_LEVELS = 3;
export const CATEGORY_PATH_SENTENCE_SEPARATOR = ' › ';

/** The listing field that holds the category. */
export const CATEGORY_FIELD_NAME = 'category_id';

export const categoryOption = record({
  categoryId: z.string(),
  /** Names, the top of the marketplace's tree first; empty when its path isn't known. */
  categoryPath: listOf(z.string()),
});
export type CategoryOption = RecordOf<typeof categoryOption>;

export function shownPathTextOf(path: readonly string[]): string {
  return fullPathTextOf(path.slice(-SHOWN_CATEGORY_PATH_LEVELS));
}

export function fullPathTextOf(path: readonly string[]): string {
  return path.join(CATEGORY_PATH_SEPARATOR);
}

export function categoryPathSentenceOf(path: readonly string[]): string {
  return path.join(CATEGORY_PATH_SENTENCE_SEPARATOR);
}

export function categoryTextsOf(
  categoryId: string,
  path: readonly string[] | null,
): { readonly label: string; readonly fullPathText: string | null } {
  return path === null || path.length === 0
    ? { label: unknownCategoryLabelOf(categoryId), fullPathText: null }
    : { label: shownPathTextOf(path), fullPathText: fullPathTextOf(path) };
}

/** Null when nothing is chosen. */
export function chosenCategoryTextOf(
  categoryOptions: readonly CategoryOption[],
  categoryId: string | null,
): { readonly text: string; readonly isInOptions: boolean } | null {
  if (!categoryId) return null;
  const option = categoryOptions.find((one) => one.categoryId === categoryId);
  const { label, fullPathText } = categoryTextsOf(categoryId, option?.categoryPath ?? null);
  return { text: fullPathText ?? label, isInOptions: option !== undefined };
}

export function unknownCategoryLabelOf(categoryId: string): string {
  return `不明なカテゴリ（ID ${categoryId}）`;
}
