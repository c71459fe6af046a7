import { TrendInterval } from '../accountingEnums.ts';
import type { TrendPlatformScopeKind } from '../salesTrend/salesTrendChart.ts';
import type { TrendMeasure } from '../salesTrend/trendMeasure.ts';
import type { AccountingScreenQuery } from './accountingScreenBody.ts';

export type SalesTrendQuery = Pick<
  AccountingScreenQuery,
  'dateKind' | 'periodFrom' | 'periodTo'
> & { readonly trendInterval: TrendInterval };

/** Which part of the trend that was read is drawn. */
export type TrendViewing = {
  readonly trendMeasure: TrendMeasure;
  readonly platformScopeKind: TrendPlatformScopeKind;
};

export const TREND_INTERVAL_CHOICES: readonly {
  readonly trendInterval: TrendInterval;
  readonly label: string;
}[] = [
  { trendInterval: TrendInterval.DAY, label: '日' },
  { trendInterval: TrendInterval.WEEK, label: '週' },
  { trendInterval: TrendInterval.MONTH, label: '月' },
];
