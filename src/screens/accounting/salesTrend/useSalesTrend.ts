import { useMemo, useState } from 'react';
import type { SalesTrendQuery } from '#screens/catalogue/accounting/salesTrend.ts';
import type { TrendInterval } from '#screens/catalogue/accountingEnums.ts';
import type { SalesTrend } from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { PeriodQuery } from '../periodFigures.ts';
import { type AccountingPeriod, trendIntervalOfPeriod } from '../periods/accountingPeriod.ts';
import { usePeriodFigures } from '../usePeriodFigures.ts';

/** The interval that the seller chooses holds until the period changes, whichever kind of date counts. */
export function useSalesTrend(
  readSalesTrend: (query: SalesTrendQuery) => Promise<ServerAnswer<SalesTrend>>,
  dateKind: PeriodQuery['dateKind'],
  period: AccountingPeriod,
) {
  const [chosen, setChosen] = useState<{
    readonly period: AccountingPeriod;
    readonly trendInterval: TrendInterval;
  } | null>(null);
  const trendInterval =
    chosen?.period === period ? chosen.trendInterval : trendIntervalOfPeriod(period);
  const { periodFrom, periodTo } = period;
  const query = useMemo(
    () => ({ dateKind, periodFrom, periodTo, trendInterval }),
    [dateKind, periodFrom, periodTo, trendInterval],
  );
  const { figures, notice, reread } = usePeriodFigures(query, readSalesTrend);
  return {
    trendInterval,
    /** The former figures stay while the chosen interval is being read, but not once that has failed. */
    trend: figures && (!notice || figures.query === query) ? figures.body : null,
    notice,
    reread,
    chooseTrendInterval: (interval: TrendInterval) =>
      setChosen({ period, trendInterval: interval }),
  };
}
