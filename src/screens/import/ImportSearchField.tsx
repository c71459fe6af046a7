import { useState } from 'react';
import { SearchField } from '#screens/kit/basics/SearchField.tsx';

/** Searches when the seller sends the text, and at once when it is cleared. */
export function ImportSearchField({ onSearch }: { readonly onSearch: (text: string) => void }) {
  const [text, setText] = useState('');
  return (
    <search className="max-w-xl">
      <form
        onSubmit={(event) => {
          event.preventDefault();
          onSearch(text.trim());
        }}
      >
        <SearchField
          label="商品名・商品 ID・商品ページの URL"
          placeholder="商品名・商品 ID・URL"
          enterKeyHint="search"
          text={text}
          onTextChange={setText}
          clearLabel="検索の文字を消す"
          onClear={() => {
            setText('');
            onSearch('');
          }}
        />
      </form>
    </search>
  );
}
