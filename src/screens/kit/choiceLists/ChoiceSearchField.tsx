import { SearchIcon, XIcon } from 'lucide-react';
import { useRef } from 'react';
import {
  searchFieldBoxClass,
  searchFieldClass,
  searchFieldClearButtonClass,
  searchFieldClearMarkClass,
  searchFieldIconClass,
} from '#screens/kit/basics/controlClasses.ts';
import type { ActiveChoice } from './useActiveChoice.ts';

export const CLEAR_SEARCH_TEXT_LABEL = '探す文字を消す';

type ChoiceSearchFieldInputs = {
  readonly searchLabel: string;
  readonly searchText: string;
  /** Of the list that the text narrows. */
  readonly activeChoice: ActiveChoice;
  readonly onSearchTextChange: (searchText: string) => void;
};

export function ChoiceSearchField({
  searchLabel,
  searchText,
  activeChoice,
  onSearchTextChange,
}: ChoiceSearchFieldInputs) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <div data-choice-search="" className={searchFieldBoxClass}>
      <SearchIcon aria-hidden="true" className={searchFieldIconClass} />
      <input
        ref={input}
        type="search"
        autoComplete="off"
        aria-label={searchLabel}
        placeholder={searchLabel}
        aria-controls={activeChoice.controlledListboxId}
        aria-activedescendant={activeChoice.activeOptionId}
        value={searchText}
        onChange={(event) => onSearchTextChange(event.target.value)}
        onKeyDown={activeChoice.onSearchFieldKeyDown}
        className={searchFieldClass}
      />
      {searchText !== '' && (
        <button
          type="button"
          aria-label={CLEAR_SEARCH_TEXT_LABEL}
          onClick={() => {
            onSearchTextChange('');
            input.current?.focus();
          }}
          className={searchFieldClearButtonClass}
        >
          <span className={searchFieldClearMarkClass}>
            <XIcon aria-hidden="true" />
          </span>
        </button>
      )}
    </div>
  );
}
