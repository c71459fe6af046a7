import { SearchIcon, XIcon } from 'lucide-react';
import { useRef, useState } from 'react';
import {
  searchFieldBoxClass,
  searchFieldClass,
  searchFieldClearButtonClass,
  searchFieldClearMarkClass,
  searchFieldIconClass,
} from '#screens/kit/basics/controlClasses.ts';

/** Searches when the seller sends the text, and at once when it is cleared. */
export function ImportSearchField({ onSearch }: { readonly onSearch: (text: string) => void }) {
  const input = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  return (
    <search className="max-w-xl">
      <form
        className={searchFieldBoxClass}
        onSubmit={(event) => {
          event.preventDefault();
          onSearch(text.trim());
        }}
      >
        <SearchIcon aria-hidden="true" className={searchFieldIconClass} />
        <input
          ref={input}
          type="search"
          enterKeyHint="search"
          autoComplete="off"
          aria-label="商品名・商品 ID・商品ページの URL"
          placeholder="商品名・商品 ID・URL"
          value={text}
          onChange={({ target }) => setText(target.value)}
          className={searchFieldClass}
        />
        {text !== '' && (
          <button
            type="button"
            aria-label="検索の文字を消す"
            onClick={() => {
              setText('');
              onSearch('');
              input.current?.focus();
            }}
            className={searchFieldClearButtonClass}
          >
            <span className={searchFieldClearMarkClass}>
              <XIcon aria-hidden="true" />
            </span>
          </button>
        )}
      </form>
    </search>
  );
}
