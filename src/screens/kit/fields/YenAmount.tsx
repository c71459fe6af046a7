import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';

/** Shows nothing for an amount that isn't known. A price of 0 is one that nobody has set. */
export function YenAmount({ amount }: { readonly amount: number | null | undefined }) {
  return <span className="tabular-nums">{amount === 0 ? '—' : formatYen(amount)}</span>;
}
