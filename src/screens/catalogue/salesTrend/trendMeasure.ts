export enum TrendMeasure {
  GROSS = 'GROSS',
  NET = 'NET',
  PROFIT_MARGIN = 'PROFIT_MARGIN',
  FEE = 'FEE',
  SELLER_SHIPPING = 'SELLER_SHIPPING',
  SETTLEMENT_COUNT = 'SETTLEMENT_COUNT',
}

export enum TrendValueUnit {
  CURRENCY_AMOUNT = 'CURRENCY_AMOUNT',
  PERCENT = 'PERCENT',
  COUNT = 'COUNT',
}

type TrendMeasureChoice = {
  readonly trendMeasure: TrendMeasure;
  readonly label: string;
  readonly valueUnit: TrendValueUnit;
};

const GROSS_CHOICE: TrendMeasureChoice = {
  trendMeasure: TrendMeasure.GROSS,
  label: '売上',
  valueUnit: TrendValueUnit.CURRENCY_AMOUNT,
};

export const TREND_MEASURE_CHOICES: readonly TrendMeasureChoice[] = [
  GROSS_CHOICE,
  {
    trendMeasure: TrendMeasure.NET,
    label: '利益',
    valueUnit: TrendValueUnit.CURRENCY_AMOUNT,
  },
  {
    trendMeasure: TrendMeasure.PROFIT_MARGIN,
    label: '利益率',
    valueUnit: TrendValueUnit.PERCENT,
  },
  {
    trendMeasure: TrendMeasure.FEE,
    label: '販売手数料',
    valueUnit: TrendValueUnit.CURRENCY_AMOUNT,
  },
  {
    trendMeasure: TrendMeasure.SELLER_SHIPPING,
    label: '送料',
    valueUnit: TrendValueUnit.CURRENCY_AMOUNT,
  },
  {
    trendMeasure: TrendMeasure.SETTLEMENT_COUNT,
    label: '件数',
    valueUnit: TrendValueUnit.COUNT,
  },
];

export function trendMeasureChoiceOf(measure: TrendMeasure): TrendMeasureChoice {
  return TREND_MEASURE_CHOICES.find((choice) => choice.trendMeasure === measure) ?? GROSS_CHOICE;
}

export function trendValueTextOf(
  unit: TrendValueUnit,
  value: number | null,
  currency: string,
): string {
  if (value === null) return '—';
  switch (unit) {
    case TrendValueUnit.PERCENT:
      return `${value}%`;
    case TrendValueUnit.COUNT:
      return `${value} 件`;
    case TrendValueUnit.CURRENCY_AMOUNT: {
      const sign = value < 0 ? '-' : '';
      const digits = groupedDigits(Math.abs(value));
      return currency === 'JPY' ? `${sign}¥${digits}` : `${currency} ${sign}${digits}`;
    }
  }
}

export function trendAxisValueTextOf(unit: TrendValueUnit, tick: number): string {
  if (unit === TrendValueUnit.PERCENT) return `${tick}%`;
  if (unit === TrendValueUnit.COUNT || Math.abs(tick) < 10_000) return groupedDigits(tick);
  return `${groupedDigits(tick / 10_000, { maximumFractionDigits: 2 })}万`;
}

function groupedDigits(value: number, options?: Intl.NumberFormatOptions): string {
  return value.toLocaleString('ja-JP', options);
}
