import { SearchField } from '#screens/kit/basics/SearchField.tsx';
import type { ActiveChoice } from './useActiveChoice.ts';

export const CLEAR_SEARCH_TEXT_LABEL = '探す文字を消す';

type ChoiceSearchFieldInputs = {
  readonly searchLabel: string;
  readonly searchText: string;
  readonly activeChoice: ActiveChoice;
  readonly onSearchTextChange: (searchText: string) => void;
};

export function ChoiceSearchField({
  searchLabel,
  searchText,
  activeChoice,
  onSearchTextChange,
}: ChoiceSearchFieldInputs) {
  return (
    <div data-choice-search="">
      <SearchField
        label={searchLabel}
        text={searchText}
        onTextChange={onSearchTextChange}
        clearLabel={CLEAR_SEARCH_TEXT_LABEL}
        aria-controls={activeChoice.controlledListboxId}
        aria-activedescendant={activeChoice.activeOptionId}
        onKeyDown={activeChoice.onSearchFieldKeyDown}
      />
    </div>
  );
}
