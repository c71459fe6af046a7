import { CardTablePlace } from '#screens/catalogue/lists/cardTablePolicy.ts';
import type { CardTableColumn } from '#screens/kit/tables/cardTableInputs.ts';
import type { AmountTexts } from './settlementsView.ts';

export const AMOUNT_COLUMN_LOOK = {
  headClassName: 'text-right',
  cellClassName: 'text-right align-top tabular-nums',
} as const;

/** For settlements and their totals. On cards, all but the main amounts may stand behind a toggle. */
export function amountColumnsOf(
  placeOfDetails: CardTablePlace.BODY | CardTablePlace.DETAIL,
): readonly CardTableColumn<{ readonly amountTexts: AmountTexts }>[] {
  const columnOf = (
    name: keyof AmountTexts,
    heading: string,
    place: CardTablePlace,
    look: { readonly headClassName: string; readonly cellClassName: string } = AMOUNT_COLUMN_LOOK,
  ) => ({
    ...look,
    columnName: name,
    heading,
    cardLabel: heading,
    place,
    valueOf: ({ amountTexts }: { readonly amountTexts: AmountTexts }) => amountTexts[name],
  });
  return [
    columnOf('grossText', '売上', CardTablePlace.BODY),
    columnOf('feeText', '販売手数料', placeOfDetails),
    columnOf('sellerShippingText', '送料', placeOfDetails),
    columnOf('optionFeeText', 'オプションの手数料', placeOfDetails, {
      ...AMOUNT_COLUMN_LOOK,
      headClassName: 'min-w-18 text-right whitespace-normal',
    }),
    columnOf('donationText', '寄付', placeOfDetails),
    columnOf('netText', '販売利益', CardTablePlace.BODY, {
      ...AMOUNT_COLUMN_LOOK,
      cellClassName: `${AMOUNT_COLUMN_LOOK.cellClassName} font-semibold`,
    }),
  ];
}
