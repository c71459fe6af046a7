import { useEffect, useMemo, useState } from 'react';
import type { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { CategoryOption } from '#screens/catalogue/categories/categoryPaths.ts';
import {
  type CategorySuggestionDisplay,
  CategorySuggestionDisplayKind,
  categorySuggestionHeadingOf,
  suggestedCategoryChoicesOf,
} from '#screens/catalogue/categories/categorySuggestion.ts';
import {
  categoryTreePlaceOfChosen,
  searchedCategoryChoicesOf,
} from '#screens/catalogue/categories/categoryTree.ts';
import {
  type MatchingChoices,
  matchingChoiceCountTextOf,
  SearchableChoicesStateKind,
} from '#screens/catalogue/choices/searchableChoices.ts';
import {
  CHOICE_GROUP_TITLE_LOOK_CLASS,
  CHOICE_NOTE_CLASS,
  ChoiceOptionList,
} from '#screens/kit/choiceLists/ChoiceOptionList.tsx';
import { ChoiceSearchField } from '#screens/kit/choiceLists/ChoiceSearchField.tsx';
import { useActiveChoice } from '#screens/kit/choiceLists/useActiveChoice.ts';
import { useContentStableChoicesState } from '#screens/kit/choicePickers/ChoiceSelectField.tsx';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { CategoryTree } from './CategoryTree.tsx';

export const CATEGORY_SEARCH_LABEL = 'カテゴリを探す';

type CategoryTreeChoiceInputs = {
  readonly accessibleName: string;
  readonly categoryOptions: readonly CategoryOption[];
  readonly categoryId: string | null;
  readonly categorySuggestion: CategorySuggestionDisplay;
  /** What the suggestion was inferred from. */
  readonly categoryInferenceKind: CategoryInferenceKind | null;
  readonly isDisabled: boolean;
  readonly onChoose: (categoryId: string) => void;
  readonly onCategoryTreeOpened?: () => void;
};

/** A search over all categories, the recommended ones, and the tree. */
export function CategoryTreeChoice(inputs: CategoryTreeChoiceInputs) {
  const { accessibleName, categoryOptions, categoryId, isDisabled, onChoose } = inputs;
  const [searchText, setSearchText] = useState('');
  const [place, setPlace] = useState(() => categoryTreePlaceOfChosen(categoryOptions, categoryId));
  const isSearching = searchText.trim() !== '';
  const matchingChoices = useMemo(
    () => (isSearching ? searchedCategoryChoicesOf(categoryOptions, searchText) : NOTHING_SEARCHED),
    [isSearching, categoryOptions, searchText],
  );
  const { shownChoices } = matchingChoices;
  const activeChoice = useActiveChoice(shownChoices, isDisabled, onChoose);

  const latestOnOpened = useLatestValue(inputs.onCategoryTreeOpened);
  useEffect(() => {
    latestOnOpened.current?.();
  }, [latestOnOpened]);

  const countText = matchingChoiceCountTextOf(matchingChoices, 'カテゴリ');
  return (
    <div data-category-tree-choice="" className="flex flex-col gap-2">
      <ChoiceSearchField
        searchLabel={CATEGORY_SEARCH_LABEL}
        searchText={searchText}
        activeChoice={activeChoice}
        onSearchTextChange={setSearchText}
      />
      {isSearching ? (
        <>
          {countText && <p className={CHOICE_NOTE_CLASS}>{countText}</p>}
          {shownChoices.length > 0 && (
            <ChoiceOptionList
              listLabel={accessibleName}
              shownChoices={shownChoices}
              chosenValue={categoryId}
              activeChoice={activeChoice}
              isDisabled={isDisabled}
              onChoose={onChoose}
            />
          )}
        </>
      ) : (
        <>
          <Suggestion {...inputs} />
          <CategoryTree
            categoryOptions={categoryOptions}
            categoryId={categoryId}
            place={place}
            onPlaceChange={setPlace}
            isDisabled={isDisabled}
            onChoose={onChoose}
          />
        </>
      )}
    </div>
  );
}

const NOTHING_SEARCHED: MatchingChoices = { matchingCount: 0, shownChoices: [] };

function Suggestion(inputs: CategoryTreeChoiceInputs) {
  const { categorySuggestion } = inputs;
  switch (categorySuggestion.kind) {
    case CategorySuggestionDisplayKind.HIDDEN:
      return null;
    case CategorySuggestionDisplayKind.CANDIDATES:
      return <SuggestedCategories {...inputs} />;
    default:
      return (
        <p data-category-suggestion="" className={CHOICE_NOTE_CLASS}>
          {categorySuggestion.text}
        </p>
      );
  }
}

function SuggestedCategories({
  categoryOptions,
  categoryId,
  categorySuggestion,
  categoryInferenceKind,
  isDisabled,
  onChoose,
}: CategoryTreeChoiceInputs) {
  const heading = categorySuggestionHeadingOf(categoryInferenceKind);
  const { choices } = useContentStableChoicesState({
    kind: SearchableChoicesStateKind.CHOOSABLE,
    choices: suggestedCategoryChoicesOf(categoryOptions, categorySuggestion),
  });
  const activeChoice = useActiveChoice(choices, isDisabled, onChoose);
  return (
    <section data-category-suggestion="" className="flex flex-col gap-1">
      <h3 className={CHOICE_GROUP_TITLE_LOOK_CLASS}>{heading}</h3>
      <ChoiceOptionList
        listLabel={heading}
        shownChoices={choices}
        chosenValue={categoryId}
        activeChoice={activeChoice}
        isDisabled={isDisabled}
        onChoose={onChoose}
      />
    </section>
  );
}
