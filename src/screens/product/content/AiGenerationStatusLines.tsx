import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';

/** What the AI does for the products that the seller has just posted. */
export function AiGenerationStatusLines({
  progress,
  notices,
}: {
  readonly progress: { readonly generatedCount: number; readonly productCount: number } | null;
  readonly notices: readonly CustomerNotice[];
}) {
  if (!progress && notices.length === 0) return null;
  return (
    <div className="flex flex-col gap-1">
      {progress && (
        <p role="status" className="text-sm text-ink-soft">
          AI で商品名と説明を作っています（{progress.generatedCount} / {progress.productCount}）
        </p>
      )}
      {notices.map((notice) => (
        <ScreenNoticeLine key={notice.text} notice={notice} tone="warning" />
      ))}
    </div>
  );
}
