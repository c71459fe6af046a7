import type { ReactNode } from 'react';
import type { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { CategoryOption } from '#screens/catalogue/categories/categoryPaths.ts';
import {
  type CategorySuggestionDisplay,
  CategorySuggestionDisplayKind,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import { chosenCategorySummaryOf } from '#screens/catalogue/categories/categoryTree.ts';
import { shownChoicePickerValueOf } from '#screens/catalogue/choices/choicePickerPolicy.ts';
import type { SettingValueTextPart } from '#screens/catalogue/choices/settingValueText.ts';
import {
  type ListingFieldOptionsDisplay,
  ListingFieldOptionsDisplayKind,
  ListingFieldOptionsField,
  listingFieldOptionsDisplayOf,
} from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import { CHOICES_READING_TEXT } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import {
  ChoicePickerField,
  UnchoosablePickerField,
} from '#screens/kit/choicePickers/ChoicePickerField.tsx';
import { ChoicePickerLineContent } from '#screens/kit/choicePickers/ChoicePickerLine.tsx';
import type { PickerContent } from '#screens/kit/choicePickers/PickerSurface.tsx';
import { UnpressableLineContent } from '#screens/kit/choicePickers/UnpressableLineContent.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { CATEGORY_SEARCH_LABEL, CategoryTreeChoice } from './CategoryTreeChoice.tsx';
import { optionsNoticeOf } from './ListingFieldOptionsReading.tsx';
import {
  type ListingFieldOptionsPort,
  useListingFieldOptionsAnswer,
} from './useListingFieldOptionsAnswer.ts';

type CategoryPickerFieldInputs = {
  readonly label: string;
  readonly platformName: string;
  readonly categoryOptionsDisplay: ListingFieldOptionsDisplay<CategoryOption>;
  /** Null or empty when nothing is chosen. */
  readonly categoryId: string | null;
  readonly categorySuggestion: CategorySuggestionDisplay;
  readonly categoryInferenceKind: CategoryInferenceKind | null;
  readonly isRequiredMissing?: boolean;
  readonly isDisabled?: boolean;
  readonly onChoose: (categoryId: string) => void;
  readonly onCategoryTreeOpened?: () => void;
};

export function CategoryPickerField(inputs: CategoryPickerFieldInputs) {
  const { label, categoryOptionsDisplay: display, isRequiredMissing, isDisabled } = inputs;
  if ('notice' in display) {
    return <UnchoosablePickerField label={label} {...optionsNoticeOf(display)} />;
  }
  const isReading = display.kind === ListingFieldOptionsDisplayKind.READING;
  const chosen = isReading ? null : chosenCategorySummaryOf(display.options, inputs.categoryId);
  return (
    <ChoicePickerField
      label={label}
      accessibleName={accessibleNameOf(inputs)}
      chosenText={chosen?.pathSentence ?? null}
      unsetText={isReading ? CHOICES_READING_TEXT : CATEGORY_SEARCH_LABEL}
      isChosenUnlisted={chosen?.isInOptions === false}
      isRequiredMissing={isRequiredMissing}
      isDisabled={isDisabled || isReading}
      showsSearchMarkWhenUnset={!isReading}
      keepsTextEndVisible
    >
      {treeChoiceOf(inputs)}
    </ChoicePickerField>
  );
}

type CategoryPickerLineContentInputs = CategoryPickerFieldInputs & {
  readonly labelMark?: ReactNode;
  /** What applies while nothing is chosen. */
  readonly defaultValueParts?: readonly SettingValueTextPart[];
  readonly note?: ReactNode;
};

/** The picker as a line of a summary list. */
export function CategoryPickerLineContent(inputs: CategoryPickerLineContentInputs) {
  const { label, labelMark, note, categoryOptionsDisplay: display } = inputs;
  if ('notice' in display) {
    const notes = (
      <>
        <ScreenNoticeLine {...optionsNoticeOf(display)} />
        {note}
      </>
    );
    return <UnpressableLineContent label={label} labelMark={labelMark} note={notes} />;
  }
  const isReading = display.kind === ListingFieldOptionsDisplayKind.READING;
  const chosen = isReading ? null : chosenCategorySummaryOf(display.options, inputs.categoryId);
  return (
    <ChoicePickerLineContent
      label={label}
      labelMark={labelMark}
      accessibleName={accessibleNameOf(inputs)}
      shownValue={shownChoicePickerValueOf({
        chosenText: chosen?.pathSentence ?? null,
        isChosenUnlisted: chosen?.isInOptions === false,
        unsetText: isReading ? CHOICES_READING_TEXT : CATEGORY_SEARCH_LABEL,
        defaultValueParts: isReading ? undefined : inputs.defaultValueParts,
      })}
      isRequiredMissing={inputs.isRequiredMissing}
      isDisabled={inputs.isDisabled || isReading}
      keepsValueEndVisible
      note={note}
    >
      {treeChoiceOf(inputs)}
    </ChoicePickerLineContent>
  );
}

type CategoryPickerFieldOfPlatformInputs = Pick<
  CategoryPickerFieldInputs,
  'label' | 'platformName' | 'categoryId' | 'isDisabled' | 'onChoose'
> & {
  readonly optionsPort: Pick<ListingFieldOptionsPort, 'readCategoryOptions'>;
  readonly platformCode: string;
};

/** Reads the categories by itself, and recommends none. */
export function CategoryPickerFieldOfPlatform({
  optionsPort,
  platformCode,
  ...inputs
}: CategoryPickerFieldOfPlatformInputs) {
  const answer = useListingFieldOptionsAnswer(platformCode, (code) =>
    optionsPort.readCategoryOptions(code),
  );
  return (
    <CategoryPickerField
      {...inputs}
      categoryOptionsDisplay={listingFieldOptionsDisplayOf(
        ListingFieldOptionsField.CATEGORY,
        answer,
        inputs.platformName,
      )}
      categorySuggestion={{ kind: CategorySuggestionDisplayKind.HIDDEN }}
      categoryInferenceKind={null}
    />
  );
}

function accessibleNameOf({ platformName }: CategoryPickerFieldInputs): string {
  return `${platformName}のカテゴリ`;
}

function treeChoiceOf(inputs: CategoryPickerFieldInputs): PickerContent {
  const { categoryOptionsDisplay: display } = inputs;
  return (closePicker, openingNumber) =>
    display.kind === ListingFieldOptionsDisplayKind.CHOOSABLE && (
      <CategoryTreeChoice
        key={openingNumber}
        accessibleName={accessibleNameOf(inputs)}
        categoryOptions={display.options}
        categoryId={inputs.categoryId}
        categorySuggestion={inputs.categorySuggestion}
        categoryInferenceKind={inputs.categoryInferenceKind}
        isDisabled={inputs.isDisabled ?? false}
        onCategoryTreeOpened={inputs.onCategoryTreeOpened}
        onChoose={(categoryId) => {
          inputs.onChoose(categoryId);
          closePicker();
        }}
      />
    );
}
