/** Yen, or null for a value that is no price. */
export function tradeSoldPriceOf(value: unknown): number | null {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0 ? value : null;
}
