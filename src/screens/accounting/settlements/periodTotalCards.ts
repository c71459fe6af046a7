import {
  type Figure,
  type FigureItem,
  FigureOperator,
} from '#screens/kit/tradesAndListings/FigureBand.tsx';
import type { AccountingSettlementsView, AmountTexts, TotalLineView } from './settlementsView.ts';

export const NO_PERIOD_TOTAL_FIGURE_TEXT = '—';

export type PeriodTotalCardsView = {
  /** Read from left to right, they are the sum that gives the profit. */
  readonly cards: readonly FigureItem[];
  readonly sideCards: readonly Pick<FigureItem, 'heading' | 'figures'>[];
};

export function describePeriodTotalCards({
  currencyTotalLines,
}: Pick<AccountingSettlementsView, 'currencyTotalLines'>): PeriodTotalCardsView {
  const figuresOf = (textOf: (line: TotalLineView) => string): readonly Figure[] =>
    currencyTotalLines.map((line) => ({
      label: currencyTotalLines.length > 1 ? line.label : null,
      text: textOf(line),
    }));
  const amountFiguresOf = (name: keyof AmountTexts): readonly Figure[] =>
    currencyTotalLines.length === 0
      ? [{ label: null, text: NO_PERIOD_TOTAL_FIGURE_TEXT }]
      : figuresOf((line) => line.amountTexts[name]);
  return {
    cards: [
      {
        heading: '売上',
        operator: FigureOperator.NONE,
        figures: amountFiguresOf('grossText'),
        notes: figuresOf((line) => line.settlementCountText),
      },
      {
        heading: '販売手数料',
        operator: FigureOperator.MINUS,
        figures: amountFiguresOf('feeText'),
      },
      {
        heading: '送料',
        operator: FigureOperator.MINUS,
        figures: amountFiguresOf('sellerShippingText'),
      },
      {
        heading: '販売利益',
        operator: FigureOperator.EQUALS,
        figures: amountFiguresOf('netText'),
      },
    ],
    sideCards: [
      { heading: 'オプションの手数料', figures: amountFiguresOf('optionFeeText') },
      { heading: '寄付', figures: amountFiguresOf('donationText') },
    ],
  };
}
