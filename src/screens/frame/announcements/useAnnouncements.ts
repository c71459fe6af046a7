import { useEffect, useMemo } from 'react';
import {
  type Announcement,
  type AnnouncementReading,
  AnnouncementSource,
} from '#screens/catalogue/notices/announcement.ts';
import { type ReadingAnswer, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { useFrameReading } from '../notices/frameReading.ts';
import {
  ANNOUNCEMENT_READING_INTERVAL_MILLISECONDS,
  isMaintenanceAnnouncedAt,
} from './announcementBannerPolicy.ts';
import type { AnnouncementReadMarking } from './announcementReadMarking.ts';

export type AnnouncementBannerPorts = Pick<ScreenHost, 'maintenanceAnnouncementSending'> & {
  readonly readAnnouncements: () => Promise<AnnouncementReading>;
  readonly markAnnouncementAsRead: (announcementId: string) => Promise<ServerAnswer>;
  readonly readMarking: AnnouncementReadMarking;
  readonly appVersion: string | null;
  readonly clock: { readonly now: () => Date };
};

const NO_ANNOUNCEMENTS: readonly Announcement[] = [];

/** None until they were read once. */
export function useAnnouncements(ports: AnnouncementBannerPorts): readonly Announcement[] {
  const reading = useMemo(() => new RecordReading(() => readAnnouncementsWith(ports)), [ports]);
  const { record, reread } = useFrameReading(reading);
  useEffect(() => void reread(), [reread]);
  useRepeatedReread(reread, ANNOUNCEMENT_READING_INTERVAL_MILLISECONDS);

  // The executor counts no failures while the server is announced to be away.
  const { appVersion, clock, maintenanceAnnouncementSending } = ports;
  useEffect(() => {
    if (!record) return;
    const moment = { now: clock.now(), appVersion };
    maintenanceAnnouncementSending?.sendMaintenanceAnnounced(
      isMaintenanceAnnouncedAt(record, moment),
    );
  }, [record, appVersion, clock, maintenanceAnnouncementSending]);
  return record ?? NO_ANNOUNCEMENTS;
}

async function readAnnouncementsWith({
  markAnnouncementAsRead,
  readAnnouncements,
  readMarking,
}: AnnouncementBannerPorts): Promise<ReadingAnswer<readonly Announcement[]>> {
  readMarking.sendWaiting(markAnnouncementAsRead);
  try {
    const reading = await readAnnouncements();
    switch (reading.source) {
      case AnnouncementSource.SERVER:
      case AnnouncementSource.FALLBACK:
        return { isRead: true, record: reading.announcements };
      case AnnouncementSource.SERVER_ANSWER_MISMATCHED:
        console.error('[screenFrame] お知らせの答えが宣言の形でなかった', reading.mismatch);
        return NOT_READ;
      case AnnouncementSource.NONE:
        return NOT_READ;
    }
  } catch (failure) {
    console.error('[screenFrame] お知らせを読む口が投げた（約束は投げない）', failure);
    return NOT_READ;
  }
}

const NOT_READ = {
  isRead: false,
  notice: noticeOfFailedAnswer({ kind: ServerAnswerKind.NOT_REACHED }),
} as const;
