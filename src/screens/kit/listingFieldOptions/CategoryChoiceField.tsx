import { useId, useMemo, useState } from 'react';
import {
  type CategoryOption,
  chosenCategoryTextOf,
} from '#screens/catalogue/categories/categoryPaths.ts';
import { matchingCategoriesOf } from '#screens/catalogue/categories/categoryTree.ts';
import {
  matchingChoiceCountTextOf,
  type SearchableChoice,
} from '#screens/catalogue/choices/searchableChoices.ts';
import { ListingFieldOptionsField } from '#screens/catalogue/listingFieldChoices/listingFieldOptionsDisplay.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import {
  CHOICE_LINE_CLASS,
  CHOICE_LINE_GROUND_CLASS,
  CHOICE_LIST_CLASS,
  CHOICE_NOTE_CLASS,
  CHOSEN_CHOICE_LINE_CLASS,
  ChoiceLineText,
} from '#screens/kit/choiceLists/ChoiceOptionList.tsx';
import { UNLISTED_CHOICE_HINT } from '#screens/kit/choicePickers/ChoicePickerField.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import { CATEGORY_SEARCH_LABEL } from './CategoryTreeChoice.tsx';
import { ListingFieldOptionsReading } from './ListingFieldOptionsReading.tsx';
import type { ListingFieldOptionsPort } from './useListingFieldOptionsAnswer.ts';

const SEARCH_HINT =
  'カテゴリの名前の一部を入れます。空白で区切ると、全部の言葉が入るカテゴリに絞り込みます。';

type CategorySearchChoiceInputs = {
  readonly categoryOptions: readonly CategoryOption[];
  readonly categoryId: string | null;
  readonly isDisabled: boolean;
  readonly onChoose: (categoryId: string) => void;
};

type CategoryChoiceFieldInputs = Omit<CategorySearchChoiceInputs, 'categoryOptions'> & {
  readonly platformCode: string;
  readonly platformName: string;
  readonly optionsPort: Pick<ListingFieldOptionsPort, 'readCategoryOptions'>;
};

/** Chooses a category of one marketplace out of a flat list. */
export function CategoryChoiceField({
  platformCode,
  platformName,
  optionsPort,
  ...choice
}: CategoryChoiceFieldInputs) {
  return (
    <ListingFieldOptionsReading
      field={ListingFieldOptionsField.CATEGORY}
      platformCode={platformCode}
      platformName={platformName}
      readOptions={(code) => optionsPort.readCategoryOptions(code)}
    >
      {(categoryOptions) => <CategorySearchChoice categoryOptions={categoryOptions} {...choice} />}
    </ListingFieldOptionsReading>
  );
}

export function CategorySearchChoice({
  categoryOptions,
  categoryId,
  isDisabled,
  onChoose,
}: CategorySearchChoiceInputs) {
  const groupName = useId();
  const [searchText, setSearchText] = useState('');
  const matchingChoices = useMemo(
    () => matchingChoicesOf(categoryOptions, searchText),
    [categoryOptions, searchText],
  );
  const { matchingCount, shownChoices } = matchingChoices;
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <TextField
        label={CATEGORY_SEARCH_LABEL}
        value={searchText}
        onChange={setSearchText}
        hint={SEARCH_HINT}
        shouldKeepEnterFromSubmitting
      />
      <ChosenCategory categoryOptions={categoryOptions} categoryId={categoryId} />
      <p className={CHOICE_NOTE_CLASS}>
        {matchingChoiceCountTextOf(matchingChoices, 'カテゴリ') ?? `${matchingCount} 件`}
      </p>
      {shownChoices.length > 0 && (
        <div
          role="radiogroup"
          aria-label={CATEGORY_SEARCH_LABEL}
          // Without a button to press, the keyboard scrolls the list itself.
          tabIndex={isDisabled ? 0 : undefined}
          className={cn(CHOICE_LIST_CLASS, 'max-h-56 overflow-y-auto')}
        >
          {shownChoices.map(({ choiceValue, label, supplementText }) => (
            <label
              key={choiceValue}
              title={supplementText ?? label}
              className={cn(
                CHOICE_LINE_CLASS,
                !isDisabled && CHOICE_LINE_GROUND_CLASS,
                choiceValue === categoryId && CHOSEN_CHOICE_LINE_CLASS,
              )}
            >
              <input
                type="radio"
                name={groupName}
                checked={choiceValue === categoryId}
                disabled={isDisabled}
                onChange={() => onChoose(choiceValue)}
                onKeyDown={(event) => keepEnterInsideField(event)}
                className="size-4 shrink-0 accent-accent"
              />
              <ChoiceLineText label={label} supplementText={supplementText} />
            </label>
          ))}
        </div>
      )}
    </div>
  );
}

function ChosenCategory({
  categoryOptions,
  categoryId,
}: Pick<CategorySearchChoiceInputs, 'categoryOptions' | 'categoryId'>) {
  const chosen = chosenCategoryTextOf(categoryOptions, categoryId);
  if (chosen === null) return null;
  return (
    <div className={cn('text-sm', !chosen.isInOptions && 'text-warning')}>
      <p>
        <span className={fieldLabelClass}>選んだカテゴリ</span> {chosen.text}
      </p>
      {!chosen.isInOptions && <p className="text-xs">{UNLISTED_CHOICE_HINT}</p>}
    </div>
  );
}

/** The whole path stands under a label that shows only its end. */
function matchingChoicesOf(categoryOptions: readonly CategoryOption[], searchText: string) {
  const { matchingCount, shownCategories } = matchingCategoriesOf(categoryOptions, searchText);
  const shownChoices = shownCategories.map(
    ({ categoryId, label, fullPathText }): SearchableChoice => ({
      choiceValue: categoryId,
      label,
      supplementText: fullPathText === label ? null : fullPathText,
      groupLabel: null,
    }),
  );
  return { matchingCount, shownChoices };
}
