import { type ComponentProps, useLayoutEffect, useRef } from 'react';

/**
 * For a price or a number of pieces: what is typed takes the place of what stood there. 1980 beside a 2,500
 * would make 19,802,500 of them, and on offer at once. Only a drag selects a part.
 */
export function FigureInput({
  value,
  ...attributes
}: Omit<ComponentProps<'input'>, 'onClick' | 'onMouseDown'>) {
  const text = String(value).normalize('NFKC');
  const lastText = useRef(text);
  const focusedInput = useRef<HTMLInputElement | null>(null);
  useLayoutEffect(() => {
    const isTyped = text === lastText.current;
    lastText.current = text;
    // A text written anew, by a reading or without its commas, has lost its selection. A press selects it later.
    if (!isTyped && !focusedInput.current?.matches(':active')) focusedInput.current?.select();
  }, [text]);
  return (
    <input
      {...attributes}
      value={value}
      onFocusCapture={({ currentTarget }) => {
        focusedInput.current = currentTarget;
      }}
      onBlurCapture={() => {
        focusedInput.current = null;
      }}
      onInputCapture={({ currentTarget }) => {
        lastText.current = currentTarget.value.normalize('NFKC');
      }}
      onMouseDown={({ button, currentTarget }) => {
        // Chromium would take away a selection that the press hits, and only after the click.
        if (button === 0 && focusedInput.current) currentTarget.setSelectionRange(0, 0);
      }}
      onClick={({ currentTarget }) => {
        if (currentTarget.selectionStart === currentTarget.selectionEnd) currentTarget.select();
      }}
    />
  );
}
