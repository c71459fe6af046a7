// What crosses from one window to the other is read again before use. These checks say what a
// received value must be; a record may hold more than its check names.

export type Check<Value> = (value: unknown) => value is Value;
type Checks = Readonly<Record<string, Check<unknown>>>;
type CheckedValue<Field> = Field extends Check<infer Value> ? Value : never;
type AbsentName<Fields extends Checks> = {
  [Name in keyof Fields]: undefined extends CheckedValue<Fields[Name]> ? Name : never;
}[keyof Fields];
type Checked<Fields extends Checks> = {
  readonly [Name in Exclude<keyof Fields, AbsentName<Fields>>]: CheckedValue<Fields[Name]>;
} & { readonly [Name in AbsentName<Fields>]?: CheckedValue<Fields[Name]> };

export const isAnyText: Check<string> = (value): value is string => typeof value === 'string';
export const isNonEmptyText: Check<string> = (value): value is string =>
  typeof value === 'string' && value !== '';
export const isTruthValue: Check<boolean> = (value): value is boolean => typeof value === 'boolean';
export const isAnyNumber: Check<number> = (value): value is number =>
  typeof value === 'number' && !Number.isNaN(value);
export const isCount: Check<number> = (value): value is number =>
  Number.isSafeInteger(value) && Number(value) >= 0;
export const isPositiveWholeNumber: Check<number> = (value): value is number =>
  isCount(value) && value > 0;
export const isHttpsAddress: Check<string> = (value): value is string =>
  typeof value === 'string' && value.startsWith('https://');
export const isReadableTimeText: Check<string> = (value): value is string =>
  typeof value === 'string' && !Number.isNaN(Date.parse(value));
/** The one form in which the executor writes a time: UTC with milliseconds. */
export const isExecutorTimeText: Check<string> = (value): value is string =>
  isReadableTimeText(value) && /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/.test(value);

export function textMatching(pattern: RegExp): Check<string> {
  return (value): value is string => typeof value === 'string' && pattern.test(value);
}

export function wholeNumberBetween(least: number, most: number): Check<number> {
  return (value): value is number =>
    Number.isInteger(value) && Number(value) >= least && Number(value) <= most;
}

export function exactly<const Value>(expected: Value): Check<Value> {
  return (value): value is Value => value === expected;
}

export function oneOf<Name extends string>(names: Readonly<Record<string, Name>>): Check<Name> {
  const known: ReadonlySet<unknown> = new Set(Object.values(names));
  return (value): value is Name => known.has(value);
}

export function nullOr<Value>(check: Check<Value>): Check<Value | null> {
  return (value): value is Value | null => value === null || check(value);
}

export function absentOr<Value>(check: Check<Value>): Check<Value | undefined> {
  return (value): value is Value | undefined => value === undefined || check(value);
}

export function listOf<Value>(check: Check<Value>): Check<readonly Value[]> {
  return (value): value is readonly Value[] => Array.isArray(value) && value.every(check);
}

export function recordOf<Fields extends Checks>(fields: Fields): Check<Checked<Fields>> {
  return (value): value is Checked<Fields> =>
    typeof value === 'object' &&
    value !== null &&
    !Array.isArray(value) &&
    Object.entries(fields).every(([name, check]) => check(ownValueOf(value, name)));
}

export function eitherOf<One, Other>(one: Check<One>, other: Check<Other>): Check<One | Other> {
  return (value): value is One | Other => one(value) || other(value);
}

/** Gives a fitting value as it was received. */
export function asReceived<Value>(check: Check<Value>): (value: unknown) => Value | null {
  return (value) => (check(value) ? value : null);
}

/** Builds a fitting record anew from the named fields; whatever else came with it is dropped. */
export function rebuilt<Fields extends Checks>(
  fields: Fields,
): (value: unknown) => Checked<Fields> | null {
  const isFitting = recordOf(fields);
  return (value) =>
    isFitting(value)
      ? (Object.fromEntries(
          Object.keys(fields).flatMap((name) => {
            const field = ownValueOf(value, name);
            return field === undefined ? [] : [[name, field]];
          }),
        ) as Checked<Fields>) // every field was checked above
      : null;
}

/** A list each of whose elements reads; one that doesn't makes the list unreadable. */
export function listRead<Value>(
  read: (value: unknown) => Value | null,
): (value: unknown) => readonly Value[] | null {
  return (value) => {
    if (!Array.isArray(value)) return null;
    const elements = value.flatMap((element) => read(element) ?? []);
    return elements.length === value.length ? elements : null;
  };
}

function ownValueOf(record: object, name: string): unknown {
  return Object.hasOwn(record, name) ? (record as Record<string, unknown>)[name] : undefined;
}
