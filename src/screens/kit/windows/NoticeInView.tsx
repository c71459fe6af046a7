import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ShownInView } from './ShownInView.tsx';

/** What came of a press in a long window. Each new text comes into view anew. */
export function NoticeInView({ notice }: { readonly notice: CustomerNotice | null | undefined }) {
  return (
    notice && (
      <ShownInView key={notice.text}>
        <ScreenNoticeLine notice={notice} />
      </ShownInView>
    )
  );
}
