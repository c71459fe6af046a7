import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';

/** In the order in which a narrow frame names its notices. */
export enum FrameNoticePriority {
  SERVER_NOT_REACHED = 'SERVER_NOT_REACHED',
  MAIN_PC_STOPPED = 'MAIN_PC_STOPPED',
  MAIN_ROLE_LOST = 'MAIN_ROLE_LOST',
  PLATFORM_CHANGE = 'PLATFORM_CHANGE',
  ANNOUNCEMENT = 'ANNOUNCEMENT',
}

/** What one of the frame's notice bands tells. */
export type FrameNotice = {
  readonly priority: FrameNoticePriority;
  readonly tone: NoticeBandTone;
  readonly text: string;
  readonly alwaysShownSupplement?: string;
};

export type StackedNotice = FrameNotice & {
  /** The same for as long as the band is shown. */
  readonly bandIdentity: string;
  /** Null for a band without detail. */
  readonly openNotice: (() => void) | null;
};

/** Several bands would leave a narrow frame no room for its screen. */
export function isFrameNoticeStacked({
  noticeCount,
  isNarrowFrameWidth,
}: {
  readonly noticeCount: number;
  readonly isNarrowFrameWidth: boolean;
}): boolean {
  return isNarrowFrameWidth && noticeCount >= 2;
}

export function stackedNoticesInOrder(notices: readonly StackedNotice[]): readonly StackedNotice[] {
  return Object.values(FrameNoticePriority).flatMap((priority) =>
    notices.filter((notice) => notice.priority === priority),
  );
}

export function stackedSummaryTextOf([first, ...others]: readonly FrameNotice[]): string {
  if (!first) return '';
  return others.length === 0 ? first.text : `${first.text}（ほか ${others.length} 件）`;
}

export function stackedSummarySupplementOf([first]: readonly FrameNotice[]): string | null {
  return first?.alwaysShownSupplement ?? null;
}

/** The tone of the gravest notice. */
export function stackedToneOf(notices: readonly FrameNotice[]): NoticeBandTone {
  return (
    [NoticeBandTone.DANGER, NoticeBandTone.ATTENTION].find((tone) =>
      notices.some((notice) => notice.tone === tone),
    ) ?? NoticeBandTone.PLAIN
  );
}
