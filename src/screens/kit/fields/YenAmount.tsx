import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';

/** Shows nothing for an amount that isn't known. */
export function YenAmount({ amount }: { readonly amount: number | null | undefined }) {
  return <span className="tabular-nums">{formatYen(amount)}</span>;
}
