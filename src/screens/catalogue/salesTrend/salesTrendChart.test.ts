import { expect, test } from 'vitest';
import { TrendInterval } from '#screens/catalogue/accountingEnums.ts';
import { platformSeriesColorsOf } from './platformSeriesColors.ts';
import {
  describeSalesTrendChart,
  type SalesTrend,
  TrendChartKind,
  TrendPlatformScopeKind,
} from './salesTrendChart.ts';
import { trendAxisScaleOf } from './trendAxisScale.ts';
import {
  TrendMeasure,
  TrendValueUnit,
  trendAxisValueTextOf,
  trendValueTextOf,
} from './trendMeasure.ts';

const { EACH_PLATFORM, TOTAL } = TrendPlatformScopeKind;
const PLATFORMS = [{ platformCode: 'RAKUMA', platformName: 'ラクマ' }];

test.each([
  [0, 401_000, [0, 100_000, 200_000, 300_000, 400_000, 500_000]],
  [-3000, 12_000, [-5000, 0, 5000, 10_000, 15_000]],
  [0, 72.5, [0, 20, 40, 60, 80]],
  [0, 6, [0, 2, 4, 6]],
  [-250, 0, [-250, -200, -150, -100, -50, 0]],
  [0, 1_234_567, [0, 250_000, 500_000, 750_000, 1_000_000, 1_250_000]],
  [null, null, [0, 1]],
])('the axis from %s to %s', (lowest, highest, ticks) => {
  expect(trendAxisScaleOf(lowest, highest)).toEqual({ ticks, domain: [ticks[0], ticks.at(-1)] });
});

test.each([
  ['JPY', -1234, '-¥1,234'],
  ['JPY', 0, '¥0'],
  ['USD', -1234, 'USD -1,234'],
  ['USD', null, '—'],
])('an amount in %s', (currency, value, text) => {
  expect(trendValueTextOf(TrendValueUnit.CURRENCY_AMOUNT, value, currency)).toBe(text);
});

test.each([
  [TrendValueUnit.CURRENCY_AMOUNT, 5000, '5,000'],
  [TrendValueUnit.CURRENCY_AMOUNT, -15_000, '-1.5万'],
  [TrendValueUnit.CURRENCY_AMOUNT, 12_500, '1.25万'],
  [TrendValueUnit.CURRENCY_AMOUNT, 10_000_000, '1,000万'],
  [TrendValueUnit.COUNT, 20_000, '20,000'],
  [TrendValueUnit.PERCENT, 2.5, '2.5%'],
])('the %s tick %i reads %s', (unit, tick, text) => {
  expect(trendAxisValueTextOf(unit, tick)).toBe(text);
});

test('marketplaces of one tone differ in lightness', () => {
  const codes = ['MERCARI', 'MERCARI_SHOPS', 'YAHOO_FURIMA', 'A', 'B', 'C', 'D'];
  expect([...platformSeriesColorsOf(codes).values()]).toEqual([
    'hsl(350 80% 66%)',
    'hsl(0 90% 44%)',
    'hsl(0 90% 24%)',
    'hsl(240 5% 38%)',
    'hsl(240 5% 18%)',
    'hsl(240 5% 58%)',
    'hsl(240 5% 38%)',
  ]);
});

test('stacked bars reach as far as the sums of each sign', () => {
  const view = describeSalesTrendChart(
    trendOf({
      currencySeries: [['JPY', [90, -30]]],
      platformSeries: [
        ['RAKUMA', 'JPY', [60, -20]],
        ['EBAY', 'JPY', [30, -10]],
      ],
    }),
    TrendMeasure.NET,
    EACH_PLATFORM,
    PLATFORMS,
  );
  expect(view.chartKind).toBe(TrendChartKind.STACKED_BARS);
  expect(view.valueAxis.domain).toEqual([-50, 100]);
  expect(view.hasNegativeValue).toBe(true);
  expect(view.series.map(({ label, seriesColor }) => [label, seriesColor])).toEqual([
    ['ラクマ', 'hsl(330 60% 41%)'],
    ['フリマ', 'hsl(38 100% 39%)'],
  ]);
  expect(view.chartSpans[1]?.valuesBySeriesId).toEqual({ series0: -20, series1: -10 });
});

