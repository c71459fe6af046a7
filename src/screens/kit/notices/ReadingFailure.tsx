import { useCallback } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import {
  REREADING_AFTER_FAILURE_MILLISECONDS,
  useRepeatedReread,
} from '#screens/navigation/rereads/useRepeatedReread.ts';
import { ReadingNoticeLine } from './ReadingNoticeLine.tsx';

/** Stands where something could not be read, and has it read again until it can be. */
export function ReadingFailure({
  notice,
  onReread,
}: {
  readonly notice: CustomerNotice;
  readonly onReread: () => unknown;
}) {
  const latestReread = useLatestValue(onReread);
  const reread = useCallback(async () => void (await latestReread.current()), [latestReread]);
  useRepeatedReread(reread, REREADING_AFTER_FAILURE_MILLISECONDS);
  return (
    <div className="flex flex-col items-start gap-2">
      <ReadingNoticeLine notice={notice} />
      <RereadButton form={RereadButtonForm.WORD_AND_MARK} onReread={onReread} />
    </div>
  );
}
