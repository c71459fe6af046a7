import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  SelvioAnnouncementFallbackReading,
  SelvioAnnouncementReadMarkingServer,
  SelvioAnnouncementServer,
} from '#screens/server/frame/announcementServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import type { HttpSending } from '#shared/serverClient/httpSending.ts';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import { AnnouncementReadMarking } from '../announcements/announcementReadMarking.ts';
import type { AnnouncementBannerPorts } from '../announcements/useAnnouncements.ts';
import { connectFramePorts } from './connectFramePorts.ts';

type AnnouncementFallback = NonNullable<ScreenHost['announcementFallback']>;

/** One for the window: what could not be sent waits there, also over a new login. */
const WINDOW_READ_MARKING = new AnnouncementReadMarking();

export function createAnnouncementBannerPorts(
  host: ScreenHost,
  clock = SYSTEM_CLOCK,
): AnnouncementBannerPorts | null {
  const { announcementFallback } = host;
  return connectFramePorts(host, 'お知らせの既読の答え', (connection) => ({
    readAnnouncements: () =>
      new SelvioAnnouncementServer(
        connection.serverClient,
        announcementFallback
          ? fallbackSourceAt(announcementFallback, clock.now())
          : NO_FALLBACK_SOURCE,
      ).readAnnouncements(),
    markAnnouncementAsRead: new SelvioAnnouncementReadMarkingServer(connection)
      .markAnnouncementAsRead,
    readMarking: WINDOW_READ_MARKING,
    appVersion: announcementFallback?.appVersion ?? null,
    clock,
    maintenanceAnnouncementSending: host.maintenanceAnnouncementSending,
  }));
}

/** Before the login only the file can be read, and nobody has read anything. */
export function createLoginAnnouncementBannerPorts(
  announcementFallback: AnnouncementFallback,
  clock = SYSTEM_CLOCK,
): AnnouncementBannerPorts {
  return {
    readAnnouncements: () =>
      new SelvioAnnouncementFallbackReading(
        fallbackSourceAt(announcementFallback, clock.now()),
      ).readAnnouncements(),
    markAnnouncementAsRead: async () => ({ kind: ServerAnswerKind.DONE, doneBody: undefined }),
    readMarking: new AnnouncementReadMarking(),
    appVersion: announcementFallback.appVersion,
    clock,
  };
}

/** Changes once a minute, so that no cache on the way answers with an old file. */
export function announcementFallbackUrlAt(fallbackFileUrl: string, now: Date): string {
  return `${fallbackFileUrl}?t=${Math.floor(now.getTime() / 60_000)}`;
}

function fallbackSourceAt({ fallbackFileUrl, httpSending }: AnnouncementFallback, now: Date) {
  return { httpSending, fallbackUrl: announcementFallbackUrlAt(fallbackFileUrl, now) };
}

const NO_FALLBACK_SOURCE: { readonly httpSending: HttpSending; readonly fallbackUrl: string } = {
  httpSending: { sendHttpRequest: async () => ({ isReached: false }) },
  fallbackUrl: '',
};
