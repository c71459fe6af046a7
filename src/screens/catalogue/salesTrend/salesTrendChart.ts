import * as z from 'zod/mini';
import { AMOUNTS } from '#screens/catalogue/accounting/accountingScreenBody.ts';
import { TrendInterval } from '#screens/catalogue/accountingEnums.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { platformSeriesColorsOf } from './platformSeriesColors.ts';
import { stackedSpanTotalsOf, type TrendValueAxis, trendAxisScaleOf } from './trendAxisScale.ts';
import { TrendMeasure, TrendValueUnit, trendMeasureChoiceOf } from './trendMeasure.ts';

/** Amounts are whole units of the series' currency. */
const salesTrendPoint = record({ ...AMOUNTS, settlementCount: z.int() });
const series = { currency: z.string(), points: listOf(salesTrendPoint) };

/** The seller's settled sales per span of time. A series holds one point per span, in span order. */
export const salesTrend = record({
  trendInterval: z.enum(TrendInterval),
  /** Dates such as 2026-03-07, both included. */
  trendSpans: listOf(record({ startsOn: z.string(), endsOn: z.string() })),
  currencySeries: listOf(record(series)),
  platformSeries: listOf(record({ ...series, platformCode: z.string() })),
});

export type SalesTrend = RecordOf<typeof salesTrend>;
export type SalesTrendPoint = RecordOf<typeof salesTrendPoint>;

export enum TrendPlatformScopeKind {
  /** The totals per currency. */
  TOTAL = 'TOTAL',
  EACH_PLATFORM = 'EACH_PLATFORM',
}

export enum TrendChartKind {
  BARS = 'BARS',
  STACKED_BARS = 'STACKED_BARS',
  /** Amounts of different currencies can't be added up. */
  GROUPED_BARS = 'GROUPED_BARS',
  LINES = 'LINES',
}

export type TrendChartView = {
  readonly valueUnit: TrendValueUnit;
  readonly series: readonly TrendChartSeries[];
  readonly chartSpans: readonly TrendChartSpan[];
  readonly chartKind: TrendChartKind;
  readonly hasLargeDots: boolean;
  readonly hasNegativeValue: boolean;
  readonly valueAxis: TrendValueAxis;
  /** Null when there is something to draw. */
  readonly emptyText: string | null;
};

export type TrendChartSeries = {
  readonly seriesId: string;
  readonly label: string;
  readonly currency: string;
  readonly seriesColor: string;
};

export type TrendChartSpan = {
  readonly spanAxisLabel: string;
  readonly spanRangeText: string;
  readonly valuesBySeriesId: Readonly<Record<string, number | null>>;
};

export const SALES_TREND_HINT_TEXT =
  '利益は、売上から販売手数料・送料・オプションの手数料・寄付を引いた手残りです。利益率は、利益 ÷ 売上です（売上の無い区間は出しません）。基準日は、上の期間の選びの基準日と同じです。';

export function describeSalesTrendChart(
  trend: SalesTrend,
  measure: TrendMeasure,
  scopeKind: TrendPlatformScopeKind,
  platforms: PlatformsForNaming,
): TrendChartView {
  const { valueUnit } = trendMeasureChoiceOf(measure);
  const drawnSeries = drawnSeriesOf(trend, scopeKind, platforms).map((series, index) => ({
    ...series,
    seriesId: `series${index}`,
    values: trend.trendSpans.map((_, span) => measuredValueOf(series.points[span], measure)),
  }));
  const chartKind = trendChartKindOf(
    valueUnit !== TrendValueUnit.PERCENT,
    drawnSeries.map((series) => series.currency),
  );
  const seriesValues = drawnSeries.map((series) => series.values);
  const values = seriesValues.flat().filter((value) => value !== null);
  const coveredValues =
    chartKind === TrendChartKind.STACKED_BARS ? stackedSpanTotalsOf(seriesValues) : values;
  const isOneYear = new Set(trend.trendSpans.map((span) => span.startsOn.slice(0, 4))).size <= 1;
  return {
    valueUnit,
    series: drawnSeries.map(({ seriesId, label, currency, seriesColor }) => ({
      seriesId,
      label,
      currency,
      seriesColor,
    })),
    chartSpans: trend.trendSpans.map((span, index) => ({
      spanAxisLabel: spanAxisLabelOf(span.startsOn, trend.trendInterval, isOneYear),
      spanRangeText: [...new Set([span.startsOn, span.endsOn])].join('〜').replaceAll('-', '/'),
      valuesBySeriesId: Object.fromEntries(
        drawnSeries.map((series) => [series.seriesId, series.values[index] ?? null]),
      ),
    })),
    chartKind,
    hasLargeDots: trend.trendSpans.length <= MAX_SPANS_WITH_LARGE_DOTS,
    hasNegativeValue: values.some((value) => value < 0),
    valueAxis:
      coveredValues.length === 0
        ? trendAxisScaleOf(null, null)
        : trendAxisScaleOf(Math.min(...coveredValues), Math.max(...coveredValues)),
    emptyText: drawnSeries.length === 0 ? 'この期間の明細はありません' : null,
  };
}

