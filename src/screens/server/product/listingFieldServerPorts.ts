import type {
  EnteredTexts,
  ListingFieldChoices,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import type {
  CategoryAttributeListingFieldForm,
  ReflectionOutcome,
  TargetValueState,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';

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

/** The further details that a marketplace asks for in a category. */
export type FieldsOfCategory = {
  /** Null when nothing can be chosen. */
  readonly listingFieldForm: CategoryAttributeListingFieldForm | null;
  readonly categoryAttributeFields: readonly CategoryAttributeField[];
};

export type CategoryAttributeField = {
  readonly attributeId: string;
  readonly attributeName: string;
  readonly attributeUnit: string | null;
  readonly isMultipleChoice: boolean;
  readonly isRequired: boolean;
  readonly choices: readonly { readonly choiceId: string; readonly choiceName: string }[];
  readonly standardChoiceIds: readonly string[];
};

export type ListingFieldReflectionPort = {
  readonly readFieldReflection: (
    listingSettingId: number,
    fieldName: string,
  ) => Answer<FieldReflection>;
};

/** How the value of one marketplace's field would carry over to the others. */
export type FieldReflection = {
  readonly listingSettingId: number;
  readonly fieldName: string;
  /** Null while the field isn't set. */
  readonly sourceName: string | null;
  readonly targetReflections: readonly {
    readonly listingSettingId: number;
    readonly platformCode: string;
    readonly platformName: string;
    readonly outcome: ReflectionOutcome;
    readonly listingFieldValue: string | null;
    readonly reflectedName: string | null;
    /** How many values there have that name. */
    readonly matchingCount: number;
    readonly targetValueState: TargetValueState;
    readonly dependsOnFieldName: string | null;
  }[];
};
