import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';

/**
 * The parsed body, or undefined when the text is not JSON. Whole numbers of 16 or more digits become
 * texts: Mercari's ids are longer than a number can hold.
 */
export function parseMercariResponseBody(bodyText: string): unknown {
  const withLongIds = (_key: string, value: unknown, { source = '' }: { source?: string }) =>
    typeof value === 'number' && /^-?\d{16,}$/.test(source) ? source : value;
  try {
    return JSON.parse(bodyText, withLongIds);
  } catch {
    return undefined;
  }
}

/** Never looks into a list. */
export function fieldOf(value: unknown, keys: readonly string[]): unknown {
  return keys.reduce<unknown>(
    (current, key) =>
      typeof current === 'object' &&
      current !== null &&
      !Array.isArray(current) &&
      Object.hasOwn(current, key)
        ? (current as Record<string, unknown>)[key] // hasOwn found the key
        : undefined,
    value,
  );
}

export function isMercariErrorEnvelope(body: unknown): boolean {
  return fieldOf(body, ['result']) === 'error';
}

export function idTextOf(value: unknown): string | null {
  return Number.isSafeInteger(value) ? String(value) : nonEmptyTextOf(value);
}

export function integerOf(value: unknown): number | null {
  return typeof value === 'number' && Number.isSafeInteger(value) ? value : null;
}

export function mercariTimeOf(value: unknown): Date | null {
  if (typeof value !== 'string' || !TIME_WITH_OFFSET.test(value)) return null;
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? null : time;
}

const TIME_WITH_OFFSET = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d+)?(?:Z|[+-]\d{2}:\d{2})$/;