export function trendChartKindOf(
  isDrawnAsBars: boolean,
  currencies: readonly string[],
): TrendChartKind {
  if (!isDrawnAsBars) return TrendChartKind.LINES;
  if (currencies.length <= 1) return TrendChartKind.BARS;
  return new Set(currencies).size === 1 ? TrendChartKind.STACKED_BARS : TrendChartKind.GROUPED_BARS;
}

/** In pixels. */
export function lineDotRadiusOf(hasLargeDots: boolean): number {
  return hasLargeDots ? 3 : 1.5;
}

type PlatformsForNaming = readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];

type DrawnSeries = Omit<TrendChartSeries, 'seriesId'> & {
  readonly points: readonly SalesTrendPoint[];
};

const MAX_SPANS_WITH_LARGE_DOTS = 31;

/** Colours of the application's theme. */
const CHART_COLORS = [
  'var(--color-chart-1)',
  'var(--color-chart-2)',
  'var(--color-chart-3)',
  'var(--color-chart-4)',
  'var(--color-chart-5)',
] as const;

function drawnSeriesOf(
  trend: SalesTrend,
  scopeKind: TrendPlatformScopeKind,
  platforms: PlatformsForNaming,
): readonly DrawnSeries[] {
  if (scopeKind === TrendPlatformScopeKind.EACH_PLATFORM && trend.platformSeries.length > 0) {
    const colors = platformSeriesColorsOf(
      trend.platformSeries.map((series) => series.platformCode),
    );
    return trend.platformSeries.map(({ platformCode, currency, points }) => ({
      label: platformNameOf(platformCode, platforms),
      currency,
      points,
      seriesColor: colors.get(platformCode) ?? CHART_COLORS[0],
    }));
  }
  return trend.currencySeries.map(({ currency, points }, index) => ({
    label: trend.currencySeries.length === 1 ? '合計' : `合計（${currency}）`,
    currency,
    points,
    seriesColor: CHART_COLORS[index % CHART_COLORS.length] ?? CHART_COLORS[0],
  }));
}

function measuredValueOf(point: SalesTrendPoint | undefined, measure: TrendMeasure): number | null {
  if (!point) return null;
  switch (measure) {
    case TrendMeasure.GROSS:
      return point.grossAmount;
    case TrendMeasure.NET:
      return point.netAmount;
    case TrendMeasure.PROFIT_MARGIN:
      return point.grossAmount <= 0
        ? null
        : Math.round((point.netAmount * 1000) / point.grossAmount) / 10;
    case TrendMeasure.FEE:
      return point.feeAmount;
    case TrendMeasure.SELLER_SHIPPING:
      return point.sellerShippingAmount;
    case TrendMeasure.SETTLEMENT_COUNT:
      return point.settlementCount;
  }
}

function spanAxisLabelOf(startsOn: string, interval: TrendInterval, isOneYear: boolean): string {
  const [year, month, day] = startsOn.split('-').map(Number);
  if (interval !== TrendInterval.MONTH) return `${month}/${day}`;
  return isOneYear ? `${month}月` : `${year}/${month}`;
}
