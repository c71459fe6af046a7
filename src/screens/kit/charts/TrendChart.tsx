import { lazy, Suspense } from 'react';
import type { TrendChartView } from '#screens/catalogue/salesTrend/salesTrendChart.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useMediaCondition } from '#screens/kit/conditions/useMediaCondition.ts';

export type TrendChartInputs = {
  readonly view: TrendChartView;
  readonly ariaLabel: string;
  /** Gives the height. */
  readonly className?: string;
};

export function TrendChart({ view, ariaLabel, className }: TrendChartInputs) {
  const isMotionReduced = useMediaCondition('(prefers-reduced-motion: reduce)');
  if (view.emptyText !== null) {
    return (
      <p
        className={cn(
          'flex w-full items-center justify-center text-center text-xs text-ink-faint',
          className,
        )}
      >
        {view.emptyText}
      </p>
    );
  }
  return (
    <Suspense fallback={<div className={className} />}>
      <DrawnTrendChart
        view={view}
        ariaLabel={ariaLabel}
        className={className}
        isAnimated={!isMotionReduced}
      />
    </Suspense>
  );
}

// The chart library is large; it is loaded when the first chart is drawn.
const DrawnTrendChart = lazy(async () => {
  const [{ ChartContainer }, { trendChartBodyOf }] = await Promise.all([
    import('./ChartContainer.tsx'),
    import('./trendChartPieces.tsx'),
  ]);
  return {
    default: ({
      view,
      isAnimated,
      ...container
    }: TrendChartInputs & { readonly isAnimated: boolean }) => (
      <ChartContainer {...container}>{trendChartBodyOf(view, isAnimated)}</ChartContainer>
    ),
  };
});
