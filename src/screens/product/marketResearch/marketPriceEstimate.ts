export type SoldPrice = {
  readonly price: number;
  readonly soldAt: Date | null;
};

/** In whole yen. */
export type MarketPriceEstimate = {
  readonly marketPrice: number;
  readonly medianPrice: number;
  readonly lowerPrice: number;
  readonly upperPrice: number;
  readonly soldPriceCount: number;
  /** Prices so far off that they hardly count. */
  readonly lightenedOutlierCount: number;
};

type WeightedValue = { readonly value: number; readonly weight: number };

const DAY_MILLISECONDS = 86_400_000;
const HALF_LIFE_DAYS = 30;
const LEAST_PRICE_COUNT = 4;
/** Makes the median absolute deviation comparable with a standard deviation. */
const DEVIATION_SCALE = 1.4826;
/** Tukey's biweight: a price further off than this many deviations doesn't count at all. */
const BIWEIGHT_REACH = 4.685;
const MAXIMUM_PASSES = 5;
const SETTLED_DIFFERENCE_YEN = 0.5;
const OUTLIER_WEIGHT = 0.1;

/**
 * What a similar item should sell for: recent sales count more, prices far off count less. Null without
 * a usable price.
 */
export function estimateMarketPrice(
  soldPrices: readonly SoldPrice[],
  now: Date,
): MarketPriceEstimate | null {
  const usablePrices = soldPrices.filter(({ price }) => Number.isFinite(price) && price > 0);
  if (usablePrices.length === 0) return null;
  const weighedPrices = lightenOutliers(weighByTime(usablePrices, now));
  const quantileOf = (share: number) => Math.round(weightedQuantileOf(weighedPrices, share));
  return {
    marketPrice: Math.round(weightedMeanOf(weighedPrices)),
    medianPrice: quantileOf(0.5),
    lowerPrice: quantileOf(0.25),
    upperPrice: quantileOf(0.75),
    soldPriceCount: weighedPrices.length,
    lightenedOutlierCount: weighedPrices.filter((one) => one.robustWeight < OUTLIER_WEIGHT).length,
  };
}

export function isFewSoldPricesEstimate(soldPriceCount: number): boolean {
  return soldPriceCount < LEAST_PRICE_COUNT;
}

/** A sale without a time counts as much as a middling one. */
function weighByTime(soldPrices: readonly SoldPrice[], now: Date): readonly WeightedValue[] {
  const weightOf = ({ soldAt }: SoldPrice): number | null => {
    const soldTime = soldAt?.getTime() ?? Number.NaN;
    if (!(soldTime > 0)) return null;
    const ageInDays = Math.max(0, (now.getTime() - soldTime) / DAY_MILLISECONDS);
    return 0.5 ** (ageInDays / HALF_LIFE_DAYS);
  };
  const weighedPrices = soldPrices.map((soldPrice) => ({
    value: soldPrice.price,
    weight: weightOf(soldPrice),
  }));
  const knownWeights = weighedPrices.flatMap(({ weight }) => weight ?? []);
  const middlingWeight = knownWeights.length > 0 ? medianOf(knownWeights) : 1;
  return weighedPrices.map(({ value, weight }) => ({ value, weight: weight ?? middlingWeight }));
}

function lightenOutliers(
  prices: readonly WeightedValue[],
): readonly (WeightedValue & { readonly robustWeight: number })[] {
  const unlightened = prices.map((price) => ({ ...price, robustWeight: 1 }));
  const centre = weightedQuantileOf(prices, 0.5);
  const deviations = prices.map(({ value, weight }) => ({
    value: Math.abs(value - centre),
    weight,
  }));
  const deviation =
    DEVIATION_SCALE * weightedQuantileOf(deviations, 0.5) || standardDeviationOf(prices);
  if (isFewSoldPricesEstimate(prices.length) || deviation === 0) return unlightened;

  let location = centre;
  let lightened = unlightened;
  for (let pass = 1; pass <= MAXIMUM_PASSES; pass += 1) {
    const previousLocation = location;
    lightened = prices.map(({ value, weight }) => {
      const distance = (value - previousLocation) / (BIWEIGHT_REACH * deviation);
      const robustWeight = Math.abs(distance) < 1 ? (1 - distance ** 2) ** 2 : 0;
      return { value, weight: weight * robustWeight, robustWeight };
    });
    if (lightened.every(({ weight }) => weight === 0)) return unlightened;
    location = weightedMeanOf(lightened);
    if (Math.abs(location - previousLocation) < SETTLED_DIFFERENCE_YEN) break;
  }
  return lightened;
}

/** Between two values it lies in proportion to the weights on both sides. */
function weightedQuantileOf(values: readonly WeightedValue[], share: number): number {
  const sorted = values
    .filter(({ weight }) => weight > 0)
    .toSorted((one, other) => one.value - other.value);
  const wanted = share * totalOf(sorted.map(({ weight }) => weight));
  let weightBefore = 0;
  let previous: { readonly value: number; readonly position: number } | null = null;
  for (const { value, weight } of sorted) {
    const position = weightBefore + weight / 2;
    if (position >= wanted) {
      if (!previous) return value;
      const part = (wanted - previous.position) / (position - previous.position);
      return previous.value + (value - previous.value) * part;
    }
    weightBefore += weight;
    previous = { value, position };
  }
  return previous?.value ?? 0;
}

function weightedMeanOf(values: readonly WeightedValue[]): number {
  const total = totalOf(values.map(({ value, weight }) => value * weight));
  return total / totalOf(values.map(({ weight }) => weight));
}

function standardDeviationOf(values: readonly WeightedValue[]): number {
  const mean = weightedMeanOf(values);
  return Math.sqrt(
    weightedMeanOf(values.map(({ value, weight }) => ({ value: (value - mean) ** 2, weight }))),
  );
}

function medianOf(values: readonly number[]): number {
  return weightedQuantileOf(
    values.map((value) => ({ value, weight: 1 })),
    0.5,
  );
}

function totalOf(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
