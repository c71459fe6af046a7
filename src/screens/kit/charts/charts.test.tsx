import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  TrendChartKind,
  type TrendChartView,
} from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import { TrendValueUnit } from '#screens/catalogue/salesTrend/trendMeasure.ts';
import { TrendChart } from './TrendChart.tsx';

const VIEW: TrendChartView = {
  valueUnit: TrendValueUnit.PERCENT,
  series: [
    { seriesId: 'series0', label: 'フリマ A', currency: 'JPY', seriesColor: 'red' },
    { seriesId: 'series1', label: 'フリマ B', currency: 'JPY', seriesColor: 'blue' },
  ],
  chartSpans: [
    {
      spanAxisLabel: '1月',
      spanRangeText: '2026/01',
      valuesBySeriesId: { series0: 40, series1: 20 },
    },
    {
      spanAxisLabel: '2月',
      spanRangeText: '2026/02',
      valuesBySeriesId: { series0: null, series1: null },
    },
    {
      spanAxisLabel: '3月',
      spanRangeText: '2026/03',
      valuesBySeriesId: { series0: 30, series1: 10 },
    },
  ],
  chartKind: TrendChartKind.LINES,
  hasLargeDots: true,
  hasNegativeValue: false,
  valueAxis: { ticks: [0, 20, 40], domain: [0, 40] },
  emptyText: null,
};

test('the span under the pointer tells the value of every series, also when there is none', async () => {
  draw(
    <div style={{ width: 500 }}>
      <TrendChart view={VIEW} ariaLabel="利益率の推移" className="h-64" />
    </div>,
  );
  const chart = page.getByRole('img', { name: '利益率の推移' });
  await expect.element(page.getByText('2月')).toBeVisible();
  // Half way between the value axis and the right edge.
  await chart.hover({ position: { x: 274, y: 100 } });
  await expect.element(page.getByText('2026/02')).toBeVisible();
  expect(page.getByText('—').elements()).toHaveLength(2);
});
