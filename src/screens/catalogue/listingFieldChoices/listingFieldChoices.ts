import * as z from 'zod/mini';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** How the server offers a listing field. */
export enum ListingFieldChoiceState {
  CHOOSABLE = 'CHOOSABLE',
  /** Its choices depend on a field that isn't set yet. */
  WAITING_FOR_FIELD = 'WAITING_FOR_FIELD',
  /** With the other fields as they are, it doesn't exist. */
  NOT_USED = 'NOT_USED',
  /** Its values are found by their names. */
  SEARCHED = 'SEARCHED',
}

const listingFieldChoice = record({
  listingFieldValue: z.string(),
  name: z.string(),
  groupName: z.nullable(z.string()),
  /** Who may pay the shipping with this value; null for anybody. */
  shippingPayers: z.nullable(listOf(z.string())),
});
export type ListingFieldChoice = RecordOf<typeof listingFieldChoice>;

const platformAppOnlyChoice = record({
  listingFieldValue: z.string(),
  name: z.string(),
  /** The listing field that holds the size of the package. */
  packageSizeFieldName: z.nullable(z.string()),
});

/** What the server offers for one listing field of a marketplace. */
export const listingFieldChoices = record({
  fieldName: z.string(),
  dependsOnFieldName: z.nullable(z.string()),
  choiceState: z.enum(ListingFieldChoiceState),
  choices: listOf(listingFieldChoice),
  /** Can be chosen in the marketplace's own app alone. */
  platformAppOnlyChoices: listOf(platformAppOnlyChoice),
});
export type ListingFieldChoices = RecordOf<typeof listingFieldChoices>;

/** By field name, as the seller typed or chose them. */
export type EnteredTexts = Readonly<Record<string, string>>;

/** A form keeps its last reading, and has none until the first answer. */
export type ListingFieldChoicesReading = {
  /** The values that the choices were read for. */
  readonly readValues: EnteredTexts;
  readonly answer: ServerAnswer<readonly ListingFieldChoices[]>;
};

export enum ChoicesReadingProgressKind {
  /** The screen can't read choices. */
  NO_PORT = 'NO_PORT',
  READING = 'READING',
  NOT_READ = 'NOT_READ',
  ANSWERED = 'ANSWERED',
}

export type ChoicesReadingProgress =
  | { readonly kind: Exclude<ChoicesReadingProgressKind, ChoicesReadingProgressKind.NOT_READ> }
  | { readonly kind: ChoicesReadingProgressKind.NOT_READ; readonly notice: CustomerNotice };

export function choicesReadingProgressOf(
  hasPort: boolean,
  reading: ListingFieldChoicesReading | null,
): ChoicesReadingProgress {
  if (!hasPort) return { kind: ChoicesReadingProgressKind.NO_PORT };
  if (reading === null) return { kind: ChoicesReadingProgressKind.READING };
  return reading.answer.kind === ServerAnswerKind.DONE
    ? { kind: ChoicesReadingProgressKind.ANSWERED }
    : { kind: ChoicesReadingProgressKind.NOT_READ, notice: failureNoticeOf(reading.answer) };
}

/** What the choices are read for. */
export function choiceReadingValuesOf(enteredTexts: EnteredTexts): EnteredTexts {
  return Object.fromEntries(
    Object.entries(enteredTexts)
      .map(([fieldName, text]) => [fieldName, text.trim()] as const)
      .filter(([, text]) => text !== ''),
  );
}

export function shouldReadChoicesAgain(
  reading: ListingFieldChoicesReading | null,
  enteredTexts: EnteredTexts,
): boolean {
  return (
    reading === null ||
    answeredChoicesOf(reading).some((field) => isReadForOtherValue(field, reading, enteredTexts))
  );
}

/** Changes when a field changes that others depend on. */
export function dependencyValuesIdentityOf(
  reading: ListingFieldChoicesReading | null,
  enteredTexts: EnteredTexts,
): string {
  const names = new Set(
    answeredChoicesOf(reading).flatMap(({ dependsOnFieldName }) => dependsOnFieldName ?? []),
  );
  return JSON.stringify([...names].sort().map((name) => [name, trimmedTextOf(enteredTexts, name)]));
}

/** The field depends on another one that has changed since. */
export function isReadForOtherValue(
  { dependsOnFieldName }: ListingFieldChoices,
  { readValues }: ListingFieldChoicesReading,
  enteredTexts: EnteredTexts,
): boolean {
  return (
    dependsOnFieldName !== null &&
    trimmedTextOf(enteredTexts, dependsOnFieldName) !==
      trimmedTextOf(readValues, dependsOnFieldName)
  );
}

/** Empty while nothing is read. */
export function answeredChoicesOf(
  reading: ListingFieldChoicesReading | null,
): readonly ListingFieldChoices[] {
  return reading?.answer.kind === ServerAnswerKind.DONE ? reading.answer.doneBody : [];
}

function trimmedTextOf(texts: EnteredTexts, fieldName: string): string {
  return texts[fieldName]?.trim() ?? '';
}
