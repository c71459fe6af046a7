export enum NoticeFollowUpKind {
  SCREEN_LINK = 'screen-link',
  OPERATION = 'operation',
}

/** What the seller can do about a notice. The labels under one notice differ. */
export type NoticeFollowUp =
  | {
      readonly kind: NoticeFollowUpKind.SCREEN_LINK;
      readonly label: string;
      readonly screenPath: string;
    }
  | {
      readonly kind: NoticeFollowUpKind.OPERATION;
      readonly label: string;
      readonly onPress: () => void;
      readonly isInProgress?: boolean;
    };

export const MAX_NOTICE_FOLLOW_UPS = 2;

export function shownNoticeFollowUpsOf(
  followUps: readonly NoticeFollowUp[] = [],
): readonly NoticeFollowUp[] {
  return followUps.slice(0, MAX_NOTICE_FOLLOW_UPS);
}
