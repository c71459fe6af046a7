import type { ReactElement } from 'react';
import {
  Bar,
  BarChart,
  CartesianGrid,
  Line,
  LineChart,
  ReferenceLine,
  type TooltipContentProps,
  XAxis,
  YAxis,
} from 'recharts';
import {
  lineDotRadiusOf,
  TrendChartKind,
  type TrendChartSeries,
  type TrendChartView,
} from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import {
  trendAxisValueTextOf,
  trendValueTextOf,
} from '#screens/catalogue/salesTrend/trendMeasure.ts';
import {
  ChartLegend,
  ChartLegendContent,
  ChartTooltip,
  ChartTooltipContent,
} from './ChartContainer.tsx';

// The library looks at the elements inside a chart themselves, so these are functions, not components.

export function trendChartBodyOf(view: TrendChartView, isAnimated: boolean): ReactElement {
  // Each draws its own cursor: a line, or a band over the span.
  const Chart = view.chartKind === TrendChartKind.LINES ? LineChart : BarChart;
  return (
    <Chart
      data={view.chartSpans.map(({ spanAxisLabel, spanRangeText, valuesBySeriesId }) => ({
        ...valuesBySeriesId,
        spanAxisLabel,
        spanRangeText,
      }))}
      stackOffset={stackOffsetOf(view)}
      // On each side of a span's bars: a quarter of its width between two spans.
      barCategoryGap="12.5%"
      barGap={2}
      margin={{ top: 8, right: 8, bottom: 0, left: 0 }}
      // The chart is one picture; nothing in it takes the focus.
      accessibilityLayer={false}
    >
      <CartesianGrid vertical={false} />
      <XAxis
        dataKey="spanAxisLabel"
        // Points stand in the middle of their span, as bars do.
        scale="band"
        tickLine={false}
        axisLine={false}
        tickMargin={8}
        minTickGap={16}
        interval="equidistantPreserveEnd"
      />
      {valueAxisOf(view)}
      {view.hasNegativeValue && <ReferenceLine y={0} />}
      <ChartTooltip
        cursor={tooltipCursorOf(view)}
        content={(hovered) => tooltipContentOf(view, hovered)}
        // A span without a value has its line too.
        filterNull={false}
        isAnimationActive={isAnimated}
      />
      {view.series.length > 1 && (
        <ChartLegend
          content={
            <ChartLegendContent
              items={view.series.map(({ seriesColor, label }) => ({ color: seriesColor, label }))}
            />
          }
        />
      )}
      {view.series.map((series) => seriesMarkOf(series, view, isAnimated))}
    </Chart>
  );
}

export function seriesMarkOf(
  { seriesId, label, seriesColor }: TrendChartSeries,
  { chartKind, hasLargeDots }: TrendChartView,
  isAnimated: boolean,
): ReactElement {
  const shared = { dataKey: seriesId, name: label, isAnimationActive: isAnimated };
  switch (chartKind) {
    case TrendChartKind.LINES:
      return (
        <Line
          key={seriesId}
          {...shared}
          type="linear"
          stroke={seriesColor}
          strokeWidth={2}
          dot={{ r: lineDotRadiusOf(hasLargeDots), fill: seriesColor, strokeWidth: 0 }}
          activeDot={{ r: 4 }}
          connectNulls={false}
        />
      );
    case TrendChartKind.STACKED_BARS:
      return (
        <Bar
          key={seriesId}
          {...shared}
          fill={seriesColor}
          maxBarSize={28}
          stackId="trend-stack"
          stroke="var(--color-white)"
          strokeWidth={1}
        />
      );
    case TrendChartKind.BARS:
    case TrendChartKind.GROUPED_BARS:
      return (
        <Bar key={seriesId} {...shared} fill={seriesColor} maxBarSize={28} radius={[2, 2, 0, 0]} />
      );
  }
}

/** Stacked bars grow from zero up and from zero down. */
export function stackOffsetOf({ chartKind }: TrendChartView): 'sign' | 'none' {
  return chartKind === TrendChartKind.STACKED_BARS ? 'sign' : 'none';
}

export function tooltipCursorOf({ chartKind }: TrendChartView) {
  return chartKind === TrendChartKind.LINES
    ? { stroke: 'var(--color-line-strong)' }
    : { fill: 'var(--color-line)', fillOpacity: 0.5, stroke: 'none' };
}

export function valueAxisOf({ valueAxis, valueUnit }: TrendChartView): ReactElement {
  return (
    <YAxis
      width={56}
      tickLine={false}
      axisLine={false}
      ticks={[...valueAxis.ticks]}
      domain={[...valueAxis.domain]}
      interval={0}
      tickFormatter={(tick: number) => trendAxisValueTextOf(valueUnit, tick)}
    />
  );
}

function tooltipContentOf(
  { chartSpans, series, valueUnit }: TrendChartView,
  { active, activeIndex }: Pick<TooltipContentProps, 'active' | 'activeIndex'>,
): ReactElement | null {
  const span = chartSpans[Number(activeIndex)];
  if (!span) return null;
  return (
    <ChartTooltipContent
      isActive={active}
      title={span.spanRangeText}
      lines={series.map(({ seriesId, seriesColor, label, currency }) => ({
        color: seriesColor,
        label,
        valueText: trendValueTextOf(valueUnit, span.valuesBySeriesId[seriesId] ?? null, currency),
      }))}
    />
  );
}
