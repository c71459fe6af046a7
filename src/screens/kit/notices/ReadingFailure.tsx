import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import { ScreenNoticeLine } from './ScreenNoticeLine.tsx';

/** Stands where something could not be read. */
export function ReadingFailure({
  notice,
  onReread,
}: {
  readonly notice: CustomerNotice;
  readonly onReread: () => unknown;
}) {
  return (
    <div className="flex flex-col items-start gap-2">
      <ScreenNoticeLine notice={notice} textSize="reading" />
      <RereadButton form={RereadButtonForm.WORD_AND_MARK} onReread={onReread} />
    </div>
  );
}
