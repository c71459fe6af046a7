import type { ScreenOutcome } from '#screens/catalogue/notifications/screenOutcome.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';

export function OutcomeLine({ outcome }: { readonly outcome: ScreenOutcome }) {
  return outcome.isDone ? (
    <p role="status" className="text-xs text-success">
      {outcome.text}
    </p>
  ) : (
    <ScreenNoticeLine notice={outcome.notice} />
  );
}
