import { parsedJsonOf } from '#shared/parsedJson.ts';

export type JsonObject = Readonly<Record<string, unknown>>;

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function jsonObjectOf(text: unknown): JsonObject | null {
  const value = parsedJsonOf(text);
  return isJsonObject(value) ? value : null;
}

export function nonEmptyTextOf(value: unknown): string | null {
  return typeof value === 'string' && value !== '' ? value : null;
}

/** Null when one item can't be read: half a list proves nothing. */
export function allOrNothingOf<Item, Element>(
  items: readonly Item[],
  read: (item: Item) => Element | null,
): readonly Element[] | null {
  const elements: Element[] = [];
  for (const item of items) {
    const element = read(item);
    if (element === null) return null;
    elements.push(element);
  }
  return elements;
}
