import type { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { CategorySuggestionDisplay } from '#screens/catalogue/categories/categorySuggestion.ts';
import {
  type SearchableChoice,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import type { ListingFieldInput } from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { SearchableChoiceList } from '#screens/kit/choiceLists/SearchableChoiceList.tsx';
import { useContentStableChoicesState } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { CategoryTreeChoice } from '#screens/kit/listingFieldOptions/CategoryTreeChoice.tsx';
import { LISTING_FIELD_OPTIONS_READING_TEXT } from '#screens/kit/listingFieldOptions/ListingFieldOptionsReading.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { CategorySuggestionLine } from '../listingFields/CategorySuggestionLine.tsx';
import { type SheetFieldChoosing, SheetFieldChoosingKind } from './platformSettingSheetFields.ts';

type PlatformSheetFieldChooserInputs = {
  readonly platformName: string;
  readonly fieldInput: ListingFieldInput;
  readonly choosing: SheetFieldChoosing;
  readonly enteredText: string;
  /** Hidden for all fields but the category. They have no inference kind and no opening handler either. */
  readonly categorySuggestion: CategorySuggestionDisplay;
  readonly categoryInferenceKind: CategoryInferenceKind | null;
  readonly onCategoryTreeOpened?: () => void;
  readonly isDisabled: boolean;
  readonly onChoose: (value: string) => void;
};

/** Offers the values of one field in the way that suits them. */
export function PlatformSheetFieldChooser(inputs: PlatformSheetFieldChooserInputs) {
  const { platformName, fieldInput, choosing, enteredText, isDisabled, onChoose } = inputs;
  const accessibleName = `${platformName}の${fieldInput.label}`;
  switch (choosing.kind) {
    case SheetFieldChoosingKind.CATEGORY:
      return (
        <CategoryTreeChoice
          accessibleName={accessibleName}
          categoryOptions={choosing.categoryOptions}
          categoryId={enteredText || null}
          categorySuggestion={inputs.categorySuggestion}
          categoryInferenceKind={inputs.categoryInferenceKind}
          onCategoryTreeOpened={inputs.onCategoryTreeOpened}
          isDisabled={isDisabled}
          onChoose={onChoose}
        />
      );
    case SheetFieldChoosingKind.CHOICES:
      return (
        <ChoiceList
          accessibleName={accessibleName}
          fieldLabel={fieldInput.label}
          choices={choosing.choices}
          chosenValue={enteredText || null}
          isDisabled={isDisabled}
          onChoose={onChoose}
        />
      );
    case SheetFieldChoosingKind.READING:
      return (
        <p role="status" className="text-sm text-ink-faint">
          {LISTING_FIELD_OPTIONS_READING_TEXT}
        </p>
      );
    case SheetFieldChoosingKind.GUIDE:
      return <p className="text-sm text-ink-soft">{choosing.text}</p>;
    case SheetFieldChoosingKind.NOTICE:
      return (
        <div className="flex flex-col gap-3">
          {choosing.notice ? (
            <ScreenNoticeLine notice={choosing.notice} tone="warning" />
          ) : (
            <p role="alert" className="text-xs text-warning">
              選べる値を読み込めませんでした。時間をおいてから、開き直してください。
            </p>
          )}
          <CategorySuggestionLine
            display={inputs.categorySuggestion}
            onChooseCandidate={onChoose}
            isDisabled={isDisabled}
          />
        </div>
      );
  }
}

function ChoiceList({
  choices,
  ...list
}: {
  readonly accessibleName: string;
  readonly fieldLabel: string;
  readonly choices: readonly SearchableChoice[];
  readonly chosenValue: string | null;
  readonly isDisabled: boolean;
  readonly onChoose: (value: string) => void;
}) {
  const choicesState = useContentStableChoicesState({
    kind: SearchableChoicesStateKind.CHOOSABLE,
    choices,
  });
  return <SearchableChoiceList {...list} choicesState={choicesState} />;
}
