import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';

/** Why an operation of the heading band failed. In a row that wraps, it has the last line for itself. */
export function HeadingBandNotice({ notice }: { readonly notice: CustomerNotice | null }) {
  return (
    notice && (
      <div className="order-last basis-full">
        <ScreenNoticeLine notice={notice} />
      </div>
    )
  );
}
