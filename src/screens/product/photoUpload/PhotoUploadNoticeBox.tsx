import { isErrorNumberAppended } from '#screens/catalogue/notices/noticeTextPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ErrorNumberMark } from '#screens/kit/notices/ErrorNumberMark.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';

export function PhotoUploadNoticeBox({
  notices,
  isTouchScreen,
}: {
  readonly notices: readonly CustomerNotice[];
  readonly isTouchScreen: boolean;
}) {
  if (notices.length === 0) return null;
  return (
    <div className="flex flex-col gap-2 rounded-xl border border-warning-line bg-warning-ground p-3">
      {notices.map((notice) =>
        isTouchScreen ? (
          <div key={notice.text} role="alert" className="flex flex-col text-xs text-warning">
            <span className="whitespace-pre-line">{notice.text}</span>
            {isErrorNumberAppended(notice) && <ErrorNumberMark errorNumber={notice.errorNumber} />}
          </div>
        ) : (
          <ScreenNoticeLine key={notice.text} notice={notice} tone="warning" />
        ),
      )}
    </div>
  );
}
