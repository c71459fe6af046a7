import type { ReactNode } from 'react';

// A number or a range with its counter, an error number, and a marketplace's name in two scripts.
const WHOLE =
  /((?<![\d,.])\d[\d,.]*(?:〜\d[\d,.]* ?| )[\p{scx=Han}つか]|(?:エラー番号 )?E-[A-Z]+-\d+|Yahoo!(?:オークション|フリマ)|メルカリShops)/u;

/** Keeps what is read in one go, as "3 件" or "Yahoo!フリマ", on one line of a text that wraps. */
export function wholeCounts(text: string): ReactNode {
  return text.split(WHOLE).map((part, place) =>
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
