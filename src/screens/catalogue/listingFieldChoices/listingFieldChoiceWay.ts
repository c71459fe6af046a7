import {
  answeredChoicesOf,
  type EnteredTexts,
  isReadForOtherValue,
  type ListingFieldChoice,
  ListingFieldChoiceState,
  type ListingFieldChoicesReading,
} from './listingFieldChoices.ts';
import { nameWithPackageSizeOf } from './shippingMethods.ts';

export enum FieldChoiceWayKind {
  CHOOSING = 'CHOOSING',
  WAITING_FOR_FIELD = 'WAITING_FOR_FIELD',
  HIDDEN = 'HIDDEN',
  /** New choices are on their way, since a field changed that these depend on. */
  READING = 'READING',
  SEARCHING = 'SEARCHING',
}

/** How the server's choices let the seller set one field. */
export type FieldChoiceWay =
  | {
      readonly kind: FieldChoiceWayKind.CHOOSING;
      readonly choices: readonly ListingFieldChoice[];
    }
  | {
      readonly kind: FieldChoiceWayKind.WAITING_FOR_FIELD;
      readonly dependsOnFieldName: string;
    }
  | {
      readonly kind:
        | FieldChoiceWayKind.HIDDEN
        | FieldChoiceWayKind.READING
        | FieldChoiceWayKind.SEARCHING;
    };

export const LISTING_FIELD_CANDIDATES_READING_TEXT = '選択肢を読んでいます…';

/** Null when the server's choices say nothing about the field. */
export function fieldChoiceWayOf(
  fieldName: string,
  reading: ListingFieldChoicesReading | null,
  enteredTexts: EnteredTexts,
): FieldChoiceWay | null {
  const field = answeredChoicesOf(reading).find((one) => one.fieldName === fieldName);
  if (!reading || !field) return null;
  if (isReadForOtherValue(field, reading, enteredTexts)) {
    return { kind: FieldChoiceWayKind.READING };
  }
  switch (field.choiceState) {
    case ListingFieldChoiceState.CHOOSABLE:
      return { kind: FieldChoiceWayKind.CHOOSING, choices: field.choices };
    case ListingFieldChoiceState.SEARCHED:
      return { kind: FieldChoiceWayKind.SEARCHING };
    case ListingFieldChoiceState.WAITING_FOR_FIELD: {
      const { dependsOnFieldName } = field;
      return dependsOnFieldName === null
        ? { kind: FieldChoiceWayKind.HIDDEN }
        : { kind: FieldChoiceWayKind.WAITING_FOR_FIELD, dependsOnFieldName };
    }
    case ListingFieldChoiceState.NOT_USED:
      return { kind: FieldChoiceWayKind.HIDDEN };
  }
}

/** What the seller chose in the marketplace's own app goes on standing there by its name. */
export function choiceWayWithKeptPlatformAppOnlyChoiceOf(
  choiceWay: FieldChoiceWay | null,
  {
    fieldName,
    reading,
    savedValueText,
    listingFieldValues,
  }: {
    readonly fieldName: string;
    readonly reading: ListingFieldChoicesReading | null;
    readonly savedValueText: string;
    readonly listingFieldValues: Readonly<Record<string, unknown>>;
  },
): FieldChoiceWay | null {
  if (choiceWay?.kind !== FieldChoiceWayKind.CHOOSING) return choiceWay;
  const keptChoice = answeredChoicesOf(reading)
    .find((field) => field.fieldName === fieldName)
    ?.platformAppOnlyChoices.find((one) => one.listingFieldValue === savedValueText.trim());
  if (!keptChoice) return choiceWay;
  const { listingFieldValue, name, packageSizeFieldName } = keptChoice;
  const packageSize = packageSizeFieldName && listingFieldValues[packageSizeFieldName];
  return {
    ...choiceWay,
    choices: [
      ...choiceWay.choices,
      {
        listingFieldValue,
        name: nameWithPackageSizeOf(name, packageSize),
        groupName: null,
        shippingPayers: null,
      },
    ],
  };
}

export function waitingForFieldTextOf(fieldLabel: string): string {
  return `先に${fieldLabel}を選んでください。`;
}
