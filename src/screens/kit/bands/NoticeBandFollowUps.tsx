import {
  type NoticeFollowUp,
  NoticeFollowUpKind,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';

/** What the seller can do about the notice of a band. */
export function NoticeBandFollowUps({
  followUps,
}: {
  readonly followUps: readonly NoticeFollowUp[];
}) {
  if (followUps.length === 0) return null;
  const primary = followUps.find((followUp) => followUp.kind === NoticeFollowUpKind.OPERATION);
  return (
    <span className="ml-auto flex w-full flex-wrap items-center justify-end gap-x-3 gap-y-2 pt-1 @placement:w-auto @placement:pt-0">
      {followUps.map((followUp) => (
        <FollowUp key={followUp.label} followUp={followUp} isPrimary={followUp === primary} />
      ))}
    </span>
  );
}

function FollowUp({
  followUp,
  isPrimary,
}: {
  readonly followUp: NoticeFollowUp;
  readonly isPrimary: boolean;
}) {
  switch (followUp.kind) {
    case NoticeFollowUpKind.SCREEN_LINK:
      return (
        <LinkConfirmingLeaving
          to={followUp.screenPath}
          data-notice-follow-up="link"
          data-touch-hit-area=""
          className={cn('rounded-xs text-sm underline underline-offset-2', focusRingClass)}
        >
          {followUp.label}
        </LinkConfirmingLeaving>
      );
    case NoticeFollowUpKind.OPERATION:
      return (
        <button
          type="button"
          data-notice-follow-up={isPrimary ? 'primary' : 'secondary'}
          disabled={followUp.isInProgress === true}
          onClick={() => followUp.onPress()}
          className={cn(
            isPrimary ? buttonPrimaryClass : buttonSecondaryClass,
            buttonSizeClass.small,
          )}
        >
          {followUp.label}
        </button>
      );
  }
}
