import { ChevronDownIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import {
  TREND_INTERVAL_CHOICES,
  type TrendViewing,
} from '#screens/catalogue/accounting/salesTrend.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import {
  describeSalesTrendChart,
  SALES_TREND_HINT_TEXT,
  TrendPlatformScopeKind,
} from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import {
  TREND_MEASURE_CHOICES,
  TrendMeasure,
  trendMeasureChoiceOf,
} from '#screens/catalogue/salesTrend/trendMeasure.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { TrendChart } from '#screens/kit/charts/TrendChart.tsx';
import { UnseenSelect } from '#screens/kit/choiceFields/UnseenSelect.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import type { useSalesTrend } from './useSalesTrend.ts';

export function SalesTrendSection({
  salesTrend: { chooseTrendInterval, notice, reread, trend, trendInterval },
  platformsForNaming,
}: {
  readonly salesTrend: ReturnType<typeof useSalesTrend>;
  readonly platformsForNaming: readonly NamedPlatform[];
}) {
  const [viewing, setViewing] = useState<TrendViewing>({
    trendMeasure: TrendMeasure.GROSS,
    platformScopeKind: TrendPlatformScopeKind.TOTAL,
  });
  const { platformScopeKind, trendMeasure } = viewing;
  const title = `${trendMeasureChoiceOf(trendMeasure).label}の推移`;
  return (
    <section aria-label={title} className={cn(surfaceClass, 'flex flex-col gap-3 p-4')}>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="flex grow items-center gap-1">
          <h2 className="relative flex items-center gap-1 rounded-md text-sm font-semibold has-focus-visible:ring-2 has-focus-visible:ring-accent has-focus-visible:ring-offset-2">
            {title}
            <ChevronDownIcon aria-hidden="true" className="size-4 text-mark" />
            <UnseenSelect
              accessibleName="見るもの"
              value={trendMeasure}
              choices={TREND_MEASURE_CHOICES.map((choice) => ({
                value: choice.trendMeasure,
                label: choice.label,
              }))}
              onChoose={(measure) => setViewing({ ...viewing, trendMeasure: measure })}
              className="inset-0 cursor-pointer"
            />
          </h2>
          <InfoHint label="売上の推移">{SALES_TREND_HINT_TEXT}</InfoHint>
        </div>
        <div className="flex flex-wrap gap-2">
          <ToggleGroup groupLabel="区切り">
            {TREND_INTERVAL_CHOICES.map((choice) => (
              <Toggle
                key={choice.trendInterval}
                label={choice.label}
                isPressed={choice.trendInterval === trendInterval}
                onPress={() => chooseTrendInterval(choice.trendInterval)}
              />
            ))}
          </ToggleGroup>
          <ToggleGroup groupLabel="合計とフリマごと">
            {PLATFORM_SCOPE_CHOICES.map((choice) => (
              <Toggle
                key={choice.kind}
                label={choice.label}
                isPressed={choice.kind === platformScopeKind}
                onPress={() => setViewing({ ...viewing, platformScopeKind: choice.kind })}
              />
            ))}
          </ToggleGroup>
        </div>
      </div>
      {notice && <ReadingFailure notice={notice} onReread={reread} />}
      {trend && (
        <TrendChart
          view={describeSalesTrendChart(trend, trendMeasure, platformScopeKind, platformsForNaming)}
          ariaLabel={title}
          className={CHART_HEIGHT_CLASS}
        />
      )}
      {!trend && !notice && (
        <p
          role="status"
          className={cn(
            CHART_HEIGHT_CLASS,
            'flex items-center justify-center text-sm text-ink-faint',
          )}
        >
          推移を読み込み中…
        </p>
      )}
    </section>
  );
}

const CHART_HEIGHT_CLASS = 'h-60';

const PLATFORM_SCOPE_CHOICES = [
  { kind: TrendPlatformScopeKind.TOTAL, label: '合計' },
  { kind: TrendPlatformScopeKind.EACH_PLATFORM, label: 'フリマごと' },
] as const;

function ToggleGroup({
  groupLabel,
  children,
}: {
  readonly groupLabel: string;
  readonly children: ReactNode;
}) {
  return (
    <fieldset aria-label={groupLabel} className="flex gap-0.5 rounded-lg bg-fill p-0.5">
      {children}
    </fieldset>
  );
}

function Toggle({
  label,
  isPressed,
  onPress,
}: {
  readonly label: string;
  readonly isPressed: boolean;
  readonly onPress: () => void;
}) {
  return (
    <button
      type="button"
      aria-pressed={isPressed}
      onClick={onPress}
      className={cn(
        'rounded-md px-3 py-1 text-xs text-ink-soft transition-colors duration-100 hover:text-ink aria-pressed:bg-white aria-pressed:font-semibold aria-pressed:text-ink aria-pressed:shadow-sm pointer-coarse:min-h-11',
        focusRingClass,
      )}
    >
      {label}
    </button>
  );
}
