import { allOrNothingOf, isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

/** A failure comes with status 200 too; its body tells it. */
export function hasGraphqlErrors(bodyText: string): boolean {
  const errors = fieldOf(parsedJsonOf(bodyText), 'errors');
  return Array.isArray(errors) && errors.length > 0;
}

/** Undefined for a body that is not JSON, and for a field that is not there. */
export function bodyFieldOf(bodyText: string, ...path: readonly string[]): unknown {
  return fieldOf(parsedJsonOf(bodyText), ...path);
}

/** Never looks into a list. */
export function fieldOf(value: unknown, ...path: readonly string[]): unknown {
  return path.reduce<unknown>(
    (current, name) =>
      isJsonObject(current) && Object.hasOwn(current, name) ? current[name] : undefined,
    value,
  );
}

export function firstOf(value: unknown): unknown {
  return Array.isArray(value) ? value[0] : undefined;
}

export function textOf(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

export function idOf(value: unknown): string | null {
  return typeof value === 'string' && value !== '' ? value : null;
}

export function wholeNumberOf(value: unknown): number | null {
  return typeof value === 'number' && Number.isInteger(value) ? value : null;
}

/** All or nothing: null when there is no list, or when one element can't be read. */
export function listOf<Element>(
  value: unknown,
  read: (element: unknown) => Element | null,
): readonly Element[] | null {
  return Array.isArray(value) ? allOrNothingOf<unknown, Element>(value, read) : null;
}

/** For lists that the marketplace leaves out when they are empty. */
export function listOrEmptyOf<Element>(
  value: unknown,
  read: (element: unknown) => Element | null,
): readonly Element[] | null {
  return value === undefined || value === null ? [] : listOf(value, read);
}

/** Null for a page that doesn't say whether it is the last one. */
export function pageOf<Node>(
  connection: unknown,
  readNode: (node: unknown) => Node | null,
): { readonly nodes: readonly Node[]; readonly nextCursor: string | null } | null {
  const nodes = listOf(fieldOf(connection, 'edges'), (edge) => readNode(fieldOf(edge, 'node')));
  const hasNextPage = fieldOf(connection, 'pageInfo', 'hasNextPage');
  if (!nodes || typeof hasNextPage !== 'boolean') return null;
  if (!hasNextPage) return { nodes, nextCursor: null };
  const nextCursor = idOf(fieldOf(connection, 'pageInfo', 'endCursor'));
  return nextCursor === null ? null : { nodes, nextCursor };
}
