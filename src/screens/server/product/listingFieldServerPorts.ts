import * as z from 'zod/mini';
import type {
  EnteredTexts,
  ListingFieldChoices,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import {
  CategoryAttributeListingFieldForm,
  ReflectionOutcome,
  TargetValueState,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

type Answer<DoneBody> = Promise<ServerAnswer<DoneBody>>;

export type ListingFieldChoicesPort = {
  readonly readListingFieldChoices: (
    platformCode: string,
    enteredValues: EnteredTexts,
  ) => Answer<readonly ListingFieldChoices[]>;
};

export type CategoryAttributeFieldsPort = {
  readonly readCategoryAttributeFields: (
    platformCode: string,
    categoryId: string,
  ) => Answer<FieldsOfCategory>;
};

const categoryAttributeField = record({
  attributeId: z.string(),
  attributeName: z.string(),
  attributeUnit: z.nullable(z.string()),
  isMultipleChoice: z.boolean(),
  isRequired: z.boolean(),
  choices: listOf(record({ choiceId: z.string(), choiceName: z.string() })),
});
export type CategoryAttributeField = RecordOf<typeof categoryAttributeField>;

/** The further details that a marketplace asks for in a category. */
export const fieldsOfCategory = record({
  /** Null when nothing can be chosen. */
  listingFieldForm: z.nullable(z.enum(CategoryAttributeListingFieldForm)),
  categoryAttributeFields: listOf(categoryAttributeField),
});
export type FieldsOfCategory = RecordOf<typeof fieldsOfCategory>;

export type ListingFieldReflectionPort = {
  readonly readFieldReflection: (
    listingSettingId: number,
    fieldName: string,
  ) => Answer<FieldReflection>;
};

/** How the value of one marketplace's field would carry over to the others. */
export const fieldReflection = record({
  fieldName: z.string(),
  /** Null while the field isn't set. */
  sourceName: z.nullable(z.string()),
  targetReflections: listOf(
    record(
      {
        listingSettingId: z.int(),
        platformCode: z.string(),
        platformName: z.string(),
        outcome: z.enum(ReflectionOutcome),
        listingFieldValue: z.nullable(z.string()),
        reflectedName: z.nullable(z.string()),
        /** How many values there have that name. */
        matchingCount: z.int(),
        targetValueState: z.enum(TargetValueState),
        dependsOnFieldName: z.nullable(z.string()),
      },
      { reflectedName: 'name' },
    ),
  ),
});
export type FieldReflection = RecordOf<typeof fieldReflection>;
