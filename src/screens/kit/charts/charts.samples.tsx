import { TrendInterval } from '#screens/catalogue/accountingEnums.ts';
import {
  describeSalesTrendChart,
  type SalesTrend,
  type SalesTrendPoint,
  TrendPlatformScopeKind,
} from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import { TrendMeasure, trendMeasureChoiceOf } from '#screens/catalogue/salesTrend/trendMeasure.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { TrendChart } from './TrendChart.tsx';

export const samples = declareScreenSamples('charts', '推移のグラフ', [
  sampleScene(StandardSampleScene.EMPTY, '明細なし', () => (
    <Trend trend={trendOf({ months: 0 })} measure={TrendMeasure.GROSS} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '月ごとの売上', () => (
    <div className="grid gap-4 @wide/screen:grid-cols-2">
      <Trend trend={trendOf({ months: 12 })} measure={TrendMeasure.GROSS} />
      <Trend
        trend={trendOf({ months: 12, platformCodes: PLATFORMS.map((one) => one.platformCode) })}
        measure={TrendMeasure.NET}
      />
      <Trend trend={trendOf({ months: 12 })} measure={TrendMeasure.PROFIT_MARGIN} />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '赤字・多くの通貨・長い期間', () => (
    <div className="grid gap-4 @wide/screen:grid-cols-2">
      <Trend
        trend={trendOf({ months: 12, cost: 70_000, platformCodes: ['MERCARI', 'RAKUMA'] })}
        measure={TrendMeasure.NET}
      />
      <Trend
        trend={trendOf({ months: 6, currencies: ['JPY', 'USD', 'EUR', 'GBP', 'AUD'] })}
        measure={TrendMeasure.GROSS}
      />
      <Trend
        trend={trendOf({ months: 48, platformCodes: ['MERCARI', 'RAKUMA', 'YAHOO_FURIMA'] })}
        measure={TrendMeasure.PROFIT_MARGIN}
      />
    </div>
  )),
]);

const PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション' },
  { platformCode: 'YAHOO_FURIMA', platformName: 'Yahoo!フリマ' },
];

function Trend({ trend, measure }: { readonly trend: SalesTrend; readonly measure: TrendMeasure }) {
  const scopeKind =
    trend.platformSeries.length > 0
      ? TrendPlatformScopeKind.EACH_PLATFORM
      : TrendPlatformScopeKind.TOTAL;
  const title = `${trendMeasureChoiceOf(measure).label}の推移`;
  return (
    <section className={`${surfaceClass} p-4`}>
      <h2 className="mb-3 text-sm font-semibold">{title}</h2>
      <TrendChart
        view={describeSalesTrendChart(trend, measure, scopeKind, PLATFORMS)}
        ariaLabel={title}
        className="h-64"
      />
    </section>
  );
}

function trendOf({
  months,
  cost = 9000,
  currencies = ['JPY'],
  platformCodes = [],
}: {
  readonly months: number;
  readonly cost?: number;
  readonly currencies?: readonly string[];
  readonly platformCodes?: readonly string[];
}): SalesTrend {
  const spans = Array.from({ length: months }, (_, month) => month);
  const pointsOf = (place: number) => spans.map((month) => pointOf(month + place * 5, cost));
  return {
    trendInterval: TrendInterval.MONTH,
    trendSpans: spans.map((month) => {
      const yearAndMonth = `${2022 + Math.floor(month / 12)}-${String((month % 12) + 1).padStart(2, '0')}`;
      return { startsOn: `${yearAndMonth}-01`, endsOn: `${yearAndMonth}-28` };
    }),
    currencySeries:
      months === 0
        ? []
        : currencies.map((currency, place) => ({ currency, points: pointsOf(place) })),
    platformSeries: platformCodes.map((platformCode, place) => ({
      platformCode,
      currency: 'JPY',
      points: pointsOf(place),
    })),
  };
}

/** Every seventh month nothing was sold. */
function pointOf(month: number, cost: number): SalesTrendPoint {
  const grossAmount = month % 7 === 3 ? 0 : Math.round(60_000 + 45_000 * Math.sin(month));
  return {
    settlementCount: month,
    grossAmount,
    feeAmount: grossAmount / 10,
    sellerShippingAmount: cost,
    optionFeeAmount: 0,
    donationAmount: 0,
    netAmount: grossAmount === 0 ? 0 : Math.round(grossAmount * 0.9) - cost,
  };
}
