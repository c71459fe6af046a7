import {
  type BodyObject,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

/** Undefined when the server left the list out. */
export function presentListOf<Entry>(
  object: BodyObject,
  name: string,
  reading: ServerBodyReading,
  readEntry: BodyReader<Entry>,
): readonly Entry[] | undefined {
  return object[name] === undefined
    ? undefined
    : objectsOf(reading, object, name).map((entry) => readEntry(entry, reading));
}

/** An answer about a product tells its own data, and with the same ids what follows from them. */
export function objectsById(
  reading: ServerBodyReading,
  objects: readonly BodyObject[],
  { listName, idName }: { readonly listName: string; readonly idName: string },
): ReadonlyMap<number, BodyObject> {
  return new Map(
    objects
      .flatMap((object) => objectsOf(reading, object, listName))
      .map((listed) => [reading.integerOf(listed, idName), listed]),
  );
}
