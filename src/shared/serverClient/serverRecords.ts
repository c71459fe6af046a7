import * as z from 'zod/mini';
import { type BodyObject, isBodyObject, mismatchOf } from './serverBodyReading.ts';
import { terminalIdOf } from './serverIds.ts';

// A record of the server is described once: the description reads an answer and gives the type.

type Fields = Readonly<Record<string, z.core.$ZodType>>;
type OtherNames<Shape> = { readonly [Name in keyof Shape]?: string | typeof ITSELF };
type Words<Word extends string = string> = Readonly<Record<string, Word>>;

export type Read<Value> = z.ZodMiniType<Value, unknown>;
export type RecordOf<Description extends z.core.$ZodType> = z.output<Description>;

/** In place of a field's name: its record is read from the object itself. */
export const ITSELF = Symbol('itself');

/** An object whose `saleId` stands in the answer as `sale_id`, or under the name given for it. */
export function record<Shape extends Fields>(
  shape: Shape,
  otherNames: OtherNames<Shape> = {},
): Read<Readonly<z.output<z.ZodMiniObject<Shape>>>> {
  const names = Object.keys(shape).map(
    (name) => [name, otherNames[name] ?? name.replace(/[A-Z]/g, '_$&').toLowerCase()] as const,
  );
  const named = (body: BodyObject) =>
    Object.fromEntries(
      names.map(([name, serverName]) => [name, serverName === ITSELF ? body : body[serverName]]),
    );
  return z.pipe(
    z.transform((value) => (isBodyObject(value) ? named(value) : value)),
    z.object(shape),
  );
}

export const listOf = <Value>(element: Read<Value>): Read<readonly Value[]> => z.array(element);

/** A plain number reads as a date too, but the server never means it. */
export const timeText = z
  .string()
  .check(z.refine((text) => /^\d{4}-\d{2}-\d{2}/.test(text) && !Number.isNaN(Date.parse(text))));
export const time: Read<Date> = z.pipe(
  timeText,
  z.transform((text) => new Date(text)),
);

/** The server's number, as the application knows it. */
export const idText: Read<string> = z.pipe(z.int(), z.transform(terminalIdOf));

/** Left as the server gave it. */
export const anyObject: Read<BodyObject> = z.record(z.string(), z.unknown());
export const anyValue = z.nonoptional(z.unknown());

/** A value for each of these words. */
export const eachOf = <Word extends string, Value>(
  words: Words<Word>,
  value: Read<Value>,
): Read<Readonly<Record<Word, Value>>> =>
  z.pipe(
    z.object(Object.fromEntries(Object.values(words).map((word) => [word, value]))),
    z.transform((values) => values as Record<Word, Value>), // an entry for each word
  );

/** Null for a word that only the server knows yet. */
export const openChoice = <Word extends string>(words: Words<Word>): Read<Word | null> =>
  z.pipe(
    z.string(),
    z.transform((text) => Object.values(words).find((word) => word === text) ?? null),
  );

/** Undefined where `isLeftOut` says so, whatever else the server tells. */
export const unless = <Value>(
  isLeftOut: (object: BodyObject) => boolean,
  description: Read<Value>,
): Read<Value | undefined> =>
  z.pipe(
    z.transform((value) => (isBodyObject(value) && isLeftOut(value) ? undefined : value)),
    z.optional(description),
  );

/** Undefined where the server says a word under `wordName` that only it knows yet. */
export const ifKnown = <Value>(
  wordName: string,
  words: Words,
  description: Read<Value>,
): Read<Value | undefined> =>
  unless(({ [wordName]: word }) => {
    return typeof word === 'string' && !Object.values(words).includes(word);
  }, description);

/** Leaves out undefined elements. */
export const listOfPresent = <Value>(element: Read<Value | undefined>): Read<readonly Value[]> =>
  z.pipe(
    z.array(element),
    z.transform((elements) => elements.filter((one) => one !== undefined)),
  );

/** Fields that belong together: none of them where the server leaves out `leadingName`. */
export const allOrNone = <Shape extends Fields>(
  leadingName: string,
  shape: Shape,
  otherNames: OtherNames<Shape> = {},
): Read<AllOrNone<z.output<z.ZodMiniObject<Shape>>>> =>
  z.pipe(
    unless((object) => object[leadingName] === undefined, record(shape, otherNames)),
    z.transform((fields) => fields ?? {}),
  );

type AllOrNone<Value> = Readonly<Value> | { readonly [Name in keyof Value]?: undefined };

/** For a record of several forms, which a union has to tell apart: `saleId` for every `sale_id`. */
export const camelNamed = z.transform((value) =>
  isBodyObject(value)
    ? Object.fromEntries(
        Object.entries(value).map(([name, field]) => [
          name.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase()),
          field,
        ]),
      )
    : value,
);

/**
 * For elements that stand each for itself. One that can't be read, such as what a newer server says in
 * words that this version doesn't know, is left out, and keeps nothing else from being done.
 */
export const readableOnesOf = <Value>(element: Read<Value>): Read<readonly Value[]> =>
  z.pipe(
    z.array(z.unknown()),
    z.transform((values) => values.flatMap((value) => readableOf(element, value))),
  );

/** For a field that must not keep the rest of its record from being done. */
export const readableOr = <Value>(otherwise: Value, field: Read<Value>): Read<Value> =>
  z.pipe(
    z.unknown(),
    z.transform((value) => {
      const [readable = otherwise] = readableOf(field, value);
      return readable;
    }),
  );

function readableOf<Value>(description: Read<Value>, value: unknown): readonly Value[] {
  const reading = description.safeParse(value, { reportInput: true });
  if (reading.success) return [reading.data];
  console.error(`サーバの答えのうち、読めない所を除いて続ける：${mismatchOf(reading.error)}`);
  return [];
}

/** For an answer that tells one thing, under the server's name for it. */
export const fieldOf = <Value>(name: string, description: Read<Value>): Read<Value> =>
  z.pipe(
    z.object({ [name]: description }),
    z.transform((body) => body[name] as Value), // an entry for the name
  );

/** Undefined where the server says null. */
export const nullAsAbsent = <Value>(description: Read<Value>): Read<Value | undefined> =>
  z.pipe(
    z.nullable(description),
    z.transform((value) => value ?? undefined),
  );
