import { availablePlatforms, getMaxTitleLength, type PlatformKey } from './registry.ts';

/** What an item may have for the marketplace that allows the most. */
export const MAX_IMAGES_PER_ITEM = Math.max(...availablePlatforms().map((one) => one.maxImages));
export const MAX_TITLE_LENGTH_PER_ITEM = Math.max(
  ...availablePlatforms().map((one) => one.maxTitleLength ?? 0),
);
export const MAX_DESCRIPTION_LENGTH_PER_ITEM = 4000;
export const MIN_PRICE_PER_ITEM = Math.min(
  ...availablePlatforms().flatMap((one) => one.minPrice ?? []),
);

/** In code points, as the marketplaces count. */
export function countChars(text: string): number {
  return [...text].length;
}

export const countTitleChars = countChars;

export function fitTitleForPlatform(
  key: PlatformKey,
  title: string,
): { readonly title: string; readonly truncated: boolean; readonly limit: number | null } {
  const limit = getMaxTitleLength(key);
  if (limit === null || countChars(title) <= limit) return { title, truncated: false, limit };
  return { title: [...title].slice(0, limit).join(''), truncated: true, limit };
}

export function platformsOverLimit<Entry extends { readonly limit: number | null }>(
  count: number,
  entries: readonly Entry[],
): readonly Entry[] {
  return entries.filter(({ limit }) => limit !== null && overContainerLimit(count, limit));
}

export function overContainerLimit(count: number, limit: number): boolean {
  return count > limit;
}
