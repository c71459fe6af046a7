import type { ReactNode } from 'react';

/** Keeps a number and its counter, as in "3 件", on one line of a text that wraps. */
export function wholeCounts(text: string): ReactNode {
  return text.split(/((?<![\d,.])\d[\d,.]* [\p{scx=Han}つか])/u).map((part, place) =>
    place % 2 === 0 ? (
      part
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the same count may stand twice
      <span key={place} className="whitespace-nowrap">
        {part}
      </span>
    ),
  );
}
