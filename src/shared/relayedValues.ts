import * as z from 'zod/mini';
import type { Read } from './serverClient/serverRecords.ts';

// What crosses from one window to the other is read again before use, and so is what was stored.

/** Null for a value that is not as described. What the description doesn't name is dropped. */
export const readAs =
  <Value>(description: Read<Value>) =>
  (value: unknown): Value | null => {
    const reading = description.safeParse(value);
    return reading.success ? reading.data : null;
  };

export function fits<Value>(description: Read<Value>, value: unknown): value is Value {
  return description.safeParse(value).success;
}

export const nonEmptyText = z.string().check(z.minLength(1));
export const textMatching = (pattern: RegExp) => z.string().check(z.regex(pattern));
export const httpsAddress = z.string().check(z.startsWith('https://'));
export const readableTimeText = z
  .string()
  .check(z.refine((text) => !Number.isNaN(Date.parse(text))));
/** The one form in which the executor writes a time: UTC with milliseconds. */
export const executorTimeText = readableTimeText.check(
  z.regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
);

export const wholeNumberBetween = (least: number, most: number) =>
  z.int().check(z.minimum(least), z.maximum(most));
export const count = z.int().check(z.minimum(0));
export const positiveWholeNumber = z.int().check(z.minimum(1));
