/** The settings with an edit laid over them. A field that the edit does not give stays; null is a value. */
export function overlaidSettings<Settings extends object>(
  settings: Settings,
  edit: Partial<Settings>,
): Settings {
  return { ...settings, ...givenFieldsOf(edit) };
}

/** What an edit has to send. Records and lists count as changed unless they are the very same. */
export function changedSettingFieldsOf<Settings extends object>(
  saved: Settings,
  entered: Partial<Settings>,
): Partial<Settings> {
  return fieldsWhere(entered, (value, name) => value !== undefined && value !== saved[name]);
}

/** Whether the settings hold what an edit gives. */
export function isEditSaved<Settings extends object>(
  saved: Settings,
  edit: Partial<Settings>,
): boolean {
  return hasNoFields(
    fieldsWhere(givenFieldsOf(edit), (value, name) => !isSameContent(value, saved[name])),
  );
}

export function hasNoFields(record: object): boolean {
  return Object.keys(record).length === 0;
}

function isSameContent(one: unknown, other: unknown): boolean {
  if (!isRecord(one) || !isRecord(other)) return one === other;
  return [...Object.keys(one), ...Object.keys(other)].every((name) =>
    isSameContent(one[name], other[name]),
  );
}

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

function givenFieldsOf<Settings extends object>(edit: Partial<Settings>): Partial<Settings> {
  return fieldsWhere(edit, (value) => value !== undefined);
}

function fieldsWhere<Settings extends object>(
  edit: Partial<Settings>,
  isKept: (value: unknown, name: keyof Settings) => boolean,
): Partial<Settings> {
  return Object.fromEntries(
    Object.entries(edit).filter(([name, value]) => isKept(value, name as keyof Settings)),
  ) as Partial<Settings>; // some of the edit's own fields
}
