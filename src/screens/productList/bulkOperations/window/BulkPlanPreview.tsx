import type { ReactNode } from 'react';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { type BulkPlanPreviewReading, BulkPlanReadingKind } from './useBulkPlanPreview.ts';

/** Stands where the plan will stand, so that the window hardly moves while the seller types. */
export function BulkPlanPreview<Plan>({
  reading,
  children,
}: {
  readonly reading: BulkPlanPreviewReading<Plan>;
  readonly children: (plan: Plan) => ReactNode;
}) {
  switch (reading.kind) {
    case BulkPlanReadingKind.READING:
      return <BulkPlanNote>対象を確かめています…</BulkPlanNote>;
    case BulkPlanReadingKind.FAILED:
      return <ScreenNoticeLine notice={reading.notice} />;
    case BulkPlanReadingKind.READ:
      return reading.plan ? (
        children(reading.plan)
      ) : (
        <BulkPlanNote>対象の商品がありません。</BulkPlanNote>
      );
  }
}

function BulkPlanNote({ children }: { readonly children: string }) {
  return (
    <p role="status" className="min-h-24 text-sm text-ink-soft">
      {children}
    </p>
  );
}
