import {
  type NoticeFollowUp,
  NoticeFollowUpKind,
  shownNoticeFollowUpsOf,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import {
  isErrorNumberAppended,
  type NoticeTextPiece,
  noticeTextPiecesOf,
} from '#screens/catalogue/notices/noticeTextPolicy.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  buttonLinkClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { ErrorNumberMark } from './ErrorNumberMark.tsx';

type ScreenNoticeLineInputs = {
  readonly notice: CustomerNotice;
  /** `danger` for a failure, `warning` for what the seller should heed. */
  readonly tone?: 'danger' | 'warning';
  /** `reading` where the notice is the main content of its place. */
  readonly textSize?: 'supplement' | 'reading';
  /** The notice relays what a marketplace answered. */
  readonly isPlatformResponse?: boolean;
  readonly followUps?: readonly NoticeFollowUp[];
};

/** Shows a notice where it arose. */
export function ScreenNoticeLine({
  notice,
  tone = 'danger',
  textSize = 'supplement',
  isPlatformResponse = false,
  followUps,
}: ScreenNoticeLineInputs) {
  const shownFollowUps = shownNoticeFollowUpsOf(followUps);
  const line = (
    <p
      role="alert"
      className={cn(
        textSize === 'reading' ? 'text-sm leading-6' : 'text-xs',
        tone === 'danger' ? 'text-danger' : 'text-warning',
        isPlatformResponse && 'text-xs text-ink-soft',
      )}
    >
      <NoticeText notice={notice} />
    </p>
  );
  if (shownFollowUps.length === 0) return line;
  return (
    <div data-notice-with-follow-ups="" className="flex flex-col gap-2">
      {line}
      <div className="flex flex-wrap items-center gap-2">
        {shownFollowUps.map((followUp) => (
          <FollowUp key={followUp.label} followUp={followUp} />
        ))}
      </div>
    </div>
  );
}

/** The text with its link, and the error number once. */
export function NoticeText({ notice }: { readonly notice: CustomerNotice }) {
  return (
    <>
      <span className="whitespace-pre-line">
        {noticeTextPiecesOf(notice).map((piece, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same piece may stand twice in a text
          <NoticePiece key={position} {...piece} />
        ))}
      </span>
      {isErrorNumberAppended(notice) && (
        <>
          {/* A space, not a margin: it goes when the number begins a line. */}
          <span className="[word-spacing:0.25rem]"> </span>
          <ErrorNumberMark errorNumber={notice.errorNumber} />
        </>
      )}
    </>
  );
}

function NoticePiece({ text, isErrorNumber, screenPath }: NoticeTextPiece) {
  if (screenPath !== null) {
    return (
      <LinkConfirmingLeaving
        to={screenPath}
        className={cn('rounded-xs font-medium underline underline-offset-2', focusRingClass)}
      >
        {text}
      </LinkConfirmingLeaving>
    );
  }
  return isErrorNumber ? <span className="whitespace-nowrap">{text}</span> : text;
}

function FollowUp({ followUp }: { readonly followUp: NoticeFollowUp }) {
  switch (followUp.kind) {
    case NoticeFollowUpKind.SCREEN_LINK:
      return (
        <LinkConfirmingLeaving to={followUp.screenPath} className={buttonLinkClass}>
          {followUp.label}
        </LinkConfirmingLeaving>
      );
    case NoticeFollowUpKind.OPERATION:
      return (
        <button
          type="button"
          className={cn(buttonSecondaryClass, buttonSizeClass.small)}
          disabled={followUp.isInProgress === true}
          onClick={() => followUp.onPress()}
        >
          {followUp.label}
        </button>
      );
  }
}
