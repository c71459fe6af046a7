export type TrendValueAxis = {
  /** Ascending and evenly spaced; 0 is always among them. */
  readonly ticks: readonly number[];
  readonly domain: readonly [number, number];
};

type SpanValue = number | null;

/** How high and how low the bars of each span reach when they are stacked by sign. */
export function stackedSpanTotalsOf(series: readonly (readonly SpanValue[])[]): readonly number[] {
  const spanCount = Math.max(0, ...series.map((values) => values.length));
  return Array.from({ length: spanCount }, (_, span) => {
    const values = series.map((seriesValues) => seriesValues[span] ?? 0);
    return [sumOf(values.filter((value) => value > 0)), sumOf(values.filter((value) => value < 0))];
  }).flat();
}

/** Takes the lowest and the highest value to show; null when there is none. */
export function trendAxisScaleOf(lowest: SpanValue, highest: SpanValue): TrendValueAxis {
  const low = Math.min(0, lowest ?? 0);
  const reachedHigh = Math.max(0, highest ?? 0);
  const high = reachedHigh === low ? low + 1 : reachedHigh;
  const step =
    STEPS.find((one) => Math.ceil(high / one) - Math.floor(low / one) <= MAX_INTERVALS) ??
    LAST_STEP;
  const firstMultiple = Math.floor(low / step);
  const lastMultiple = Math.ceil(high / step);
  return {
    ticks: Array.from(
      { length: lastMultiple - firstMultiple + 1 },
      (_, index) => (firstMultiple + index) * step,
    ),
    domain: [firstMultiple * step, lastMultiple * step],
  };
}

const MAX_INTERVALS = 5;
const LAST_STEP = 5e15;

/** 1, 2, 5, 10, 20, 25, 50, 100 and so on. */
const STEPS = Array.from({ length: 16 }, (_, exponent) =>
  [1, 2, 2.5, 5].map((digit) => digit * 10 ** exponent),
)
  .flat()
  .filter(Number.isInteger);

function sumOf(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0);
}
