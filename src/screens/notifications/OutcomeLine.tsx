import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { ScreenOutcome } from './screenOutcome.ts';

export function OutcomeLine({ outcome }: { readonly outcome: ScreenOutcome }) {
  return outcome.isDone ? (
    <p role="status" className="text-xs text-success">
      {outcome.text}
    </p>
  ) : (
    <ScreenNoticeLine notice={outcome.notice} />
  );
}
