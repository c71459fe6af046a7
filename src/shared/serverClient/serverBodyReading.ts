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
 * For lists whose elements stand each for itself. What a newer server says in words that this version
 * doesn't know is left out, and keeps nothing else from being done.
 */
export function readableOnesOf<Read>(
  reading: ServerBodyReading,
  object: BodyObject,
  name: string,
  read: (element: BodyObject) => Read,
): readonly Read[] {
  return reading.listOf(object, name).flatMap((element) => {
    try {
      return [read(reading.objectOf(element, name))];
    } catch (failure) {
      console.error(`サーバの答えの ${name} のうち、読めない 1 件を除いて続ける`, failure);
      return [];
    }
  });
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
    const [issue] = reading.error.issues;
    const expected = issue && 'expected' in issue ? issue.expected : issue?.code;
    const path = [...(name === undefined ? [] : [name]), ...(issue?.path ?? [])];
    return this.#fail(path.join('.'), String(expected), issue?.input);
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

  numberOf(object: BodyObject, name: string): number {
    const value = object[name];
    return typeof value === 'number' && Number.isFinite(value)
      ? value
      : this.#fail(name, '数', value);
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

  jsonValueOf(object: BodyObject, name: string): unknown {
    const value = object[name];
    return value === undefined ? this.#fail(name, 'JSON の値', value) : value;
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

  integerListOf(object: BodyObject, name: string): readonly number[] {
    return this.listOf(object, name).map((element) => this.integerOf({ [name]: element }, name));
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

  nullableTimeOf(object: BodyObject, name: string): Date | null {
    return object[name] === null ? null : this.timeOf(object, name);
  }

  nullableTimeTextOf(object: BodyObject, name: string): string | null {
    return object[name] === null ? null : this.timeTextOf(object, name);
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
    throw new CallerMistakeError(ServerPortErrorNumber.SERVER_ANSWER_NOT_MATCHING_CONTRACT, {
      operationId: this.#operationId,
      httpStatus: this.#httpStatus,
      mismatch: `${name} が ${expected} でない（${JSON.stringify(value)}）`,
    });
  }
}

/** A plain number reads as a date too, but the server never means it. */
function isTimeText(text: string): boolean {
  return /^\d{4}-\d{2}-\d{2}/.test(text) && !Number.isNaN(Date.parse(text));
}
