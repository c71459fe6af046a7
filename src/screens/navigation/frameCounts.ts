/** What the frame counts on its lines and tabs. */
export enum FrameCountKind {
  UNRESOLVED_NOTIFICATIONS = 'UNRESOLVED_NOTIFICATIONS',
  SALE_ATTENTIONS = 'SALE_ATTENTIONS',
  UNREAD_PLATFORM_MESSAGES = 'UNREAD_PLATFORM_MESSAGES',
}

/** Null until read. */
export type FrameCounts = {
  /** Only what waits for the seller. */
  readonly unresolvedNotificationCount: number | null;
  /** Something that the seller has not read, and that asks for nothing. */
  readonly hasNews: boolean;
  readonly saleAttentionCount: number | null;
  readonly unreadPlatformMessageCount: number | null;
};

export const NO_FRAME_COUNTS: FrameCounts = {
  unresolvedNotificationCount: null,
  hasNews: false,
  saleAttentionCount: null,
  unreadPlatformMessageCount: null,
};

/** The largest count that a mark writes out. */
export const MAX_SHOWN_COUNT = 99;

export function countOfKind(kind: FrameCountKind, counts: FrameCounts): number | null {
  switch (kind) {
    case FrameCountKind.UNRESOLVED_NOTIFICATIONS:
      return counts.unresolvedNotificationCount;
    case FrameCountKind.SALE_ATTENTIONS:
      return counts.saleAttentionCount;
    case FrameCountKind.UNREAD_PLATFORM_MESSAGES:
      return counts.unreadPlatformMessageCount;
  }
}

/** Null when there is nothing to mark. */
export function countMarkTextOf(count: number | null): string | null {
  if (count === null || count <= 0) return null;
  return count > MAX_SHOWN_COUNT ? `${MAX_SHOWN_COUNT}+` : String(count);
}

/** Good news gets a quiet mark, where nothing is to be counted. */
export function isNewsMarked(kind: FrameCountKind, counts: FrameCounts): boolean {
  return (
    kind === FrameCountKind.UNRESOLVED_NOTIFICATIONS &&
    counts.hasNews &&
    countMarkTextOf(countOfKind(kind, counts)) === null
  );
}

export const NEWS_MARK_TEXT = '新着の通知があります';

export function spokenCountTextOf(kind: FrameCountKind, count: number): string {
  return `${SPOKEN_NAME_OF_KIND[kind]} ${count} 件`;
}

/** Of the counts, a title switch shows only that of the sales. */
export function titleSwitchCountKindOf(
  kind: FrameCountKind | undefined,
): FrameCountKind | undefined {
  return kind === FrameCountKind.SALE_ATTENTIONS ? kind : undefined;
}

/** The opened screen's own path. The counts are read again when it changes. */
export function countRereadingScreenPathOf(path: string): string {
  return path.split('/').slice(0, 3).join('/');
}

const SPOKEN_NAME_OF_KIND: Readonly<Record<FrameCountKind, string>> = {
  [FrameCountKind.UNRESOLVED_NOTIFICATIONS]: '未解消の通知',
  [FrameCountKind.SALE_ATTENTIONS]: '対応が必要な売却',
  [FrameCountKind.UNREAD_PLATFORM_MESSAGES]: '未読のメッセージ',
};
