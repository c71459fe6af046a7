import * as z from 'zod/mini';
import type { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { idText, listOf, type RecordOf, record, time } from '#shared/serverClient/serverRecords.ts';

/** In the server's words. */
export enum AnnouncementKind {
  MAINTENANCE = 'maintenance',
  FEATURE = 'feature',
  TUTORIAL = 'tutorial',
  GENERAL_NOTICE = 'info',
}

export const ANNOUNCEMENT_KIND_LABEL: Readonly<Record<AnnouncementKind, string>> = {
  [AnnouncementKind.MAINTENANCE]: 'メンテナンス',
  [AnnouncementKind.FEATURE]: '新機能',
  [AnnouncementKind.TUTORIAL]: '使い方',
  [AnnouncementKind.GENERAL_NOTICE]: 'お知らせ',
};

/** An empty text is a part that the page doesn't have. */
const announcementPage = record({
  title: z.string(),
  body: z.string(),
  imageUrl: z.string(),
  linkLabel: z.string(),
  linkUrl: z.string(),
});

/** What Selvio's operator tells all sellers. */
export const announcement = record(
  {
    announcementId: idText,
    kind: z.enum(AnnouncementKind),
    title: z.string(),
    /** Higher comes first. */
    priority: z.int(),
    pages: listOf(announcementPage),
  },
  { announcementId: 'id' },
);

export const announcementSchedule = record(
  {
    startsAt: z.nullable(time),
    endsAt: z.nullable(time),
    /** Both versions included. An empty text is no bound. */
    minimumAppVersion: z.string(),
    maximumAppVersion: z.string(),
  },
  { minimumAppVersion: 'min_app_version', maximumAppVersion: 'max_app_version' },
);

export type AnnouncementPage = RecordOf<typeof announcementPage>;
export type AnnouncementSchedule = RecordOf<typeof announcementSchedule>;
export type Announcement = Omit<RecordOf<typeof announcement>, 'pages'> & {
  readonly pages: readonly [AnnouncementPage, ...AnnouncementPage[]];
  /** Null from the server, which sends only what is in force. */
  readonly schedule: AnnouncementSchedule | null;
};

export enum AnnouncementSource {
  SERVER = 'SERVER',
  /** A file that is served also while the server itself is not. */
  FALLBACK = 'FALLBACK',
  NONE = 'NONE',
  SERVER_ANSWER_MISMATCHED = 'SERVER_ANSWER_MISMATCHED',
}

export type AnnouncementReading =
  | {
      readonly source: AnnouncementSource.SERVER | AnnouncementSource.FALLBACK;
      readonly announcements: readonly Announcement[];
    }
  | { readonly source: AnnouncementSource.NONE }
  | {
      readonly source: AnnouncementSource.SERVER_ANSWER_MISMATCHED;
      readonly mismatch: CallerMistakeError;
    };

export enum AnnouncementLinkKind {
  EXTERNAL_BROWSER = 'EXTERNAL_BROWSER',
  IN_APP_SCREEN = 'IN_APP_SCREEN',
}

type AnnouncementLink = {
  readonly linkKind: AnnouncementLinkKind;
  readonly label: string;
  readonly destination: string;
};

export function announcementLinkOf({
  linkLabel,
  linkUrl,
}: Pick<AnnouncementPage, 'linkLabel' | 'linkUrl'>): AnnouncementLink | null {
  const destination = linkUrl.trim();
  const linkKind = linkKindOf(destination);
  return linkLabel === '' || linkKind === null ? null : { linkKind, label: linkLabel, destination };
}

/** An index after the last page shows the last one. */
export function announcementPageViewOf({ pages }: Pick<Announcement, 'pages'>, pageIndex: number) {
  const shownIndex = Math.min(pageIndex, pages.length - 1);
  const page = pages[shownIndex] ?? pages[0];
  return {
    page,
    pageNumberText: pages.length > 1 ? `${shownIndex + 1} / ${pages.length}` : '',
    hasPreviousPage: shownIndex > 0,
    hasNextPage: shownIndex < pages.length - 1,
    link: announcementLinkOf(page),
  };
}

function linkKindOf(destination: string): AnnouncementLinkKind | null {
  if (/^\/(?!\/)/.test(destination)) return AnnouncementLinkKind.IN_APP_SCREEN;
  return URL.parse(destination)?.protocol === 'https:'
    ? AnnouncementLinkKind.EXTERNAL_BROWSER
    : null;
}
