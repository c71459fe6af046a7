import * as z from 'zod/mini';
import { type BodyObject, isBodyObject } from './serverBodyReading.ts';

// A record of the server is described once: the description reads an answer and gives the type.

type Fields = Readonly<Record<string, z.core.$ZodType>>;
export type Read<Value> = z.ZodMiniType<Value, unknown>;

/** An object whose `saleId` stands in the answer as `sale_id`, or under the name given for it. */
export function record<Shape extends Fields>(
  shape: Shape,
  otherNames: { readonly [Name in keyof Shape]?: string } = {},
): Read<Readonly<z.output<z.ZodMiniObject<Shape>>>> {
  const names = Object.keys(shape).map(
    (name) => [name, otherNames[name] ?? name.replace(/[A-Z]/g, '_$&').toLowerCase()] as const,
  );
  const named = (body: BodyObject) =>
    Object.fromEntries(names.map(([name, serverName]) => [name, body[serverName]]));
  return z.pipe(
    z.transform((value) => (isBodyObject(value) ? named(value) : value)),
    z.object(shape),
  );
}

export const listOf = <Value>(element: Read<Value>): Read<readonly Value[]> => z.array(element);

/** A plain number reads as a date too, but the server never means it. */
export const time: Read<Date> = z.pipe(
  z
    .string()
    .check(z.refine((text) => /^\d{4}-\d{2}-\d{2}/.test(text) && !Number.isNaN(Date.parse(text)))),
  z.transform((text) => new Date(text)),
);

export type RecordOf<Description extends z.core.$ZodType> = z.output<Description>;
