import type * as z from 'zod/mini';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerPortErrorNumber } from './serverPortErrorNumber.ts';

/** A JSON object of an answer. */
export type BodyObject = Readonly<Record<string, unknown>>;

type ChoiceTable<Choice> = Readonly<Record<string, Choice>>;

export function isBodyObject(value: unknown): value is BodyObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** For an answer whose body tells nothing. */
export function readNothing(): null {
  return null;
}

/** What a reader gives: also a field that may be missing has to be named, or it does not compile. */
export type EveryFieldOf<Fields> = {
  readonly [Name in keyof Required<Fields>]: Fields[Name];
};

export function objectsOf(
  reading: ServerBodyReading,
  object: BodyObject,
  name: string,
): readonly BodyObject[] {
  return reading.listOf(object, name).map((element) => reading.objectOf(element, name));
}

/**
 * Reads the fields of one answer's body. A value of another form than the one asked for throws
 * `SERVER_ANSWER_NOT_MATCHING_CONTRACT`; fields that nobody asks for may be anything.
 */
export class ServerBodyReading {
  readonly #operationId: string;
  readonly #httpStatus: number;

  constructor(operationId: string, httpStatus: number) {
    this.#operationId = operationId;
    this.#httpStatus = httpStatus;
  }

  read<Value>(description: z.ZodMiniType<Value, unknown>, value: unknown, name?: string): Value {
    const reading = description.safeParse(value, { reportInput: true });
    if (reading.success) return reading.data;
    return this.#failWith(mismatchOf(reading.error, name));
  }

  objectOf(value: unknown, name: string): BodyObject {
    return isBodyObject(value) ? value : this.#fail(name, 'オブジェクト', value);
  }

  /** For a field that the server may leave out: `reading.ifPresent(page, 'size', reading.integerOf)`. */
  ifPresent<Read>(
    object: BodyObject,
    name: string,
    read: (this: ServerBodyReading, object: BodyObject, name: string) => Read,
  ): Read | undefined {
    return object[name] === undefined ? undefined : read.call(this, object, name);
  }

  nullableObjectOf(object: BodyObject, name: string): BodyObject | null {
    return object[name] === null ? null : this.objectOf(object[name], name);
  }

  integerOf(object: BodyObject, name: string): number {
    const value = object[name];
    return typeof value === 'number' && Number.isSafeInteger(value)
      ? value
      : this.#fail(name, '整数', value);
  }

  textOf(object: BodyObject, name: string): string {
    const value = object[name];
    return typeof value === 'string' ? value : this.#fail(name, '文字', value);
  }

  timeOf(object: BodyObject, name: string): Date {
    return new Date(this.timeTextOf(object, name));
  }

  timeTextOf(object: BodyObject, name: string): string {
    const value = object[name];
    return typeof value === 'string' && isTimeText(value)
      ? value
      : this.#fail(name, '日時の文字', value);
  }

  booleanOf(object: BodyObject, name: string): boolean {
    const value = object[name];
    return typeof value === 'boolean' ? value : this.#fail(name, '真偽', value);
  }

  listOf(object: BodyObject, name: string): readonly unknown[] {
    const value = object[name];
    return Array.isArray(value) ? value : this.#fail(name, '並び', value);
  }

  textListOf(object: BodyObject, name: string): readonly string[] {
    return this.listOf(object, name).map((element) =>
      typeof element === 'string' ? element : this.#fail(name, '文字', element),
    );
  }

  choiceListOf<Choice>(
    object: BodyObject,
    name: string,
    table: ChoiceTable<Choice>,
  ): readonly Choice[] {
    return this.listOf(object, name).map((element) =>
      this.choiceOf({ [name]: element }, name, table),
    );
  }

  choiceOf<Choice>(object: BodyObject, name: string, table: ChoiceTable<Choice>): Choice {
    const value = object[name];
    const isKey = typeof value === 'string' && Object.hasOwn(table, value);
    return isKey
      ? (table[value] as Choice) // an own key of the table
      : this.#fail(name, `${Object.keys(table).join('・')} のどれか`, value);
  }

  nullableIntegerOf(object: BodyObject, name: string): number | null {
    return object[name] === null ? null : this.integerOf(object, name);
  }

  nullableTextOf(object: BodyObject, name: string): string | null {
    return object[name] === null ? null : this.textOf(object, name);
  }

  nullableChoiceOf<Choice>(
    object: BodyObject,
    name: string,
    table: ChoiceTable<Choice>,
  ): Choice | null {
    return object[name] === null ? null : this.choiceOf(object, name, table);
  }

  optionalTextOf(object: BodyObject, name: string): string | undefined {
    return this.ifPresent(object, name, this.textOf);
  }

  #fail(name: string, expected: string, value: unknown): never {
    return this.#failWith(mismatchTextOf(name, expected, value));
  }

  #failWith(mismatch: string): never {
    throw new CallerMistakeError(ServerPortErrorNumber.SERVER_ANSWER_NOT_MATCHING_CONTRACT, {
      operationId: this.#operationId,
      httpStatus: this.#httpStatus,
      mismatch,
    });
  }
}

/** Tells the first thing that is not as described. The reading has to report its input. */
export function mismatchOf({ issues: [issue] }: z.core.$ZodError, name?: string): string {
  const path = [...(name === undefined ? [] : [name]), ...(issue?.path ?? [])];
  return mismatchTextOf(path.join('.'), expectedBy(issue), issue?.input);
}

function expectedBy(issue: z.core.$ZodIssue | undefined): string {
  if (issue && 'values' in issue) return `${issue.values.join('・')} のどれか`;
  return String(issue && 'expected' in issue ? issue.expected : issue?.code);
}

function mismatchTextOf(name: string, expected: string, value: unknown): string {
  return `${name} が ${expected} でない（${JSON.stringify(value)}）`;
}

/** A plain number reads as a date too, but the server never means it. */
function isTimeText(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}/.test(text) && !Number.isNaN(Date.parse(text));
}
