import { SearchIcon, XIcon } from 'lucide-react';
import { type ComponentProps, useRef } from 'react';
import {
  searchFieldBoxClass,
  searchFieldClass,
  searchFieldClearButtonClass,
  searchFieldClearMarkClass,
  searchFieldIconClass,
} from './controlClasses.ts';

type SearchFieldInputs = Omit<ComponentProps<'input'>, 'value' | 'onChange'> & {
  readonly label: string;
  readonly text: string;
  readonly onTextChange: (text: string) => void;
  /** Names the button that empties the field; without it there is none. */
  readonly clearLabel?: string;
  /** Where that button does more than to empty the field. */
  readonly onClear?: () => void;
};

export function SearchField({
  label,
  text,
  onTextChange,
  clearLabel,
  onClear = () => onTextChange(''),
  ...attributes
}: SearchFieldInputs) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <div className={searchFieldBoxClass}>
      <SearchIcon aria-hidden="true" className={searchFieldIconClass} />
      <input
        ref={input}
        type="search"
        autoComplete="off"
        aria-label={label}
        placeholder={label}
        value={text}
        onChange={({ target }) => onTextChange(target.value)}
        className={searchFieldClass}
        {...attributes}
      />
      {clearLabel && text !== '' && (
        <button
          type="button"
          aria-label={clearLabel}
          onClick={() => {
            onClear();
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
