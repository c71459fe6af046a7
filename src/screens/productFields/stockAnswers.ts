import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** What became of a change of the stock, or of the variations themselves. */
export type StockAnswers = {
  readonly notices: readonly CustomerNotice[];
  readonly infoLines: readonly string[];
};

export const NO_STOCK_ANSWERS: StockAnswers = { notices: [], infoLines: [] };

export function hasStockAnswers({ notices, infoLines }: StockAnswers): boolean {
  return notices.length + infoLines.length > 0;
}