test('a profit margin is a line with gaps where nothing was sold', () => {
  const trend = trendOf({ currencySeries: [['JPY', [1, -5, 201]]] }, [3, 8, 400, 0]);
  const view = describeSalesTrendChart(trend, TrendMeasure.PROFIT_MARGIN, TOTAL, PLATFORMS);
  expect(view.chartKind).toBe(TrendChartKind.LINES);
  expect(view.chartSpans.map((span) => span.valuesBySeriesId.series0)).toEqual([
    33.3,
    -62.5,
    50.3,
    null,
  ]);
});

test('totals stand in where no marketplace has sales, one series per currency', () => {
  const trend = trendOf({
    currencySeries: [
      ['JPY', [1]],
      ['USD', [2]],
    ],
  });
  const view = describeSalesTrendChart(trend, TrendMeasure.NET, EACH_PLATFORM, PLATFORMS);
  expect(view.chartKind).toBe(TrendChartKind.GROUPED_BARS);
  expect(view.series.map(({ label, seriesColor }) => [label, seriesColor])).toEqual([
    ['合計（JPY）', 'var(--color-chart-1)'],
    ['合計（USD）', 'var(--color-chart-2)'],
  ]);
});

test('an empty trend says so', () => {
  expect(describeSalesTrendChart(trendOf({}), TrendMeasure.NET, TOTAL, PLATFORMS)).toMatchObject({
    series: [],
    chartKind: TrendChartKind.BARS,
    valueAxis: { ticks: [0, 1] },
    emptyText: 'この期間の明細はありません',
  });
});

test.each([
  [TrendInterval.MONTH, '2026-03-01', '2026-03-31', '3月', '2026/03/01〜2026/03/31'],
  [TrendInterval.DAY, '2026-03-07', '2026-03-07', '3/7', '2026/03/07'],
])('a %s is labelled %s to %s', (trendInterval, startsOn, endsOn, axisLabel, rangeText) => {
  const trend = { ...trendOf({}), trendInterval, trendSpans: [{ startsOn, endsOn }] };
  const labelsOf = (one: SalesTrend) =>
    describeSalesTrendChart(one, TrendMeasure.NET, TOTAL, PLATFORMS).chartSpans;
  expect(labelsOf(trend)[0]).toMatchObject({ spanAxisLabel: axisLabel, spanRangeText: rangeText });
});

test('months of two years are labelled with their year', () => {
  const trendSpans = ['2025-12-01', '2026-01-01'].map((day) => ({ startsOn: day, endsOn: day }));
  const trend = { ...trendOf({}), trendInterval: TrendInterval.MONTH, trendSpans };
  const { chartSpans } = describeSalesTrendChart(trend, TrendMeasure.NET, TOTAL, PLATFORMS);
  expect(chartSpans.map((span) => span.spanAxisLabel)).toEqual(['2025/12', '2026/1']);
});

function trendOf(
  series: {
    currencySeries?: [string, number[]][];
    platformSeries?: [string, string, number[]][];
  },
  grossAmounts = [100, 100],
): SalesTrend {
  const pointsOf = (netAmounts: number[]) =>
    grossAmounts.map((grossAmount, span) => ({
      settlementCount: 1,
      grossAmount,
      feeAmount: 0,
      sellerShippingAmount: 0,
      optionFeeAmount: 0,
      donationAmount: 0,
      netAmount: netAmounts[span] ?? 0,
    }));
  return {
    trendInterval: TrendInterval.DAY,
    trendSpans: grossAmounts.map((_, span) => {
      const day = `2026-03-0${span + 1}`;
      return { startsOn: day, endsOn: day };
    }),
    currencySeries: (series.currencySeries ?? []).map(([currency, netAmounts]) => ({
      currency,
      points: pointsOf(netAmounts),
    })),
    platformSeries: (series.platformSeries ?? []).map(([platformCode, currency, netAmounts]) => ({
      platformCode,
      currency,
      points: pointsOf(netAmounts),
    })),
  };
}
