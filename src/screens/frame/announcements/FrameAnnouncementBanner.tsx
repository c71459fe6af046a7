import { MegaphoneIcon } from 'lucide-react';
import { useState } from 'react';
import {
  NoticeBandEdge,
  NoticeBandPressingKind,
  NoticeBandTone,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  ANNOUNCEMENT_KIND_LABEL,
  AnnouncementKind,
} from '#screens/catalogue/notices/announcement.ts';
import { NoticeBand } from '#screens/kit/bands/NoticeBand.tsx';
import { useFrameNoticeStacking } from '../notices/frameNoticeStack.tsx';
import { FrameNoticePriority } from '../notices/frameNoticeStacking.ts';
import {
  type AnnouncementBannerView,
  announcementBannerViewOf,
} from './announcementBannerPolicy.ts';
import { FrameAnnouncementWindow } from './FrameAnnouncementWindow.tsx';
import { type AnnouncementBannerPorts, useAnnouncements } from './useAnnouncements.ts';

/** What Selvio's operator announces. A press opens one announcement after the other. */
export function FrameAnnouncementBanner({ ports }: { readonly ports: AnnouncementBannerPorts }) {
  const { appVersion, clock, markAnnouncementAsRead, readMarking } = ports;
  const announcements = useAnnouncements(ports);
  const [openingQueue, setOpeningQueue] = useState<readonly string[]>([]);
  const view = announcementBannerViewOf(announcements, { now: clock.now(), appVersion });
  const opened = openingQueue
    .map((id) => announcements.find(({ announcementId }) => announcementId === id))
    .find((announcement) => announcement !== undefined);
  return (
    <>
      {view && (
        <FrameAnnouncementBannerLine
          view={view}
          onOpen={() =>
            setOpeningQueue(
              view.announcementsInBannerOrder.map(({ announcementId }) => announcementId),
            )
          }
        />
      )}
      {opened && (
        <FrameAnnouncementWindow
          key={opened.announcementId}
          announcement={opened}
          onClose={() => {
            setOpeningQueue((queue) => queue.filter((id) => id !== opened.announcementId));
            readMarking.close(opened.announcementId, markAnnouncementAsRead);
          }}
        />
      )}
    </>
  );
}

export function FrameAnnouncementBannerLine({
  view: { otherAnnouncementCount, topAnnouncement },
  onOpen,
}: {
  readonly view: AnnouncementBannerView;
  readonly onOpen: () => void;
}) {
  const { kind, title } = topAnnouncement;
  const tone =
    kind === AnnouncementKind.MAINTENANCE ? NoticeBandTone.ATTENTION : NoticeBandTone.PLAIN;
  const text = `${ANNOUNCEMENT_KIND_LABEL[kind]}\u3000${title}`;
  const isStacked = useFrameNoticeStacking(
    { priority: FrameNoticePriority.ANNOUNCEMENT, tone, text },
    onOpen,
  );
  if (isStacked) return null;
  return (
    <section aria-label="運営のお知らせ">
      <NoticeBand
        tone={tone}
        text={text}
        leading={<MegaphoneIcon aria-hidden="true" className="size-4 shrink-0" />}
        edge={NoticeBandEdge.FRAME_STRIP}
        pressing={{
          kind: NoticeBandPressingKind.OPENS_DETAIL,
          label: otherAnnouncementCount > 0 ? `ほか ${otherAnnouncementCount} 件` : '詳しく',
          onOpen,
        }}
      />
    </section>
  );
}
