import { useCallback } from 'react';
import { NoticeBandEdge, NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { NoticeLineToneIcon } from '#screens/kit/bands/NoticeBand.tsx';
import { noticeBandClassOf } from '#screens/kit/bands/noticeBandClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { RereadButton, RereadButtonForm } from '#screens/kit/operations/RereadButton.tsx';
import {
  REREADING_AFTER_FAILURE_MILLISECONDS,
  useRepeatedReread,
} from '#screens/navigation/rereads/useRepeatedReread.ts';
import { useIsToldByFrame } from './ReadingNoticeLine.tsx';
import { ScreenNoticeLine } from './ScreenNoticeLine.tsx';

/** Stands where something could not be read, and has it read again until it can be. */
export function ReadingFailure({
  notice,
  onReread,
}: {
  readonly notice: CustomerNotice;
  readonly onReread: () => unknown;
}) {
  const isToldByFrame = useIsToldByFrame(notice);
  const latestReread = useLatestValue(onReread);
  const reread = useCallback(async () => void (await latestReread.current()), [latestReread]);
  useRepeatedReread(reread, REREADING_AFTER_FAILURE_MILLISECONDS);
  return (
    <div
      className={cn(
        !isToldByFrame && noticeBandClassOf(NoticeBandTone.DANGER, NoticeBandEdge.BOXED),
      )}
    >
      <div
        className={cn('flex flex-wrap items-center gap-x-4 gap-y-2', !isToldByFrame && 'px-3 py-2')}
      >
        {!isToldByFrame && (
          <div className="flex min-w-0 flex-1 basis-64 gap-2">
            <span className="pt-0.5">
              <NoticeLineToneIcon tone={NoticeBandTone.DANGER} />
            </span>
            <ScreenNoticeLine notice={notice} textSize="reading" />
          </div>
        )}
        <RereadButton
          form={RereadButtonForm.WORD_AND_MARK}
          onReread={onReread}
          className={cn(!isToldByFrame && 'ml-auto')}
        />
      </div>
    </div>
  );
}
